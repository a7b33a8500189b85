// Owns the list of first-application zips: loads it, replaces a stale one by the server's, and keeps the flag that says
// that the whole step is done.
#pragma once
#include "engine/core/routine.h"
#include "src/hotupdate/firstapp/config_data.h"

#include <set>

namespace HotUpdate {

class VersionService;
struct ICSCallBackInterface;

class ConfigService {
public:
    static constexpr const char* FIRST_APP_FINISH_DB_KEY = "FirstAppFinish";

    ConfigService(VersionService& versionService, ICSCallBackInterface& callback)
        : m_VersionService(versionService), m_CallBack(callback)
    {
    }
    // In a task. When the list cannot be had, the player is told, and it never ends.
    tessel::Routine Init();
    const std::shared_ptr<ConfigData>& Config() const { return m_Config; } // none before Init has ended
    bool IsNew() const { return m_IsNew; }                                 // Init fetched it
    static void Distrust(); // the server has not got what the list names: the next Init fetches it anew

    bool MarkDownloaded(const std::string& name);             // false for an unknown name
    bool MarkUnZipped(const std::vector<std::string>& names); // one save for all of them; false: also not saved
    void Update(float delta);                                 // every frame, for the list's timed save; milliseconds
    bool SaveImmediately() { return m_Config && m_Config->SaveImmediately(); }

    static bool HasFirstAppDone();
    static void SetFirstAppUpdateFinish();
    // Deletes every file below it; folders stay.
    static void CleanDir(const std::string& path, const std::string& reason, const std::set<std::string>& keep = {});

private:
    tessel::Routine RequestServerConfig(std::string reason);
    std::string LoadLocal(const std::string& url); // why the server's list is needed; empty: it is not
    std::string TakeTemporary();                   // left by a save that did not end; answers likewise
    bool TakeServerConfig(std::string bytes);

    VersionService& m_VersionService;
    ICSCallBackInterface& m_CallBack;
    std::shared_ptr<ConfigData> m_Config;
    float m_Time = 0; // milliseconds since the last look at the timed save
    bool m_IsNew = false;
};

} // namespace HotUpdate
