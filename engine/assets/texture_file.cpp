/*
 * Loads a PNG or JPEG file as a texture, either directly or through an operation that a caller can
 * wait for.
 */
#include "engine/assets/assets.h"
#include "engine/assets/image_file.h"
#include "engine/assets/texture.h"
#include "engine/data/files.h"

namespace tessel {

Texture* Texture::ReadFile(const std::string& path, std::string* reason)
{
    const auto bytes = Files::Read(path, reason);
    if (!bytes)
        return nullptr;
    if (!IsImage(*bytes) || !tessel::ImageFile::Decode(*bytes)) {
        if (reason)
            *reason = "it is no whole PNG or JPEG picture";
        return nullptr;
    }
    // Reached only once the bytes have decoded, so a faulty picture leaves no texture allocated.
    auto* texture = new Texture(2, 2);
    texture->LoadImage(*bytes);
    return texture;
}

std::shared_ptr<Operation<Texture*>> Texture::LoadFile(std::string url)
{
    return Assets::Later<Texture*>([url = std::move(url)] {
        constexpr std::string_view kScheme = "file://";
        const std::string path = url.starts_with(kScheme) ? url.substr(kScheme.size()) : "";
        return Files::Exists(path) ? ReadFile(path) : nullptr;
    });
}

} // namespace tessel
