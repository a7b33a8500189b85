/*
 * Draws the marked cells of a board from above into two textures and publishes them as shader
 * globals. DrawRangeImmediate checks the positions, fits grid, assets and textures to them and
 * draws the mask at once. The dark texture depends on m_Flags and m_DarkCells, so changes to them
 * set m_DarkChanged, and OnLateFrame redraws it. The vectors kept by cell share the index of
 * PosToIndex and must change together with m_Range. The board in use and the clip are wishes, so
 * an earlier one comes back when a later one ends.
 */
#include "src/render/cells/cell_render_manager.h"

#include "engine/data/text.h"
#include "engine/device/system_info.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/scene/transform.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/components/resource_holders.h"
#include "src/resource/renew.h"
#include "src/resource/resource_manager.h"

#include <glm/gtc/matrix_transform.hpp>

#include <algorithm>

using namespace tessel;

namespace {

constexpr const char *kMaskTexture = "_CellMaskTex", *kDarkTexture = "_CellDarkTex";
constexpr const char* kClipKeyword = "_CELL_CLIP";
constexpr float kMaskQuadSize = 3, kDarkQuadSize = 1.035f;
constexpr float kOrthoSize = 6;          // half of what the textures show, in cells
constexpr float kFarthestCell = 1 << 24; // beyond it floats do not tell one cell from the next
// Takes (x, 0, z) to (x, z - 1, -4). With kOrthoSize the textures show x from -6 to 6 and z from
// -5 to 7, whatever the grid is.
const Matrix kView(1, 0, 0, 0, 0, 0, 1, 0, 0, 1, 0, 0, 0, -1, -4, 1); // from (0, 4, 1) straight down, z upwards

std::string TextOf(Vec3 position)
{
    return Format("({0}, {1}, {2})", position.x, position.y, position.z);
}

std::string NameOrNull(const Asset* asset)
{
    return asset ? asset->GetName() : "null";
}

// Scaled first, then laid flat, then moved, so the size does not touch the position: the last
// column is the cell itself.
Matrix FlatQuad(int x, int z, float size)
{
    return glm::scale(glm::translate(Matrix(1), Vec3(x, 0, z)) * glm::mat4_cast(FromEuler({90, 0, 0})), Vec3(size));
}

} // namespace

void CellRenderManager::OnCreate()
{
    // One list for all boards, as it is static. Each board's wish puts it into Instance until
    // m_InUse is reset.
    static Wishes<Ref<CellRenderManager>> s_Boards([] { return Instance; },
                                                   [](const auto& board) { Instance = board; });
    m_InUse = s_Boards.Want(this);
    m_SupportGPUInstance = SystemInfo::GetInstancing();
}

void CellRenderManager::OnLateFrame()
{
    // The recorded list still holds the last mask, so it is simply run again. The dark texture is
    // worked out anew by the step below, in the same frame.
    if (m_MaskRT && !m_MaskRT->IsCreated()) { // the device has lost both
        m_MaskCmd.ExecuteNow();
        m_DarkChanged = true;
    }
    // However many cells change in a frame, the dark texture is drawn once.
    if (std::exchange(m_DarkChanged, false))
        UpdateDarkRT();
}

void CellRenderManager::OnDestroy()
{
    // Has to be read before the reset, which hands Instance to another board or to none.
    const bool wasInUse = Instance == this;
    m_InUse.reset();
    m_Clip.reset();
    m_IsInitSucceed = false;
    // Globals that show another board's textures are left alone. This must come before the drops,
    // while the textures can still be compared.
    for (const char* name : {kMaskTexture, kDarkTexture})
        if (const Texture* shown = Shader::GetGlobal(name).To<Texture*>();
            !shown || shown == m_MaskRT.Get() || shown == m_DarkRT.Get())
            Shader::SetGlobal(name, Texture::White());
    m_MaskRT.Drop();
    m_DarkRT.Drop();
    if (m_AssetRes)
        m_AssetRes->Dispose();
    // The board that takes over published its grid long ago and has been overwritten since, so it
    // does so again. One that has not been set up yet has nothing to publish.
    if (!Instance)
        Shader::SetKeyword(kClipKeyword, false);
    else if (wasInUse && Instance->m_IsInitSucceed)
        Instance->PublishGrid();
}

Wish CellRenderManager::WantClip(std::optional<Vec4> rect)
{
    if (!Instance)
        return nullptr;
    if (rect && glm::any(glm::isnan(*rect))) {
        LogWrapper::LogError("[CellRenderManager] SetClipRect: a side is not a number; the clip stays as it was");
        return nullptr;
    }
    // What holds while nobody wants anything: no clip.
    static std::optional<Vec4> s_Now;
    static Wishes<std::optional<Vec4>> s_Clips([] { return s_Now; },
                                               [](const auto& clip) {
                                                   s_Now = clip;
                                                   Shader::SetKeyword(kClipKeyword, clip.has_value());
                                                   // The upper sides go in negated: (1, 5, 2, 6)
                                                   // arrives as (1, -5, 2, -6). Without a clip the old
                                                   // numbers stay and the keyword alone turns it off.
                                                   if (clip)
                                                       Shader::SetGlobal("_K4VGZ_ClipParams",
                                                                         Vec4(clip->x, -clip->y, clip->z, -clip->w));
                                               });
    return s_Clips.Want(rect);
}

void CellRenderManager::SetClipRect(Vec4 rect)
{
    // The new wish exists before the old one is let go, so no earlier clip shows in between. A
    // refused one leaves m_Clip untouched.
    if (Wish clip = WantClip(rect))
        Instance->m_Clip = std::move(clip);
}

void CellRenderManager::DisableCellClip()
{
    // Wants "no clip" instead of dropping m_Clip, which would bring back the clip of an earlier
    // board.
    if (Wish clip = WantClip(std::nullopt))
        Instance->m_Clip = std::move(clip);
}

void CellRenderManager::DrawRangeImmediate(const std::vector<Vec3>& posArray)
{
    if (!Instance)
        return;
    // Comes before anything is changed, so a refused list costs neither the grid nor its marks.
    const std::optional<Range> range = RangeAround(posArray);
    if (!range)
        return LogWrapper::LogError(Format("[CellRenderManager] DrawRangeImmediate refuses {0} positions: it needs at "
                                           "least one, all numbers, within a rectangle of {1} cells",
                                           posArray.size(), int{kMostCells}));
    Instance->InitData(*range);
    if (Instance->m_IsInitSucceed)
        Instance->DrawMask(posArray);
}

std::optional<CellRenderManager::Range> CellRenderManager::RangeAround(const std::vector<Vec3>& positions)
{
    glm::dvec2 least(kFarthestCell), most(-kFarthestCell);
    for (Vec3 position : positions) {
        // Asked as "not smaller", so that a side that is not a number is refused too.
        if (!(std::abs(position.x) < kFarthestCell && std::abs(position.z) < kFarthestCell))
            return std::nullopt;
        const glm::dvec2 cell(RoundHalfEven(position.x), RoundHalfEven(position.z));
        least = glm::min(least, cell);
        most = glm::max(most, cell);
    }
    // Counted in doubles, as two long sides would overflow an int. From (0, 0) to (256, 255) there
    // are 257 * 256 = 65792 cells, too many.
    if (positions.empty() || (most.x - least.x + 1) * (most.y - least.y + 1) > kMostCells)
        return std::nullopt;
    return Range{int(least.x), int(least.y), int(most.x), int(most.y)};
}

void CellRenderManager::InitData(const Range& range)
{
    // Marking the same rectangle again needs no new setup, unless the last one failed or the
    // assets have gone.
    if (range == m_Range && m_IsInitSucceed && !HasLostAssets(m_AssetRes))
        return;
    // Marks and occupants are kept when the range is the same and just the assets are loaded
    // again.
    if (range != m_Range) {
        m_Range = range;
        m_DarkCells.assign(range.CellCount(), nullptr);
        m_Flags.assign(range.CellCount(), false);
        PlaceQuads();
    }
    LoadAsset();
    // After a failure the new range stays but this is false, so the next call tries to load once
    // more.
    m_IsInitSucceed = m_MeshForRender && m_maskMat && m_darkMat;
    if (!m_IsInitSucceed)
        return LogWrapper::LogError("m_MeshForRender==null||m_maskMat==null||m_darkMat==null");
    m_maskMat->SetInstancing(true);
    m_darkMat->SetInstancing(true);
    m_MaskRT.Ensure({256, 256, 0, RenderTextureFormat::R8}, "maskRT");
    m_DarkRT.Ensure({512, 512, 0, RenderTextureFormat::R8}, "darkRT");
    PublishGrid();
}

void CellRenderManager::PublishGrid()
{
    m_DarkChanged = true; // its alpha comes with it
    Shader::SetGlobal(kMaskTexture, m_MaskRT.Get());
    Shader::SetGlobal(kDarkTexture, m_DarkRT.Get());
    // Crossed, as the shaders expect them.
    Shader::SetGlobal("_CenterX", (m_Range.m_StartZ + m_Range.m_EndZ) * 0.5);
    // Cells with x from 0 to 4 give 2 here, and z from 10 to 12 gives 11 above.
    Shader::SetGlobal("_CenterZ", (m_Range.m_StartX + m_Range.m_EndX) * 0.5);
}

void CellRenderManager::LoadAsset()
{
    auto* resources = BaseUtil::SingletonManager::TryGetSingleton<ResourceManager>();
    // The mesh and materials of an earlier load stay; InitData decides whether they will do.
    if (!resources || !resources->IsReady())
        return;
    // The old handle goes last, so that the bundle stays open in between.
    if (const auto old = std::exchange(m_AssetRes, resources->SyncLoadAsset("cellasset.asset", LoadType::Asset)))
        old->Dispose();
    if (const auto* asset = m_AssetRes ? m_AssetRes->ObjAs<CustomAsset>() : nullptr) {
        m_MeshForRender = asset->meshAsset;
        m_maskMat = asset->maskMatAsset;
        m_darkMat = asset->drakMatAsset;
    }
}

void CellRenderManager::PlaceQuads()
{
    m_Matrixs.clear();
    m_DarkMatrixs.clear();
    // z outside and x inside: the order that PosToIndex counts in.
    for (int z = m_Range.m_StartZ; z <= m_Range.m_EndZ; ++z)
        for (int x = m_Range.m_StartX; x <= m_Range.m_EndX; ++x) {
            m_Matrixs.push_back(FlatQuad(x, z, kMaskQuadSize));
            m_DarkMatrixs.push_back(FlatQuad(x, z, kDarkQuadSize));
        }
}

// In a grid with x from 0 to 4 and z from 10 to 12, (2, 11) is 2 + 1 * 5 = 7. Outside it the
// number can name a wrong cell: (5, 11) gives 10, which is (0, 12). Ask IsInGrid first; complaints
// print the number all the same.
double CellRenderManager::PosToIndex(Vec3 position) const
{
    return RoundHalfEven(position.x) - m_Range.m_StartX +
           (RoundHalfEven(position.z) - m_Range.m_StartZ) * m_Range.Width();
}

bool CellRenderManager::IsInGrid(Vec3 position) const
{
    const double x = RoundHalfEven(position.x), z = RoundHalfEven(position.z);
    return x >= m_Range.m_StartX && x <= m_Range.m_EndX && z >= m_Range.m_StartZ && z <= m_Range.m_EndZ;
}

void CellRenderManager::Register(CellRender& cell)
{
    // Remembered even if the position is refused below. Leaving then goes to this board, though a
    // newer one may be in use by that time.
    cell.m_Board = Instance;
    if (Instance)
        Instance->Occupy(cell, true, "[CellRenderManager] Register pos error");
}

void CellRenderManager::Unregister(CellRender& cell)
{
    if (cell.m_Board)
        cell.m_Board->Occupy(cell, false, " [CellRenderManager]Unregister pos error");
}

void CellRenderManager::Occupy(CellRender& cell, bool stands, const char* complaint)
{
    const Vec3 position = cell.GetTransform()->GetPosition();
    if (!IsInGrid(position))
        return LogWrapper::LogError(complaint, NumberText(PosToIndex(position)), TextOf(position));
    if (!stands && std::ranges::find(m_DarkCells, &cell, &Ref<CellRender>::Get) == m_DarkCells.end())
        return; // another one has taken its place: a destroyed one leaves at the end of the frame
    m_DarkCells[static_cast<size_t>(PosToIndex(position))] = stands ? &cell : nullptr;
    m_DarkChanged = true;
}

// Expects positions inside the grid, as RangeAround and InitData have seen to, and does not check
// the index again. A position given twice is drawn twice. The flags add up from call to call,
// while the mask starts empty each time.
void CellRenderManager::DrawMask(const std::vector<Vec3>& positions)
{
    m_DrawMatrix.clear();
    for (Vec3 position : positions) {
        const auto cell = static_cast<size_t>(PosToIndex(position));
        m_Flags[cell] = true;
        m_DrawMatrix.push_back(m_Matrixs[cell]);
    }
    BeginDraw(m_MaskCmd, m_MaskRT.Get());
    // InitData returns early for a known range, so a material may have ended unnoticed. The
    // refusal is logged, and the list still runs with what it has, at least the clearing.
    try {
        AddQuads(m_MaskCmd, m_maskMat.Get());
    } catch (const std::exception& refusal) {
        DumpRefusedDraw(refusal.what(), positions);
    }
    m_MaskCmd.ExecuteNow();
    m_DarkChanged = true;
}

void CellRenderManager::UpdateDarkRT()
{
    if (!m_IsInitSucceed)
        return;
    bool isAnyOccupied = false;
    m_DrawMatrix.clear();
    // A marked cell is either drawn dark or, if something stands on it, raises the alpha. Unmarked
    // ones count for neither.
    for (size_t cell = 0; cell < m_Flags.size(); ++cell) {
        if (m_Flags[cell] && m_DarkCells[cell])
            isAnyOccupied = true;
        else if (m_Flags[cell])
            m_DrawMatrix.push_back(m_DarkMatrixs[cell]);
    }
    BeginDraw(m_DarkCmd, m_DarkRT.Get());
    // Either may have ended since the setup; then the texture is just cleared.
    if (m_MeshForRender && m_darkMat)
        AddQuads(m_DarkCmd, m_darkMat.Get());
    m_DarkCmd.ExecuteNow();
    // Boards that are not in use redraw as well but must not touch the global. PublishGrid asks
    // for a redraw when one returns.
    if (Instance == this)
        Shader::SetGlobal("_K4VGZ_Alpha", isAnyOccupied ? 0.9f : 0.5f);
}

// Starts the list afresh, so it holds one drawing that can be repeated. The ground lies at a depth
// of 4, between the planes at 0.1 and 10.
void CellRenderManager::BeginDraw(CommandBuffer& list, RenderTexture* target) const
{
    list.Clear();
    list.SetTarget(target);
    list.ClearTarget(true, true, Color::Clear());
    list.SetView(kView);
    list.SetProjection(glm::ortho(-kOrthoSize, kOrthoSize, -kOrthoSize, kOrthoSize, 0.1f, 10.0f));
}

void CellRenderManager::AddQuads(CommandBuffer& list, Material* material) const
{
    if (!m_SupportGPUInstance) {
        for (const Matrix& place : m_DrawMatrix)
            list.Draw(m_MeshForRender.Get(), place, material, 0, 0);
        return;
    }
    // 1100 quads go out as 1023 and 77.
    for (std::span<const Matrix> rest = m_DrawMatrix; !rest.empty();) {
        const size_t count = std::min<size_t>(rest.size(), CommandBuffer::kMostInstances);
        list.DrawMany(m_MeshForRender.Get(), 0, material, 0, rest, static_cast<int>(count));
        rest = rest.subspan(count);
    }
}

// Runs while m_DrawMatrix still holds the quads of the refused draw.
void CellRenderManager::DumpRefusedDraw(const char* reason, const std::vector<Vec3>& positions) const
{
    LogWrapper::LogError(reason);
    LogWrapper::LogError("dump params");
    LogWrapper::LogError(NameOrNull(m_MeshForRender.Get()));
    LogWrapper::LogError(NameOrNull(m_maskMat.Get()));
    LogWrapper::LogError(Format("m_DrawMatrix len: {0}", m_DrawMatrix.size()));
    LogWrapper::LogError(Format("count: {0}", positions.size()));
    LogWrapper::LogError("dump posArray");
    for (Vec3 position : positions)
        LogWrapper::LogError(TextOf(position));
}

void DescribeCellRenderManager()
{
    Describe<CellRenderManager, Component>("CellRenderManager")
        .Static("DrawRangeImmediate", &CellRenderManager::DrawRangeImmediate)
        .Static("SetClipRect", &CellRenderManager::SetClipRect)
        .Static("DisableCellClip", &CellRenderManager::DisableCellClip);
    Describe<CellRender, Component>("CellRender");
}
