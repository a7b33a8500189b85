// Tells the shaders of the ground about the cells of a battle board: one texture shows the cells that were marked last,
// another all that were ever marked on this grid and have no CellRender. Cells lie at whole x and z.
#pragma once
#include "engine/core/wishes.h"
#include "engine/render/command_buffer.h"
#include "engine/render/kept_texture.h"
#include "engine/scene/component.h"

#include <optional>

class CellRender;
class ResRequest;

class CellRenderManager : public tessel::Component {
public:
    static constexpr int kMostCells = 65536;

    // Of several boards the newest is in use, until it ends. Nothing happens without one.
    // The grid is the rectangle around the positions; another one than the last forgets all marks and registrations.
    static void DrawRangeImmediate(const std::vector<tessel::Vec3>& posArray);
    static void SetClipRect(tessel::Vec4 rect); // x min, x max, z min, z max
    static void DisableCellClip();
    static void Register(CellRender& cell); // both at the cell that lies under it now
    static void Unregister(CellRender& cell);

    // The clip, or none, until another one is wanted, and again when that has gone. No answer: it is no rectangle, or
    // there is no board.
    static tessel::Wish WantClip(std::optional<tessel::Vec4> rect);

    void OnCreate() override;
    void OnLateFrame() override;
    void OnDestroy() override;

    inline static tessel::Ref<CellRenderManager> Instance;

private:
    struct Range { // both ends included
        bool operator==(const Range&) const = default;
        int Width() const { return m_EndX - m_StartX + 1; }
        int CellCount() const { return Width() * (m_EndZ - m_StartZ + 1); }
        int32_t m_StartX = 0, m_StartZ = 0, m_EndX = -1, m_EndZ = -1;
    };

    static std::optional<Range> RangeAround(const std::vector<tessel::Vec3>& positions);
    void InitData(const Range& range);
    void LoadAsset();
    void PlaceQuads();
    void PublishGrid();

    double PosToIndex(tessel::Vec3 position) const; // means a cell only inside the grid
    bool IsInGrid(tessel::Vec3 position) const;
    void Occupy(CellRender& cell, bool stands, const char* complaint);

    void DrawMask(const std::vector<tessel::Vec3>& positions);
    void UpdateDarkRT();
    void BeginDraw(tessel::CommandBuffer& list, tessel::RenderTexture* target) const;
    void AddQuads(tessel::CommandBuffer& list, tessel::Material* material) const; // those of m_DrawMatrix
    void DumpRefusedDraw(const char* reason, const std::vector<tessel::Vec3>& positions) const;

    Range m_Range;
    std::vector<tessel::Matrix> m_Matrixs, m_DarkMatrixs; // these four by cell, row by row of x
    std::vector<tessel::Ref<CellRender>> m_DarkCells;
    std::vector<bool> m_Flags;
    std::vector<tessel::Matrix> m_DrawMatrix;
    bool m_DarkChanged = false, m_SupportGPUInstance = true, m_IsInitSucceed = false;
    tessel::Wish m_InUse, m_Clip; // the clip that scripts gave to this board

    tessel::KeptTexture m_MaskRT, m_DarkRT;
    tessel::CommandBuffer m_MaskCmd, m_DarkCmd{"RangeRender"};
    std::shared_ptr<ResRequest> m_AssetRes;
    tessel::Ref<tessel::Mesh> m_MeshForRender;
    tessel::Ref<tessel::Material> m_maskMat, m_darkMat;
};

// On what stands on a cell, which is then not drawn dark. Place it before it is enabled, and disable it before it
// moves: only then it looks which cell lies under it.
class CellRender : public tessel::Component {
public:
    void OnEnable() override { CellRenderManager::Register(*this); }
    void OnDisable() override { CellRenderManager::Unregister(*this); }

private:
    friend class CellRenderManager;
    tessel::Ref<CellRenderManager> m_Board; // the one that knows it
};

void DescribeCellRenderManager();
