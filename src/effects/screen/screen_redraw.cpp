/*
 * Keeps a command list on one camera that copies the current image, lets the owner's callback draw
 * it back and returns the copy. Start records and attaches it, FollowSize records it again before
 * culling when the camera's size differs, and Stop undoes both.
 */
#include "src/effects/screen/screen_redraw.h"

using namespace tessel;

void ScreenRedraw::Start(Camera& camera, RenderTextureFormat format, DrawBack drawBack)
{
    m_Description.m_Format = format;
    m_DrawBack = std::move(drawBack);
    // Needs the format and the callback, so both are set before it.
    Record(camera);
    m_Commands.Attach(camera, CameraEvent::BeforeImageEffects);
    camera.SetForceIntoTexture(true);
    Camera::s_BeforeCull.Add({this, &ScreenRedraw::FollowSize});
}

void ScreenRedraw::Record(const Camera& camera)
{
    m_Description.m_Width = camera.GetPixelWidth();
    m_Description.m_Height = camera.GetPixelHeight();
    m_Commands.Clear();
    m_Commands.TakeTexture(m_Copy, ForThisDevice(m_Description));
    m_Commands.Blit(RenderTarget::Current(), m_Copy);
    m_DrawBack(m_Commands, m_Copy, m_Description);
    m_Commands.GiveBack(m_Copy);
}

void ScreenRedraw::FollowSize(Camera* camera)
{
    if (camera == m_Commands.AttachedTo() &&
        (camera->GetPixelWidth() != m_Description.m_Width || camera->GetPixelHeight() != m_Description.m_Height))
        Record(*camera);
}

void ScreenRedraw::Stop()
{
    Camera::s_BeforeCull.Remove({this, &ScreenRedraw::FollowSize});
    m_Commands.Clear();
    // Detaches first, so that the check no longer counts this list and other lists keep the
    // camera's texture.
    if (Camera* camera = m_Commands.Detach(); camera && !CommandBufferUtility::HaveCustomCommandBuffers(camera))
        camera->SetForceIntoTexture(false);
}
