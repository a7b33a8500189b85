// Fetches again, while the game runs, what was found damaged when it was loaded. What does not come the next start
// fetches before the game.
#pragma once
#include "src/hotupdate/downloaders/in_game_downloader.h"

class DamageRepairer {
public:
    void Update(); // every frame

private:
    struct Downloader : InGameDownloader {
        using InGameDownloader::StartDownload;
        bool IsAtWork() const { return m_DownloadService->State() == HotUpdate::DownloadServiceState::Work; }
    };
    std::unique_ptr<Downloader> m_Downloader; // none: there is nothing to do
};
