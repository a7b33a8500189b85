#include "src/hotupdate/downloaders/damage_repairer.h"

#include "src/app/engine_game_helper.h"
#include "src/resource/resource_manager.h"

void DamageRepairer::Update()
{
    if (m_Downloader && m_Downloader->IsAtWork())
        return;
    m_Downloader = nullptr;
    const auto& manifest = ResourceManager::Instance()->LocalManifest();
    if (!manifest || !manifest->HasForgotten() || !InGameDownloader::CanDownload() ||
        EngineGameHelper::GetNetworkConnectedState() != 2) // nobody is asked: not over mobile data
        return;
    const std::vector<FileMetaPtr> damaged = manifest->TakeForgotten();
    m_Downloader = std::make_unique<Downloader>();
    m_Downloader->StartDownload({damaged.begin(), damaged.end()});
}
