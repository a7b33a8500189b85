// On a button or a row inside a scroll view, which would keep its drags to itself: hands them to the views above it.
#pragma once
#include "engine/ui/scroll_rect.h"

class K4VScrollView;
class ScalableScrollRect;
class UIDynamicScrollView;

class UIDrag : public tessel::Component {
public:
    bool EnableClickWhenDrag = false;
    // Those that are none are looked for when they are needed.
    tessel::Ref<tessel::ScrollRect> mScrollViewRect;
    tessel::Ref<UIDynamicScrollView> mDynamicScrollView;
    tessel::Ref<K4VScrollView> mK4VScrollView;
    tessel::Ref<tessel::Component> mBeginDrag, mEndDrag, mDrag; // further receivers: any that takes drags

    tessel::ScrollRect* ScrollViewRect();
    UIDynamicScrollView* DynamicScrollView();
    K4VScrollView* K4vScrollView();
    ScalableScrollRect* ScalableSR();
    void SetScalableSR(ScalableScrollRect* rect);

    void OnBeginDrag(const tessel::PointerData& eventData);
    void OnDrag(const tessel::PointerData& eventData);
    void OnEndDrag(const tessel::PointerData& eventData);

    void OnStart() override;
    void OnDestroy() override { EndDrags(nullptr); } // its listener, which tells of a hidden object, ends after it

private:
    friend void DescribeUIDrag();
    void Relay(tessel::PointerKind kind, const tessel::PointerData& event, tessel::Component* receiver);
    void EndDrags(tessel::SceneObject*);

    tessel::Ref<ScalableScrollRect> _scalableScrollRect;
    std::vector<tessel::PointerData> m_Drags; // under way
    bool m_InReceiver = false;                // which may lead back here
};

void DescribeUIDrag();
