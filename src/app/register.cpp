/*
 * Puts the application's classes and the start-type enum within reach of scripts through the
 * engine's type descriptions. RegisterApp calls one describing function per class and adds
 * EGameStartType itself; the local database is described as a set of static functions. Its text
 * getter alone goes through an adapter, because a script may pass no default.
 */
#include "src/app/register.h"

#include "engine/core/type.h"
#include "src/app/app_config_info.h"
#include "src/app/device_info_hub.h"
#include "src/app/engine_game_helper.h"
#include "src/app/i_game_main.h"
#include "src/app/local_db.h"

static std::optional<std::string> GetStringOrNone(const std::string& key, const std::optional<std::string>& fallback)
{
    // No stored text equals both probes.
    std::string text = LocalDB::GetString(key, "");
    // A missing key hands back the default, so the two reads differ ("" against "?") and the
    // fallback is returned, which may be none. A stored "?" or a stored empty text reads the same
    // both times and counts as present.
    return text == LocalDB::GetString(key, "?") ? std::move(text) : fallback;
}

void DescribeLocalDB()
{
    tessel::Describe<LocalDB>("LocalDB")
        .Static("GetInt", &LocalDB::GetInt)
        .Static("GetFloat", &LocalDB::GetFloat)
        .Static("GetString", GetStringOrNone) // the default may be nil
        .Static("SetInt", &LocalDB::SetInt)
        .Static("SetFloat", &LocalDB::SetFloat)
        .Static("SetString", &LocalDB::SetString)
        .Static("HasKey", &LocalDB::HasKey)
        .Static("Delete", &LocalDB::Delete)
        .Static("ClearDB", &LocalDB::ClearDB);
}

void RegisterApp()
{
    DescribeVersion();
    DescribeAppConfigInfo();
    DescribeLocalDB();
    DescribeEngineGameHelper();
    DescribeDeviceInfoHub();
    tessel::Describe<EGameStartType>("EGameStartType")
        .Constant("Normal", EGameStartType::Normal)
        .Constant("UITest", EGameStartType::UITest)
        .Constant("ResourceTest", EGameStartType::ResourceTest)
        .Constant("StoryViewer", EGameStartType::StoryViewer)
        .Constant("SkillEditor", EGameStartType::SkillEditor)
        .Constant("BattleSmokingTest", EGameStartType::BattleSmokingTest)
        .Constant("StoryViewer3D", EGameStartType::StoryViewer3D);
}
