/*
 * Reads the resource build number from a text resource at every call and offers it to scripts
 * beside the application's number. Two words stand in for a missing number: "none" without a
 * manager or resource, "error" when the load yields no text.
 */
#include "src/resource/settings/build_number.h"

#include "src/resource/resource_manager.h"

std::string BuildNumber::ResBuildNumber()
{
    ResourceManager* manager = ResourceManager::Instance();
    if (!manager || !manager->HasResource(resNumberName)) {
        LogWrapper::LogError("resNumberName not exits");
        return "none";
    }
    LogWrapper::LogDebug([&] { return "[BuildNumber] " + manager->GetABPath(resNumberName); });
    std::string number;
    if (ResRequestPtr request = manager->SyncLoadAsset(resNumberName, LoadType::Text)) {
        // The text is taken out before Dispose gives up the request that holds it.
        number = request->Obj().To<std::string>();
        request->Dispose();
    }
    if (!number.empty())
        return number;
    LogWrapper::LogError(resNumberName, " format error");
    return "error";
}

void DescribeBuildNumber()
{
    tessel::Describe<BuildNumber>("BuildNumber")
        .Constant("resNumberName", BuildNumber::resNumberName)
        .StaticData("AppBuildNumber", &BuildNumber::AppBuildNumber)
        .StaticProperty("ResBuildNumber", &BuildNumber::ResBuildNumber);
}
