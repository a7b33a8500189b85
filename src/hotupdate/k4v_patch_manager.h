// Script patches: loads the saved ones when it is made, at the very start, and new ones right after their download.
//
// A downloaded patch must have the digest that its long name begins with. Every patch must also be signed where the
// game asks for that (src/app/code_signature.h).
#pragma once
#include "src/base/lifetime/singleton.h"
#include "src/hotupdate/download/download_list.h"

class ABManifest;

namespace HotUpdate {

class K4vPatchManager : public BaseUtil::ASingleton<K4vPatchManager> {
public:
    static constexpr const char* s_PatchDBKey = "PatchUpdateKey"; // "name,long name;" for each of the last download
    static constexpr const char* TESSEL_BUNDLE_VERSION_LOCAL_DB_KEY = "k4v_tessel_bundle_version_db_info";
    static constexpr const char* s_PatchSuffix = "-patch.bytes";
    // Put there by hand, it goes before all others. Only where "ManualPatch" is "true" in the game configuration, as it
    // is by default in development builds.
    static constexpr const char* s_ManualPatch = "assembly-gamecode-patch.bytes";

    void LoadPatchs(); // the saved ones that are there; the log names those that are refused
    // When a saved patch is damaged or gone, it is deleted and the manifest forgets that the saved ones are there, so
    // that they are fetched again. All of them, since the next download's list replaces this one. True: it was so.
    static bool ForgetDamaged(ABManifest& manifest);
    // Replaces the saved list; false: not saved.
    static bool SavePatchInfo(const DownloadList& newPatchs);
    static std::string GetFilePath(const std::string& longName); // in the manual or the download folder; empty: nowhere

private:
    friend class BaseUtil::NonPublicCtor<K4vPatchManager>;
    K4vPatchManager(); // never fails
    static bool LoadPatchFromManual();
    static void CheckAppVersionChange();                               // forgets patches of another application
    static bool Load(const std::string& path, const std::string& md5); // no digest: any content
};

} // namespace HotUpdate

using HotUpdate::K4vPatchManager;
