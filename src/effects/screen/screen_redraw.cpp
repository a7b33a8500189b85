#include "src/effects/screen/screen_redraw.h"

using namespace tessel;

void ScreenRedraw::Start(Camera& camera, RenderTextureFormat format, const DrawBack& drawBack)
{
    m_Commands.Clear();
    m_Commands.TakeTexture(m_Copy, ForThisDevice({camera.GetPixelWidth(), camera.GetPixelHeight(), 0, format}));
    m_Commands.Blit(RenderTarget::Current(), m_Copy);
    drawBack(m_Commands, m_Copy);
    m_Commands.GiveBack(m_Copy);
    m_Commands.Attach(camera, CameraEvent::BeforeImageEffects);
    camera.SetForceIntoTexture(true);
}

void ScreenRedraw::Stop()
{
    m_Commands.Clear();
    if (Camera* camera = m_Commands.Detach(); camera && !CommandBufferUtility::HaveCustomCommandBuffers(camera))
        camera->SetForceIntoTexture(false);
}
