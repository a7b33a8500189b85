// A switch that a click turns over, and groups of which at most one is on.
#pragma once
#include "engine/ui/widgets/selectable.h"

namespace tessel {

class Toggle;

class ToggleGroup : public Component {
    PROPERTY(bool, AllowNone, false) // a click may switch off the one that is on

public:
    Toggle* GetActive() const; // the one that is on, or none
    void SwitchAllOff();

private:
    friend class Toggle;
    void SwitchOffBut(const Toggle* kept);

    std::vector<Ref<Toggle>> m_Members; // hidden ones too, in the order of their coming
};

class Toggle : public Selectable {
    REFERENCE(Graphic, Mark, ShowMark()) // shown while it is on

public:
    bool GetOn() const { return m_On; }
    void SetOn(bool on); // tells of a change, after the others of its group have told of theirs
    ToggleGroup* GetGroup() const { return m_Group.Get(); }
    void SetGroup(ToggleGroup* group);

    Event<bool> m_OnChanged;

    void OnEnable() override;
    void OnDestroy() override { SetGroup(nullptr); }

protected:
    void OnInput(PointerKind kind, const PointerData&) override;

private:
    void ShowMark();
    void KeepOneOn();

    Ref<ToggleGroup> m_Group;
    bool m_On = false;
};

void DescribeToggle();

} // namespace tessel
