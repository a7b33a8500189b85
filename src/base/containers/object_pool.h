// Objects, lists and maps that are used again instead of being allocated anew in frame work and loading.
#pragma once
#include "src/base/log/log_wrapper.h"

#include <algorithm>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <vector>

struct IPool {
    virtual ~IPool() = default;
    virtual void Revive() = 0;  // it leaves the pool
    virtual void Dispose() = 0; // it enters the pool
};

// One pool a type, T an IPool; used from one thread.
template <class T>
class ObjectPool {
public:
    static std::shared_ptr<T> Pop() // the last one pushed, revived; a new one is not
    {
        if (objs.empty())
            return std::make_shared<T>();
        std::shared_ptr<T> obj = std::move(objs.back());
        objs.pop_back();
        obj->Revive();
        return obj;
    }
    static void Push(const std::shared_ptr<T>& obj)
    {
        obj->Dispose();
        if (std::find(objs.begin(), objs.end(), obj) != objs.end())
            LogWrapper::LogWarning("duplicate pus");
        else
            objs.push_back(obj);
    }
    static void Release() { objs.clear(); }

private:
    inline static std::vector<std::shared_ptr<T>> objs;
};

// Lists come empty and keep the room they grew to. Used from one thread an element type.
template <class T>
class ListPool {
public:
    static std::vector<T> Pop(size_t capacity = 16)
    {
        std::vector<T> list;
        if (lists.empty()) {
            list.reserve(capacity);
        } else {
            list = std::move(lists.back());
            lists.pop_back();
        }
        return list;
    }
    static void Push(std::vector<T>&& list)
    {
        list.clear();
        lists.push_back(std::move(list));
    }

private:
    inline static std::vector<std::vector<T>> lists;
};

// The same for maps. Any thread.
template <class K, class V>
class DictionaryPool {
public:
    using Dictionary = std::unordered_map<K, V>;

    static Dictionary Pop(size_t capacity = 16)
    {
        {
            std::lock_guard lock(s_Lock);
            if (!lists.empty()) {
                Dictionary dic = std::move(lists.back());
                lists.pop_back();
                return dic;
            }
        }
        Dictionary dic;
        dic.reserve(capacity);
        return dic;
    }
    static void Push(Dictionary&& dic)
    {
        dic.clear();
        std::lock_guard lock(s_Lock);
        lists.push_back(std::move(dic));
    }

private:
    inline static std::mutex s_Lock;
    inline static std::vector<Dictionary> lists; // guarded by s_Lock
};
