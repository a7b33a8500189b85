// A blurred picture of what some cameras see, made inside the call.
#pragma once
#include "engine/render/camera.h"
#include "src/resource/res_request.h"

struct K4VUIBlur {
    // The caller owns the texture. Cameras that are disabled or have a target of their own are left out, and so is the
    // layer "HeadBar". The request, if any, holds the blur material; that of the first call serves all later ones.
    static tessel::RenderTexture* CaptureScreenshot(const std::vector<tessel::Ref<tessel::Camera>>& cameras,
                                                    int32_t width, int32_t height, int32_t blurTimes,
                                                    const ResRequestPtr& shaderResRequest);
    static void ReleaseRenderTexture(tessel::RenderTexture* rt) { tessel::Destroy(rt); }
};

void DescribeK4VUIBlur();
