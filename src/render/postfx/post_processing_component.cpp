/*
 * Answers the effects' questions about the frame from the profile and the camera; it stands apart
 * from the header, which only forward-declares the profile and DebugViewMode.
 */
#include "src/render/postfx/post_processing_component.h"

#include "engine/render/quality.h"
#include "src/render/postfx/post_processing_profile.h"

bool PostProcessingContext::Shows(DebugViewMode mode) const
{
    return profile && profile->debugViews->enabled() && profile->debugViews->settings().mode == mode;
}

bool PostProcessingContext::isGBufferAvailable() const
{
    // Never for an orthographic camera, even where the quality level is deferred.
    return tessel::Quality::GetDeferred() && !camera->GetOrthographic();
}

tessel::TextureDescription PostProcessingContext::ImageDescription() const
{
    using Format = tessel::RenderTextureFormat;
    return tessel::ForThisDevice({width(), height(), 0, isHdr() ? Format::RgbaHalf : Format::Default});
}
