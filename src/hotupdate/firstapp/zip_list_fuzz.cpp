// A server's list of first-application zips behind its cipher: read, compared with the disk, and written again.
#include "engine/scene/engine.h"
#include "src/base/bytes/lua_dll.h"
#include "src/hotupdate/download/download_manager.h"
#include "src/hotupdate/firstapp/config_data.h"
#include "tests/fixtures/fuzzing.h"
#include "tests/fixtures/game_folder.h"

#include <filesystem>

using namespace HotUpdate;
using Fuzzing::Require;

namespace {

// Encrypts the plain text before parsing, so that changed bytes reach the line parser as they are
// instead of being scrambled by the cipher.
std::shared_ptr<ConfigData> Read(std::string text)
{
    LuaDLL::encry_encrypt(ResourceConfig::s_LuaKey, text, 0, int32_t(text.size()));
    return ConfigData::Parse(std::move(text));
}

} // namespace

// libFuzzer calls this once before the first input. The folder is static because the engine goes
// on using its paths after the return.
extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv)
{
    static GameFolder s_Phone;
    tessel::Engine::Start({.m_Package = s_Phone.Package(), .m_Storage = s_Phone.Storage(), .m_VirtualClock = true});
    std::vector<ZipInfoPtr> zips;
    // Flags 0 to 3 cover each mix of downloaded (1) and unzipped (2).
    for (uint8_t flags = 0; flags < 4; ++flags)
        zips.push_back(std::make_shared<ZipInfo>(std::to_string(flags) + ".zip", MD5UInt(), 1000, flags, 3));
    Fuzzing::Begin(argc, argv, {ConfigData(Version::Parse("1.2.3"), zips).ToString()},
                   {"|", "\r\n", "/../", "-1", "255", "2147483647", "4294967295", "9223372036854775807"});
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const auto list = Read({data, data + size});
    if (!list)
        return 0;
    for (const ZipInfoPtr& zip : list->GetAllZipFiles()) // before Init, which deletes files
        for (const auto& step : std::filesystem::path(DownloadManager::PathOf("zips", *zip)))
            Require(step != "..", "no zip leads out of its folder");
    // These calls may change the zips' state; the text compared below is therefore the one after
    // them, as a later start would find it.
    list->Init();
    list->CheckLocalAndGetUnDownloadFiles();
    list->GetDownloadedZipFiles();
    list->GetTotalDownloadedSize();
    // Reading the saved text and writing it again must give the same text, or state would change
    // from start to start.
    const auto saved = Read(list->ToString());
    Require(saved && saved->ToString() == list->ToString(), "the next start reads what is saved");
    return 0;
}
