#include "src/ui/core/components/named_picture.h"

#include "src/ui/core/ui_helper.h"

bool NamedPicture::Load(const std::string& name)
{
    Hold(UIHelper::SyncLoadAsset(name + ".mat", LoadType::Mat));
    return GetMaterial() != nullptr;
}

tessel::Routine NamedPicture::LoadAsync(const std::string& name)
{
    Hold(std::make_shared<ResRequest>());
    return UIHelper::AsyncLoadAsset(name + ".mat", LoadType::Mat, m_Request);
}

void NamedPicture::Hold(ResRequestPtr request)
{
    ++m_Turn;
    if (const ResRequestPtr old = std::exchange(m_Request, std::move(request)))
        old->Dispose();
}
