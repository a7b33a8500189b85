// Makes a scroll rect whose content has a GridLayout into a grid of any length: a fixed set of objects shows a window
// of lines. After a drag it glides to a whole page or, with IsSnap, brings the nearest item onto a marker.
// The content's pivot is its top left corner. Callbacks get indexes from 0; Init and MovePanelToIndex count from 1.
#pragma once
#include "engine/animation/tween.h"
#include "engine/core/turn.h"
#include "src/ui/scroll/grid/k4v_scroll_view_pos_calc.h"

#include <map>

class ResRequest;

class K4VScrollView : public tessel::Component, public tessel::IPointerHandler {
public:
    using ItemCallback = tessel::Delegate<void(int32_t index, tessel::SceneObject*)>;

    float NextPageOffset = 0.1f; // the share of a group that a drag must pass to turn the page
    int32_t moveCountOnce = 0;   // groups a page; 0: it neither pages nor snaps
    std::string m_item_prefab_name;
    bool IsSnap = false; // the ScrollRect needs Ends Free: others keep the outermost items off the marker
    tessel::Ref<tessel::Transform> _tranSnap; // the marker
    float maxScale = 2.5f;                    // of an item on it

    ItemCallback mOnShowItem, mOnHideItem, mOnEndSnapping, mOnGroupChanged;
    ItemCallback mOnCenterItem;     // in place of scaling
    ItemCallback onItemPassSnapPos; // once whenever an item comes within half a cell of the marker
    tessel::Delegate<void(int32_t group, float rate, float contentWidth, float itemWidth)> mOnValueChangedEvent;
    tessel::Delegate<void()> onMovePanelToIndex, mOnBeginDragAction, mOnDragingAction, mOnEndDragAction;

    // A size of 0 and 0 keeps the template's and the grid's. It replaces what an earlier call has set up.
    void Init(int32_t count, int32_t openindex, int32_t width, int32_t height);
    void Dispose();
    void SetCalcScale(bool bcc) { m_bCalcScale = bcc; }
    void MovePanelToIndex(int32_t index);
    void CalClosestIdx();
    void OnBeginDrag(const tessel::PointerData& eventData);
    void OnEndDrag(const tessel::PointerData& eventData);

    unsigned PointerKinds() const override { return tessel::PointerKind::BeginDrag | tessel::PointerKind::EndDrag; }
    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;
    void OnFrame() override;
    void OnDisable() override { isDrag = false; } // a hidden grid does not hear the end of its drag

private:
    friend void DescribeK4VScrollView();
    tessel::UiTransform* Content() const { return Alive() && m_scrollRect ? m_scrollRect->GetContent() : nullptr; }
    bool ReadGrid();
    void CheckAxis(const tessel::ScrollRect& scroll) const;
    void TakeDown(); // the items and their template
    void CreateItems();
    tessel::SceneObject* LoadTemplate();
    tessel::SceneObject* ShownAt(int32_t index) const;

    void OnValueChanged(tessel::Vec2 value);
    void RefreshWindow(int32_t group);
    void HideOutside(int64_t first, int64_t last);
    void ShowItem(int32_t index);
    void FollowMarker(int32_t index);
    const tessel::Transform* Marker();

    int32_t GroupInView(float rate) const;
    int32_t PageOf(int32_t group) const { return moveCountOnce != 0 ? group / moveCountOnce : 0; }
    int32_t PageCount() const;
    float PositionOfPage(int32_t page) const;
    void CalcPagingTarget(float endDragRate);
    void CalcSnapTarget();
    void AimAtMarker();
    void StepSnap(float share);
    void OnTweenComplete();

    tessel::Turns m_Setups;
    std::shared_ptr<ResRequest> m_ResReq; // of the template
    tessel::Ref<tessel::ScrollRect> m_scrollRect;
    K4VScrollViewPosCalc m_posCalc;
    std::optional<K4VScrollViewRate> m_scrollRate;
    std::optional<float> m_OpenedAt; // the rate at which Init has left the content, until it moves
    tessel::Vec2 itemSize{0};
    int32_t m_itemCount = 0, m_curGroup = 0;
    int32_t SHOW_ITEM_RAGE = 5;                            // the window's reach past the current group's first item
    std::vector<tessel::Ref<tessel::SceneObject>> m_Items; // all of them
    std::vector<tessel::Ref<tessel::SceneObject>> m_free_item;
    std::map<int32_t, tessel::Ref<tessel::SceneObject>> m_used_item;
    std::map<int32_t, bool> _dictItemPassSnapPosInvoked;
    bool m_bCalcScale = false;
    bool m_MarkerMissed = false; // and reported

    bool isDrag = false, snapping = false;
    int m_Finger = 0; // that drags; of several the latest, as on the scroll rect
    float beginDragRate = 0;
    float TargetRate = 0;           // of paging: a position of the scroll rect
    tessel::Vec3 m_SnapPoint{0};    // of the content, for the marker; scripts may change _closestIdx on the way
    float _targetPos = 0;           // of snapping: the content's coordinate in the world
    tessel::Vec3 m_TargetInView{0}; // the same place in the view, which may be on its way itself
    std::array<tessel::Vec3, 4> m_AimedFrom{}; // the view's corners when that was worked out
    int32_t _closestIdx = 0;
    std::shared_ptr<tessel::Tween> tweener;
};

void DescribeK4VScrollView();
