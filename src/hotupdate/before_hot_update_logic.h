// The server picker: lists the version servers and asks whether the player's data may leave his region. It can be given
// to HotUpdateManager::WaitFor in place of the login screens.
#pragma once
#include "src/hotupdate/before_hot_update_abstract.h"
#include "src/hotupdate/ui_server_item.h"
#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"

class BeforeHotUpdateLogic : public BeforeHotUpdateAbstract {
public:
    static constexpr const char* UI_NAME = "UIBeforeHotUpdate.prefab";
    static constexpr int32_t ITEM_COUNT_PER_ROW = 2;

    BeforeHotUpdateLogic() { m_Instance = this; }
    ~BeforeHotUpdateLogic() override;
    static BeforeHotUpdateLogic* Instance() { return m_Instance; } // the latest one, or none

    void ShowUI();
    void HideUI();

protected:
    void OnInit() override;
    void OnDispose() override;

private:
    void InitUI();
    UIDynamicScrollViewItem* OnGetItemByIndex(UIDynamicScrollView* listView, int32_t rowIndex);
    void SelectServerItem(int32_t selectedDataIndex);
    void OnBtnOK(tessel::SceneObject*);
    void OnAgreed(tessel::SceneObject*);

    inline static BeforeHotUpdateLogic* m_Instance = nullptr;
    std::vector<BulletinConfigInfo> m_BulletinCfgArray;
    int32_t m_Selected = -1; // rows are recycled: they cannot remember it
    tessel::Ref<tessel::SceneObject> m_UI, m_BtnObj;
    tessel::Ref<UIDynamicScrollView> m_ScrollView;
};

struct BeforeHotUpdateLuaProxy {
    static void ShowUI(); // of the server picker, when there is one
};
