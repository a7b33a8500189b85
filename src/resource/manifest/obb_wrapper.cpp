/*
 * Has the platform mount the expansion files, reads the list in each mounted folder, and then
 * tells whether a file is in one and where. InitOBB fills the two sets and has to come before the
 * questions, which take no lock because they only read. Until then, or after a failed mount, the
 * sets are empty and files count as absent. Events of the mount arrive separately in OnMount and
 * do not touch the sets.
 */
#include "src/resource/manifest/obb_wrapper.h"

#include "engine/core/main_thread.h"
#include "engine/data/files.h"
#include "src/app/android_platform_helper.h"
#include "src/base/log/invoked.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/manifest/token_reader.h"
#include "src/sdk/reports/ua_report_helper.h"

#include <unordered_set>

namespace {

// The set points into m_List, so a filled object must not be copied or have its text changed: the
// names would then refer to a text that is not its own.
struct ExpansionFile {
    std::string m_AccessPath;
    std::string m_List; // the names lie in here
    std::unordered_set<LongNameCompose> m_Files;

    // Throws when the list can't be read, a line is malformed or a file is there twice. Files
    // taken before the bad line stay in the set.
    void Read(std::string accessPath)
    {
        m_AccessPath = std::move(accessPath);
        std::string reason;
        auto list = tessel::Files::Read(m_AccessPath + "/AssetDataInfo", &reason);
        if (!list)
            throw std::runtime_error(reason);
        // Moved to its final place before parsing, since the names found are views of it.
        m_List = std::move(*list);
        for (TokenReader in(m_List); in.Left() > 0;) {
            const std::string_view line = in.ReadUntil();
            // For "ab12.png:77" the name is "ab12.png". A line without a colon is refused here, as
            // the cut would otherwise take it whole; an empty line between others fails in the
            // same way.
            auto file = line.find(':') == line.npos ? std::nullopt
                                                    : LongNameCompose::MakeFromString(line.substr(0, line.find(':')));
            if (!file)
                throw std::runtime_error("AssetDataInfo 格式错误：" + std::string(line));
            if (!m_Files.insert(*file).second)
                throw std::runtime_error("AssetDataInfo 资源名重复：" + std::string(line));
        }
    }
};
ExpansionFile s_Main, s_Patch; // filled at start-up, then only read

// The main file is asked first, so it wins over the patch when both hold a file. Null when neither
// does.
const ExpansionFile* Holding(const LongNameCompose& file)
{
    for (const ExpansionFile* expansion : {&s_Main, &s_Patch})
        if (expansion->m_Files.contains(file))
            return expansion;
    return nullptr;
}

// Comes on a thread of the platform.
tessel::Value OnMount(const std::string& event, const tessel::List& arguments)
{
    // The report runs later on the main thread and keeps just the pointer, so the name has to be a
    // literal or something else that lives on.
    auto report = [](const char* name) {
        tessel::MainThread::Post([name] { UAReportHelper::UAReportChannelEvent(name, {}, "", true); });
    };
    if (event == "OnBeginMount") {
        report("OBBDownLoadStart");
        LogWrapper::LogInfo("[InitOBB] Begin to mount.");
    } else if (event == "OnFinishMount") {
        report("OBBDownLoadComplete");
        LogWrapper::LogInfo("[InitOBB] Mount finished successful.");
    } else if (event == "OnMountError") {
        // An event without arguments gives an empty text. Events of other names are ignored.
        const auto error = arguments.empty() ? "" : arguments[0].To<std::string>();
        LogWrapper::LogError("[InitOBB] Mount failed! Error is: " + error + ".");
        AndroidPlatformHelper::ShowAndroidToast(error);
    }
    return {};
}

} // namespace

void OBBWrapper::InitOBB()
{
    // Starts from nothing, so a second call does not meet the files of the first as duplicates.
    s_Main = s_Patch = {};
    try {
        const tessel::JavaObject& activity = AndroidPlatformHelper::TesselActivityJavaObject();
        const tessel::JavaProxy listener("com.corvane.nalvora.OBBStateHandler$OBBStateListener", OnMount);
        if (!activity.Call("InitOBBMount", {listener}).To<bool>())
            throw std::runtime_error("InitOBB failed!");
        // True asks for the main file and false for the patch. The patch is optional, so its path
        // is requested only if there is one.
        s_Main.Read(activity.Call("GetOBBAccessPath", {true}).To<std::string>());
        if (activity.Call("HasPatchOBB").To<bool>())
            s_Patch.Read(activity.Call("GetOBBAccessPath", {false}).To<std::string>());
    } catch (const std::exception& error) {
        // Nothing is thrown further. If the patch fails after the main file was read, the main
        // file stays in use.
        constexpr const char* kAdvice = "OBB files occur fatal error, please first try to grant the read external "
                                        "storage permission for this game to solve. "
                                        "Or you should uninstall and then reinstall this game to fix.";
        LogWrapper::LogError(std::string(error.what()) + "\n" + kAdvice + "\n" + BaseUtil::Invoked::Stack());
        AndroidPlatformHelper::ShowAndroidToast(kAdvice);
    }
}

bool OBBWrapper::IsAssetInOBB(const LongNameCompose& file)
{
    return Holding(file) != nullptr;
}

std::string OBBWrapper::GetAssetOBBAccessPath(const LongNameCompose& file)
{
    const std::string name = file.ToString();
    if (const ExpansionFile* expansion = Holding(file))
        return expansion->m_AccessPath + "/" + name.substr(0, 2) + "/" + name;
    LogWrapper::LogError("从 OBB 中获取访问路径出错：从 OBB 中查询资源 " + name +
                         " 时，返回值异常，return null or empty.");
    return "";
}
