// What all widgets share: they can be switched off for the player, become the selection when pressed, and may colour a
// graphic by their state.
#pragma once
#include "engine/ui/event_system.h"
#include "engine/ui/graphic.h"

namespace tessel {

struct ColorBlock {
    Color m_Normal = Color::White();
    Color m_Highlighted = Color::White(); // while selected
    Color m_Pressed{0.78f, 0.78f, 0.78f, 1};
    Color m_Disabled{0.78f, 0.78f, 0.78f, 0.5f};
};

class Selectable : public Component, public IPointerHandler {
    REFERENCE(Graphic, Target, ShowState()) // takes the state's colour as its tint; may be none

public:
    bool GetInteractable() const { return m_Interactable; }
    void SetInteractable(bool interactable);
    bool TakesInput() const; // and no canvas group above it forbids it
    const ColorBlock& GetColors() const { return m_Colors; }
    void SetColors(const ColorBlock& colors);
    void Select();

    // Also one that takes no input keeps its events from the objects above it.
    unsigned PointerKinds() const override;
    void OnPointer(PointerKind kind, const PointerData& event) final;
    void OnEnable() override { ShowState(); }
    void OnDisable() override { m_Pressed = m_Selected = false; }

protected:
    bool IsSelected() const { return m_Selected; }
    virtual void OnInput(PointerKind, const PointerData&) {} // only while it takes input; Deselect always

private:
    void ShowState();

    ColorBlock m_Colors;
    bool m_Interactable = true, m_Pressed = false, m_Selected = false;
};

void DescribeSelectable(); // with the events that widgets raise

} // namespace tessel
