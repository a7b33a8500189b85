/*
 * Lists the zones that LoginManager knows, marks one of them and caches its id when the player
 * confirms. OnInit builds the rows with AddItem, marks the first recommended zone or else the
 * first of all, and then scrolls to it. That first choice and the player's taps both go through
 * Select, so mCurrentItem is all that Confirm has to read.
 */
#include "src/login/screens/ui_login_select_zone.h"

#include "engine/ui/scroll_rect.h"
#include "engine/ui/text.h"
#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/net/message/bulletin_zone_info.h"

#include <algorithm>

namespace {

constexpr int32_t kRecommended = 2; // as a zone's type

void Write(UIView& row, const char* label, const std::string& text)
{
    if (auto* found = row.GetUIComponent<tessel::Text>(label))
        found->SetText(tessel::ToUtf16(text));
}

// Just as far down as makes the row whole: further, the panel would be empty below the last one.
void ScrollDownTo(const UIView& row)
{
    const auto* scroll = row.GetOwner()->GetInParents<tessel::ScrollRect>();
    tessel::UiTransform* content = scroll ? scroll->GetContent() : nullptr;
    const tessel::UiTransform* view = scroll ? scroll->GetView() : nullptr;
    if (!content || !view || !row.GetTransform()->IsChildOf(content))
        return;
    // Both edges are in the view's coordinates, where up is positive. With the view's lower edge
    // at -300 and the row's at -380, 80 are hidden and the content moves up by 80.
    const float lowerEdge = tessel::CornersOf(tessel::PlaceWithin(*view, *row.GetTransform()))[0].y;
    const float hidden = view->GetLocalRect().y - lowerEdge;
    if (hidden > 0)
        content->SetAnchoredPosition(content->GetAnchoredPosition() + tessel::Vec2(0, hidden));
}

} // namespace

void UILoginSelectZone::OnInit()
{
    OnRelease("ConfirmBtn", "Click", {this, &UILoginSelectZone::Confirm});
    const auto& zones = LoginManager::GetZoneInfo();
    const auto recommended = std::ranges::find(zones, kRecommended, &bulletin_zone_info::type);
    // Pointers are compared, not ids. zones[0] is read only inside the loop, so an empty list is
    // not indexed and simply leaves nothing selected.
    for (const auto& zone : zones)
        if (const UILoginZoneItem item = AddItem(*zone); zone == (recommended == zones.end() ? zones[0] : *recommended))
            Select(item);
    if (tessel::SceneObject* list = Part("Content")) {
        tessel::LayoutQueue::RebuildNow(list->Get<tessel::UiTransform>()); // it gives the names their room
        std::ranges::for_each(list->AllInChildren<tessel::Text>(), MarkCut);
        if (mCurrentItem.Item)
            ScrollDownTo(*mCurrentItem.Item);
    }
}

UILoginSelectZone::UILoginZoneItem UILoginSelectZone::AddItem(const bulletin_zone_info& zone)
{
    UIView* row = AddRow("UILoginZoneItem");
    // The empty item has the Id 0, which Confirm answers with a toast.
    if (!row)
        return {};
    const UILoginZoneItem item{zone.id, row, row->GetGameObject("Selected")};
    UIView::SetActive(item.mSelectedGo.Get(), false);
    Write(*row, "Name", zone.zone_name);
    Write(*row, "Des", zone.type == kRecommended ? GetString("str_login_select_zone_recommend_tips") : "");
    RegisterButtonOnClickEvent(row->GetGameObject("UILoginZoneItem"), [this, item] { Select(item); });
    return item;
}

void UILoginSelectZone::Select(const UILoginZoneItem& item)
{
    // The old mark goes off first: in the other order, a second tap on the same row would leave it
    // unmarked.
    UIView::SetActive(mCurrentItem.mSelectedGo.Get(), false);
    mCurrentItem = item;
    UIView::SetActive(mCurrentItem.mSelectedGo.Get(), true);
}

void UILoginSelectZone::Confirm()
{
    if (mCurrentItem.Id <= 0)
        return Toast("str_login_select_zone_isnull");
    Destroy();
    LoginManager::CacheZoneId(mCurrentItem.Id);
    ReportLogin("SetZone", {std::to_string(mCurrentItem.Id)});
}
