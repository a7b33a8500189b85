// What the running client holds at one moment: things by kind and name, and the bytes of its heaps.
#pragma once
#include <cstdint>
#include <map>
#include <string>

class Census {
public:
    // Collects the garbage of both script machines first. Load handles are seen only while the resource profiler is on.
    static Census Take();

    // A line for each thing of which there is more than `before`; empty when there is none.
    std::string ThingsBeyond(const Census& before) const;
    // The same for each heap that has grown by more than `slack` bytes.
    std::string BytesBeyond(const Census& before, int64_t slack) const;

private:
    using Counts = std::map<std::string, int64_t>;
    static std::string Beyond(const Counts& now, const Counts& before, int64_t slack);
    void CountThings();

    Counts m_Things, m_Bytes;
    int64_t m_OwnBytes = 0; // a later census finds this one on the heap
};
