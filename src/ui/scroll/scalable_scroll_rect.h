// Pans a content inside a view with one finger and zooms it about its pivot with two. No inertia, no stretching: the
// content never leaves the view.
#pragma once
#include "engine/ui/event_system.h"
#include "engine/ui/layout_queue.h"
#include "engine/ui/scroll_bounds.h"
#include "src/base/events/k4v_delegate.h"

class ScalableScrollRect : public tessel::Component,
                           public tessel::IPointerHandler,
                           public tessel::ILayoutElement,
                           public tessel::IRectListener {
public:
    tessel::Ref<tessel::UiTransform> m_Viewport; // none: its own rectangle
    tessel::Ref<tessel::UiTransform> m_Content;
    bool m_Horizontal = true, m_Vertical = true;
    tessel::Vec2 _scaleRange{0.5f, 2};
    float _damping = 0.25f; // the share of the content's width that the fingers spread for one more of scale

    K4vDelegate::DelegateVoid OnContentPosChanged;
    K4vDelegate::DelegateFloat onContentScaleChanged;

    void Init(tessel::Vec2 scaleRange, float damping);
    tessel::UiTransform* viewport() const { return m_Viewport.Get(); }
    void SetViewport(tessel::UiTransform* rect);
    void UpdateContentScale(float scale); // also outside the range
    void SetContentAnchoredPosition(tessel::Vec2 position);
    bool IsDragging() const { return curTouchCount == 1; }
    bool IsScaling() const { return curTouchCount == 2; }

    void OnBeginDrag(const tessel::PointerData& eventData);
    void OnDrag(const tessel::PointerData& eventData);
    void OnEndDrag(const tessel::PointerData& eventData);

    unsigned PointerKinds() const override { return tessel::kDragKinds; }
    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;
    void Rebuild(tessel::LayoutStage executing) override;
    void OnRectChanged() override { MarkLayout(); }
    void OnEnable() override { MarkLayout(); }
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDisable() override;

private:
    tessel::UiTransform* OwnRect() const { return dynamic_cast<tessel::UiTransform*>(GetTransform()); }
    tessel::UiTransform* ViewRect() const { return m_Viewport ? m_Viewport.Get() : OwnRect(); }
    bool IsWhole() const { return Alive() && m_Content && ViewRect(); }
    void MarkLayout() const { tessel::LayoutQueue::Mark(OwnRect()); }
    void BeginPan(const tessel::PointerData& event);
    tessel::Vec2 CalculateOffset(tessel::Vec2 delta) const;

    tessel::Vec2 m_ContentStartPosition{0}, m_PointerStartLocalCursor{0};
    bool m_HasRebuiltLayout = false;
    int32_t curTouchCount = 0;
    bool isScale2Drag = false;                    // the finger that is left begins a new pan
    std::map<int32_t, tessel::PointerData> _dict; // the live records of the dragging fingers; 0 and 1 zoom
};

void DescribeScalableScrollRect();
