/*
 * Finds files in steps: the local manifest turns a short name into an entry, and the entry into a
 * path, unless the manual folder or an expansion file offers its own. Loose resources have a
 * separate manifest. A manifest that is absent counts as one without the name, so lookups before
 * start-up give empty results. While downloads are in doubt, GetABPath may replace the local
 * manifest, so nothing taken from the old one should be kept across that call.
 */
#include "src/resource/resource_lookup.h"

#include "engine/assets/package_reader.h"
#include "engine/core/name_hints.h"
#include "engine/data/cipher.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "src/base/log/invoked.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/group_loader.h"
#include "src/resource/manifest/manual_folder.h"
#include "src/resource/manifest/obb_wrapper.h"
#include "src/resource/manifest/resource_manifest.h"

// The manual folder and the package's list belong to this object, so each manifest that comes in
// must be given them anew.
void ResourceLookup::SetLocalManifest(std::shared_ptr<ABManifest> manifest)
{
    m_ABManifest = std::move(manifest);
    if (m_ABManifest)
        m_ABManifest->SetSources(m_Manual, m_StreamList);
}

std::string ResourceLookup::GetResourcePath(const std::string& name)
{
    return m_ResourceManifest ? m_ResourceManifest->GetPath(name) : "";
}

std::string ResourceLookup::GetABPath(const std::string& name)
{
    if (!m_ABManifest)
        return "";
    if (m_DoubtsDownloads)
        CheckBeforeUse(m_ABManifest->GetPath(name));
    // The manifest is asked a second time because the check may have put another in its place, in
    // which the name can belong to a different entry.
    return m_ABManifest->GetPath(name);
}

// Follows an entry and its needs until one turns out damaged, then falls back to the package's
// manifest. Manual files and files that the package ships in this very form are not downloads and
// pass at once.
void ResourceLookup::CheckBeforeUse(const std::string& abname)
{
    const auto meta = m_ABManifest->GeFileMetaByName(abname);
    if (!meta || HasManualFile(abname) || IsInStreamAssets(meta->LongNameCompose()))
        return;
    if (m_ABManifest->IsRight(abname)) {
        for (const std::string& needed : m_ABManifest->GetDepend(abname))
            if (m_DoubtsDownloads)
                CheckBeforeUse(needed);
        return;
    }
    if (!m_StreamList->HasName(abname))
        return; // the package would not help
    LogWrapper::LogWarning("The download of " + abname + " is damaged. The package's own files are used for now.");
    m_DoubtsDownloads = false; // of the package's list nothing is downloaded
    // If the copy or the reading of it fails, the present manifest stays in use.
    if (CopyManifest())
        if (auto manifest = ABManifest::LoadLocal())
            SetLocalManifest(std::move(manifest));
}

bool ResourceLookup::HasResource(const std::string& name)
{
    return !GetABPath(name).empty() || !GetResourcePath(name).empty();
}

void ResourceLookup::GetNames(const std::string& pattern, std::map<std::string, std::string>& files)
{
    if (m_ABManifest)
        m_ABManifest->GetNames(pattern, files);
    if (m_ResourceManifest)
        m_ResourceManifest->GetNames(pattern, files);
}

void ResourceLookup::GetOtherNames(const std::string& pattern, std::map<std::string, std::string>& files) const
{
    if (m_ABManifest)
        m_ABManifest->GetOtherNames(pattern, files);
    if (m_ResourceManifest)
        m_ResourceManifest->GetNames(pattern, files);
}

// A forgotten ending is tried first: "Hero" becomes "hero." and finds "hero.prefab" but not
// "hero2.prefab", thanks to the dot. Names of other types are removed before, so the hint would
// load with the type that was asked for.
std::string ResourceLookup::HintAt(const std::string& missing, LoadType loadType) const
{
    std::vector<std::string_view> names;
    if (m_ABManifest)
        m_ABManifest->ListOtherNames(names);
    if (m_ResourceManifest)
        m_ResourceManifest->ListNames(names);
    std::erase_if(names, [&](std::string_view name) { return !IsOfType(name, loadType); });
    const std::string withoutEnding = tessel::Lower(missing) + ".";
    for (const std::string_view name : names)
        if (name.starts_with(withoutEnding))
            return "; did you mean \"" + std::string(name) + "\"?";
    return tessel::DidYouMean(missing, names);
}

std::string ResourceLookup::GetFilePath(const std::string& name, bool& isStream, bool bDontSetAndroidStreamingPath)
{
    return GetEntryFilePath(GetABPath(name), isStream, bDontSetAndroidStreamingPath);
}

std::string ResourceLookup::GetEntryFilePath(const std::string& abname, bool& isStream,
                                             bool bDontSetAndroidStreamingPath)
{
    isStream = false;
    if (abname.empty() || !m_ABManifest)
        return "";
    // A manual file wins over all else and is a plain file, so isStream stays false.
    if (auto manual = m_Manual ? m_Manual->Find(abname) : nullptr)
        return manual->m_Path;
    const std::string path = m_ABManifest->GetFilePath(abname, isStream, bDontSetAndroidStreamingPath);
    auto meta = isStream ? m_ABManifest->GetFileMetaByAb(abname) : nullptr;
    if (!meta || !OBBWrapper::IsAssetInOBB(meta->LongNameCompose()))
        return path;
    // An expansion file lies outside the application package, so the flag that the manifest set is
    // taken back along with its path.
    isStream = false;
    return OBBWrapper::GetAssetOBBAccessPath(meta->LongNameCompose());
}

std::string ResourceLookup::GetFileName(const std::string& name)
{
    return m_ABManifest ? m_ABManifest->GetFileName(m_ABManifest->GetABName(name)) : "";
}

uint8_t ResourceLookup::GetOffset(const std::string& abname) const
{
    // A manual file is read from its first byte; the manifest's offset applies to the stored form
    // alone.
    return HasManualFile(abname) || !m_ABManifest ? 0 : m_ABManifest->GetOffset(abname);
}

bool ResourceLookup::HasManualFile(const std::string& name) const
{
    return m_Manual && m_Manual->Find(name);
}

bool ResourceLookup::HasManualLanguage(const std::string& language) const
{
    return m_Manual && m_Manual->HasLanguage(language);
}

std::optional<std::string> ResourceLookup::ReadAsset(const std::string& file)
{
    const int64_t length = tessel::PackageReader::GetLength(file);
    if (length < 0) {
        LogWrapper::LogError("The application package has no file " + file);
        return std::nullopt;
    }
    // The limit is 16 << 20 = 16777216 bytes. That size still passes and one byte more is refused;
    // the message then shows 16, as the shift drops the rest.
    if (length > kLargestAsset) {
        LogWrapper::LogError(tessel::Format("{0} is too big, more than 16M. size is {1}M", file, length >> 20));
        return std::nullopt;
    }
    std::string bytes(length, '\0');
    if (tessel::PackageReader::ReadAsset(file, bytes.data(), length) != length)
        return std::nullopt; // another package was put there this very moment
    return bytes;
}

std::optional<std::string> ResourceLookup::ReadFile(const std::string& path)
{
    if (!tessel::Files::Exists(path))
        return std::nullopt;
    std::string reason;
    auto file = tessel::Files::Map(path, &reason);
    if (!file) {
        LogWrapper::LogError(reason + "\n" + BaseUtil::Invoked::Stack());
        return std::nullopt;
    }
    std::string bytes(file->Bytes().size(), '\0');
    // Deciphering keeps the length and writes into a buffer of its own, so the mapped file is left
    // as it is.
    tessel::Cipher::DecipherTo(ResourceConfig::s_LuaKey, file->Bytes().data(), bytes.data(), bytes.size());
    return bytes;
}
