// A list of any length, beside a scroll rect, that keeps only the items near its viewport. For each index that comes
// near, a handler takes an item from a pool with NewListViewItem, fills it and returns it; none ends the list there.
//
// The handler and every callback may change or destroy the list: what was under way then gives up, and the next frame
// fills what is missing. Before InitListView, questions answer "nothing" and everything else is refused.
#pragma once
#include "engine/scene/scene_object.h"
#include "engine/ui/scroll_rect.h"
#include "src/ui/scroll/list/item_pool.h"
#include "src/ui/scroll/list/ui_dynamic_scroll_view_item_pos_mgr.h"

class UIDynamicScrollViewClickEventListener;

struct UIDynamicScrollViewInitParam {
    // Beyond the viewport's edge: 0 is the end of the low indexes, 1 that of the high ones.
    float mDistanceForRecycle0 = 300, mDistanceForNew0 = 200;
    float mDistanceForRecycle1 = 300, mDistanceForNew1 = 200;
    float mSmoothDumpRate = 0.3f;           // seconds of a snap
    float mSnapFinishThreshold = 0.01f;     // the rest of a snap's way that is jumped
    float mSnapVecThreshold = 145;          // no snap starts above this speed
    float mItemDefaultWithPaddingSize = 20; // of an item that was never measured

    static std::shared_ptr<UIDynamicScrollViewInitParam> CopyDefaultInitParam();
};

class UIDynamicScrollView : public tessel::Component, public tessel::IPointerHandler {
public:
    using Item = UIDynamicScrollViewItem;
    using InitParam = UIDynamicScrollViewInitParam;
    using GetItemByIndexHandler = tessel::Delegate<Item*(UIDynamicScrollView*, int32_t)>;
    using ItemAction = tessel::Delegate<void(Item*, tessel::Value)>;

    // Settings, from the template.
    tessel::SharedList<tessel::SharedRecord<ItemPrefabConfData>> mItemPrefabDataList;
    ListItemArrangeType mArrangeType = ListItemArrangeType::TopToBottom; // counts from the next InitListView
    bool mSetContentSizeInTime = false;                                  // every item is measured when the count is set
    bool m_ScrollLoopMode = false;                                       // the list has no end
    bool mItemSnapEnable = false;
    tessel::Vec2 mViewPortSnapPivot{0}, mItemSnapPivot{0};

    tessel::Delegate<void()> mOnBeginDragAction, mOnDragingAction, mOnEndDragAction;
    tessel::Delegate<void(UIDynamicScrollView*, Item*)> mOnSnapItemFinished, mOnSnapNearestChanged;

    // Set-up, questions and drags: ui_dynamic_scroll_view.cpp.
    virtual void InitListView(int32_t itemTotalCount, GetItemByIndexHandler onGetItemByIndex,
                              std::optional<InitParam> initParam);
    void ResetListView();
    std::shared_ptr<ItemPrefabConfData> GetItemPrefabConfData(const std::string& prefabName) const;
    void OnItemPrefabChanged(const std::string& prefabName);
    bool SupportScrollBar() const { return mSupportScrollBar; }
    void SetSupportScrollBar(bool support); // the content is as long as the whole list, else as the shown items

    ListItemArrangeType ArrangeType() const { return mArrangeType; }
    bool IsVertList() const { return mListViewInited && m_Direction.m_Axis == 1; }
    bool IsDraging() const { return mIsDraging; }
    int32_t ItemTotalCount() const { return mItemTotalCount; } // -1: no end
    tessel::UiTransform* ContainerTrans() const { return mContainerTrans.Get(); }
    tessel::ScrollRect* ScrollRect() const { return mScrollRect.Get(); }
    float ViewPortSize() const { return ViewPortRect().Size()[m_Direction.m_Axis]; }
    float ViewPortWidth() const { return ViewPortRect().width; }
    float ViewPortHeight() const { return ViewPortRect().height; }

    int32_t ShownItemCount() const { return int32_t(mItemList.size()); }
    virtual Item* GetShownItemByItemIndex(int32_t itemIndex) const;
    Item* GetShownItemByIndex(int32_t index) const;             // by its place among the shown ones
    Item* GetShownItemByIndexWithoutCheck(int32_t index) const; // refuses what the other answers with none
    int32_t GetIndexInShownItemList(Item* item) const;
    void DoActionForEachShownItem(const ItemAction& action, const tessel::Value& param) const;
    tessel::Vec3 GetItemCornerPosInViewPort(Item* item, ItemCornerEnum corner = ItemCornerEnum::LeftBottom) const;
    bool CheckAtLast() const; // the last item has come into the viewport
    // Always the same list; none until it first had something to hold.
    std::optional<tessel::SharedList<int32_t>> GetVisibleItemIDsInScrollView();

    virtual void OnBeginDrag(const tessel::PointerData& eventData);
    virtual void OnDrag(const tessel::PointerData& eventData);
    virtual void OnEndDrag(const tessel::PointerData& eventData);

    // Asking for items: ui_dynamic_scroll_view_items.cpp.
    Item* NewListViewItem(const std::string& itemPrefabName); // none without such a template
    void SetListItemCount(int32_t itemCount, bool resetPos = true);
    void OnItemSizeChanged(int32_t itemIndex);
    void RefreshItemByItemIndex(int32_t itemIndex);
    void RefreshAllShownItem();
    void RefreshAllShownItemWithFirstIndex(int32_t firstItemIndex);
    void RefreshAllShownItemWithFirstIndexAndPos(int32_t firstItemIndex, tessel::Vec3 pos);

    // Keeping the viewport covered: ui_dynamic_scroll_view_layout.cpp.
    void UpdateListView(float distanceForRecycle0, float distanceForRecycle1, float distanceForNew0,
                        float distanceForNew1);
    void MovePanelToItemIndex(int32_t itemIndex, float offset); // from the viewport's start edge

    // Snapping: ui_dynamic_scroll_view_snap.cpp.
    int32_t CurSnapNearestItemIndex() const { return mCurSnapNearestItemIndex; }
    void SetSnapTargetItemIndex(int32_t itemIndex);
    void FinishSnapImmediately() { UpdateSnapMove(true); }
    void UpdateAllShownItemSnapData();
    void ClearSnapData() { mCurSnapData.Clear(); }
    void ForceSnapUpdateCheck() { mLeftSnapUpdateExtraCount = 1; }

    unsigned PointerKinds() const override { return tessel::kDragKinds; }
    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;
    void OnCreate() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnDestroy() override;

protected:
    enum class SnapStatus { NoTargetSet, TargetHasSet, SnapMoving, SnapMoveFinish };
    struct SnapData {
        void Clear();
        SnapStatus mSnapStatus = SnapStatus::NoTargetSet;
        int32_t mSnapTargetIndex = 0;
        float mTargetSnapVal = 0, mCurSnapVal = 0; // the content's whole way, and that behind it
        bool mIsForceSnapTo = false;               // also when another item is nearer
        double m_Owed = 0;                         // what a position far down the list was too coarse to take
    };
    struct SnapMove {
        float m_Way;
        bool m_Finished, m_OutsideRange;
    };

    // What the subclasses do their own way.
    virtual int32_t HandleIndexForLoopScroll(int32_t oldIdx) const { return oldIdx; }
    virtual Item* FindSnapItem() const; // among the shown ones, or none
    virtual float NextSnapValue();
    virtual void OnSnapMoved(const SnapMove&) {}

    ListSpan SpanInViewPort(const Item& item) const;
    float SizeOf(const Item& item) const { return item.SizeOn(m_Direction.m_Axis); }
    float StrideOf(const Item& item) const { return SizeOf(item) + item.Gap(); }

    std::vector<tessel::Ref<Item>> mItemList; // the shown ones, in the list's order
    ListDirection m_Direction;
    int32_t m_LoopModeItemCount = 0;
    SnapData mCurSnapData;

private:
    friend class UIDynamicScrollViewItem;
    struct Margins {
        float m_Recycle0, m_Recycle1, m_New0, m_New1;
    };
    struct Answer {
        Item* m_Item = nullptr;
        bool m_Overtaken = false; // the handler changed what is shown, or ended the list: give up
    };

    bool IsSetUp() const { return Alive() && mScrollRect && mContainerTrans && mViewPortRectTransform; }
    bool Prepare(); // before any work on the shown items; false: not set up
    void PrepareOrRefuse();
    void SetUpScrollRect();
    void SetUpPools();
    bool FitTemplate(tessel::SceneObject& prefab) const;
    tessel::Rect ViewPortRect() const;
    void ReadViewPort(int32_t uiBangWidth = 0);
    void OnScrollBarDown(tessel::SceneObject*) { ClearSnapData(); }
    void OnScrollBarUp(tessel::SceneObject*) { ForceSnapUpdateCheck(); }

    Item* GetNewItemByIndex(int32_t index);
    Item* CallHandler(int32_t index);
    Answer Obtain(int32_t index);
    int32_t IndexBeside(int32_t index, int32_t by) const;
    void Show(Item& item, size_t place, double along);
    void RecycleItemTmp(Item* item);
    void RecycleAllItem();
    void ClearAllTmpRecycledItem();
    void SetItemSize(const Item& item);
    void ResizePositions();
    bool MeasureAll();
    void Refill(int32_t firstItemIndex, int32_t count, float along);

    bool IsCrowded() const;
    bool UpdateStep(const Margins& margins);
    bool StartList();
    bool RecycleAt(size_t place);
    Answer AddAtHighEnd();
    Answer AddAtLowEnd();
    void AdjustPanelPos();
    void CheckIfNeedUpdataItemPos();
    void UpdateAllShownItemsPos();
    void UpdateContentSize();
    float GetContentPanelSize() const;
    float AlongOf(const Item& item) const { return m_Direction.Along(item.GetTransform()->GetLocalPosition()); }
    double AlongBehindLast() const { return double(AlongOf(*mItemList.back())) + StrideOf(*mItemList.back()); }
    void Place(Item& item, double along) const;
    float Scrolled() const { return -m_Direction.Along(mContainerTrans->GetLocalPosition()); }
    void SetScrolled(float distance) const;

    void UpdateSnapMove(bool immediate);
    void UpdateNearestItem();
    bool CanSnap() const;
    void UpdateCurSnapData();
    Item* GetSnapTarget(int32_t itemIndex) const;
    void MoveSnap(bool immediate);
    float ScrollRange() const;
    float WayToSnapPoint(float itemStart, const Item& item) const;

    InitParam m_Param{.mSnapFinishThreshold = 0.1f};
    bool mListViewInited = false;
    tessel::Ref<tessel::ScrollRect> mScrollRect;
    tessel::Ref<tessel::UiTransform> mContainerTrans, mViewPortRectTransform;
    tessel::Ref<UIDynamicScrollViewClickEventListener> mScrollBarClickEventListener;
    ListSpan m_ViewPortSpan;
    std::map<std::string, ItemPool> mItemPoolDict;
    std::vector<ItemPool*> mItemPoolList; // in the order of their making
    std::optional<tessel::SharedList<int32_t>> m_CachedVisibleItemIDs;

    GetItemByIndexHandler mOnGetItemByIndex;
    int32_t mItemTotalCount = 0;
    bool m_HasHoles = false;                // in mItemList: an item was destroyed, or is being refreshed
    int m_HandlerDepth = 0;                 // calls of the handler that are running
    std::vector<tessel::Ref<Item>> m_Taken; // by them
    int32_t m_FailedIndex = -1;             // asked for again and again, it is reported once

    bool mSupportScrollBar = true; // then the positions know every item
    UIDynamicScrollViewItemPosMgr mItemPosMgr;
    int32_t mLastItemIndex = 0; // the highest measured one; its gap is no part of the content
    float mLastItemPadding = 0;
    // The indexes that the handler is known to have, and whether to ask beyond them.
    int32_t mCurReadyMinItemIndex = 0, mCurReadyMaxItemIndex = 0;
    bool mNeedCheckNextMinItem = true, mNeedCheckNextMaxItem = true;
    int32_t mListUpdateCheckFrameCount = 0;

    bool mIsDraging = false;
    tessel::PointerData mPointerEventData = std::make_shared<tessel::PointerEvent>(); // a copy of the drag's
    tessel::Vec3 mLastFrameContainerPos{0};
    tessel::Vec2 mAdjustedVec{0}; // the finger's speed, kept over a new layout
    bool mNeedAdjustVec = false;

    int32_t mCurSnapNearestItemIndex = -1;
    tessel::Ref<Item> m_NearestItem;
    int32_t mLeftSnapUpdateExtraCount = 1; // searches to run although nothing moved
    float mLastSnapCheckPos = 0;
    float mSmoothDumpVel = 0;
};

void DescribeDynamicScrollView();
