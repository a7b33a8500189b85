// What a native download library needs of its host: a queue that forgets its oldest items, and buffers that both sides
// count.
#pragma once
#include "src/base/log/log_wrapper.h"

#include <atomic>
#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace TesselEx::NativeNetwork {

template <class T>
class FixedQueue : public std::deque<T> { // one thread
public:
    explicit FixedQueue(size_t limit) : Limit(limit) {}
    void Enqueue(T item)
    {
        while (this->size() >= Limit)
            this->pop_front();
        this->push_back(std::move(item));
    }
    size_t Limit;
};

// Counted by hand, since a native side holds it too. Any thread.
class PooledBuffer {
public:
    explicit PooledBuffer(size_t size) : Buffer(size) {}
    size_t Length() const { return Buffer.size(); }
    void AddRef();
    void Release(); // the last one gives it back

    std::vector<char> Buffer;

private:
    friend struct BufferPool;
    std::atomic<int> refCount{0};
};

struct BufferPool {
    static void Init(size_t bufferFixedSize); // forgets the buffers of before
    static PooledBuffer* GetBufferFromPool(); // counted once
    static void ReturnWrapperToPool(PooledBuffer* pooledBuffer);

private:
    inline static std::mutex s_Lock; // guards the rest
    inline static size_t s_FixedSize = 1024;
    inline static std::vector<std::unique_ptr<PooledBuffer>> s_BufferPool;
};

struct Util {
    static void LogInfo(const std::string& msg) { LogWrapper::LogInfo("NativeDownload-> " + msg); }
};

} // namespace TesselEx::NativeNetwork
