/*
 * Answers which file holds an asset, where that file lies and what is known of it. Make and the
 * Parse functions build the index that the lookups share. GetPath turns the name of an asset or
 * sprite into the name of a file, and GeFileMetaByName turns that into its entry, from which
 * sizes, names and locations are read. SetSources adds the manual folder, which is consulted
 * beside the index; until then m_Manual may be null, and each use tests for that.
 */
#include "src/resource/manifest/ab_manifest.h"

#include "engine/data/cipher.h"
#include "engine/data/files.h"
#include "engine/data/gzip.h"
#include "engine/data/text.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/manifest/manual_folder.h"
#include "src/resource/settings/localization.h"

using tessel::Files;

std::shared_ptr<ABManifest> ABManifest::Make(ABManifestArgs args, std::string* reason)
{
    auto manifest = std::make_shared<ABManifest>();
    manifest->m_Version = manifest->m_ListVersion = std::move(args.version);
    // The languages are copied, not moved, because the index still receives them with args below.
    // All reading of args has to come before that move.
    manifest->m_Languages = args.languages;
    manifest->m_CurLanauages = args.curLanguages;
    try {
        // Building the index may throw on bad data. The exception ends here and becomes a null
        // result with its text in reason.
        manifest->m_Index = std::make_shared<ManifestIndex>(std::move(args));
        return manifest;
    } catch (const std::exception& error) {
        if (reason)
            *reason = error.what();
        return nullptr;
    }
}

std::shared_ptr<ABManifest> ABManifest::ParseText(std::string text, std::string* reason)
{
    auto args = ABManifestArgs::Read(std::move(text), reason);
    return args ? Make(std::move(*args), reason) : nullptr;
}

std::shared_ptr<ABManifest> ABManifest::ParseManifest(std::string bytes, std::string* reason)
{
    // Deciphers in place, which is why bytes is taken by value. It must come before unpacking: the
    // gzip data is inside the cipher.
    tessel::Cipher::Decipher(ResourceConfig::s_LuaKey, bytes.data(), bytes.size());
    auto text = tessel::Gzip::Unpack(bytes, c_LargestText); // a few kB may claim more
    if (!text && reason)
        *reason = "the manifest cannot be unpacked";
    return text ? ParseText(std::move(*text), reason) : nullptr;
}

std::shared_ptr<ABManifest> ABManifest::LoadLocal()
{
    // The first file that exists decides. The second is tried only when the first is absent, not
    // when the first fails to load.
    for (const std::string& file : {ResourceConfig::ManifestPath(), ResourceConfig::ManifestTmpPath()})
        if (Files::Exists(file))
            return LoadLocal(file);
    LogWrapper::LogWarning("Can Not Load Mainfest From Local");
    return nullptr;
}

ABManifest::Sizes ABManifest::GetSizes() const
{
    // The function holds the index itself, not the manifest, so it stays usable after the manifest
    // is gone.
    return [index = m_Index](const std::string& longName) -> std::optional<int64_t> {
        const auto key = LongNameCompose::MakeFromString(longName);
        const FileMeta* meta = key ? index->Find(key->Name) : nullptr;
        // The whole composed name has to match, not just its Name part: a file with the right name
        // that differs in another part gets no size.
        return meta && meta->LongNameCompose() == *key ? std::optional(meta->Len()) : std::nullopt;
    };
}

void ABManifest::SetSources(std::shared_ptr<const ManualFolder> manual, std::shared_ptr<const StreamList> shipped)
{
    m_Manual = std::move(manual);
    m_Shipped = std::move(shipped);
}

std::string ABManifest::GetAtlasOf(const std::string& sprite) const
{
    const auto found = m_Index->m_Atlas.find(tessel::Lower(sprite));
    return found == m_Index->m_Atlas.end() ? "" : std::string(m_Index->m_Atlases[found->second].name);
}

// Takes an asset, a sprite or a file name in any case and gives the name of the file to load, or
// empty. The order of the steps is the order of precedence.
std::string ABManifest::GetPath(const std::string& name) const
{
    std::string wanted = tessel::Lower(name);
    // From here on a sprite is looked up as its atlas: the steps below see only the atlas's name.
    if (auto sprite = m_Index->m_Atlas.find(wanted); sprite != m_Index->m_Atlas.end())
        wanted = m_Index->m_Atlases[sprite->second].name;
    // A localized loose file comes before the index and so replaces what the manifest lists under
    // that name. Other manual files are asked last and only fill gaps.
    if (m_Manual && m_Manual->HasLocalizedLoose(wanted))
        return wanted;
    if (auto file = m_Index->m_Name2path.find(wanted); file != m_Index->m_Name2path.end())
        return At(file->second)->Name();
    // The name may already be that of a file, so passing a result of GetPath back in is fine.
    if (m_Index->Find(wanted))
        return wanted;
    auto manual = m_Manual ? m_Manual->FindByAsset(wanted) : nullptr;
    if (!manual && m_Manual)
        manual = m_Manual->Find(wanted);
    return manual ? manual->m_Name : "";
}

// Collects Lua files in two rounds: first by asset name, where pattern is the ending, then by
// entry for those the first round did not mark. Names already in files keep their value, since
// emplace does not overwrite.
void ABManifest::GetNames(const std::string& pattern, std::map<std::string, std::string>& files) const
{
    auto& metas = m_Index->m_Entries->m_FileMetas;
    std::vector<char> isNamed(metas.size());
    for (auto& [name, index] : m_Index->m_Name2path)
        if (metas[index].IsLua() && name.ends_with(pattern)) {
            // Marked before the IsStart test, so an entry left out by that test does not come back
            // under its entry name in the second round.
            isNamed[index] = true;
            if (!IsStart(name, pattern))
                files.emplace(name, metas[index].Name());
        }
    // The others go by their entries: those of the current language, then those of the development language.
    for (const std::string& language : {Localization::s_CurLanguage, std::string(Localization::s_DevelopLanguage)})
        for (size_t i = 0; i < metas.size(); ++i)
            if (metas[i].IsLua() && !isNamed[i] && m_Languages[metas[i].m_LanguageType] == language &&
                !IsStart(metas[i].LongNameCompose().Name, pattern))
                files.emplace(metas[i].Name(), metas[i].Name());
}

void ABManifest::GetOtherNames(const std::string& pattern, std::map<std::string, std::string>& files) const
{
    auto& metas = m_Index->m_Entries->m_FileMetas;
    for (auto& [name, index] : m_Index->m_Name2path)
        if (!metas[index].IsLua() && name.ends_with(pattern))
            files.emplace(name, metas[index].Name());
    // A sprite has no file of its own, so GetPath supplies the one that holds its atlas.
    for (auto& [sprite, atlas] : m_Index->m_Atlas)
        if (sprite.ends_with(pattern))
            files.emplace(sprite, GetPath(std::string(sprite)));
}

void ABManifest::ListOtherNames(std::vector<std::string_view>& names) const
{
    // Appends views, not copies, without clearing names first. They must not be used once the
    // index is gone.
    for (auto& [name, index] : m_Index->m_Name2path)
        if (!m_Index->m_Entries->m_FileMetas[index].IsLua())
            names.push_back(name);
    for (auto& sprite : m_Index->m_Atlas)
        names.push_back(sprite.first);
}

// The index comes before the manual folder when both know the name. Expects a file name; an asset
// name has to go through GetPath first.
FileMetaPtr ABManifest::GeFileMetaByName(const std::string& metaName) const
{
    if (const FileMeta* meta = m_Index->Find(metaName))
        return Hold(meta);
    auto manual = m_Manual ? m_Manual->Find(metaName) : nullptr;
    // Shares ownership with the manual entry while pointing at the meta inside it, so the entry
    // lives as long as the caller holds the result.
    return manual ? FileMetaPtr(manual, &manual->m_Meta) : nullptr;
}

FileMetaPtr ABManifest::GetFileMetaByAb(const std::string& abname) const
{
    auto meta = GeFileMetaByName(abname);
    if (!meta)
        LogWrapper::LogError("ResAbNames is NULL" + abname);
    return meta;
}

FileMetaPtr ABManifest::GetFileMeta(const std::string& name) const
{
    const std::string abname = GetPath(name);
    if (!abname.empty())
        return GetFileMetaByAb(abname);
    LogWrapper::LogError("GetFileMeta GetPath is NULL" + name);
    return nullptr;
}

std::string ABManifest::GetLongName(const std::string& abname) const
{
    if (auto meta = GeFileMetaByName(abname))
        return meta->GetLongName();
    LogWrapper::LogError("GetLongname meta is null " + abname);
    return "";
}

std::string ABManifest::GetFileBlockName(const std::string& abName) const
{
    auto meta = GeFileMetaByName(abName);
    return meta ? meta->GetBlockName() : "";
}

std::string ABManifest::GetABNameByPath(const std::string& path) const
{
    auto meta = GeFileMetaByName(path);
    return meta ? meta->Name() : "";
}

// Empty means no language folder or variant to tell apart: it stands for the development language
// and for a file the index does not know, manual ones included.
std::string ABManifest::GetLanguage(const std::string& abname) const
{
    const FileMeta* meta = m_Index->Find(abname);
    const std::string language = meta ? m_Languages[meta->m_LanguageType] : Localization::s_DevelopLanguage;
    return language == Localization::s_DevelopLanguage ? "" : language;
}

bool ABManifest::CheckRubbishFile(std::string_view name)
{
    return name == "readme.txt" || name == ".DS_Store" || name == "dummy.txt";
}

bool ABManifest::IsLoadedAb(const std::string& abname) const
{
    // A manual file counts as loaded whatever the index says of the same name. A name known to
    // neither is not loaded.
    if (m_Manual && m_Manual->Find(abname))
        return true;
    const FileMeta* meta = m_Index->Find(abname);
    return meta && meta->IsLoaded();
}

uint8_t ABManifest::GetOffset(const std::string& abname) const
{
    auto meta = GeFileMetaByName(abname);
    return meta ? meta->m_Offset : 0;
}

// Unlike GetOffset, takes asset names too, by way of GetPath. An unknown name gives 0 with a
// warning, so 0 alone does not prove an empty file.
int64_t ABManifest::GetSize(const std::string& name) const
{
    if (auto meta = GeFileMetaByName(GetPath(name)))
        return meta->m_Len;
    LogWrapper::LogWarning("GetSize" + name);
    return 0;
}

// Links are kept by position in the index, so they are followed from the entry's own position and
// turned back into names. A manual file has no position there and gives an empty list.
std::vector<std::string> ABManifest::NamesOf(const EntryLinks& links, const std::string& abname) const
{
    std::vector<std::string> names;
    if (const FileMeta* meta = m_Index->Find(abname))
        for (uint32_t index : links.Of(m_Index->IndexOf(*meta)))
            names.push_back(At(index)->Name());
    return names;
}

// With develop bundles off this is the long name. With them on, the name is derived from the first
// file listed in the entry.
std::string ABManifest::GetFileName(const std::string& abName) const
{
    if (!ResourceConfig::s_UseDevelopAB)
        return GetLongName(abName);
    auto meta = GeFileMetaByName(abName);
    if (!meta || meta->m_Files.empty()) {
        LogWrapper::LogError("[ABManifest.GetFileName] The file " + abName +
                             " GetFileMeta() returns null or m_Files.Length is 0!");
        return "";
    }
    if (abName == ResourceConfig::s_ShaderABName)
        return abName;
    // m_Files is separated by '*'; without one, find gives npos and the whole text is taken. For
    // "ui/main.prefab*ui/top.prefab" in a ".bundle" file, name becomes "ui/main.prefab", then
    // "ui/main_prefab" and at last "ui/main_prefab.bundle".
    std::string name(meta->m_Files.substr(0, meta->m_Files.find('*')));
    // A name without a dot, or with its only dot in front, stays as it is and gets no ".bundle"
    // either.
    if (const size_t dot = name.rfind('.'); dot != name.npos && dot > 0) {
        name[dot] = '_';
        if (abName.ends_with(".bundle"))
            name += ".bundle";
    }
    return name;
}

std::string ABManifest::GetFilePath(const std::string& abName, bool& isStream, bool bDontSetAndroidStreamingPath) const
{
    const std::string name = GetFileName(abName);
    // Written on each call, whatever the caller had in it. True means the file has not been loaded
    // to the bundle folder and is to be read from the application package.
    isStream = !ResourceConfig::s_UseDevelopAB && !IsLoadedAb(abName);
    if (ResourceConfig::s_UseDevelopAB)
        return name;
    // With the flag set the caller gets the bare name, without the streaming folder. Files outside
    // the package lie one level deeper, in a folder named after their block.
    if (isStream)
        return bDontSetAndroidStreamingPath ? name : ResourceConfig::StreamingAssetsPath() + "/" + name;
    return ResourceConfig::ABPath() + "/" + GetFileBlockName(abName) + "/" + name;
}
