// The expansion files beside the application package: the platform mounts up to two of them as folders, and each lists
// its content in "AssetDataInfo".
//
// That list has a line for each file: its long name or bare name, a colon, and anything. The file lies in a folder
// named after the first two characters of that name.
#pragma once
#include "src/resource/manifest/long_name_compose.h"

struct OBBWrapper {
    static void InitOBB(); // at start-up; what goes wrong is shown and logged, and start-up goes on without

    static bool IsAssetInOBB(const LongNameCompose& file);
    // Empty, with an error line, when it is in none.
    static std::string GetAssetOBBAccessPath(const LongNameCompose& file);
};
