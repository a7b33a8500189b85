/*
 * Keeps what loaded bundles held in two maps, scripts by chunk name and other assets by a key of
 * name and bundle. ParseAssetBundle sorts a bundle's contents into them, and lookups build their
 * keys the same way, in lower case. Counts go up in GetObject and down in ReleaseAsset but are
 * only logged; they decide nothing about an asset's life.
 */
#include "src/gamenative/runtime/asset_pool.h"

#include "engine/assets/data_asset.h"
#include "engine/data/text.h"
#include "src/gamenative/runtime/qovagn_logger.h"

using tessel::Format, tessel::Lower;

namespace {

// "Login_copy" of bundle "pack" becomes "login_copy_pack"; with an empty bundle name it stays
// "login_copy".
std::string KeyOf(const std::string& name, const std::string& bundleName)
{
    return Lower(bundleName.empty() ? name : name + "_" + bundleName);
}

} // namespace

void AssetPool::Init()
{
    _luaBytes.clear();
    _allAssets.clear();
}

void AssetPool::Clear()
{
    _luaBytes.clear();
    // The map is emptied before the first asset is destroyed, so code that runs during the
    // destruction finds an empty pool and cannot disturb this loop.
    for (auto& [key, asset] : std::exchange(_allAssets, {}))
        tessel::DestroyNow(asset.Object.Get(), true);
}

void AssetPool::ParseAssetBundle(const std::vector<tessel::Ref<tessel::Asset>>& assets, const std::string& bundleName)
{
    for (const auto& asset : assets) {
        if (!asset)
            continue;
        const std::string name = Lower(asset->GetName());
        const auto* script = dynamic_cast<const tessel::TextAsset*>(asset.Get());
        // "Shop.lua" is kept as "shop", without its bundle's name, so a later script of that name
        // replaces it whatever bundle it comes from. A text asset without the ending is an
        // ordinary asset.
        if (script && name.ends_with(LUA_ASSET_TOKEN))
            _luaBytes[name.substr(0, name.size() - LUA_ASSET_TOKEN.size())] = script->Bytes();
        else
            _allAssets[KeyOf(name, bundleName)] = {name, asset, 0};
    }
    DebugAllAssets("ParseAssetBundle");
}

void AssetPool::AddAsset(const std::string& name, tessel::Object* object, int count)
{
    const std::string key = Lower(name);
    if (const auto old = _allAssets.find(key); old != _allAssets.end() && old->second.Object)
        QOVAGNLogger::LogWarning(
            Format("Element of Key:{0} already exists,refrece count is {1}", key, old->second.ReferenceCount));
    // Replaces an older entry along with its count; the warning does not prevent that. No bundle
    // name enters the key, so GetObject finds it with an empty one.
    _allAssets[key] = {key, object, count};
    DebugAllAssets("Add  Asset");
}

tessel::Object* AssetPool::GetObject(const std::string& name, const std::string& bundleName)
{
    const auto found = _allAssets.find(KeyOf(name, bundleName));
    if (found == _allAssets.end())
        return nullptr;
    // Counts before looking at the object, so an entry whose object is null gains a reference too.
    ++found->second.ReferenceCount;
    const tessel::Ref<tessel::Object> object = found->second.Object;
    DebugAllAssets("GetObject");
    return object.Get();
}

void AssetPool::ReleaseAsset(const std::string& name, const std::string& bundleName)
{
    // An unknown key is ignored, and a known one may fall below 0.
    if (const auto found = _allAssets.find(KeyOf(name, bundleName)); found != _allAssets.end())
        --found->second.ReferenceCount;
}

std::optional<std::string> AssetPool::GetLuaBytes(const std::string& chunkName)
{
    const auto found = _luaBytes.find(Lower(chunkName));
    return found == _luaBytes.end() ? std::nullopt : std::optional(found->second);
}

void AssetPool::DebugAllAssets(const char* operation)
{
    std::string text =
        Format("------DebugAllAssets--------After Operation: {0} -----------------\nAll Assets Info:\n", operation);
    for (const auto& [key, asset] : _allAssets)
        text += Format("name:[{0}] refrence count:[{1}]\n", key, asset.ReferenceCount);
    if (_allAssets.empty())
        text += "allAssets count is 0\n";
    text += "All Lua Files Info:\n";
    // Breaks the line after every third name.
    int names = 0;
    for (const auto& [name, bytes] : _luaBytes)
        text += Format("name:[{0}]\t", name) + (++names % 3 == 0 ? "\n" : "");
    QOVAGNLogger::Log(text);
}
