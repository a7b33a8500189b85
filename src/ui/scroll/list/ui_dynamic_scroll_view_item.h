// On the root of every item of a list: what the list, its pool and the item handler know of that object.
#pragma once
#include "engine/core/value.h"
#include "engine/ui/ui_transform.h"
#include "src/ui/scroll/list/list_direction.h"

namespace tessel {
class CanvasGroup;
}
class UIDynamicScrollView;

class UIDynamicScrollViewItem : public tessel::Component {
public:
    int32_t ItemIndex = -1; // right only once the handler has returned
    int32_t ItemId = -1;    // a new one whenever a pool hands it out
    tessel::Ref<UIDynamicScrollView> ParentListView;
    std::string ItemPrefabName; // of its pool
    float Padding = 0;          // the gap behind it
    float StartPosOffset = 0;   // its place across the list
    float DistanceWithViewPortSnapCenter = 0;
    int32_t ItemCreatedCheckFrameCount = 0; // the update pass that obtained it, and does not give it back

    // The handler's own; they outlast recycling.
    bool IsInitHandlerCalled = false;
    tessel::Value UserObjectData;
    int32_t UserIntData1 = 0, UserIntData2 = 0;
    std::optional<std::string> UserStringData1, UserStringData2;

    tessel::UiTransform* CachedRectTransform() const;
    tessel::CanvasGroup* CachedCanvasGroup() const; // may be none

    // What is not a number counts as 0.
    float SizeOn(int axis) const;
    float Gap() const;
    float ItemSize() const;
    float ItemSizeWithPadding() const { return ItemSize() + Gap(); }

    // In the content's space; 0 across the list.
    float TopY() const { return Edge(1, true); }
    float BottomY() const { return Edge(1, false); }
    float LeftX() const { return Edge(0, false); }
    float RightX() const { return Edge(0, true); }

    // Scripts can write all the above, but not these: by them an item is in one place only.
    tessel::Ref<UIDynamicScrollView> m_ShownIn;
    bool m_InPool = false;

protected:
    void OnDying() override;

private:
    float Edge(int axis, bool greater) const;

    mutable tessel::Ref<tessel::UiTransform> mCachedRectTransform;
    mutable tessel::Ref<tessel::CanvasGroup> mCachedCanvasGroup;
};

void DescribeListItem();
