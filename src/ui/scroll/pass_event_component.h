// On an object that catches the fingers over others: hands a click to what lies right below it, and a drag to the first
// scroll rect below it.
#pragma once
#include "engine/ui/scroll_rect.h"

class PassEventComponent : public tessel::Component, public tessel::IPointerHandler {
public:
    static constexpr int32_t kClick = 0, kDrag = 1;

    void SetClickCallback(tessel::Delegate<void()> action) { callback = std::move(action); } // of a passed click
    void SetCheckIdx(int32_t checkScrollIdx, int32_t checkClickIdx); // the deepest hits that count; the front one is 0
    void PassEvent(const tessel::PointerData& data, int32_t type);
    void OnPointerClick(const tessel::PointerData& eventData);

    unsigned PointerKinds() const override;
    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;
    void OnDisable() override { EndDrag(); } // hidden, it does not hear the release

private:
    friend void DescribePassEventComponent();
    void PassClick(tessel::Ref<tessel::SceneObject> to);
    void EndDrag();

    tessel::Delegate<void()> callback;
    tessel::Ref<tessel::ScrollRect> _scroll;
    tessel::PointerData m_Drag; // the one that is being relayed
    int32_t _checkScrollIdx = 3, _checkClickIdx = 3;
};

void DescribePassEventComponent();
