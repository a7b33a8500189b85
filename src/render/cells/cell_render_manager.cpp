#include "src/render/cells/cell_render_manager.h"

#include "engine/render/shader.h"

using tessel::Shader;

namespace {
constexpr const char* kClipKeyword = "_CELL_CLIP";
} // namespace

void CellRenderManager::SetClipRect(tessel::Vec4 rect)
{
    if (!Instance)
        return;
    Shader::SetKeyword(kClipKeyword, true);
    Shader::SetGlobal("_K4VGZ_ClipParams", tessel::Vec4(rect.x, -rect.y, rect.z, -rect.w));
}

void CellRenderManager::DisableCellClip()
{
    if (Instance)
        Shader::SetKeyword(kClipKeyword, false);
}

void CellRenderManager::OnDestroy()
{
    Shader::SetKeyword(kClipKeyword, false);
}

void DescribeCellRenderManager()
{
    tessel::Describe<CellRenderManager, tessel::Component>("CellRenderManager")
        .Static("SetClipRect", &CellRenderManager::SetClipRect)
        .Static("DisableCellClip", &CellRenderManager::DisableCellClip);
}
