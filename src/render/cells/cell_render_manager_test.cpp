/*
 * Plays a board through scripts and compares the quads drawn in a frame, by target and cell, with
 * what should be marked or dark. The tests also read the shader globals and the log. They cover
 * pieces that come and go, a second board on top of the first, lost textures and assets, refused
 * lists, and devices that lack a feature.
 */
#include "src/render/cells/cell_render_manager.h"

#include "engine/device/facts.h"
#include "src/render/render_client_test_base.h"

using namespace tessel;
using testing::HasSubstr;

namespace {

class BoardTest : public RenderClientTest {
protected:
    // Needed at the start of each test. Defines mark for the scripts, which takes pairs of x and
    // z.
    void Open(std::vector<SourceFile> files = DemoBundles({"cellasset"}))
    {
        Start(std::move(files));
        RenderLog::s_On = true;
        (new SceneObject("Board"))->Add<CellRenderManager>();
        Run(R"(function mark(...)
            local n, places = {...}, {}
            for i = 1, #n, 2 do places[#places + 1] = Vector3.New(n[i], 0, n[i + 1]) end
            CellRenderManager.DrawRangeImmediate(places)
        end)");
    }
    // The draws up to the end of the frame: "maskRT 0,1 2,1; darkRT 0,1; "
    static std::string Drawn(const std::string& code = "")
    {
        // Runs the code first, so a mask drawn at once and the dark texture of the late frame end
        // up in the same text. Records without matrices, such as a clearing, are left out.
        Run(code);
        std::string text;
        for (const RenderRecord& record : DrawFrame()) {
            if (record.m_Matrices.empty())
                continue;
            text += record.m_Target.m_Name;
            for (const Matrix& place : record.m_Matrices)
                text += Format(" {0},{1}", place[3].x, place[3].z);
            text += "; ";
        }
        return text;
    }
    // Placed before the component is added, because that registers the cell under it.
    static SceneObject* Stand(float x, float z)
    {
        auto* object = new SceneObject("Piece");
        object->GetTransform()->SetPosition({x, 0, z});
        object->Add<CellRender>();
        return object;
    }
    static float Global(const char* name) { return Shader::GetGlobal(name).To<float>(); }
};

TEST_F(BoardTest, MarkedCellsStayDarkUnlessSomethingStandsOnThem)
{
    Open();
    // Halves go to the even neighbour: 3.5 to 4 and 2.5 to 2. The mask keeps the order of the
    // list, the dark texture that of the grid, row by row.
    EXPECT_EQ(Drawn("mark(0,10, 3.5,12, 2.5,11)"), "maskRT 0,10 4,12 2,11; darkRT 0,10 2,11 4,12; ");
    EXPECT_EQ(Global("_CenterX"), 11);
    EXPECT_EQ(Global("_CenterZ"), 2);
    EXPECT_EQ(Global("_K4VGZ_Alpha"), 0.5f);
    SceneObject* piece = Stand(2, 11);
    // The rectangle is the same as before, so the first marks stay; (2, 11) is missing because the
    // piece stands there.
    EXPECT_EQ(Drawn("mark(4,10, 0,12)"), "maskRT 4,10 0,12; darkRT 0,10 4,10 0,12 4,12; ");
    EXPECT_EQ(Global("_K4VGZ_Alpha"), 0.9f);
    SceneObject* successor = Stand(2, 11);
    // The successor has taken the entry, so the end of the first piece must not free the cell.
    DestroyNow(piece);
    EXPECT_EQ(Drawn(), "darkRT 0,10 4,10 0,12 4,12; ");
    DestroyNow(successor);
    EXPECT_EQ(Drawn(), "darkRT 0,10 4,10 2,11 0,12 4,12; ");
    EXPECT_EQ(TakeComplaints(), "");

    Stand(5, 11); // beside the grid, not in the next row
    // 5 - 0 + (11 - 10) * 5 = 10.
    EXPECT_THAT(TakeComplaints(), HasSubstr("[CellRenderManager] Register pos error 10 (5, 0, 11)"));
    DestroyNow(CellRenderManager::Instance.Get());
    EXPECT_EQ(Shader::GetGlobal("_CellMaskTex").To<Texture*>(), Texture::White());
    // Without a board, marking does nothing.
    EXPECT_EQ(Drawn("mark(0,0)"), "");
}

TEST_F(BoardTest, TheBoardOfTheFirstSceneServesAgain)
{
    Open();
    Run("mark(0,0, 4,2) CellRenderManager.SetClipRect(Vector4.New(1, 5, 2, 6))");
    SceneObject* piece = Stand(4, 2);
    DrawFrame();
    const Texture* mask = Shader::GetGlobal("_CellMaskTex").To<Texture*>();

    auto* second = (new SceneObject("Added"))->Add<CellRenderManager>();
    // The second board has a grid of its own with a single cell.
    EXPECT_EQ(Drawn("mark(7,7)"), "maskRT 7,7; darkRT 7,7; ");
    Run("CellRenderManager.DisableCellClip()");
    EXPECT_EQ(Global("_K4VGZ_Alpha"), 0.5f);
    // Leaves the first board, which still knows it, and then reports to the second, whose grid
    // does not reach (4, 2).
    piece->SetActive(false); // it stood on the first one
    piece->SetActive(true);
    EXPECT_THAT(TakeComplaints(), HasSubstr("Register pos error"));
    DestroyNow(second);

    EXPECT_EQ(Shader::GetGlobal("_CellMaskTex").To<Texture*>(), mask);
    EXPECT_EQ(Global("_CenterX"), 1);
    // The second board's wish for no clip has ended with it, so the first one's rectangle counts
    // again.
    EXPECT_EQ(Shader::GetGlobal("_K4VGZ_ClipParams").To<Vec4>(), Vec4(1, -5, 2, -6));
    EXPECT_TRUE(Shader::HasKeyword("_CELL_CLIP"));
    // The piece left while the first board was out of use, so (4, 2) is dark now.
    EXPECT_EQ(Drawn(), "darkRT 0,0 4,2; ");
    EXPECT_EQ(Drawn("mark(0,0, 4,2)"), "maskRT 0,0 4,2; darkRT 0,0 4,2; ");
    // Its board has ended, so there is nothing to leave and nothing to complain about.
    DestroyNow(piece);
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(BoardTest, WhatTheDeviceHasLostIsDrawnAgain)
{
    Open();
    // Two masks over one grid: after the loss the later one has to come back, in its own order.
    Drawn("mark(0,0, 1,0) mark(1,0, 0,0)");
    RenderTexture::LoseDevice();
    EXPECT_EQ(Drawn(), "maskRT 1,0 0,0; darkRT 0,0 1,0; ");
    // The repair happens once.
    EXPECT_EQ(Drawn(), "");

    // The range is known, but the lost assets must make InitData load them again.
    ResourceManager::Instance()->DisposeAll();
    DrawFrame();
    EXPECT_EQ(Drawn("mark(0,0, 1,0)"), "maskRT 0,0 1,0; darkRT 0,0 1,0; ");
}

TEST_F(BoardTest, BadListsLeaveTheGridAndLongOnesAreSplit)
{
    Open();
    EXPECT_EQ(Drawn("mark(0,0)"), "maskRT 0,0; darkRT 0,0; ");
    Stand(0, 0);
    // In turn: no position, not a number, 65792 cells, and two lists with sides beyond 2^24.
    for (const char* list : {"", "0/0,1", "0,0, 256,255", "1e30,0", "-2e9,0, 2e9,0"}) {
        EXPECT_EQ(Drawn(Format("mark({0})", list)), "") << list;
        EXPECT_THAT(TakeComplaints(), HasSubstr("refuses")) << list;
    }
    EXPECT_EQ(Drawn("mark(0,0, 0,0)"), "maskRT 0,0 0,0; "); // the piece is still known, so nothing is dark
    Run("local all = {} for i = 0, 1099 do all[i + 1] = Vector3.New(i, 0, 0) end "
        "CellRenderManager.DrawRangeImmediate(all)");
    std::vector<size_t> counts;
    for (const RenderRecord& draw : Only(RenderCommand::DrawMany, DrawFrame()))
        counts.push_back(draw.m_Matrices.size());
    // Two draws for the mask and two for the dark texture, with 1100 quads each.
    EXPECT_THAT(counts, testing::ElementsAre(1023, 77, 1023, 77));
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(BoardTest, DrawsOneByOneWithoutInstancing)
{
    // Before Open, since the board asks for this when it is created.
    ASSERT_TRUE(Facts::Set("SystemInfo.Instancing", false));
    Open();
    EXPECT_EQ(Drawn("mark(0,0, 1,0)"), "maskRT 0,0; maskRT 1,0; darkRT 0,0; darkRT 1,0; ");
}

TEST_F(BoardTest, TriesAgainForAMissingAssetAndDumpsARefusedDraw)
{
    // The asset loads but has neither mesh nor materials.
    Open({{"bundles/cellasset/cellasset.asset", R"({ "type": "CustomAsset" })"}});
    EXPECT_EQ(Drawn("mark(1,2)"), "");
    EXPECT_EQ(TakeComplaints(), "m_MeshForRender==null||m_maskMat==null||m_darkMat==null\n");

    const ResRequestPtr request = Sync("cellasset.asset", LoadType::Asset);
    Lua().SetGlobal("asset", request->Obj());
    Lua().SetGlobal("quad", Mesh::Quad());
    Material* material = MakeMaterial("Cell");
    Lua().SetGlobal("material", material);
    Run("asset.meshAsset, asset.maskMatAsset, asset.drakMatAsset = quad, material, material");
    // The same cell as before: the failed setup is tried again although the range has not changed.
    EXPECT_EQ(Drawn("mark(1,2)"), "maskRT 1,2; darkRT 1,2; ");

    // Ends after a setup that worked, so InitData does not notice and the draw itself is refused.
    // The log names the material as null and then lists the one position.
    DestroyNow(material);
    EXPECT_EQ(Drawn("mark(1,2)"), "");
    EXPECT_THAT(TakeComplaints(), testing::EndsWith("null\nm_DrawMatrix len: 1\ncount: 1\ndump posArray\n(1, 0, 2)\n"));
}

TEST_F(BoardTest, APhoneWithoutTexturesOfOneChannelHasItsCellsToo)
{
    // The list lacks R8, the format that the board asks for.
    Facts::Now().SystemInfo.RenderTextureFormats = {int(RenderTextureFormat::Depth)};
    Open();
    EXPECT_EQ(Drawn("mark(1,2)"), "maskRT 1,2; darkRT 1,2; ");
}

} // namespace
