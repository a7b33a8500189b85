// A group that keeps at most one of the items below it selected.
#pragma once
#include "src/ui/widgets/selection/ui_select_item.h"

#include <optional>

class UISelectOneComp : public tessel::Component {
public:
    using Items = std::vector<tessel::Ref<UISelectItem>>;

    UISelectItem::OnSelectItemTriggerHandler onSeletItemTriggerHandler;

    virtual void SelectHandler(int32_t itemIndex); // hears the items' clicks
    int32_t selectIndex() const { return mSelectIndex; }
    void SetSelectIndex(int32_t value); // -1 and the number of items select none; above that it throws
    const Items& selectItems();         // inactive ones too
    void Reset() { changed = true; }    // items came or went: the next SetSelectIndex collects them again

    void InitHandler(); // numbers the items, listens to them, and makes them all normal
    void SetItemsState();

    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override;
    void OnDestroy() override { onSeletItemTriggerHandler = nullptr; }

private:
    std::optional<Items> mSelectItems;
    int32_t mSelectIndex = -1;
    bool changed = true;
};

void DescribeSelectOneComp();
