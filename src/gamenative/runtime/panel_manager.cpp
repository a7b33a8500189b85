/*
 * Keeps the open panels in a map of references, at most one to a name. CreatePanel has
 * AssetManager make the instance, and Keep then files it, or destroys it when the name is taken.
 * ClosePanel and DestroyAll take the entry out first and destroy the object after; Forget drops an
 * entry and leaves its object alone.
 */
#include "src/gamenative/runtime/panel_manager.h"

#include "src/gamenative/runtime/asset_manager.h"
#include "src/gamenative/runtime/qovagn_logger.h"

void PanelManager::Init()
{
    _panelDict.clear();
}

void PanelManager::DestroyAll()
{
    QOVAGNLogger::LogWarning("----------PanelManager::DestroyAll!!!");
    // The map is already empty when the first panel goes, so a Forget or ClosePanel that this sets
    // off finds nothing and cannot upset the loop.
    for (const auto& [name, instance] : std::exchange(_panelDict, {})) {
        if (instance)
            instance->SetActive(false); // this frame is yet to be drawn, and their pictures end now
        tessel::Destroy(instance.Get());
    }
}

void PanelManager::CreatePanel(const std::string& name, std::function<void(SDK_STATUS)> onResult,
                               const std::string& bundleName)
{
    AssetManager::GetPanelGameObject(
        name, [name, onResult = std::move(onResult)](tessel::SceneObject* instance) { onResult(Keep(name, instance)); },
        bundleName);
}

SDK_STATUS PanelManager::Keep(const std::string& name, tessel::SceneObject* instance)
{
    if (!instance)
        return SDK_STATUS::AssetNotExists;
    // A new name yields an empty reference, which counts as free.
    tessel::Ref<tessel::SceneObject>& panel = _panelDict[name];
    if (panel) {
        QOVAGNLogger::LogError("已经存在同名面板。 " + name);
        tessel::Destroy(instance);
        return SDK_STATUS::PanelAlreadyExists;
    }
    panel = instance;
    instance->SetActive(true);
    return SDK_STATUS::Success;
}

tessel::SceneObject* PanelManager::GetPanel(const std::string& name)
{
    const auto found = _panelDict.find(name);
    return found == _panelDict.end() ? nullptr : found->second.Get();
}

void PanelManager::Forget(const tessel::SceneObject* panel)
{
    std::erase_if(_panelDict, [&](const auto& open) { return open.second == panel; });
}

void PanelManager::ClosePanel(const std::string& name)
{
    QOVAGNLogger::Log("ClosePanel : " + name);
    if (const auto panel = _panelDict.extract(name)) {
        QOVAGNLogger::Log("find panel and close panel : " + name);
        tessel::Destroy(panel.mapped().Get());
    }
}
