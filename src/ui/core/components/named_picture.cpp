/*
 * Keeps one request handle and disposes of it when another takes its place; assignment shares the
 * handle, so each side releases its own.
 */
#include "src/ui/core/components/named_picture.h"

#include "src/ui/core/ui_helper.h"

NamedPicture& NamedPicture::operator=(const NamedPicture& other)
{
    if (this != &other)
        Hold(other.m_Request ? other.m_Request->Share() : nullptr);
    return *this;
}

bool NamedPicture::Load(const std::string& name)
{
    // The new handle is there before Hold disposes of the old one, so loading the same name again
    // keeps the material in use throughout.
    Hold(UIHelper::SyncLoadAsset(name + ".mat", LoadType::Mat));
    return GetMaterial() != nullptr;
}

void NamedPicture::Hold(ResRequestPtr material)
{
    if (const ResRequestPtr old = std::exchange(m_Request, std::move(material)))
        old->Dispose();
}
