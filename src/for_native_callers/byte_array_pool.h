// Large byte buffers for workers that read and write files. Any thread.
#pragma once
#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <queue>
#include <string>

class ByteArrayPool {
public:
    struct ByteArrayItem {
        int32_t m_Guid;
        std::string m_Buffer;
    };
    using Item = std::shared_ptr<ByteArrayItem>;

    // At most so many buffers are kept; a caller beyond them gets one that is dropped afterwards. A new size holds for
    // new buffers: those that are there keep theirs.
    static void SetMaxCount(int32_t count) { m_MaxCount = count; }
    static void SetByteSize(int32_t size) { m_ByteSize = size; }

    static Item GetByteArray();
    static void Release(const Item& a_item); // one that the pool did not hand out, or has back already, is ignored
    static void Release();                   // forgets them all

private:
    static Item Make() { return std::make_shared<ByteArrayItem>(++s_LastGuid, std::string(m_ByteSize, '\0')); }

    inline static std::mutex m_LockObj; // guards the four below
    inline static std::queue<Item> m_UnusedPool;
    inline static std::map<int32_t, Item> m_UsedPool; // by id
    inline static int32_t m_TotalCount = 0, s_LastGuid = 0;
    inline static std::atomic<int32_t> m_MaxCount{10}, m_ByteSize{204800};
};
