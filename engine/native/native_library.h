// A shared library whose entries are called by name. It is looked for beside the program, then in the system's places,
// and opened at the first call. Any thread.
#pragma once
#include <map>
#include <mutex>
#include <string>

namespace tessel {

class NativeLibrary {
public:
    explicit NativeLibrary(std::string name) : m_Name(std::move(name)) {} // "QOVATesselAdapter"
    NativeLibrary(const NativeLibrary&) = delete;

    // Throws std::runtime_error when the library or the entry is missing, every time.
    template <class Signature>
    Signature* Entry(const std::string& entry)
    {
        return reinterpret_cast<Signature*>(Find(entry));
    }

private:
    void* Find(const std::string& entry);

    const std::string m_Name;
    std::mutex m_Lock;        // guards the rest
    void* m_Handle = nullptr; // stays open: its threads may still run its code
    std::map<std::string, void*> m_Entries;
};

} // namespace tessel
