// A handle in a track that shows which part of a whole is seen, and follows a finger. The track is the handle's parent.
#pragma once
#include "engine/ui/event_system.h"

namespace tessel {

class Scrollbar : public Component, public IPointerHandler {
    REFERENCE(UiTransform, Handle, PlaceHandle()) // placed by its anchors: its SizeDelta is its least size

public:
    bool GetVertical() const { return m_Vertical; }
    void SetVertical(bool vertical);
    float GetValue() const { return m_Value; } // 0 at the left or at the bottom … 1
    void SetValue(float value);
    float GetSize() const { return m_Size; } // the handle's share of the track
    void SetSize(float size) { Show(m_Value, size); }
    void Show(float value, float size); // for what it stands for: that is not set in turn

    Event<float> m_OnChanged; // by any cause
    Event<float> m_OnSet;     // by a finger or SetValue; for the scroll rect, out of the scripts' reach

    unsigned PointerKinds() const override { return PointerKind::Down | PointerKind::Drag; }
    void OnPointer(PointerKind kind, const PointerData& event) override;
    void OnEnable() override { PlaceHandle(); } // all fields are there now

private:
    void PlaceHandle();

    bool m_Vertical = false;
    float m_Value = 0, m_Size = 0.2f;
    float m_Grip = 0; // from the handle's middle to the finger
};

void DescribeScrollbar();

} // namespace tessel
