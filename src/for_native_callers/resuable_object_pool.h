// Objects kept by the class they really are, and made by class or by a registered number. Used from one thread.
#pragma once
#include "src/base/lifetime/singleton.h"

#include <typeindex>
#include <unordered_map>

struct IRecyclable {
    virtual ~IRecyclable() = default;
    virtual void Reset() = 0; // it comes back
};

template <class TBase>
class ResuableObjectPool : public BaseUtil::ASingleton<ResuableObjectPool<TBase>> {
public:
    // A class that is chosen at run time.
    struct Kind {
        template <class T>
        static Kind Of()
        {
            return {typeid(T), []() -> std::unique_ptr<TBase> { return std::make_unique<T>(); }};
        }
        std::type_index m_Type;
        std::unique_ptr<TBase> (*m_Make)();
    };

    template <class T>
    std::unique_ptr<T> Create()
    {
        return std::unique_ptr<T>(static_cast<T*>(Create(Kind::template Of<T>()).release()));
    }
    std::unique_ptr<TBase> Create(const Kind& kind) // the last one that came back, else a new one
    {
        auto& pool = m_pools[kind.m_Type];
        if (pool.empty())
            return kind.m_Make();
        auto instance = std::move(pool.back());
        pool.pop_back();
        return instance;
    }
    void Recycle(std::unique_ptr<TBase> instance)
    {
        if (!instance)
            return;
        instance->Reset();
        auto& pool = m_pools[typeid(*instance)];
        pool.push_back(std::move(instance));
    }
    void Clear() { m_pools.clear(); }
    void Dispose() override
    {
        BaseUtil::ASingleton<ResuableObjectPool<TBase>>::Dispose();
        Clear();
    }

private:
    friend class BaseUtil::NonPublicCtor<ResuableObjectPool<TBase>>;
    ResuableObjectPool() = default;
    std::unordered_map<std::type_index, std::vector<std::unique_ptr<TBase>>> m_pools;
};

template <class TBase>
struct ResuableObjectFactory {
    using Pool = ResuableObjectPool<TBase>;

    template <class T>
    static void Register(int32_t id) // replaces an earlier class
    {
        m_id2type.insert_or_assign(id, Pool::Kind::template Of<T>());
    }
    static std::unique_ptr<TBase> Create(int32_t id) // none when nothing is registered, or singletons are refused
    {
        auto found = m_id2type.find(id);
        Pool* pool = found == m_id2type.end() ? nullptr : Pool::Instance();
        return pool ? pool->Create(found->second) : nullptr;
    }
    template <class T>
    static std::unique_ptr<T> Create()
    {
        Pool* pool = Pool::Instance();
        return pool ? pool->template Create<T>() : nullptr;
    }
    static void Recycle(std::unique_ptr<TBase> obj)
    {
        if (Pool* pool = Pool::Instance())
            pool->Recycle(std::move(obj));
    }

private:
    inline static std::unordered_map<int32_t, typename Pool::Kind> m_id2type;
};

using RecyclableObject = ResuableObjectFactory<IRecyclable>;
