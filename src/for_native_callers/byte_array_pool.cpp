/*
 * Moves buffers between a queue of idle ones and a map of lent ones, with one count for both.
 */
#include "src/for_native_callers/byte_array_pool.h"

ByteArrayPool::Item ByteArrayPool::GetByteArray()
{
    std::lock_guard lock(m_LockObj);
    Item item;
    if (!m_UnusedPool.empty()) {
        item = std::move(m_UnusedPool.front());
        m_UnusedPool.pop();
    } else {
        item = Make();
        // Left out of the map, this one is ignored by Release and dies with its last holder.
        if (m_TotalCount >= m_MaxCount)
            return item;
        ++m_TotalCount;
    }
    m_UsedPool[item->m_Guid] = item;
    return item;
}

void ByteArrayPool::Release(const Item& a_item)
{
    std::lock_guard lock(m_LockObj);
    if (a_item && m_UsedPool.erase(a_item->m_Guid))
        m_UnusedPool.push(a_item);
}

void ByteArrayPool::Release()
{
    std::lock_guard lock(m_LockObj);
    m_UnusedPool = {};
    // Lent buffers live on with their holders.
    m_UsedPool.clear();
    m_TotalCount = 0;
}
