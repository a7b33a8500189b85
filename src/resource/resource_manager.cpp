/*
 * Holds bundles open for those without a handle, and exchanges them when newer files arrive. Pins
 * do the holding: one for the shaders and one for each cached bundle, each made by LoadAB and
 * OpenNow. SetReplacedAside compares what is open with what the manifest now names, moves outdated
 * records out of m_ABs and pins the new ones. The lookups by name share PrepareName, which applies
 * the quality level first.
 */
#include "src/resource/resource_manager.h"

#include "engine/assets/bundle.h"
#include "engine/core/log.h"
#include "engine/core/name_hints.h"
#include "engine/data/text.h"
#include "engine/lua/lua_state.h"
#include "src/resource/loaders/asset_loader_mgr.h"

#include <algorithm>
#include <ranges>

using tessel::Bundle;

namespace {

// A wrong name that just lacks its ending is found exactly: "UI" gives "ui.bundle". Otherwise the
// nearest bundle name is sought.
std::string BundleHint(const ABManifest& manifest, const std::string& wrong)
{
    std::vector<std::string> names;
    for (size_t i = 0; i < manifest.Count(); ++i)
        if (const FileMetaPtr entry = manifest.At(i); entry->IsAB())
            names.push_back(entry->Name());
    const std::string ofFolder = tessel::Lower(wrong) + ".bundle";
    return std::ranges::count(names, ofFolder) ? "; did you mean \"" + ofFolder + "\"?"
                                               : tessel::DidYouMean(wrong, names);
}

} // namespace

// At normal quality the name stays as asked, and so does one without a row in the table. A path is
// reported but still returned, so the caller's lookup goes on with it.
std::string ResourceManager::PrepareName(const std::string& asked, LoadType loadType) const
{
    std::string name = asked;
    if (ResourceConfig::s_LodLevel != LodLevel::normal) {
        auto& others = ResourceConfig::s_LodLevel == LodLevel::high ? m_HighReses : m_LowReses;
        if (auto other = others.find(asked); other != others.end())
            name = other->second;
    }
    if (loadType == LoadType::Unknown)
        LogWrapper::LogWarning("Unknown loadtype Error");
    if (name.find_first_of("/\\") != std::string::npos)
        LogWrapper::LogError("Load Asset only support name, but got path :" + name);
    return name;
}

void ResourceManager::TellMissing(const std::string& name, LoadType loadType)
{
    LogWrapper::LogError("can not find asset :" + name);
    // The hint looks through all names, so it is made once per name. With the error level off, the
    // name is not even entered in m_Missing and can still get its hint later.
    if (!BaseUtil::LogHelper::EnableLevel(LogWrapper::Level::Error) || !m_Missing.insert(name).second)
        return;
    if (const std::string hint = HintAt(name, loadType); !hint.empty())
        tessel::Log::Warning("There is no asset \"" + name + "\"" + hint);
}

/// @calls require "cfg_lod" -> {{normal = text, high = text, low = text}}: what is loaded in place of a resource by
/// quality.
void ResourceManager::LoadLods(tessel::LuaState& lua)
{
    // Emptied before the script is asked, so a missing table leaves no replacements from an
    // earlier call.
    m_HighReses.clear();
    m_LowReses.clear();
    const auto require = lua.Global("require").To<tessel::Script>();
    const auto table = require ? require->Invoke<tessel::Script>("cfg_lod") : nullptr;
    if (!table)
        return;
    table->Each([&](const tessel::Value&, const tessel::Value& entry) {
        auto row = entry.To<tessel::Script>();
        auto text = [&](const char* field) {
            const tessel::Value value = row ? row->Get(field) : nullptr;
            return value.As<std::string>() ? *value.As<std::string>() : "";
        };
        const std::string normal = text("normal");
        // The first row of a name wins. Both maps get their entries together, so looking into one
        // is enough.
        if (m_HighReses.contains(normal))
            return LogWrapper::LogError("dumplicate res " + normal + " in cfg_lod");
        // For normal "hero", high "hero_hd" and an empty low, the high map leads from "hero" to
        // "hero_hd" and the low one from "hero" to itself.
        auto put = [&](auto& names, const std::string& other) { names[normal] = other.empty() ? normal : other; };
        if (!normal.empty()) {
            put(m_HighReses, text("high"));
            put(m_LowReses, text("low"));
        }
    });
}

// Loads nothing, but gives the path for a player that reads the file itself. The choice between
// bundle and loose resource is the one that Load makes.
std::string ResourceManager::LoadAsset(const std::string& asked, LoadType loadType, bool bDontSetAndroidStreamingPath)
{
    const std::string name = PrepareName(asked, loadType);
    const IAssetLoader* loader = AssetLoaderMgr::GetLoader(loadType);
    LogWrapper::LogAssert(loader && loader->CanLoadAsync(), "Can Only SyncLoad " + name);
    const std::string loose = GetResourcePath(name);
    if (bool isStream = false; !GetABPath(name).empty() && (ResourceConfig::s_PUBLIC || loose.empty()))
        return GetFilePath(name, isStream, bDontSetAndroidStreamingPath);
    const bool isOptional =
        loadType == LoadType::CueSheetAudio && name.ends_with(".awb"); // not every sheet has a wave bank
    if (loose.empty() && !isOptional)
        TellMissing(name, loadType);
    return loose;
}

// The returned pin keeps the record in use even if its bundle could not be opened; GetBundle is
// null then, and callers must expect that.
Use<ABInfo> ResourceManager::Pin(const std::string& abname)
{
    Use<ABInfo> pin(LoadAB(abname));
    OpenNow(*pin);
    return pin;
}

void ResourceManager::PinShaders()
{
    if (m_Shaders)
        return;
    GetABPath(ResourceConfig::s_ShaderABName); // a download that is damaged gives way to the package's own
    m_Shaders = Pin(ResourceConfig::s_ShaderABName);
    NoteShaders();
}

// Remembers which file the shaders were opened from. If they are not open the text is empty, so a
// path that turns up later counts as new.
void ResourceManager::NoteShaders()
{
    const Bundle* shaders = m_Shaders->GetBundle();
    m_KnownShaders = shaders ? shaders->GetName() : "";
}

void ResourceManager::CacheAB(const std::string& abname)
{
    if (!LocalManifest()->GeFileMetaByName(abname))
        tessel::Log::Once(tessel::LogKind::Warning, "There is no bundle \"" + abname + "\"",
                          [&] { return BundleHint(*LocalManifest(), abname); });
    // The new pin is made before the old one is let go, so the bundle does not lose its last use
    // in between.
    m_Caches[abname] = Pin(abname); // once more: it may not have been there the first time
}

// Only pinned bundles are allowed: the caller gets a bare pointer, and nothing else here would
// keep the bundle open.
tessel::Asset* ResourceManager::LoadABAsset(const std::string& abname, const std::string& assetName)
{
    if (!m_Caches.contains(abname) && !(m_Shaders && m_Shaders->m_Name == abname)) {
        LogWrapper::LogError("LoadABAsset m_Caches.ContainsKey cant find " + abname);
        return nullptr;
    }
    Bundle* ab = GetLoadedAB(abname);
    return ab ? ab->Load(tessel::AssetKind::Any, assetName) : nullptr;
}

void ResourceManager::DiposeAB(const std::string& abname)
{
    // The pin leaves the map but lives until the end of this statement, so the record is still in
    // use while KeepObjects marks it.
    if (const auto pin = m_Caches.extract(abname)) // the bundle is closed with its last use: maybe this one
        KeepObjects(*pin.mapped());
}

// Objects made from the bundle may remain in use after the pin is gone. The records of its needs
// are therefore held in m_Kept as well, and a second call adds nothing.
void ResourceManager::KeepObjects(ABInfo& record)
{
    record.m_KeepsObjects = true;
    for (ABInfo* needed : record.Needs())
        if (needed != &record)
            m_Kept.try_emplace(needed, needed->shared_from_this());
}

// True if the open bundle came from another path than the one now valid, or if the manifest lists
// a need that the record lacks. Both count only once the new file is on the device; until then the
// old bundle goes on serving.
bool ResourceManager::IsReplaced(const ABInfo& record)
{
    bool isStream = false;
    const Bundle* ab = record.GetBundle();
    if (ab && IsLoadedAb(record.m_Name) && ab->GetName() != GetEntryFilePath(record.m_Name, isStream, false))
        return true;
    // The same file may find more than before.
    return std::ranges::any_of(LocalManifest()->GetDepend(record.m_Name), [&](const std::string& needed) {
        return IsLoadedAb(needed) && !std::ranges::count(record.Needs(), needed, &ABInfo::m_Name);
    });
}

void ResourceManager::SetReplacedAside(bool isOver)
{
    if (!IsReady())
        return;
    while (!m_UnloadAbInfos.empty()) // one that is taken back would still use what was replaced
        UnloadOldest();
    // Openings under way are finished first, so that each record has its result and can be
    // compared by path.
    for (auto& [name, record] : m_ABs)
        if (record->GetState() == ABInfo::State::Opening)
            FinishOpening(*record);
    const auto isReplaced = [this](const ABInfo* ab) { return IsReplaced(*ab); };
    const auto isToCome = [this](const auto& record) { // set aside, nobody could open it again
        return record->GetBundle() && LocalManifest()->GeFileMetaByName(record->m_Name) && !IsLoadedAb(record->m_Name);
    };
    bool isStream = false;
    const bool areShadersThere = m_Shaders && IsLoadedAb(m_Shaders->m_Name);
    // All may use the shaders, and none lists them among its needs.
    const bool areShadersNew = areShadersThere &&
                               (isOver || std::ranges::none_of(std::views::values(m_ABs), isToCome)) &&
                               m_KnownShaders != GetEntryFilePath(m_Shaders->m_Name, isStream, false);
    std::vector<Bundle*> bundles;
    for (auto& [name, record] : m_ABs) {
        // One outdated need makes the whole record outdated. IsReplaced looks at files and not at
        // this mark, so the order of the records does not matter.
        record->m_IsReplaced = !isToCome(record) && (areShadersNew || std::ranges::any_of(record->Needs(), isReplaced));
        if (record->m_IsReplaced)
            m_SetAside.push_back(record);
        if (Bundle* ab = record->GetBundle(); ab && record->m_IsReplaced)
            bundles.push_back(ab);
    }
    // The old records must be gone from m_ABs before the pins are renewed, or LoadAB would find
    // them and pin the same bundles again. m_SetAside keeps them alive.
    std::erase_if(m_ABs, [](const auto& entry) { return entry.second->m_IsReplaced; });
    Bundle::SetAside(bundles);
    const auto renew = [this](Use<ABInfo>& pin) {
        if (!pin || !pin->m_IsReplaced)
            return;
        KeepObjects(*pin); // nobody holds a handle of what was loaded through a pin
        pin = Pin(pin->m_Name);
    };
    renew(m_Shaders);
    if (areShadersThere)
        OpenNow(*m_Shaders); // they may have come only now
    if (areShadersNew)
        NoteShaders();
    for (auto& [name, pin] : m_Caches)
        renew(pin);
}

// Tells whether the file is on the device, not whether it is open. A loose resource counts as
// there as soon as its manifest knows it.
bool ResourceManager::IsLoaded(const std::string& name)
{
    return IsReady() && (!GetResourcePath(name).empty() || IsLoadedAb(GetABPath(name)));
}

bool ResourceManager::IsLoadedAb(const std::string& abname) const
{
    auto meta = IsReady() ? LocalManifest()->GeFileMetaByName(abname) : nullptr;
    // Either the package ships exactly this file and may be used, or the manifest says that it is
    // there.
    return meta && ((ResourceConfig::s_UseStreamAssets && IsInStreamAssets(meta->LongNameCompose())) ||
                    LocalManifest()->IsLoadedAb(abname));
}

// Makes no record and opens nothing: an unknown bundle gives null, and so does a record without an
// open bundle.
Bundle* ResourceManager::GetLoadedAB(const std::string& abname) const
{
    auto found = m_ABs.find(abname);
    return found == m_ABs.end() ? nullptr : found->second->GetBundle();
}
