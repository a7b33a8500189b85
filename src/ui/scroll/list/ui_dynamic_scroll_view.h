// A list of any length, beside a scroll rect, that keeps only the items near its viewport. For each index that comes
// near, a handler takes an item from a pool with NewListViewItem, fills it and returns it; none ends the list there.
// Its parts: where the items come from (item_source.h), where they lie (item_layout.h), how it snaps (item_snap.h).
//
// The handler and every callback may change or destroy the list: what was under way then gives up, and the next frame
// fills what is missing. Before InitListView, questions answer "nothing" and everything else is refused.
#pragma once
#include "engine/scene/scene_object.h"
#include "src/ui/scroll/list/item_layout.h"
#include "src/ui/scroll/list/item_snap.h"
#include "src/ui/scroll/list/item_source.h"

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
    using GetItemByIndexHandler = ItemSource::Handler;
    using ItemAction = tessel::Delegate<void(Item*, tessel::Value)>;

    UIDynamicScrollView();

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
    bool SupportScrollBar() const { return m_Layout.SupportScrollBar(); }
    void SetSupportScrollBar(bool support); // the content is as long as the whole list, else as the shown items

    ListItemArrangeType ArrangeType() const { return mArrangeType; }
    bool IsVertList() const { return mListViewInited && m_Layout.Direction().m_Axis == 1; }
    bool IsDraging() const { return m_Layout.m_Drag.IsDraging(); }
    int32_t ItemTotalCount() const { return m_Items.mItemTotalCount; } // -1: no end
    tessel::UiTransform* ContainerTrans() const { return m_Layout.ContainerTrans(); }
    tessel::ScrollRect* ScrollRect() const { return m_Layout.ScrollRect(); }
    float ViewPortSize() const { return m_Layout.ViewPortSize(); }
    float ViewPortWidth() const { return m_Layout.ViewPortRect().width; }
    float ViewPortHeight() const { return m_Layout.ViewPortRect().height; }

    int32_t ShownItemCount() const { return int32_t(m_Layout.Shown().size()); }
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

    // Snapping.
    int32_t CurSnapNearestItemIndex() const { return m_Snap->CurSnapNearestItemIndex(); }
    void SetSnapTargetItemIndex(int32_t itemIndex) { m_Snap->SetSnapTargetItemIndex(itemIndex); }
    void FinishSnapImmediately() { m_Snap->Update(true); }
    void UpdateAllShownItemSnapData() { m_Snap->UpdateAllShownItemSnapData(); }
    void ClearSnapData() { m_Snap->ClearSnapData(); }
    void ForceSnapUpdateCheck() { m_Snap->ForceSnapUpdateCheck(); }

    // What is shown: ui_dynamic_scroll_view_items.cpp.
    Item* NewListViewItem(const std::string& itemPrefabName) { return m_Items.NewListViewItem(itemPrefabName); }
    void SetListItemCount(int32_t itemCount, bool resetPos = true);
    void OnItemSizeChanged(int32_t itemIndex);
    void RefreshItemByItemIndex(int32_t itemIndex);
    void RefreshAllShownItem();
    void RefreshAllShownItemWithFirstIndex(int32_t firstItemIndex);
    void RefreshAllShownItemWithFirstIndexAndPos(int32_t firstItemIndex, tessel::Vec3 pos);
    void UpdateListView(float distanceForRecycle0, float distanceForRecycle1, float distanceForNew0,
                        float distanceForNew1);
    void MovePanelToItemIndex(int32_t itemIndex, float offset); // from the viewport's start edge

    unsigned PointerKinds() const override { return tessel::kDragKinds; }
    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;
    void OnCreate() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnDestroy() override;

    // For its parts.
    bool Prepare(); // before any work on the shown items; false: not set up
    void OnItemDying() { m_Layout.NoteHole(); }
    const ListDirection& Direction() const { return m_Layout.Direction(); }

protected:
    virtual int32_t HandleIndexForLoopScroll(int32_t oldIdx) const { return oldIdx; }

    InitParam m_Param{.mSnapFinishThreshold = 0.1f};
    ItemLayout m_Layout{*this};
    std::unique_ptr<ItemSnap> m_Snap;
    int32_t m_LoopModeItemCount = 0;

private:
    struct Margins {
        float m_Recycle0, m_Recycle1, m_New0, m_New1;
    };
    struct Answer {
        Item* m_Item = nullptr;
        bool m_Overtaken = false; // the handler changed what is shown, or ended the list: give up
    };

    bool IsSetUp() const { return Alive() && m_Layout.IsSetUp(); }
    void PrepareOrRefuse();
    void CheckViewPort(const tessel::UiTransform& view) const;
    void CheckRow() const;
    void SetUpScrollRect(tessel::ScrollRect& scroll);
    void RemoveCopiedItems() const;
    void SetUpPools();
    bool FitTemplate(tessel::SceneObject& prefab) const;
    void ReadViewPort(int32_t /*uiBangWidth*/) { m_Layout.ReadViewPort(); }
    void OnScrollBarDown(tessel::SceneObject*) { ClearSnapData(); }
    void OnScrollBarUp(tessel::SceneObject*) { ForceSnapUpdateCheck(); }

    Answer Obtain(int32_t index);
    int32_t IndexBeside(int32_t index, int32_t by) const;
    void RecycleAllItem();
    bool MeasureAll();
    void Refill(int32_t firstItemIndex, int32_t count, float along);

    bool IsCrowded() const;
    bool UpdateStep(const Margins& margins);
    bool StartList();
    bool RecycleAt(size_t place);
    Answer AddAtHighEnd();
    Answer AddAtLowEnd();
    void CheckIfNeedUpdataItemPos();

    ItemSource m_Items{*this};
    bool mListViewInited = false;
    std::optional<tessel::SharedList<int32_t>> m_CachedVisibleItemIDs;
};

void DescribeDynamicScrollView();
