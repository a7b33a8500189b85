// Cue sheets with their wave banks, sound projects and movies: read, and played for some frames. An input is one file,
// or the list of a sheet and its bank.
#include "engine/audio/cue_player.h"
#include "engine/audio/cue_sheet.h"
#include "engine/audio/media.h"
#include "engine/audio/media_log.h"
#include "engine/audio/movie_player.h"
#include "engine/audio/register.h"
#include "engine/data/json.h"
#include "engine/scene/engine.h"
#include "engine/scene/scene_object.h"
#include "tests/fixtures/fuzzing.h"

using namespace tessel;
using Fuzzing::MemoryFile;

namespace {

// The steps reach from a frame in which no time passes to one of 100 s, which jumps past the end
// of anything shorter.
void RunFrames()
{
    for (const float seconds : {0.0f, 0.02f, 0.6f, 100.0f})
        Engine::RunFrame(seconds);
}

void PlaySheet(const std::string& sheetPath, const std::string& bankPath)
{
    const auto sheet = CueSheet::Load(sheetPath, bankPath);
    if (!sheet)
        return;
    CuePlayer player;
    player.AttachFader();
    player.SetFadeOut(500);
    // Every cue is tried without and with looping. A looped sound does not run out, so the check
    // at the end depends on Stop.
    for (const CueInfo& cue : sheet->Cues())
        for (const bool loop : {false, true}) {
            player.SetCue(sheet, cue.m_Name);
            player.SetLoop(loop);
            player.Start();
        }
    RunFrames();
    for (const auto& playback : player.Playbacks())
        playback->TimeMs();
    player.Stop(false);
    // The fade-out of 500 ms needs time to pass, and the 0.6 s frame alone outlasts it. The player
    // is still in scope at the check, so its destructor cannot be what ends the cues.
    RunFrames();
    Fuzzing::Require(sheet->IsUnused(), "every cue ends when it is stopped");
}

void PlayMovie(const std::string& path)
{
    auto* object = new SceneObject("Movie");
    for (const bool loop : {false, true}) {
        // No call of Play is needed: PlayOnStart is true by default, so OnStart begins the movie.
        auto* player = (new SceneObject("Player"))->Add<MoviePlayer>();
        player->GetTransform()->SetParent(object->GetTransform(), false);
        player->SetPath(path);
        player->SetLoop(loop);
        // The subtitle in the movie seed is on channel 2; the default channel 0 would never show
        // it.
        player->SetSubtitleChannel(2);
    }
    RunFrames();
    DestroyNow(object);
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv)
{
    Engine::Start({.m_VirtualClock = true});
    RegisterAudio();
    // The lengths in the seeds agree with their waves: 11025 samples at 44100 are 250 ms, and
    // 2646000 are 60000 ms.
    Fuzzing::Begin(argc, argv,
                   {R"({"Controls":["intensity"]})",
                    R"({"Cues":[{"Name":"click","LengthMs":250,"Wave":{"Samples":11025,"Rate":44100}}]})",
                    R"([{"Cues":[{"Name":"song","LengthMs":60000,"Streamed":true}]},
                        {"Waves":[{"Name":"song","Samples":2646000,"Rate":44100}]}])",
                    R"({"LengthMs":4000,"Subtitles":[{"Channel":2,"FromMs":500,"ToMs":1500,"Text":"Hello"}]})"},
                   {"Controls", "Cues", "Name", "LengthMs", "Wave", "Samples", "Rate", "Streamed", "Waves", "Subtitles",
                    "Channel", "FromMs", "ToMs", "Text", "song"});
    return 0;
}

extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t room, unsigned seed)
{
    return Fuzzing::JsonMutator(seed).Mutate(data, size, room);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const std::string text(data, data + size);
    // Text that does not parse becomes an empty Value and takes the else branch, where the loaders
    // still get it unchanged.
    const Value value = Json::Parse(text).value_or(Value());
    if (auto* pair = value.As<List>(); pair && pair->size() == 2) {
        // Both temporary files live until the end of this statement, so their paths hold for the
        // whole of PlaySheet.
        PlaySheet(MemoryFile(Json::Write(pair->front())).Path(), MemoryFile(Json::Write(pair->back())).Path());
    } else {
        const MemoryFile file(text);
        Media::RegisterProject(file.Path());
        PlaySheet(file.Path(), "");
        PlayMovie(file.Path());
    }
    // Emptied here so that no records pass from one input to the next.
    MediaLog::Take();
    return 0;
}
