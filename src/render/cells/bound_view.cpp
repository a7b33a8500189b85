/*
 * Finds out which part of the screen an actor covers and writes it as _ScaleParam into the
 * materials of its skinned renderers that have one matcap shader. OnEnable gathers those renderers
 * and the main camera. OnLateFrame drops renderers that have ended, looks for another camera if
 * need be, measures through CalculateBounds and hands m_ScaleParam on.
 */
#include "src/render/cells/bound_view.h"

#include "engine/device/screen.h"
#include "engine/scene/scene_object.h"
#include "src/base/log/log_wrapper.h"
#include "src/render/material_wishes.h"

#include <algorithm>

using namespace tessel;

BoundView* BoundView::Get(SceneObject* object)
{
    if (!object)
        return nullptr;
    BoundView* view = object->Get<BoundView>();
    return view ? view : object->Add<BoundView>();
}

void BoundView::OnEnable()
{
    for (SkinnedRenderer* renderer : GetOwner()->AllInChildren<SkinnedRenderer>()) {
        Material* material = renderer->GetSharedMaterial();
        // The material's own shader counts, so an actor is found even while a wish shows it with
        // another one.
        const Shader* shader = material ? MaterialWishes::OwnShader(*material) : nullptr;
        // Once: a pooled actor is enabled again and again.
        if (shader && shader->GetName() == "K4V/Actor/Matcap-Standard" &&
            std::ranges::count(m_Renders, renderer, &Ref<SkinnedRenderer>::Get) == 0)
            m_Renders.emplace_back(renderer);
    }
    m_Camera = Camera::Main();
}

void BoundView::OnLateFrame()
{
    static const PropertyName s_ScaleParam = "_ScaleParam";
    std::erase(m_Renders, nullptr);
    if (m_Renders.empty())
        return;
    if (!m_Camera || !m_Camera->IsRunning()) // it has ended, or rests while another one shows a cutscene
        if (Camera* next = Camera::Main())
            m_Camera = next;
    // The flag is not reset, so one component warns once, however often it loses its camera.
    if (!m_Camera) {
        if (!std::exchange(m_HasWarned, true))
            LogWrapper::LogWarning("The BoundView of \"" + GetOwner()->GetName() + "\" waits for a main camera.");
        return;
    }
    CalculateBounds();
    for (const Ref<SkinnedRenderer>& renderer : m_Renders)
        if (Material* own = renderer->GetMaterial())
            own->Set(s_ScaleParam, m_ScaleParam);
}

// Projects the middle of each of the box's six faces, not its corners. With edges at 325, 250 and
// 350 and offsets of -200, -200 and 200, the area is 125, 50 and a height of 500.
void BoundView::CalculateBounds()
{
    float left = static_cast<float>(Screen::GetWidth()), bottom = static_cast<float>(Screen::GetHeight()), top = 0;
    for (const Ref<SkinnedRenderer>& renderer : m_Renders) {
        const Bounds box = renderer->GetBounds();
        for (int face = 0; face < 6; ++face) {
            Vec3 middle = box.m_Center;
            // The half of face is the axis and its parity the side: 3 is the lower y.
            middle[face / 2] += face % 2 == 0 ? box.m_Extents[face / 2] : -box.m_Extents[face / 2];
            const Vec3 pixel = m_Camera->WorldToScreen(middle);
            left = std::min(left, pixel.x);
            bottom = std::min(bottom, pixel.y);
            top = std::max(top, pixel.y);
        }
    }
    const Vec4 area(left + LeftOffest, bottom + DownOffset, top + UpOffset - (bottom + DownOffset), 0);
    // Catches an offset that is not a number. Such a pixel does not get this far, as std::min and
    // std::max keep their first argument when the comparison fails.
    if (std::isfinite(glm::length(area))) // else the last one stays
        m_ScaleParam = area;
}

void DescribeBoundView()
{
    Describe<BoundView, Component>("BoundView")
        .Static("Get", &BoundView::Get)
        .Data("LeftOffest", &BoundView::LeftOffest)
        .Data("UpOffset", &BoundView::UpOffset)
        .Data("RightOffset", &BoundView::RightOffset)
        .Data("DownOffset", &BoundView::DownOffset);
}
