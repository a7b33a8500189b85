#include "src/app/android_platform_helper.h"

#include "engine/data/text.h"
#include "engine/device/application.h"
#include "src/app/app_above.h"
#include "src/app/storage_config.h"
#include "src/base/log/log_wrapper.h"

#include <stdexcept>

using tessel::Application, tessel::JavaObject, tessel::JavaProxy, tessel::List, tessel::Value;

std::string AndroidPlatformHelper::PersistentPath()
{
    return Application::GetPersistentPath() + PATH_END;
}
// Two separators in a row: files of installed clients were recorded under this text.
std::string AndroidPlatformHelper::StoragePath()
{
    return PersistentPath() + PATH_END + StorageConfig::s_ProductName + PATH_END;
}
std::string AndroidPlatformHelper::TempCachePath()
{
    return Application::GetTemporaryPath() + PATH_END + StorageConfig::s_ProductName + PATH_END;
}
std::string AndroidPlatformHelper::PersistentUrl()
{
    return "file://" + PersistentPath();
}
std::string AndroidPlatformHelper::StreammingPath()
{
    return Application::GetStreamingPath() + PATH_END;
}
std::string AndroidPlatformHelper::StreammingUrl()
{
    return StreammingPath();
}
std::string AndroidPlatformHelper::StreamingLocalABUrl()
{
    return Application::GetDataPath() + "!assets/";
}

uint64_t AndroidPlatformHelper::GetFreeSpace()
{
    try {
        const int64_t bytes = TesselActivityJavaObject().Call("GetFreeDiskSpace").To<int64_t>();
        if (bytes < 0)
            throw std::range_error("the platform tells " + std::to_string(bytes) + " free bytes");
        return uint64_t(bytes);
    } catch (const std::exception& error) {
        LogWrapper::LogError(error.what());
        return 0;
    }
}

bool AndroidPlatformHelper::CopyStreamingAssetFile(const std::string&, const std::string&, bool)
{
    throw std::logic_error("CopyStreamingAssetFile is not implemented on Android");
}

const JavaObject& AndroidPlatformHelper::TesselActivityJavaObject()
{
    static const JavaObject s_Activity =
        tessel::Android::CurrentActivity(); // a failure keeps nothing: the next call tries again
    return s_Activity;
}

void AndroidPlatformHelper::ShowAndroidToast(const std::string& msg)
{
    const JavaObject& activity = TesselActivityJavaObject();
    constexpr int kLong = 1; // the longer of the platform's two durations
    JavaProxy show("java.lang.Runnable", [&activity, msg](const std::string&, const List&) {
        Value toast = JavaObject::Class("android.widget.Toast").Call("makeText", {activity, msg, kLong});
        toast.To<JavaObject>().Call("show");
        return Value();
    });
    activity.Call("runOnUiThread", {show});
}

void AndroidPlatformHelper::InitConfigurationChangedCallBack()
{
    JavaProxy handler("com.k4v.base.ConfigurationChangedHandler", [](const std::string& method, const List& arguments) {
        if (method == "ResolutionChanged" && arguments.size() == 2) {
            const int32_t w = arguments[0].To<int32_t>(), h = arguments[1].To<int32_t>();
            LogWrapper::LogInfo([&] { return tessel::Format("Resolution changed on Android w:{0},h:{1}", w, h); });
            SetDefaultScreen(w, h);
        }
        return Value();
    });
    TesselActivityJavaObject().Call("InitConfigurationChangedCallBack", {handler});
}

void AndroidPlatformHelper::SetDefaultScreen(int32_t w, int32_t h)
{
    std::lock_guard lock(mResolutionChangeLock);
    LogWrapper::LogInfo([] {
        return tessel::Format("AndroidPlatformHelper.SetDefaultScreen CurrentThreadID:{0}", BaseUtil::ThreadId());
    });
    if (g_AppAbove.m_OnDefaultScreen)
        g_AppAbove.m_OnDefaultScreen(w, h);
}
