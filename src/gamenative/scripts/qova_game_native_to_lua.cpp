/*
 * Carries out what the publisher's scripts ask of the host, mostly by passing the request on to
 * the panels, the assets, the timers or a function that the game has registered with the core.
 * Functions builds the table through which scripts find all this, under one name. CreatePanel and
 * ShowImage answer through ExecuteLuaCallback with the id the caller gave; the others return their
 * result directly or have none. Lua files are first recorded and loaded as bundles, then run by
 * LuaStateManager.
 */
#include "src/gamenative/scripts/qova_game_native_to_lua.h"

#include "engine/assets/passing_assets.h"
#include "engine/assets/sprite.h"
#include "engine/core/log.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/ui/image.h"
#include "src/gamenative/runtime/asset_manager.h"
#include "src/gamenative/runtime/json_body.h"
#include "src/gamenative/runtime/panel_manager.h"
#include "src/gamenative/runtime/qova_game_native.h"
#include "src/gamenative/runtime/qovagn_logger.h"
#include "src/gamenative/runtime/timer_extent.h"
#include "src/gamenative/scripts/lua_state_manager.h"

using tessel::Format, tessel::SceneObject;
using Core = QOVAGameNative;

namespace {

tessel::Map MapOf(const char* key, const std::string& value)
{
    tessel::Map map;
    map[key] = value;
    return map;
}

// The module's name is what stands between the platform prefix and the postfix. With a prefix of 4
// characters and the postfix found at 10, it is the 6 characters from index 4. The bundle must
// load before DoFile can look the module up, so a failed load is logged and nothing is run.
void LoadLuaModule(const std::string& filePath, const std::string& fileName, size_t postfixAt)
{
    constexpr std::string_view kPrefix = AssetManager::kPlatformPrefix;
    // A postfix that begins at or before the end of the prefix leaves no name, and the unsigned
    // subtraction below could wrap round to a huge length.
    if (!fileName.starts_with(kPrefix) || postfixAt <= kPrefix.size())
        return Core::ReportGameNativeSDKError(
            "QOVAGameNative.LoadResourceFile", -1,
            Format("{0} < {1} , {2} invalid lua file.", postfixAt, kPrefix.size(), fileName));
    const std::string module = fileName.substr(kPrefix.size(), postfixAt - kPrefix.size());
    if (AssetManager::LoadAssetBundle(filePath))
        LuaStateManager::DoFile(module);
    else
        tessel::Log::Error(Format("QOVAGameNative load lua module '{0}' failed!", module));
}

} // namespace

void QOVAGameNativeToLua::CreatePanel(Text callId, Text panelName, Text assetName)
{
    tessel::Log::Write(tessel::LogKind::Message, "CreatePanel panelName = " + panelName + ", assetName = " + assetName);
    // Id and name are captured as copies, because the parameters are references and the answer may
    // come after this call has returned.
    auto answer = [callId, panelName](SDK_STATUS status) {
        Core::ExecuteLuaCallback(callId, static_cast<uint32_t>(status), MapOf("PanelName", panelName),
                                 "QOVAGameNativeToLua.CreatePanel");
    };
    PanelManager::CreatePanel(panelName, answer, assetName);
}

void QOVAGameNativeToLua::ClosePanel(Text panelName, Text assetBundleName, bool removeAsset)
{
    PanelManager::ClosePanel(panelName);
    if (removeAsset)
        AssetManager::ReleasePanel(panelName, assetBundleName);
}

// Gives false at once without a path, a widget or a registered function; otherwise the answer is
// the game's own.
bool QOVAGameNativeToLua::AddWidgetToNode(Text parentPath, SceneObject* widget, Text depth)
{
    if (parentPath.empty() || !widget || !Core::s_funcAddWidgetToNode)
        return false;
    // The game's function may destroy the widget. The reference then tests false, where the bare
    // pointer would still look valid.
    const tessel::Ref<SceneObject> kept = widget;
    const bool added = Core::s_funcAddWidgetToNode(parentPath, widget, depth);
    if (kept) {
        // Puts the widget at its parent's origin, unturned and at scale 1, whatever placing it did
        // to these values. This happens even when the game answers false, as long as the widget
        // still exists.
        tessel::Transform* transform = kept->GetTransform();
        transform->SetLocalPosition(tessel::Vec3(0));
        transform->SetLocalScale(tessel::Vec3(1));
        transform->SetLocalEuler(tessel::Vec3(0));
    }
    return added;
}

int QOVAGameNativeToLua::LoadResourceFile(Text filePath, Text fileName)
{
    QOVAGNLogger::Log("------------QOVAGameNative::LoadResourceFile : " + fileName + " : " + filePath);
    // Recorded before the name is examined, so the path of a file that does not suit this device
    // is kept as well.
    AssetManager::SaveFileLocalPath(fileName, filePath);
    if (const size_t postfixAt = fileName.find(AssetManager::kLuaPostfix); postfixAt != fileName.npos)
        LoadLuaModule(filePath, fileName, postfixAt);
    else
        QOVAGNLogger::Log("lua res : " + fileName + ", but device need : " + AssetManager::kLuaPostfix);
    return 0;
}

// A name without "lua" suits any device; one with "lua" anywhere in it must also contain this
// platform's postfix. So "icon.png" passes, while a Lua file built for another platform does not.
// The search minds upper and lower case.
bool QOVAGameNativeToLua::CheckResourceFileName(Text fileName)
{
    return fileName.find("lua") == fileName.npos || fileName.find(AssetManager::kLuaPostfix) != fileName.npos;
}

void QOVAGameNativeToLua::LoadDefaultActivityLuaBundle()
{
    QOVAGNLogger::Log("LoadDefaultActivityLuaBundle, name=" + Core::_defaultActivityName);
    // The lowered name is written back to the core, so later readers see it too. The local copy
    // keeps the name steady for the calls below, even if one of them leads to a change of the
    // core's.
    const std::string name = Core::_defaultActivityName = tessel::Lower(Core::_defaultActivityName);
    QOVAGNLogger::Log("LoadDefaultActivityLuaBundle, lower name=" + name);
    // The bundle comes first, since DoFile takes the module's bytes from the asset manager.
    AssetManager::LoadStreamingAssetLuaBundle(name);
    LuaStateManager::DoFile(name);
}

void QOVAGameNativeToLua::ShowImage(Text callId, Text filePath, SceneObject* go)
{
    // The object is held by a reference that notices its end, as it may be destroyed while the
    // image loads. The script gets its answer in that case too.
    auto show = [callId, filePath, target = tessel::Ref<SceneObject>(go)](tessel::Texture* texture) {
        if (auto* image = texture && target ? target->Get<tessel::Image>() : nullptr) {
            // The sprite covers the whole texture: one of 64 by 32 pixels gives the rectangle 0,
            // 0, 64, 32.
            const tessel::Rect whole{0, 0, float(texture->GetWidth()), float(texture->GetHeight())};
            image->SetSprite(tessel::PassingAssets::Add(new tessel::Sprite(texture, whole)));
        }
        // The status speaks of the loading alone: 0 when there is a texture, even if the object is
        // gone or has no Image, and 1 when there is none.
        Core::ExecuteLuaCallback(callId, texture ? 0 : 1, MapOf("filePath", filePath), "QOVAGameNative.ShowImage");
    };
    AssetManager::LoadLocalImageAsync(filePath, show);
}

tessel::Texture* QOVAGameNativeToLua::LoadTexture(Text texPath)
{
    // Tested apart from the reading so that the log tells a missing file from one that could not
    // be read.
    if (!tessel::Files::Exists(texPath)) {
        QOVAGNLogger::LogError("加载图片资源失败，路径下不存在该资源，filePath= " + texPath);
        return nullptr;
    }
    std::string reason;
    tessel::Texture* texture = tessel::Texture::ReadFile(texPath, &reason);
    if (!texture)
        QOVAGNLogger::LogError("加载图片资源失败，filePath= " + texPath + "\n" + reason);
    return tessel::PassingAssets::Add(texture);
}

void QOVAGameNativeToLua::PlaySound(Text soundName)
{
    if (Core::_playSoundDelegate)
        Core::_playSoundDelegate(soundName);
}

void QOVAGameNativeToLua::CallShowItem(SceneObject* mountPointObj, uint32_t id, uint32_t count, bool withTips,
                                       Text extraParams)
{
    if (Core::_showItemDelegate)
        Core::_showItemDelegate(mountPointObj, id, count, withTips, extraParams);
}

void QOVAGameNativeToLua::CallShowItemIcon(SceneObject* imageObj, uint32_t id, Text extraParams)
{
    if (Core::_showItemIconDelegate)
        Core::_showItemIconDelegate(imageObj, id, extraParams);
}

// Gives the currencies as a JSON object whose amounts are strings too: gold 10 and gem 5 become
// {"gold":"10","gem":"5"}. A fresh answer from the game replaces the stored default; where no
// function is registered, the stored one is used as it is.
std::string QOVAGameNativeToLua::GetCurrency()
{
    if (Core::s_getCurrencyDelegate)
        Core::s_defaultCurrency = Core::s_getCurrencyDelegate();
    std::string fields;
    for (const auto& [name, amount] : Core::s_defaultCurrency)
        fields += Format("\"{0}\":\"{1}\",", JsonBody(name), JsonBody(amount));
    // Each entry ends in a comma, so the last one must go. Without entries there is nothing to
    // take off, and pop_back on an empty string is undefined.
    if (!fields.empty())
        fields.pop_back();
    return "{" + fields + "}";
}

void QOVAGameNativeToLua::RefreshUserDataTokens()
{
    if (!Core::s_getAccountTokensDelegate)
        return;
    // Works on a copy in which the token alone changes, then hands the whole record to
    // SetUserData, the core's own way in, instead of writing to the cache.
    QOVAUserData userData = Core::cacheUserData;
    userData.token = Core::s_getAccountTokensDelegate();
    Core::SetUserData(std::move(userData));
}

int QOVAGameNativeToLua::TimerOnce(Text name, float second, tessel::Delegate<void()> callback)
{
    return TimerExtent::AddTimer(name, second, std::move(callback), 1);
}

// Differs from TimerOnce in the repeat count alone.
int QOVAGameNativeToLua::TimerLoop(Text name, float second, tessel::Delegate<void()> callback)
{
    return TimerExtent::AddTimer(name, second, std::move(callback), TimerExtent::kForever);
}

// Fills the table at the first call and returns the same object from then on. The name serves as
// the mark that it is filled, so it must not be left empty.
const tessel::Type& QOVAGameNativeToLua::Functions()
{
    using T = QOVAGameNativeToLua;
    static tessel::Type s_Functions;
    if (!s_Functions.m_Name.empty())
        return s_Functions;
    s_Functions.m_Name = "QOVAGameNative";
    // ClosePanel is entered twice, so scripts may call it with or without a bundle name; the
    // shorter form supplies that name itself. CreatePanel gets a default for its last argument for
    // the same reason. The cast at ReleaseAsset picks the overload that takes two texts.
    tessel::Description<T>(s_Functions)
        .Static("CallGame", &Core::CallGame)
        .Static("CreatePanel", &T::CreatePanel, tessel::Defaults(""))
        .Static("GetPanel", &PanelManager::GetPanel)
        .Static(
            "ClosePanel", +[](Text panelName, bool removeAsset) { ClosePanel(panelName, "", removeAsset); })
        .Static("ClosePanel", &T::ClosePanel)
        .Static("LoadResourceFile", &T::LoadResourceFile)
        .Static("ReleaseAsset", static_cast<void (*)(Text, Text)>(&AssetManager::ReleaseAsset))
        .Static("ShowImage", &T::ShowImage)
        .Static("AddWidgetToNode", &T::AddWidgetToNode)
        .Static("CheckResourceFileName", &T::CheckResourceFileName)
        .Static("RestartLuaVM", &Core::RestartLuaVM)
        .Static("PlaySound", &T::PlaySound)
        .Static("CallShowItem", &T::CallShowItem)
        .Static("CallShowItemIcon", &T::CallShowItemIcon)
        .Static("GetCurrency", &T::GetCurrency)
        .Static("RefreshUserDataTokens", &T::RefreshUserDataTokens)
        .Static("LoadTexture", &T::LoadTexture)
        .Static("TimerOnce", &T::TimerOnce)
        .Static("TimerLoop", &T::TimerLoop)
        .Static("RemoveTimerById", &TimerExtent::RemoveTimerByID)
        .Static("LoadDefaultActivityLuaBundle", &T::LoadDefaultActivityLuaBundle);
    return s_Functions;
}
