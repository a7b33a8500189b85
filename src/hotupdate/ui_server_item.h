// A server in the list of the server picker, and a row of such entries.
#pragma once
#include "engine/ui/text.h"
#include "src/app/app_config_info.h"
#include "src/ui/widgets/selection/ui_select_item.h"

class UIServerItem : public tessel::Component {
public:
    using SelectHandler = tessel::Delegate<void(int32_t dataIndex)>;

    void Init(SelectHandler cb);
    void SetItemData(const BulletinConfigInfo& info, int32_t itemIndex);
    void DisableWhenSelected(bool disable);
    void ShowSelected(bool selected);
    void OnDestroy() override;

    int32_t DataIndex = 0; // of the server that it shows

private:
    void OnSelectItem(int32_t) { m_CB(DataIndex); }

    tessel::Ref<tessel::Text> m_Text;
    tessel::Ref<UISelectItem> m_SelectItem;
    SelectHandler m_CB;
};

class UIServerItemRow : public tessel::Component {
public:
    std::vector<tessel::Ref<UIServerItem>> mItemList; // set in the row's template

    void Init(const UIServerItem::SelectHandler& cb);
};

void DescribeServerItems();
