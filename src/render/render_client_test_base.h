// What the tests of pictures and effects share: a client with resources and scripts, on a phone with the
// demonstration's shaders and quality levels. engine/testing/render_test_base.h has the camera and the records.
#pragma once
#include "engine/testing/render_test_base.h"
#include "src/base/register.h"
#include "src/luahost/lua_host_test_base.h"
#include "src/render/register.h"
#include "tests/fixtures/launch_sources.h"

class RenderClientTest : public LuaHostTest {
protected:
    RenderClientTest()
    {
        RegisterBase();
        RegisterRenderQuality();
    }

    // Once. A file of `more` takes the place of one with the same path.
    void Start(std::vector<SourceFile> more = {})
    {
        more.push_back({"lua/launch.lua", ""});
        more.push_back({"lua/cfg_lod.lua", "return {}"});
        Install(RenderSources(std::move(more)));
        Manager().CacheAB(ResourceConfig::s_ShaderABName); // as the boot does
        Host().CreateLuaState(true);
    }
    // The files of these bundles of the demonstration, for Start.
    static std::vector<SourceFile> DemoBundles(std::initializer_list<std::string> names)
    {
        std::vector<SourceFile> files;
        for (const std::string& name : names)
            for (SourceFile& file : Content::ReadFolder(ContentPath("demo/bundles/") + name, "bundles/" + name))
                files.push_back(std::move(file));
        return files;
    }
};
