/*
 * Lists the regions, keeps one row chosen and hands its id to LoginManager. OnInit adds the rows,
 * chooses among them as they come and scrolls last, since scrolling needs both the finished list
 * and a choice. A row that could not be made has an empty Item, which the later steps test for.
 */
#include "src/login/screens/compliance/ui_login_select_country.h"

#include "engine/ui/scroll_rect.h"
#include "engine/ui/text.h"
#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/login/screens/compliance/scroll_to_row.h"

using tessel::LayoutQueue, tessel::UiTransform;

void UILoginSelectCountry::UILoginCountryItem::SetSelected(bool isSelected) const
{
    // Select also calls this on the former choice, which is still empty the first time.
    if (!Item)
        return;
    UIView::SetActive(Item->GetGameObject("Selected"), isSelected);
    UIView::SetActive(Item->GetGameObject("Des"), isSelected);
    Resize();
}

void UILoginSelectCountry::UILoginCountryItem::Resize() const
{
    constexpr float kGap = 20, kNarrowest = 1018;
    // The remark has just been shown or hidden, so its layout is rebuilt before the width is read.
    // A missing part counts as 0.
    const auto rebuiltWidth = [&](const char* name) {
        auto* rect = Item->GetUIComponent<UiTransform>(name);
        LayoutQueue::RebuildNow(rect);
        return rect ? rect->GetLocalRect().width : 0;
    };
    const float remark = rebuiltWidth("Des"), name = rebuiltWidth("Name");
    rebuiltWidth("Layout");
    // The remark counts twice to keep the name in the middle. A remark of 400 and a name of 300
    // need 1120; with a remark of 100 the sum is 520, and the minimum of 1018 holds.
    if (auto* frame = Item->GetUIComponent<UiTransform>("Selected"))
        frame->SetSize(0, std::max(2 * remark + name + kGap, kNarrowest));
}

void UILoginSelectCountry::OnInit()
{
    OnRelease("ConfirmBtn", "Click", {this, &UILoginSelectCountry::Confirm});
    const std::string located = LoginManager::GetStateNumeric();
    // The first usable row is chosen at once and gives way to the one with the located id. An
    // unknown location thus leaves the first row chosen.
    for (const auto& region : LoginManager::GetStateRegionList())
        if (const UILoginCountryItem item = AddItem(*region); !mCurrentItem.Item || item.Id == located)
            Select(item);
    ScrollToSelection();
}

UILoginSelectCountry::UILoginCountryItem UILoginSelectCountry::AddItem(const StateRegionInfo& region)
{
    const UILoginCountryItem item{region.Numeric, AddRow("UILoginCountryItem")};
    if (!item.Item)
        return item;
    if (auto* name = item.Item->GetUIComponent<tessel::Text>("Name"))
        name->SetText(tessel::ToUtf16(region.Name));
    RegisterButtonOnClickEvent(item.Item->GetGameObject("UILoginCountryItem"), [this, item] { Select(item); });
    item.SetSelected(false);
    return item;
}

void UILoginSelectCountry::Select(const UILoginCountryItem& item)
{
    // The former row is cleared before the new one is marked, so choosing the same row again
    // leaves it marked.
    mCurrentItem.SetSelected(false);
    mCurrentItem = item;
    mCurrentItem.SetSelected(true);
}

void UILoginSelectCountry::ScrollToSelection()
{
    const auto* list = Part<tessel::ScrollRect>("ScrollView");
    const auto* row = mCurrentItem.Item ? mCurrentItem.Item->GetOwner()->Get<UiTransform>() : nullptr;
    if (!list || !list->GetContent() || !row)
        return;
    // The rows were only just added; their positions must be settled before ScrollToRow reads
    // them.
    LayoutQueue::RebuildNow(list->GetContent());
    ScrollToRow(*list->GetContent(), *row);
}

void UILoginSelectCountry::Confirm()
{
    if (!mCurrentItem.Item)
        return Toast("str_login_select_country_isnull");
    LoginManager::SetStateRegion(mCurrentItem.Id); // a step that waits takes its own lock
    Destroy();
    ReportLogin("SetRegion", {mCurrentItem.Id});
}
