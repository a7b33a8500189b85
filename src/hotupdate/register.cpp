/*
 * Describes to the engine, under fixed names, the types that scripts and data files of the hot
 * update refer to. The strings are what those see, so renaming a C++ member is harmless as long as
 * its string stays. Everything happens in one call that keeps no state of its own.
 */
#include "src/hotupdate/register.h"

#include "engine/core/type.h"
#include "src/hotupdate/before_hot_update_logic.h"
#include "src/hotupdate/downloaders/activity_downloader.h"
#include "src/hotupdate/hot_update_lua_proxy.h"
#include "src/hotupdate/launch/ui_cs_string_table.h"

using namespace HotUpdate;

void RegisterHotUpdate()
{
    DescribeUICSStringTable();
    DescribeActivityDownloader();
    DescribeServerItems();
    tessel::Describe<BeforeHotUpdateLuaProxy>("BeforeHotUpdateLuaProxy")
        .Static("ShowUI", &BeforeHotUpdateLuaProxy::ShowUI);
    // New<>() describes construction without arguments; the proxies below have only static
    // functions and need none.
    tessel::Describe<BulletinInfo>("BulletinInfo") // a server, also for scripts
        .New<>()
        .Data("id", &BulletinInfo::id)
        .Data("name", &BulletinInfo::name)
        .Data("host", &BulletinInfo::host)
        .Data("port", &BulletinInfo::port);
    using R = HotUpdateVersionCheckResult;
    // Each value is listed by hand. One added to the enum stays unknown under its name until it
    // has a line here.
    tessel::Describe<R>("HotUpdate.HotUpdateVersionCheckResult")
        .Constant("Invalid", R::Invalid)
        .Constant("CloseHotUpdate", R::CloseHotUpdate)
        .Constant("CannotEnter", R::CannotEnter)
        .Constant("UpdateApp", R::UpdateApp)
        .Constant("UpdatePatch", R::UpdatePatch)
        .Constant("UpdateRes", R::UpdateRes);
    using U = UpdateResCallbackType;
    // Describes a different enum from the one in the launch screen's interface; DownloadError and
    // Finish occur in both, so the numbers must not be mixed.
    tessel::Describe<U>("HotUpdate.UpdateResCallbackType")
        .Constant("DownloadError", U::DownloadError)
        .Constant("Downloading", U::Downloading)
        .Constant("WaitForFirstApp", U::WaitForFirstApp)
        .Constant("Finish", U::Finish);
    using P = HotUpdateLuaProxy;
    // The functions are static, so a script calls them on the class and holds no object.
    tessel::Describe<P>("HotUpdate.HotUpdateLuaProxy")
        .Static("AddListener", &P::AddListener)
        .Static("GetVersionCheckRes", &P::GetVersionCheckRes)
        .Static("GetProgress", &P::GetProgress)
        .Static("GetTotalSize", &P::GetTotalSize)
        .Static("GetDownloadedSize", &P::GetDownloadedSize)
        .Static("GetSpeed", &P::GetSpeed) // what came since the last call: ask once a second
        .Static("RetryDownload", &P::RetryDownload)
        .Static("IsHotUpdateFinish", &P::IsHotUpdateFinish);
}
