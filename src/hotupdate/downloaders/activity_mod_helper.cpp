/*
 * Keeps the numbers of downloaded activities as one text in the local database. Each change reads
 * the text, alters the list and writes it back whole, so nothing is cached but the key.
 */
#include "src/hotupdate/downloaders/activity_mod_helper.h"

#include "engine/data/text.h"
#include "src/app/local_db.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/settings/localization.h"

std::string ActivityModHelper::GetDownloadActivityDBKey()
{
    static const std::string s_DownloadActivityDBKey =
        "HotUpdateCfgDownloadedActivityKey" + Localization::s_CurLanguage;
    return s_DownloadActivityDBKey;
}

std::vector<uint16_t> ActivityModHelper::ActivityModCollection(const std::string& text)
{
    std::vector<uint16_t> ids;
    uint16_t id = 0;
    // A number counts only once its bar is reached: "12|7|" gives 12 and 7, "12|7" just 12. Values
    // above 65535 wrap round in uint16_t.
    for (const char c : text) {
        if (c == '|')
            ids.push_back(std::exchange(id, 0));
        else
            id = uint16_t(id * 10 + (c - '0'));
    }
    return ids;
}

std::vector<uint16_t> ActivityModHelper::GetDownloadedActivityModList()
{
    std::vector<uint16_t> ids = ActivityModCollection(LocalDB::GetString(GetDownloadActivityDBKey(), ""));
    // Activity 0 is added on reading and never stored.
    ids.insert(ids.begin(), 0);
    return ids;
}

std::set<uint16_t> ActivityModHelper::GetDownloadedActivityModSet()
{
    const std::vector<uint16_t> ids = GetDownloadedActivityModList();
    return {ids.begin(), ids.end()};
}

void ActivityModHelper::NotifyDownloadedActivityModFlag(uint16_t id, bool flag)
{
    if (id == 0) {
        LogWrapper::LogError("0是默认，永远的ture");
        return;
    }
    std::vector<uint16_t> ids = ActivityModCollection(LocalDB::GetString(GetDownloadActivityDBKey(), ""));
    // Already as wanted: a repeated number keeps its place and nothing is written.
    if ((std::find(ids.begin(), ids.end(), id) != ids.end()) == flag)
        return;
    flag ? ids.push_back(id) : void(std::erase(ids, id));
    std::string text;
    for (const uint16_t each : ids)
        text += std::to_string(each) + "|";
    LogWrapper::LogInfo(tessel::Format("修改活动ID{0}后 {1}", id, text));
    LocalDB::SetString(GetDownloadActivityDBKey(), text);
}
