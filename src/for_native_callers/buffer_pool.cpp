/*
 * Lends buffers as raw pointers and takes them back when their count falls to zero. The pool owns
 * only the idle ones; a lent buffer belongs to its counters until the last Release.
 */
#include "src/for_native_callers/buffer_pool.h"

namespace TesselEx::NativeNetwork {

void PooledBuffer::AddRef()
{
    if (++refCount <= 1)
        LogWrapper::LogError("Try AddRef a buffer, when it is already dead.");
}

void PooledBuffer::Release()
{
    const int left = --refCount;
    if (left == 0)
        BufferPool::ReturnWrapperToPool(this);
    else if (left < 0)
        LogWrapper::LogError("Try release a buffer, when it is already dead.");
}

void BufferPool::Init(size_t bufferFixedSize)
{
    std::lock_guard lock(s_Lock);
    s_FixedSize = bufferFixedSize;
    s_BufferPool.clear();
}

PooledBuffer* BufferPool::GetBufferFromPool()
{
    std::lock_guard lock(s_Lock);
    if (s_BufferPool.empty())
        s_BufferPool.push_back(std::make_unique<PooledBuffer>(s_FixedSize));
    // Ownership leaves the unique_ptr here, so a buffer that is never released is never freed.
    PooledBuffer* buffer = s_BufferPool.back().release();
    s_BufferPool.pop_back();
    buffer->refCount = 1;
    return buffer;
}

void BufferPool::ReturnWrapperToPool(PooledBuffer* pooledBuffer)
{
    std::lock_guard lock(s_Lock);
    // The new unique_ptr owns the buffer again.
    if (pooledBuffer)
        s_BufferPool.emplace_back(pooledBuffer)->refCount = 0;
}

} // namespace TesselEx::NativeNetwork
