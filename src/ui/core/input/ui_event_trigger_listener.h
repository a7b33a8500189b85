// Fans the pointer events of one object out to handlers: click bindings of views, boot UI, screens and scripts all
// attach theirs here. A second quick click is a double click and no click. A click that ends a drag is none, but only
// where onBeginDrag has a listener: who hears onDrag alone is clicked after each.
#pragma once
#include "engine/ui/event_system.h"

#include <optional>

class UIEventTriggerListener : public tessel::EventTrigger {
public:
    using DelegateGameObject = tessel::Event<tessel::SceneObject*>;
    using PointerEventDataDelegate = tessel::Event<const tessel::PointerData&>;

    static UIEventTriggerListener* Get(tessel::SceneObject* go); // adds one when there is none; none: none

    bool IsPressd() const { return m_IsPressd; }
    bool IsDragging() const { return !m_Drags.empty(); } // only while somebody listens to drags
    const tessel::PointerData& CurrentPointerEventData() const { return m_CurrentPointerEventData; }

    DelegateGameObject onClick, onDoubleClick, onDown, onEnter, onExit, onUp, onSelect, onUpdateSelect;
    PointerEventDataDelegate onBeginDrag, onDrag, onEndDrag, onScroll;
    tessel::Event<bool> onApplicationFocus;
    DelegateGameObject onHidden; // for native code: no event tells a hidden object of the end of its press
    DelegateGameObject onCloned; // for native code: with the clone

    // Of the object while a click binding shrinks it: scripts may give the binding's handlers to other objects.
    struct Look {
        tessel::Vec3 m_Scale;
        tessel::Vec2 m_Position;
        bool operator==(const Look&) const = default;
    };
    struct Press {
        Look m_Before, m_Pressed;
        float m_Factor; // above 0
    };
    std::optional<Press> m_Press;

    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;
    void OnFocus(bool focused) override { onApplicationFocus(focused); }
    void OnDisable() override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap&) const override
    {
        static_cast<UIEventTriggerListener&>(copy).m_Press = m_Press;
        onCloned(copy.GetOwner());
    }

private:
    bool m_IsPressd = false;
    std::vector<tessel::PointerData> m_Drags; // one for each finger
    tessel::PointerData m_Ended; // maybe before we hear that it begins: another handler has locked the input
    tessel::PointerData m_CurrentPointerEventData;
};

void DescribeEventListeners(); // this one, the long press, and the overlay that passes clicks down
