// Whole files of the running application's package. Any thread.
#pragma once
#include <cstdint>
#include <string>

namespace tessel {

struct PackageReader {
    static bool HasAsset(const std::string& name) { return GetLength(name) >= 0; }
    static int64_t GetLength(const std::string& name); // -1: there is no such file
    // The file's length once it lies in the buffer; 0 when it is missing or larger than `size`.
    static int64_t ReadAsset(const std::string& name, char* to, int64_t size);
};

} // namespace tessel
