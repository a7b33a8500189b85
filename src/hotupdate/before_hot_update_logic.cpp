/*
 * Shows the configured servers in a recycling list and asks for consent in message boxes before
 * the start goes on. InitUI runs first in OnInit, because the list it looks up is filled right
 * after. The choice is kept as a data index in m_Selected, and both the row callback and the click
 * handler paint the highlight from it. OnBtnOK opens the question, OnAgreed the confirmation, and
 * only that one calls Continue; a refusal quits the game.
 */
#include "src/hotupdate/before_hot_update_logic.h"

#include "src/app/engine_game_helper.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/log/progress_line.h"
#include "src/ui/core/input/ui_event_trigger_listener.h"
#include "src/ui/core/ui_helper.h"
#include "src/ui/core/ui_view.h"

BeforeHotUpdateLogic::~BeforeHotUpdateLogic()
{
    // A picker made later may have taken the place; that one must stay reachable.
    if (m_Instance == this)
        m_Instance = nullptr;
}

void BeforeHotUpdateLogic::OnInit()
{
    ProgressLine::Log("BeforeHotUpdateLogic.OnInit ");
    InitUI();
    m_BulletinCfgArray = EngineGameHelper::GetBulletinConfig().value_or(std::vector<BulletinConfigInfo>());
    const auto count = int32_t(m_BulletinCfgArray.size());
    // Rounded up, so that an odd last entry still gets a row: 5 servers give (5 + 2 - 1) / 2 = 3
    // rows.
    if (count > 0 && m_ScrollView)
        m_ScrollView->InitListView((count + ITEM_COUNT_PER_ROW - 1) / ITEM_COUNT_PER_ROW,
                                   {this, &BeforeHotUpdateLogic::OnGetItemByIndex}, std::nullopt);
}

void BeforeHotUpdateLogic::InitUI()
{
    m_UI = UIHelper::GetGameObject(UI_NAME);
    auto* view = m_UI ? m_UI->Get<UIView>() : nullptr;
    // m_ScrollView stays null then, and OnInit leaves the list alone.
    if (!view)
        return LogWrapper::LogError("BeforeHotUpdateLogic: no view in ", UI_NAME);
    csUIManager->SetUI(m_UI->GetTransform());
    m_ScrollView = view->GetUIComponent<UIDynamicScrollView>("ServerList");
    m_BtnObj = view->GetGameObject("ButtonOK");
    if (m_BtnObj)
        UIEventTriggerListener::Get(m_BtnObj.Get())->onClick.Add({this, &BeforeHotUpdateLogic::OnBtnOK});
    if (auto* title = view->GetUIComponent<tessel::Text>("Title"))
        title->SetText(u"热更前UI");
}

UIDynamicScrollViewItem* BeforeHotUpdateLogic::OnGetItemByIndex(UIDynamicScrollView* listView, int32_t rowIndex)
{
    UIDynamicScrollViewItem* item = rowIndex < 0 ? nullptr : listView->NewListViewItem("RowItem");
    auto* row = item ? item->GetOwner()->Get<UIServerItemRow>() : nullptr;
    if (!row)
        return nullptr;
    // A recycled row comes back with the flag set, so it is given the click handler only once.
    if (!std::exchange(item->IsInitHandlerCalled, true))
        row->Init({this, &BeforeHotUpdateLogic::SelectServerItem});
    // Row 2 begins with entry 4.
    size_t index = size_t(rowIndex) * ITEM_COUNT_PER_ROW;
    for (const auto& entry : row->mItemList) {
        const bool exists = index < m_BulletinCfgArray.size();
        if (exists && entry) {
            entry->SetItemData(m_BulletinCfgArray[index], int32_t(index));
            entry->DisableWhenSelected(false);
            entry->ShowSelected(entry->DataIndex == m_Selected);
        }
        // Of 5 servers the last row has entry 4 but no entry 5: that place is hidden, and shown
        // again when the row is reused for two servers.
        UIHelper::SetActive(entry.Get(), exists);
        ++index;
    }
    return item;
}

void BeforeHotUpdateLogic::SelectServerItem(int32_t selectedDataIndex)
{
    m_Selected = std::max(selectedDataIndex, 0);
    // Only the rows on screen are repainted; the others get their highlight in OnGetItemByIndex
    // when they scroll in. A place whose entry is gone is skipped.
    for (int32_t i = 0; i < m_ScrollView->ShownItemCount(); ++i)
        for (const auto& entry : m_ScrollView->GetShownItemByIndex(i)->GetOwner()->Get<UIServerItemRow>()->mItemList)
            if (entry)
                entry->ShowSelected(entry->DataIndex == m_Selected);
}

void BeforeHotUpdateLogic::OnBtnOK(tessel::SceneObject*)
{
    // The list is hidden apart from the view, which is why ShowUI switches on both.
    UIHelper::SetActive(m_ScrollView.Get(), false);
    csUIManager->ShowMessageBox(CSUI::PopupPriority::Normal, CSUI::PopupMsgBoxType::OKCancel, "数据传输",
                                "数据会被传输到EEA地区之外，是否同意。若不同意会无法提供服务", "同意", "退出",
                                CSUI::kMiddleCenter, {this, &BeforeHotUpdateLogic::OnAgreed},
                                [this](tessel::SceneObject*) { QuitGame(); });
}

void BeforeHotUpdateLogic::OnAgreed(tessel::SceneObject*)
{
    csUIManager->ShowToast("您选择了同意");
    csUIManager->ShowMessageBox(CSUI::PopupPriority::Normal, CSUI::PopupMsgBoxType::OK, "", "您选择了同意", "确认",
                                CSUI::kMiddleCenter, [this](tessel::SceneObject*) {
                                    HideUI();
                                    Continue();
                                });
}

void BeforeHotUpdateLogic::ShowUI()
{
    UIHelper::SetActive(m_UI.Get(), true);
    UIHelper::SetActive(m_ScrollView.Get(), true);
}

void BeforeHotUpdateLogic::HideUI()
{
    UIHelper::SetActive(m_UI.Get(), false);
}

void BeforeHotUpdateLogic::OnDispose()
{
    ProgressLine::Log("BeforeHotUpdateLogic.OnDispose ");
    // Nothing is left to take down when the prefab was not found or this ran before.
    if (!m_UI)
        return LogWrapper::LogError("[CSUI] BeforeHotUpdateLogic.Dispose, return, gameobject is null");
    if (m_BtnObj)
        UIEventTriggerListener::Get(m_BtnObj.Get())->onClick.Remove({this, &BeforeHotUpdateLogic::OnBtnOK});
    UIHelper::DestroyGameObject(m_UI.Get());
    m_UI = nullptr;
}

void BeforeHotUpdateLuaProxy::ShowUI()
{
    if (BeforeHotUpdateLogic::Instance())
        BeforeHotUpdateLogic::Instance()->ShowUI();
}
