// Objects of one class that its pool makes, keeps and takes back, on any thread.
//
//   class Shot : public BaseUtil::APoolObject<Shot> {      // as for a singleton: no public constructor
//       friend class BaseUtil::NonPublicCtor<Shot>;
//       Shot() = default;
//       void ResetSelf() override { m_Target = nullptr; }
//   };
//   std::unique_ptr<Shot> shot = Shot::Alloc();  …  Shot::Dealloc(std::move(shot));
#pragma once
#include "engine/data/text.h"
#include "src/base/lifetime/singleton.h"

#include <algorithm>

namespace BaseUtil {

template <class T>
class ObjectPool : public ASingleton<ObjectPool<T>> {
public:
    std::unique_ptr<T> AllocObject()
    {
        std::lock_guard lock(objsLock);
        if (usedCount == objs.size())
            Resize(usedCount ? usedCount * 2 : 1);
        return std::move(objs[usedCount++]);
    }
    void DeallocObject(std::unique_ptr<T> obj)
    {
        std::lock_guard lock(objsLock);
        if (!obj) {
            LogWrapper::LogError(tessel::Format("{0}.DeallocObject {1} is null", Name(), tessel::ClassName(typeid(T))));
            return;
        }
        if (usedCount)
            obj->ResetSelf(); // may bring back others that it held
        if (usedCount)
            objs[--usedCount] = std::move(obj);
        else // more come back than are out since the pool shrank
            LogWrapper::LogError(
                tessel::Format("{0}.DeallocObject {1} overflow", Name(), tessel::ClassName(typeid(T))));
    }
    void ResizePool(uint32_t capacity) // disposes free objects that have no place any more
    {
        std::lock_guard lock(objsLock);
        if (capacity == objs.size())
            LogWrapper::LogWarning(tessel::Format("{0}.ResizePool same capacity {1}", Name(), capacity));
        else
            Resize(capacity);
    }
    void Dispose() override
    {
        if (this->IsDisposed())
            return;
        ASingleton<ObjectPool<T>>::Dispose();
        std::lock_guard lock(objsLock);
        Resize(0);
    }
    uint32_t Capacity() const { return uint32_t(objs.size()); }

private:
    friend class NonPublicCtor<ObjectPool<T>>;
    ObjectPool() = default;

    static std::string Name() { return tessel::ClassName(typeid(ObjectPool)); }
    void Resize(size_t capacity)
    {
        for (size_t i = capacity; i < objs.size(); ++i)
            if (objs[i])
                objs[i]->Dispose();
        if (capacity < objs.size())
            objs.resize(capacity);
        while (objs.size() < capacity) // one by one: a constructor may throw
            objs.push_back(std::unique_ptr<T>(NonPublicCtor<T>::Ctor()));
        usedCount = uint32_t(std::min<size_t>(usedCount, capacity));
    }

    std::recursive_mutex objsLock;        // guards the two below; objects call the pool from their own callbacks
    std::vector<std::unique_ptr<T>> objs; // empty below usedCount: those are out with callers
    uint32_t usedCount = 0;
};

template <class T>
class APoolObject : public ADisposableObject {
public:
    static std::unique_ptr<T> Alloc() // none when singletons are refused
    {
        auto* pool = ObjectPool<T>::Instance();
        return pool ? pool->AllocObject() : nullptr;
    }
    static void Dealloc(std::unique_ptr<T> obj) // ends it when the pool is gone
    {
        if (auto* pool = SingletonManager::TryGetSingleton<ObjectPool<T>>(); pool && !pool->IsDisposed())
            pool->DeallocObject(std::move(obj));
    }
    static void Resize(uint32_t capacity)
    {
        if (auto* pool = ObjectPool<T>::Instance())
            pool->ResizePool(capacity);
    }

    virtual void ResetSelf() {} // called when it comes back
};

} // namespace BaseUtil
