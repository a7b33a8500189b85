/*
 * A collection of static helpers for the client and its scripts: paths and files, versions,
 * configuration, text conversion, touches and network addresses. Paths and file work go to the
 * helper of the running platform, questions to higher layers go through the functions in
 * g_AppAbove, and configuration comes from the boot component. Where such a function or the boot
 * component is not set, the answer is empty or false instead of a failure. SubString and Urlcode,
 * by contrast, throw on input they cannot use. The last function lists what scripts can reach and
 * under which names.
 */
#include "src/app/engine_game_helper.h"

#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/device/application.h"
#include "engine/device/input.h"
#include "engine/device/network_addresses.h"
#include "engine/scene/scene_object.h"
#include "src/app/android_platform_helper.h"
#include "src/app/app_above.h"
#include "src/app/app_config.h"
#include "src/app/file_platform_helper.h"
#include "src/app/i_game_main.h"
#include "src/base/bytes/string_helper.h"
#include "src/base/containers/object_pool.h"
#include "src/base/log/invoked.h"
#include "src/base/log/log_wrapper.h"

#include <charconv>
#include <mutex>

using tessel::Application;

namespace {

// The folder is made on each request, so it is there again even if it was deleted in the meantime.
std::string WithFolder(std::string path)
{
    tessel::Files::MakeFolder(path); // who writes there finds out when it failed
    return path;
}

// The error does not travel on to the caller, so the stack is logged to show who asked.
void LogWithStack(const std::exception& error)
{
    LogWrapper::LogError(error.what(), "\n", BaseUtil::Invoked::Stack());
}

// One rule for the functions that take long names apart: "ab12@x" gives 4, while "@x" and "x" both
// count as having no sign.
size_t AtSign(const std::string& longName) // none at the front: there is no digest then
{
    const size_t at = longName.find('@');
    return at == 0 ? std::string::npos : at;
}

template <class T>
T Ask(const std::function<T()>& above)
{
    // A function that is not set gives the start value of its type: false for a bool, nothing for
    // an optional.
    return above ? above() : T{};
}

// Nothing comes back in two cases: there is no text, which is silent, or the text is no version,
// which is logged. Exceptions other than std::invalid_argument go on to the caller.
std::optional<Version> ParseVersion(const std::optional<std::string>& text)
{
    if (text) {
        try {
            return Version::Parse(*text);
        } catch (const std::invalid_argument& error) {
            LogWithStack(error);
        }
    }
    return std::nullopt;
}

// Null both while there is no boot component and while that has no configuration, so callers must
// check.
AppConfig* BootConfig()
{
    return IGameMain::Instance() ? IGameMain::Instance()->appConfig() : nullptr;
}

template <class F>
bool AnyHit(float x, float y, F test)
{
    // The list is borrowed from the pool and handed back after the test has run; neither the list
    // nor a reference to it may be kept beyond this function.
    auto hits = ListPool<tessel::SceneObject*>::Pop();
    // Without this function nothing is added to the list, and the answer is that nothing was hit.
    if (g_AppAbove.m_RaycastUI)
        g_AppAbove.m_RaycastUI({x, y}, hits);
    const bool found = std::any_of(hits.begin(), hits.end(), test);
    ListPool<tessel::SceneObject*>::Push(std::move(hits));
    return found;
}

} // namespace

ARunningPlatformHelper& EngineGameHelper::PlatformHelper()
{
    // The helpers are built at the first call and live until the program ends, so the returned
    // reference stays valid. The platform itself is asked on every call, and one not named below
    // gets the editor's helper.
    static AndroidPlatformHelper s_Android;
    static IOSPlatformHelper s_IOS;
    static WinPlatformHelper s_Windows;
    static EditorPlatformHelper s_Editor;
    switch (Application::GetPlatform()) {
    case tessel::Platform::Android:
        return s_Android;
    case tessel::Platform::IPhone:
        return s_IOS;
    case tessel::Platform::Windows:
        return s_Windows;
    default:
        return s_Editor;
    }
}

// This and TempCachePath make their folder before they tell it; the other path functions only
// tell.
std::string EngineGameHelper::StoragePath()
{
    return WithFolder(PlatformHelper().StoragePath());
}
std::string EngineGameHelper::TempCachePath()
{
    return WithFolder(PlatformHelper().TempCachePath());
}
std::string EngineGameHelper::PersistentPath()
{
    return PlatformHelper().PersistentPath();
}
std::string EngineGameHelper::PersistentUrl()
{
    return PlatformHelper().PersistentUrl();
}
std::string EngineGameHelper::StreamingAssetsPath()
{
    return PlatformHelper().StreammingPath();
}
std::string EngineGameHelper::StreammingAssetsUrl()
{
    return PlatformHelper().StreammingUrl();
}
std::string EngineGameHelper::StreamingAssetsLocalABUrl()
{
    return PlatformHelper().StreamingLocalABUrl();
}

bool EngineGameHelper::IsFileExistInStreamingAssets(const std::string& path)
{
    return PlatformHelper().IsFileExistInStreamingAssets(path);
}
bool EngineGameHelper::CopyStreamingAssetFile(const std::string& from, const std::string& to, bool needCreate)
{
    return PlatformHelper().CopyStreamingAssetFile(from, to, needCreate);
}
bool EngineGameHelper::RenameFile(const std::string& src, const std::string& dest)
{
    return PlatformHelper().RenameFile(src, dest);
}
bool EngineGameHelper::IsInApp(const std::string& filePath)
{
    // An empty path means the application does not carry the file.
    return !AppConfig::GetStreamAssetPath(filePath).empty();
}

std::string EngineGameHelper::GetMD5String(const std::string& path)
{
    // A file that is not there gives an empty text silently; one that is there but cannot be read
    // makes GetMD5UInt throw, which ends in an empty text and an error entry.
    if (!tessel::Files::Exists(path))
        return "";
    try {
        return StringHelper::ToHexString(GetMD5UInt(path));
    } catch (const std::exception& error) {
        LogWrapper::LogError("GetMD5String error ", error.what());
        return "";
    }
}

// Throws when the file cannot be read, so a caller outside GetMD5String needs its own handling.
MD5UInt EngineGameHelper::GetMD5UInt(const std::string& path)
{
    auto digest = tessel::Digest::Md5OfFile(path);
    if (!digest)
        throw std::runtime_error("cannot read " + path);
    return MD5UInt(*digest);
}

// Cuts at the first sign, so later ones stay in the name: "ab@c@d" gives "c@d". Without a digest
// in front the name is empty, not the whole text.
std::string EngineGameHelper::GetName(const std::string& longName)
{
    const size_t at = AtSign(longName);
    return at == std::string::npos ? "" : longName.substr(at + 1);
}

// The digest is turned into bytes and written out again in the form of ToHexStringNew. An empty
// text comes back when there is no digest or when it is not hexadecimal.
std::string EngineGameHelper::GetBlockNameOfLongName(const std::string& longName)
{
    const size_t at = AtSign(longName);
    auto bytes = at == std::string::npos ? std::nullopt : StringHelper::HexStringToBytes(longName.substr(0, at));
    return bytes ? StringHelper::ToHexStringNew(*bytes, 1) : "";
}

void EngineGameHelper::GetNameAndMd5OfLongName(const std::string& longName, std::string& md5, std::string& name)
{
    const size_t at = AtSign(longName);
    // `md5` is written before the name is cut from longName, so the two must not be the same
    // string.
    md5 = at == std::string::npos ? "" : longName.substr(0, at);
    name = GetName(longName);
}

// The text as the layer above gives it, not checked; GetCurrentAppVersion is the one that parses
// it and logs what is no version.
std::string EngineGameHelper::CurrentAppVersion()
{
    return Ask(g_AppAbove.m_LocalAppVersion).value_or("");
}
std::string EngineGameHelper::CurrentResVersion()
{
    return Ask(g_AppAbove.m_LocalResVersion).value_or("");
}
std::optional<Version> EngineGameHelper::GetCurrentAppVersion()
{
    return ParseVersion(Ask(g_AppAbove.m_LocalAppVersion));
}
std::optional<Version> EngineGameHelper::GetCurrentResVersion()
{
    return ParseVersion(Ask(g_AppAbove.m_LocalResVersion));
}
bool EngineGameHelper::EnableAppleVerifyBulletin()
{
    return Ask(g_AppAbove.m_IsAppleVerify);
}
tessel::Value EngineGameHelper::GetVerifyBulletinInfo()
{
    return Ask(g_AppAbove.m_AppleVerifyBulletin);
}
bool EngineGameHelper::IsEnableHotUpdate()
{
    return Ask(g_AppAbove.m_IsEnableHotUpdate);
}

// A copy for callers in C++: changes to it do not reach the configuration. Scripts get OwnServers
// under this name.
std::optional<std::vector<BulletinConfigInfo>> EngineGameHelper::GetBulletinConfig()
{
    return BootConfig() ? BootConfig()->BulletinArray() : std::nullopt;
}
std::optional<ChannelConfigInfo> EngineGameHelper::ChannelConfig()
{
    return BootConfig() ? BootConfig()->ChannelConfig() : std::nullopt;
}
std::string EngineGameHelper::CirrelGameID()
{
    // Without a configuration the number is 0, so the text is "0" and not empty.
    return std::to_string(AppConfig::CirrelGameID());
}
std::string EngineGameHelper::ChannelSign()
{
    return AppConfig::ChannelSign();
}
int32_t EngineGameHelper::SAIchannelId()
{
    return AppConfig::SAIchannelId();
}

std::string EngineGameHelper::GetUTF8String(const std::string& bytes)
{
    // The three bytes are the UTF-8 byte order mark. It is cut off only when something follows it;
    // a text that is nothing but the mark is left as it is.
    const bool hasMark = bytes.size() > 3 && bytes.starts_with("\xEF\xBB\xBF");
    return tessel::ToUtf8(tessel::ToUtf16(std::string_view(bytes).substr(hasMark ? 3 : 0)));
}

// Every byte is written as '%' and lowercase hexadecimal, letters and digits included: "az"
// becomes "%61%7a". Two places are enough, since a byte is at most ff.
std::string EngineGameHelper::UrlEncode(const std::string& text)
{
    std::string encoded;
    for (unsigned char byte : text) {
        char digits[2];
        encoded.append("%").append(digits, std::to_chars(digits, digits + 2, byte, 16).ptr);
    }
    return encoded;
}

std::string EngineGameHelper::Urlcode(const std::string& text)
{
    // Reads back what UrlEncode writes. "%61%7a" splits into "", "61" and "7a"; the first piece is
    // what stands before the first '%', which is why the loop starts at 1.
    const auto pieces = tessel::Split(text, '%');
    std::string bytes;
    for (size_t i = 1; i < pieces.size(); ++i) {
        const auto byte = tessel::ToNumber<uint8_t>(pieces[i], 16);
        // A piece that is no hexadecimal number up to ff ends the whole conversion with an
        // exception.
        if (!byte)
            throw std::invalid_argument("\"%" + pieces[i] + "\" is no byte");
        bytes += char(*byte);
    }
    // Decoding waits until the bytes are complete, because one character may take several of them.
    return tessel::ToUtf8(tessel::ToUtf16(bytes));
}

std::string EngineGameHelper::SubString(const std::string& str, int32_t startIdx, int32_t len)
{
    // Positions and lengths count UTF-16 units, not bytes, so a Chinese character is one unit
    // although it takes three bytes in UTF-8.
    const std::u16string text = tessel::ToUtf16(str);
    // Signed 64 bits let the difference go below zero when the start lies behind the end; unsigned
    // it would wrap to a huge rest.
    const int64_t rest = int64_t(text.size()) - startIdx;
    // A length below 1 asks for everything from the start on. Of "hello", (1, 3) gives "ell" and
    // (1, 0) gives "ello"; (3, 3) throws because only 2 units are left, while (5, 0) is allowed
    // and gives an empty text.
    if (startIdx < 0 || rest < std::max(len, 0))
        throw std::out_of_range("SubString: there are only " + std::to_string(text.size()) + " characters");
    return tessel::ToUtf8(text.substr(startIdx, len < 1 ? rest : len));
}

// Puts the prefix before each digit: 105 with "#" becomes "#1#0#5". A negative number gives an
// empty text.
std::string EngineGameHelper::ConvertIntToRichXml(int32_t value, const std::string& prefix)
{
    std::string rich;
    if (value >= 0)
        for (char digit : std::to_string(value))
            rich += prefix + digit;
    return rich;
}

tessel::Vec2 EngineGameHelper::GetMousePosition(int32_t touchIndex)
{
    // touchIndex is the finger's own number, not a place in the list, so all touches are searched.
    // An unknown finger gives (0, 0), which cannot be told from a touch at that very point.
    for (int i = 0; i < tessel::Input::GetTouchCount(); ++i)
        if (tessel::Touch touch = tessel::Input::GetTouch(i); touch.m_Finger == touchIndex)
            return touch.m_Position;
    return tessel::Vec2(0);
}

bool EngineGameHelper::IsTouchOverUI(float x, float y)
{
    return AnyHit(x, y, [](tessel::SceneObject*) { return true; });
}
bool EngineGameHelper::IsTouchUINamed(const std::string& uiName, float x, float y)
{
    // Looks at all objects under the point, not just the topmost, and compares the whole name.
    return AnyHit(x, y, [&](tessel::SceneObject* hit) { return hit->GetName() == uiName; });
}

void EngineGameHelper::QuitApp()
{
    Application::Quit();
}
bool EngineGameHelper::IsDevelopmentBuild()
{
    return Application::IsDevelopmentBuild();
}
int32_t EngineGameHelper::GetNetworkConnectedState()
{
    return Application::GetReachability();
}

void EngineGameHelper::GetLocalIpList(std::vector<std::string>& targetList, LocalAddrType addrType)
{
    // addrType is a set of bits, so All lets both kinds through; the filter applies to the
    // fallbacks as well.
    auto append = [&](const std::vector<tessel::NetworkAddress>& addresses) {
        for (auto& address : addresses)
            if (addrType & (address.m_IsV6 ? IPv6 : IPv4))
                targetList.push_back(address.m_Text);
    };
    // Three sources in order: the interfaces, then the host's name, then the loopback addresses.
    // The next one is used only while the list is empty, so the caller has to pass an empty list
    // for the fallbacks to work; the function never clears it.
    append(tessel::NetworkAddresses::OfInterfaces());
    if (targetList.empty())
        append(tessel::NetworkAddresses::OfHostName());
    if (targetList.empty())
        append({{"127.0.0.1", false}, {"::1", true}});
}

std::string EngineGameHelper::GetLocalIp(LocalAddrType addrType)
{
    std::vector<std::string> addresses;
    GetLocalIpList(addresses, addrType);
    // The first one found, so an address of an interface goes before one of the host's name, and
    // loopback comes last.
    return addresses.empty() ? "" : addresses.front();
}

std::string EngineGameHelper::GetLocalIp()
{
    std::string address = GetLocalIp(IPv4);
    return address.empty() ? GetLocalIp(IPv6) : address;
}

bool EngineGameHelper::CheckAndroidSDCardPermission()
{
    // The method belongs to the game's own activity, not to Android's class, so that activity must
    // have it under this name. Exceptions of the call reach the caller.
    const bool isGranted = tessel::Android::CurrentActivity().Call("CheckSdCardPermission").To<bool>();
    LogWrapper::LogInfo("get android sdcard permission:", isGranted ? "True" : "False");
    return isGranted;
}

void EngineGameHelper::TestCrash(bool isNative)
{
    // Does nothing unless the layer above has set the function.
    if (g_AppAbove.m_TestCrash)
        g_AppAbove.m_TestCrash(isNative);
}

bool EngineGameHelper::SaveToMediaFile(MediaType type, const std::string& srcAbsPath, bool delSrcFile,
                                       FinishSavedToMediaHandler handler, const std::string& destRelativePath)
{
    return PlatformHelper().SaveToMediaFile(type, srcAbsPath, delSrcFile, std::move(handler), destRelativePath);
}

// Scripts get the configuration's own records: what they write there holds for the client.
static std::optional<std::vector<std::shared_ptr<BulletinConfigInfo>>> OwnServers()
{
    // `info` shares ownership of the whole configuration, so the records stay alive while the list
    // is built.
    const auto info = BootConfig() ? BootConfig()->SharedInfo() : nullptr;
    if (!info || !info->BulletinConfig)
        return std::nullopt;
    std::vector<std::shared_ptr<BulletinConfigInfo>> servers;
    // Each pointer refers to one server inside the vector but keeps the entire configuration
    // alive, so a script may hold it after the boot component has let go. The vector must not grow
    // or shrink afterwards, or pointers already handed out would refer to moved or destroyed
    // records.
    for (BulletinConfigInfo& server : *info->BulletinConfig)
        servers.emplace_back(info, &server);
    return servers;
}

static std::shared_ptr<ChannelConfigInfo> OwnChannels()
{
    const auto info = BootConfig() ? BootConfig()->SharedInfo() : nullptr;
    // The same sharing for a single record: the pointer aims into the optional, so that must not
    // be emptied while a script holds it.
    return info && info->ChannelConfig ? std::shared_ptr<ChannelConfigInfo>(info, &*info->ChannelConfig) : nullptr;
}

void DescribeEngineGameHelper()
{
    using E = EngineGameHelper;
    tessel::Describe<MediaType>("MediaType")
        .Constant("PICTURES", MediaType::PICTURES)
        .Constant("MOVIES", MediaType::MOVIES)
        .Constant("MUSIC", MediaType::MUSIC);
    tessel::Describe<E::LocalAddrType>("EngineGameHelper.LocalAddrType")
        .Constant("IPv4", E::IPv4)
        .Constant("IPv6", E::IPv6)
        .Constant("All", E::All);
    // GetBulletinConfig and ChannelConfig are bound to OwnServers and OwnChannels, not to the
    // methods of the same name, which give copies. GetUTF8String is wrapped so that a nil from a
    // script comes back as nil. GetLocalIp is entered twice, with its types spelled out to tell
    // the overloads apart.
    tessel::Describe<E>("EngineGameHelper")
        .StaticProperty("StoragePath", &E::StoragePath)
        .StaticProperty("PerformanceLevel", &E::PerformanceLevel, &E::SetPerformanceLevel)
        .StaticProperty("CirrelGameID", &E::CirrelGameID)
        .StaticProperty("GetUserIDFA", &E::GetUserIDFA)
        .Static("GetAndroidID", &E::GetAndroidID)
        .Static("GetCurrentProcessId", &E::GetCurrentProcessId)
        .Static("GetActiveURL", &E::GetActiveURL)
        .Static("ClearActiveURL", &E::ClearActiveURL)
        .Static(
            "GetUTF8String", +[](std::optional<std::string> bytes) { return bytes ? E::GetUTF8String(*bytes) : bytes; })
        .Static("QuitApp", &E::QuitApp)
        .Static("GetMousePosition", &E::GetMousePosition)
        .Static("IsTouchOverUI", &E::IsTouchOverUI)
        .Static("IsTouchUINamed", &E::IsTouchUINamed)
        .Static("SubString", &E::SubString)
        .Static("CurrentAppVersion", &E::CurrentAppVersion)
        .Static("CurrentResVersion", &E::CurrentResVersion)
        .Static("GetCurrentAppVersion", &E::GetCurrentAppVersion)
        .Static("GetCurrentResVersion", &E::GetCurrentResVersion)
        .Static("EnableAppleVerifyBulletin", &E::EnableAppleVerifyBulletin)
        .Static("IsEnableHotUpdate", &E::IsEnableHotUpdate)
        .Static("GetVerifyBulletinInfo", &E::GetVerifyBulletinInfo)
        .Static("GetBulletinConfig", OwnServers)
        .Static("ChannelConfig", OwnChannels)
        .Static("ChannelSign", &E::ChannelSign)
        .Static("SAIchannelId", &E::SAIchannelId)
        .Static("UrlEncode", &E::UrlEncode)
        .Static("Urlcode", &E::Urlcode)
        .Static("GetName", &E::GetName)
        .Static("IsInApp", &E::IsInApp)
        .Static<std::string, E::LocalAddrType>("GetLocalIp", &E::GetLocalIp)
        .Static<std::string>("GetLocalIp", &E::GetLocalIp)
        .Static("IsDevelopmentBuild", &E::IsDevelopmentBuild)
        .Static("TestCrash", &E::TestCrash)
        .Static("SaveToMediaFile", &E::SaveToMediaFile)
        .Static("RefreshMediaToShow", &E::RefreshMediaToShow);
}
