/*
 * Holds the table of built-in platform answers, keyed by "class.member", and the functions behind
 * its longer entries. An answer takes its input from the call's arguments or, through
 * Android::Self, from those the object was made with. Results that a phone delivers later go to
 * the listener's queue by CallFromPlatform, so the handler runs on another thread than the
 * asker's. The one thing remembered between calls is the listener for display changes, which
 * ReportDisplay uses.
 */
#include "engine/device/android_answers.h"

#include "engine/core/log.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/device/application.h"
#include "engine/device/facts.h"
#include "engine/device/system_info.h"

#include <mutex>

namespace tessel {

namespace {

// May be held while s_Lock in android.cpp is taken, as ReportDisplay does. The reverse order does
// not occur, since answers run after s_Lock is released; keep it so, or the two can deadlock.
std::mutex s_ConfigurationLock;
JavaProxy s_OnConfiguration; // guarded by s_ConfigurationLock

constexpr const char *kVersion = "android.os.Build$VERSION", *kEnvironment = "android.os.Environment",
                     *kStatFs = "android.os.StatFs", *kFile = "java.io.File", *kToast = "android.widget.Toast";

// "Android OS 12 / API-31": the part after `head`, up to the next blank.
std::string PartOfSystem(const std::string& head)
{
    const std::string system = SystemInfo::GetOperatingSystem();
    const size_t begin = system.find(head);
    // With the head "Android OS " the match is at 0 and the blank at 13, so 13 - 11 - 0 = 2
    // characters remain: "12". With "API-" no blank follows; npos less a few is still far too
    // long, and substr stops at the end: "31". A missing head gives an empty text.
    return begin == std::string::npos
               ? ""
               : system.substr(begin + head.size(), system.find(' ', begin + head.size()) - begin - head.size());
}

// Expansion files are ordinary folders beside the application package.
std::string ExpansionFolder(bool isMain)
{
    // A data path of "/data/game" gives "/data/game.main" and "/data/game.patch".
    return Application::GetDataPath() + (isMain ? ".main" : ".patch");
}
bool HasExpansion(bool isMain)
{
    // The folder alone is not enough: this file inside it marks an expansion as present.
    return Files::Exists(ExpansionFolder(isMain) + "/AssetDataInfo");
}

Value MountExpansions(const List& arguments)
{
    const auto listener = arguments.at(0).To<JavaProxy>();
    const bool isThere = HasExpansion(true);
    // OnBeginMount is queued first, and the queue keeps the order, so the listener sees the
    // outcome after it. The returned value tells the same outcome, perhaps before the listener has
    // heard of it.
    listener.CallFromPlatform("OnBeginMount", {});
    if (isThere)
        listener.CallFromPlatform("OnFinishMount", {});
    else
        listener.CallFromPlatform("OnMountError", {"there is no expansion file " + ExpansionFolder(true)});
    return isThere;
}

Value FindInExpansions(const List& arguments)
{
    const auto name = arguments.at(0).To<std::string>();
    // Files lie in subfolders named after their first two characters: "ab12" is looked for as
    // "ab/ab12". The main folder comes first and wins when both have the file. A name found in
    // neither gives an empty text.
    for (bool isMain : {true, false})
        if (auto path = Files::SafeJoin(ExpansionFolder(isMain) + "/" + name.substr(0, 2), name);
            path && Files::Exists(*path))
            return *path;
    return "";
}

// A phone's volumes, in blocks of 4 KiB.
constexpr int64_t kBlock = 4096, kGiB = 1 << 30;
int64_t BlocksOfVolume()
{
    // Self is what the StatFs was made with. One GiB has 262,144 blocks, so "/system" gets
    // 1,048,576 and any other path 29,360,128. kGiB is 64 bits wide; the product would not fit in
    // 32.
    return (Android::Self().at(0).To<std::string>() == "/system" ? 4 * kGiB : 112 * kGiB) / kBlock;
}
Value PathOfFile(const List&)
{
    // A file object is nothing but the path it was made with, so getPath and getAbsolutePath give
    // the same.
    return Android::Self().at(0);
}

Value SaveToGallery(const List& arguments)
{
    auto path = Files::SafeJoin(Application::GetPersistentPath() + "/gallery",
                                arguments.at(0).To<std::string>() + "/" + arguments.at(1).To<std::string>());
    // The file is written before the listener is called. Without a joined path nothing is written,
    // and OnSaved then carries false and an empty path. The direct answer is empty in both cases.
    const bool isSaved = path && Files::WriteAtomic(*path, arguments.at(2).To<std::string>());
    arguments.at(3).To<JavaProxy>().CallFromPlatform("OnSaved", {isSaved, isSaved ? *path : ""});
    return Value();
}

} // namespace

// The table is built at the first call, which C++ makes safe among threads, and is const from then
// on, so askers need no lock to search it.
const std::map<std::string, Android::Answer>& ReadyAnswers()
{
    constexpr int kNoStore = -1;
    // Must join the parts just as JavaObject::Ask does, or the entry is not found.
    auto ofClass = [](const char* name, const char* member) { return std::string(name) + "." + member; };
    static const std::map<std::string, Android::Answer> s_Ready{
        {"Activity.GetFreeDiskSpace", [](const List&) { return SystemInfo::GetFreeDiskSpace(); }},
        {"Activity.CheckSdCardPermission", [](const List&) { return true; }},
        {"Activity.InitConfigurationChangedCallBack",
         [](const List& arguments) {
             std::lock_guard lock(s_ConfigurationLock);
             // There is room for one listener; a later registration replaces the earlier one.
             s_OnConfiguration = arguments.at(0).To<JavaProxy>();
             return Value();
         }},
        {"Activity.runOnUiThread",
         [](const List& arguments) {
             // Runs on the thread that serves the platform's queue, not on the asker's, and the
             // asker does not wait for it.
             arguments.at(0).To<JavaProxy>().CallFromPlatform("run", {});
             return Value();
         }},
        {"Activity.InitOBBMount", MountExpansions},
        {"Activity.GetOBBAccessPath",
         [](const List& arguments) { return ExpansionFolder(arguments.at(0).To<bool>()); }},
        {"Activity.HasPatchOBB", [](const List&) { return HasExpansion(false); }},
        {"Activity.GetAssetOBBAccessPath", FindInExpansions},

        {ofClass(kToast, "makeText"), [](const List& arguments) { return JavaObject(kToast, {arguments.at(1)}); }},
        {ofClass(kToast, "show"),
         [](const List&) {
             // makeText made this object with its own second argument, the text, as the only one.
             Log::Write(LogKind::Message, "Toast: " + Android::Self().at(0).To<std::string>());
             return Value();
         }},

        {"android.os.Build.BRAND", [](const List&) { return SystemInfo::GetGraphicsVendor(); }},
        {"android.os.Build.CPU_ABI", [](const List&) { return "arm64-v8a"; }},
        {"android.os.Build.SUPPORTED_ABIS",
         [](const List&) {
             return List{"arm64-v8a", "armeabi-v7a"};
         }},
        {ofClass(kVersion, "RELEASE"), [](const List&) { return PartOfSystem("Android OS "); }},
        {ofClass(kVersion, "SDK_INT"), [](const List&) { return ToNumber<int32_t>(PartOfSystem("API-")).value_or(0); }},

        {ofClass(kEnvironment, "getDataDirectory"), [](const List&) { return JavaObject(kFile, {"/data"}); }},
        {ofClass(kEnvironment, "getRootDirectory"), [](const List&) { return JavaObject(kFile, {"/system"}); }},
        {ofClass(kEnvironment, "getExternalStorageState"), [](const List&) { return "mounted"; }},
        {ofClass(kEnvironment, "getExternalStorageDirectory"),
         [](const List&) { return JavaObject(kFile, {"/storage/emulated/0"}); }},
        {ofClass(kEnvironment, "isExternalStorageRemovable"), [](const List&) { return false; }},
        {ofClass(kStatFs, "getBlockSizeLong"), [](const List&) { return kBlock; }},
        {ofClass(kStatFs, "getBlockCountLong"), [](const List&) { return BlocksOfVolume(); }},
        {ofClass(kStatFs, "getBlockSize"), [](const List&) { return kBlock; }},
        {ofClass(kStatFs, "getBlockCount"), [](const List&) { return BlocksOfVolume(); }},
        {ofClass(kFile, "getAbsolutePath"), PathOfFile},
        {ofClass(kFile, "getPath"), PathOfFile},
        {ofClass(kFile, "exists"), [](const List&) { return true; }},
        {ofClass(kFile, "listFiles"), [](const List&) { return List{JavaObject(kFile, {"/storage/emulated"})}; }},

        // (path, activity): 0 when the system's installer has the package.
        {"PackageInstaller.installAPK",
         [](const List& arguments) { return Files::Exists(arguments.at(0).To<std::string>()) ? 0 : -1; }},
        // (listener): OnComplete(error, ticket). No store serves this device, so nobody gets a ticket to launch a
        // review with.
        {"StoreReview.requestReviewFlow",
         [](const List& arguments) {
             arguments.at(0).To<JavaProxy>().CallFromPlatform("OnComplete", {kNoStore, Value()});
             return Value();
         }},
        // (album, file name, bytes, listener): OnSaved(success, path).
        {"Gallery.saveImage", SaveToGallery},
        // (title, type, listener): OnPicked(path), empty when the player picks nothing: nobody holds this device.
        {"Gallery.pickImage",
         [](const List& arguments) {
             arguments.at(2).To<JavaProxy>().CallFromPlatform("OnPicked", {""});
             return Value();
         }},
    };
    return s_Ready;
}

void Android::ForgetListeners()
{
    std::lock_guard lock(s_ConfigurationLock);
    // An empty proxy ignores calls, so ReportDisplay needs no check for a missing listener.
    s_OnConfiguration = JavaProxy();
}

void Android::ReportDisplay()
{
    const ScreenFacts& screen = Facts::Now().Screen;
    // The call is only queued under this lock. The handler runs later on the other thread and may
    // register a new listener without a deadlock.
    std::lock_guard lock(s_ConfigurationLock);
    s_OnConfiguration.CallFromPlatform("ResolutionChanged", {screen.Width, screen.Height});
}

} // namespace tessel
