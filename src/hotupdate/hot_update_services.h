// Everything that one run of the hot update needs.
#pragma once
#include "src/hotupdate/download/download_service.h"
#include "src/hotupdate/downloaders/app_download_service.h"
#include "src/hotupdate/firstapp/first_app_processor.h"
#include "src/hotupdate/manifest_service.h"

namespace HotUpdate {

// In an order in which each finds what it uses.
struct HotUpdateServices {
    explicit HotUpdateServices(std::shared_ptr<ICSCallBackInterface> screen)
        : m_Screen(std::move(screen)), m_Manifest(m_Version, *m_Screen), m_Config(m_Version, *m_Screen)
    {
    }

    std::shared_ptr<ICSCallBackInterface> m_Screen;
    VersionService m_Version;
    ManifestService m_Manifest;
    ConfigService m_Config;
    DownloadService m_Download;
    std::unique_ptr<UnZipService> m_UnZip;
    std::unique_ptr<FirstAppProcessor> m_FirstApp;     // none until the versions allow an update
    std::unique_ptr<AppDownloadService> m_AppDownload; // only when the application itself is out of date
};

} // namespace HotUpdate
