#include "engine/native/native_library.h"

#include <dlfcn.h>
#include <filesystem>
#include <stdexcept>

namespace tessel {

void* NativeLibrary::Find(const std::string& entry)
{
    std::lock_guard lock(m_Lock);
    if (auto known = m_Entries.find(entry); known != m_Entries.end())
        return known->second;
    if (!m_Handle) {
        std::error_code ignored;
        std::string reasons;
        const std::string file = "lib" + m_Name + ".so";
        const auto folder = std::filesystem::read_symlink("/proc/self/exe", ignored).parent_path();
        for (const std::string& path : {(folder / file).string(), (folder / "../lib" / file).string(), file})
            if ((m_Handle = ::dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL)))
                break;
            else
                reasons += std::string("\n") + ::dlerror();
        if (!m_Handle)
            throw std::runtime_error("the library " + m_Name + " cannot be loaded:" + reasons);
    }
    void* found = ::dlsym(m_Handle, entry.c_str());
    if (!found)
        throw std::runtime_error("the library " + m_Name + " has no entry '" + entry + "'");
    return m_Entries[entry] = found;
}

} // namespace tessel
