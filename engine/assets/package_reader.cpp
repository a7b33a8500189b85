/*
 * Answers by name from the pack that PackFile::OpenPackage remembers, asking for it at each call
 * so that a replaced package is noticed.
 */
#include "engine/assets/package_reader.h"

#include "engine/assets/pack_file.h"
#include "engine/device/application.h"

#include <cstring>

namespace tessel {

int64_t PackageReader::GetLength(const std::string& name)
{
    auto package = PackFile::OpenPackage(Application::GetDataPath());
    const PackEntry* entry = package ? package->Find(name) : nullptr;
    return entry ? static_cast<int64_t>(entry->m_Bytes.size()) : -1;
}

int64_t PackageReader::ReadAsset(const std::string& name, char* to, int64_t size)
{
    // The local pointer keeps the mapping alive during the copy. An empty file also gives 0; only
    // GetLength tells it from a missing one.
    auto package = PackFile::OpenPackage(Application::GetDataPath());
    const PackEntry* entry = package ? package->Find(name) : nullptr;
    if (!entry || size < 0 || entry->m_Bytes.size() > static_cast<uint64_t>(size))
        return 0;
    std::memcpy(to, entry->m_Bytes.data(), entry->m_Bytes.size());
    return static_cast<int64_t>(entry->m_Bytes.size());
}

} // namespace tessel
