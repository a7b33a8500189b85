// A server's manifest behind its cipher: read, asked, written again, and merged with a good one. The same text as a
// package's own list.
#include "engine/scene/engine.h"
#include "src/resource/manifest/ab_manifest.h"
#include "src/resource/manifest/stream_list.h"
#include "tests/fixtures/fuzzing.h"
#include "tests/fixtures/game_folder.h"
#include "tests/fixtures/launch_sources.h"

#include <filesystem>

using Fuzzing::Require;

namespace {

// Filled once at start-up and then only read. Each run parses it anew, so that a merge in one run
// leaves nothing behind for the next.
std::string s_Good;

// Asks for everything that the entry's name leads to. The answers are dropped, since the calls
// just have to survive odd input; the file path alone is checked.
void AskAbout(const ABManifest& manifest, const FileMeta& meta)
{
    const std::string name = meta.Name();
    manifest.GetDepend(name);
    manifest.GetDepended(name);
    manifest.GetOffset(name);
    meta.EachFile([&](std::string_view file) {
        manifest.GetSize(std::string(file));
        manifest.GetAtlasOf(std::string(file));
    });
    bool isStream = false;
    // Goes through the path part by part, so "x/../y" fails while a name such as "a..b" passes.
    for (const auto& step : std::filesystem::path(manifest.GetFilePath(name, isStream, true)))
        Require(step != "..", "no entry leads out of its folder");
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv)
{
    // Static, because the engine is started on this folder and the runs come after this function
    // has returned.
    static GameFolder s_Phone;
    tessel::Engine::Start({.m_Package = s_Phone.Package(), .m_Storage = s_Phone.Storage(), .m_VirtualClock = true});
    s_Good = Content::Make({{"pack.json", R"({ "Languages": ["us", "de"] })"},
                            {"bundles/a/a.prefab", R"({ "template": "b.prefab" })"},
                            {"bundles/b/b.prefab", "{}"},
                            {"bundles/b/icons.spriteatlas", R"({ "Sprites": [ { "Name": "coin" } ] })"},
                            {"localization/de/files/flag.txt", "x"},
                            {"lua/launch.lua", ""}})
                 .m_Manifest;
    Fuzzing::Begin(argc, argv,
                   {s_Good, Content::Make(LaunchSources()).m_Manifest,
                    "4\n1.0.0;1.0.1;1;1.0.0.0\n7\n0123456789abcdef0123456789abcdef@a.bundle\nmanifest\n"},
                   {"|", "*", ":", "\r\n", "|00", "/../", "-1", "255", "65536", "2147483647", "4294967295", ".lua"});
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const std::string text(data, data + size);
    // May be null, as the list has stricter needs for its first line. It is handed to SetSources
    // below in either case.
    const auto shipped = StreamList::Parse(text);
    const auto server = ABManifest::ParseText(text);
    if (!server)
        return 0;
    for (size_t i = 0; i < server->Count(); ++i)
        AskAbout(*server, *server->At(i));
    std::map<std::string, std::string> scripts;
    server->GetNames(".lua", scripts);

    const auto local = ABManifest::ParseText(s_Good);
    local->SetSources(nullptr, shipped);
    local->Diff(*server, true);
    bool hasPatchDelete = false;
    std::map<std::string, FileMetaPtr> toDelete;
    local->Merge(*server, hasPatchDelete, toDelete);
    // Saves and reads back the merged manifest. It must have as many entries as the server's: what
    // the good one had before may neither add to them nor hide any.
    const auto saved = ABManifest::ParseText(local->ToString());
    Require(saved && saved->Count() == server->Count(), "the next start can read what is saved");
    // The input's length picks the flag, so both values are tried and the same input repeats the
    // same run.
    saved->MergeApp(*ABManifest::ParseText(s_Good), size % 2);
    return 0;
}
