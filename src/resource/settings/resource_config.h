// Settings of the resource system: folders, names, budgets per frame and switches. Folders have no closing separator.
#pragma once
#include "src/app/storage_config.h" // the product's folder, the manual folder, the package's inside, the cipher key

enum class LodLevel : int32_t { low = 1, normal, high };

struct ResourceConfig : StorageConfig {
    // Shader and font bundles that many others lean on.
    inline static std::string s_ShaderABName = "k4v_shader", s_FontABName = "k4v_ttf.bundle";

    static constexpr const char* s_Plat = "/Android"; // platform folder of the content server
    static constexpr const char *s_ManifestName = "manifest", *s_ManifestTmp = "manifest.tmp",
                                *s_StreamName = "streamlist";
    static constexpr const char* c_ManifestTmpDBKey = "ManifestTmpFileKey"; // a manifest save in progress
    inline static int64_t s_ManifestSaveTime = 10'000;                      // milliseconds that it may stay dirty
    inline static bool s_ManifestNoSave = false;                            // set by the hot update while it merges

    inline static bool s_UseStreamAssets = true;          // files of the application package count as present
    inline static bool s_StreamingAssetsNoCopy = true;    // start-up reads the package's list of files
    inline static bool s_NoLoading = false;               // every manifest entry counts as present
    inline static bool s_PUBLIC = true;                   // bundles are asked before loose resources
    inline static bool s_UseDevelopAB = false;            // development bundle names, no block folders
    inline static bool s_UseLuaBytes = true;              // scripts are ".luac" chunks, not ".lua"
    inline static bool s_Profiler = false;                // keep every live handle with its trace
    inline static int s_AssetBundleNum = 1;               // bundles unloaded in a frame
    inline static int s_FrameInstantiateNum = 3;          // objects cloned in a frame
    inline static LodLevel s_LodLevel = LodLevel::normal; // the others have resources of their own for some names
    inline static bool s_CacheFont = false;               // fonts stay in memory when their last text is gone
    inline static bool s_LoaderLogSwitch = false;         // a log line for each step of a load
    inline static bool s_SpeedStatistics = true;          // measure loads and start-up

    static std::string ABPath() { return StreamListPath() + "/abs"; } // the download folder
    static std::string ManifestPath() { return ABPath() + "/" + s_ManifestName; }
    static std::string ManifestTmpPath() { return ABPath() + "/" + s_ManifestTmp; }
};
