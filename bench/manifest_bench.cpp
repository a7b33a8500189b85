// The resource manifest at fifty thousand entries: reading, indexing, writing and asking it, beside the steps around
// them at every start (deciphering the file) and every hot update (unpacking it).
#include "engine/assets/pack_file.h"
#include "engine/data/cipher.h"
#include "engine/data/files.h"
#include "engine/data/gzip.h"
#include "engine/device/preferences.h"
#include "engine/scene/engine.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/resource_lookup.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <malloc.h>
#include <unistd.h>

namespace {

// Builds one large manifest text in memory and times what is done with it: deciphering, unpacking,
// reading, indexing, writing, finding a file and a whole start of the resource system. Text()
// makes the text once and the benchmarks share it; those that change it in place or move it away
// take a copy first. StartUp also writes it, enciphered and beside a list of long names, into a
// package in a temporary folder from which the engine is started.
constexpr int kEntries = 50'000;

// Two languages, three files in every second entry, a dependency tree, and an atlas in every hundredth.
const std::string& Text()
{
    static const std::string s_Text = [] {
        std::string text = "1.2.3\n2*zh*0*us*1000\n1*us\n" + std::to_string(kEntries) + "\n", needs, atlases;
        for (int i = 0; i < kEntries; ++i) {
            // The first three quarters are headed zh with 37,500 entries; the us heading comes
            // before entry 37,500 and announces the remaining 12,500.
            if (i == 0 || i == kEntries * 3 / 4)
                text += i == 0 ? "zh\n" + std::to_string(kEntries * 3 / 4) + "\n"
                               : "us\n" + std::to_string(kEntries / 4) + "\n";
            const std::string n = std::to_string(i), name = "ui_view_of_something_" + n;
            text += name + ".bundle|" + tessel::Digest::Md5Hex(name) + "|" + std::to_string(1000 + i) + "|";
            text +=
                i % 2 ? "1*" + name + ".prefab" : "3*" + name + ".prefab*" + name + ".mat*icons_" + n + ".spriteatlas";
            text += "|00|6|00\n";
            // Both needs have lower numbers than the entry itself, so there is no cycle: entry 7
            // needs 3 and 2. Entry 0 has none, hence the count of 49,999 in front of these lines.
            if (i > 0)
                needs += n + ":2*" + std::to_string(i / 2) + "*" + std::to_string(i / 3) + "\n";
            if (i % 100 == 0) {
                atlases += "icons_" + n + ".spriteatlas:50";
                for (int sprite = 0; sprite < 50; ++sprite)
                    atlases += "*icon_" + n + "_" + std::to_string(sprite);
                atlases += "\n";
            }
        }
        // The counts agree with what the loop wrote: 100,000 is 25,000 even entries with three
        // files plus 25,000 odd ones with one, and 500 is the number of atlas lines that follow.
        return text + std::to_string(kEntries - 1) + "\n" + needs + std::to_string(kEntries / 2) + "\n" +
               std::to_string(kEntries * 2) + "\n" + std::to_string(kEntries / 100) + "\n" + atlases;
    }();
    return s_Text;
}

void DecipherText(benchmark::State& state)
{
    std::string text = Text();
    // Works in place, so from the second pass on the input is the output of the pass before; the
    // length stays the same.
    for (auto _ : state)
        tessel::Cipher::Decipher(1, text.data(), text.size());
    state.counters["MB"] = double(text.size()) / 1e6;
}

void UnpackText(benchmark::State& state)
{
    const std::string packed = tessel::Gzip::Pack(Text());
    for (auto _ : state)
        benchmark::DoNotOptimize(tessel::Gzip::Unpack(packed, Text().size()));
}

void ReadText(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(ABManifestArgs::Read(Text()));
}

void ReadAndIndex(benchmark::State& state)
{
    size_t bytes = 0;
    for (auto _ : state) {
        state.PauseTiming();
        // Blocks that malloc takes from mmap are counted in hblkhd and not in uordblks, so both
        // are needed. Taken before the copy, so that text the manifest keeps is counted too.
        const size_t before = ::mallinfo2().uordblks + ::mallinfo2().hblkhd;
        std::string text = Text();
        state.ResumeTiming();
        auto manifest = ABManifest::ParseText(std::move(text));
        state.PauseTiming();
        bytes = ::mallinfo2().uordblks + ::mallinfo2().hblkhd - before;
        // Freed while the clock stands, and before the next pass takes its starting figure.
        manifest.reset();
        state.ResumeTiming();
    }
    state.counters["bytes/entry"] = double(bytes) / kEntries;
    state.counters["text/entry"] = double(Text().size()) / kEntries;
}

void WriteText(benchmark::State& state)
{
    auto manifest = ABManifest::ParseText(Text());
    for (auto _ : state)
        benchmark::DoNotOptimize(manifest->ToString());
}

void FindName(benchmark::State& state)
{
    auto manifest = ABManifest::ParseText(Text());
    std::vector<std::string> names;
    // Every seventh entry gives 7,143 names. They begin with UI where the manifest has ui, so each
    // query differs in case from its entry.
    for (int i = 0; i < kEntries; i += 7)
        names.push_back("UI_view_of_something_" + std::to_string(i) + ".prefab");
    size_t next = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(manifest->GetPath(names[next = next + 1 < names.size() ? next + 1 : 0]));
    state.SetItemsProcessed(state.iterations());
}

class Lookup : public ResourceLookup {
    void DelAssetInfo(AssetInfo&) override {}
    void DelABInfo(ABInfo&) override {}
    void AddAssetLoadTime(const std::string&, int64_t, bool) override {}
    std::string LoadAsset(const std::string&, LoadType, bool) override { return ""; }
};

// The resource system's start, the first one on an empty disk or a later one; the package lists all the files as its
// own.
void StartUp(benchmark::State& state)
{
    auto enciphered = [](std::string text) {
        tessel::Cipher::Encipher(ResourceConfig::s_LuaKey, text.data(), text.size());
        return text;
    };
    const std::string folder =
        std::filesystem::temp_directory_path() / ("manifest_bench_" + std::to_string(::getpid()));
    // The leading count covers the lines after it: two here and one for each of the 50,000
    // entries.
    std::string list = std::to_string(kEntries + 2) + "\n1.0;1.0\n1\n";
    auto manifest = ABManifest::ParseText(Text());
    for (size_t i = 0; i < manifest->Count(); ++i)
        list += manifest->At(i)->GetLongName() + "\n";
    const std::string text = enciphered(Text());
    list = enciphered(list);
    tessel::Files::WriteAtomic(folder + "/app",
                               tessel::PackFile::Write({{{}, "manifest", text}, {{}, "streamlist", list}}));
    tessel::Files::WriteAtomic(folder + "/app.main/AssetDataInfo", "");
    tessel::Engine::Start({.m_Package = folder + "/app", .m_Storage = folder});
    LogWrapper::SetLevel(LogWrapper::Level::Error);
    // This untimed start leaves its traces on the disk, so with argument 1 even the first timed
    // start is a later one.
    Lookup().StartUp();
    for (auto _ : state) {
        state.PauseTiming();
        // With argument 0 the preferences and the stream list are removed before each pass, which
        // makes every timed start a first one.
        if (state.range(0) == 0) {
            tessel::Preferences::DeleteAll();
            tessel::Files::DeleteFolder(ResourceConfig::StreamListPath());
        }
        auto lookup = std::make_unique<Lookup>();
        state.ResumeTiming();
        if (!lookup->StartUp())
            state.SkipWithError("the start failed");
        state.PauseTiming();
        lookup.reset();
        state.ResumeTiming();
    }
    tessel::Engine::Stop();
    tessel::Files::DeleteFolder(folder);
}

BENCHMARK(DecipherText)->Unit(benchmark::kMillisecond);
BENCHMARK(UnpackText)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadText)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadAndIndex)->Unit(benchmark::kMillisecond);
BENCHMARK(WriteText)->Unit(benchmark::kMillisecond);
BENCHMARK(FindName);
BENCHMARK(StartUp)->ArgName("later")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

} // namespace
