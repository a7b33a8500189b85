#include "src/gamenative/runtime/bundle_trust.h"

#include "engine/assets/pack_seal.h"
#include "engine/data/files.h"
#include "engine/device/application.h"
#include "src/app/code_signature.h"
#include "src/gamenative/runtime/qovagn_logger.h"

#include <filesystem>

using tessel::Application;

namespace {

const char* RefusalOf(const std::string& path) // none: there is none
{
    if (std::string package, name; tessel::PackagePath::Split(path, package, name))
        return package == Application::GetDataPath() ? nullptr : "it lies in another package";
    if (!BundleTrust::LiesInStorage(path))
        return "it is no file of the storage folder";
    const auto file = tessel::Files::Map(path);
    if (!file || !IsSignedByPublisher(file->Bytes()))
        return "it is not signed by the publisher";
    // A cached frame with one wrong byte in a script would stop every sign-in for good.
    const auto pack = tessel::PackFile::Open(path); // none: whoever opens it next tells why
    return pack && tessel::PackSeal::IsBroken(*pack) ? "its contents are damaged" : nullptr;
}

} // namespace

bool BundleTrust::Allows(const std::string& path)
{
    const char* refusal = RefusalOf(path);
    if (refusal)
        QOVAGNLogger::LogError("The bundle " + path + " is refused: " + refusal);
    return !refusal;
}

bool BundleTrust::LiesInStorage(const std::string& path)
{
    namespace fs = std::filesystem;
    std::error_code failed; // leaves the path empty
    const fs::path storage = fs::canonical(fs::path(Application::GetPersistentPath()).parent_path(), failed);
    auto isInside = [&](const fs::path& place) {
        return (fs::canonical(place, failed).string() + "/").starts_with(storage.string() + "/");
    };
    // Its folder too: a link to it from elsewhere is nothing of ours.
    return !storage.empty() && tessel::Files::Exists(path) && isInside(path) && isInside(fs::path(path).parent_path());
}
