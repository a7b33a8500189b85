// Each measure of the soak can fail: it sees what a careless script keeps.
#include "engine/render/camera.h"
#include "engine/render/command_buffer.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "tests/soak/soak_test_base.h"

using namespace tessel;
using testing::HasSubstr;

namespace {

using SoakCensus = Soak;

// Keeps something of each kind between two censuses and expects every one of them to be reported.
TEST_F(SoakCensus, SeesEachKindOfThingAndEachHeap)
{
    StartPanels();
    const Census before = SettledCensus();
    // A global holds these, so the collections in Take cannot free them. The string of 200,000
    // bytes lifts its heap well over the slack of 100,000 asked for below.
    Run(R"(kept = { ResourceLoader.New():SyncLoadAsset("ChatPanel.prefab", LoadType.SceneObject),
                    ResourceLoader.New():SyncLoadAsset("soak_hit.sound", LoadType.Asset), ("x"):rep(200000) })");
    RunInPanels("kept = ('x'):rep(200000)");
    (new Material)->SetName("Paint");
    (new Mesh)->SetName("Stone");
    RenderTexture::Take({.m_Width = 4, .m_Height = 4});
    CommandBuffer glow("Glow");
    Camera::All().at(0)->AddCommands(CameraEvent::BeforeImageEffects, &glow);
    // Lies outside both script heaps, and has to live until the second census for the program's
    // own heap to show it.
    const std::string block(2'000'000, 'x');

    const Census after = SettledCensus();
    for (const char* thing : {"object ChatPanel", "component UIRichText", "load handle ChatPanel", "soak_sounds.bundle",
                              "asset Material Paint", "asset Mesh Stone", "pooled textures: 1", "command list Glow"})
        EXPECT_THAT(after.ThingsBeyond(before), HasSubstr(thing));
    for (const char* heap : {"the game's scripts", "the panels' scripts", "the program"})
        EXPECT_THAT(after.BytesBeyond(before, 100'000), HasSubstr(heap));
    // The other way round nothing has grown, so the report has to be empty.
    EXPECT_EQ(before.BytesBeyond(after, kSlackBytes), "");
}

} // namespace
