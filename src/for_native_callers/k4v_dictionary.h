// A hash map that remembers the order in which its keys came: a queue with keys.
#pragma once
#include "engine/core/type.h"

#include <list>
#include <memory>
#include <stdexcept>
#include <unordered_map>

// Any of them, for callers that do not know its types. A key or value of another type throws.
struct IK4VDictionary {
    virtual ~IK4VDictionary() = default;
    virtual tessel::Value GetItem(const tessel::Value& key) const = 0; // throws for an absent key
    virtual void SetItem(const tessel::Value& key, const tessel::Value& value) = 0;
    virtual bool AddItem(const tessel::Value& key, const tessel::Value& value) = 0;
    virtual int32_t Count() const = 0;
    virtual void Clear() = 0;
    virtual tessel::List Keys() const = 0; // in order
};

// Never changes: who holds one keeps seeing its value after the dictionary has got another.
template <class TKey, class TValue>
struct K4VPair {
    const TKey key;
    const TValue value;
};

template <class TKey, class TValue, class Hash = std::hash<TKey>, class Equal = std::equal_to<TKey>>
class K4VDictionary : public IK4VDictionary {
public:
    using Pair = K4VPair<TKey, TValue>;
    using PairPtr = std::shared_ptr<const Pair>;

    K4VDictionary() = default;
    K4VDictionary(const K4VDictionary&) = delete; // the map points into the list
    K4VDictionary& operator=(const K4VDictionary&) = delete;

    int32_t Count() const override { return int32_t(m_key_dict.size()); }
    bool ContainsKey(const TKey& key) const { return m_key_dict.contains(key); }
    bool ContainsValue(const TValue& value) const // walks all
    {
        for (auto& pair : m_value_list)
            if (pair->value == value)
                return true;
        return false;
    }

    // At the end; false, and no change, for a present key.
    bool Add(const TKey& key, TValue value) { return Add(std::make_shared<const Pair>(Pair{key, std::move(value)})); }
    bool Add(PairPtr pair)
    {
        if (ContainsKey(pair->key))
            return false;
        m_value_list.push_back(std::move(pair));
        m_key_dict.emplace(m_value_list.back()->key, std::prev(m_value_list.end()));
        return true;
    }
    void Set(const TKey& key, TValue value) // a present key keeps its place
    {
        auto pair = std::make_shared<const Pair>(Pair{key, std::move(value)});
        if (auto found = m_key_dict.find(key); found != m_key_dict.end())
            *found->second = std::move(pair);
        else
            Add(std::move(pair));
    }
    const TValue& Get(const TKey& key) const // throws for an absent key
    {
        auto found = m_key_dict.find(key);
        if (found == m_key_dict.end())
            throw std::out_of_range("the dictionary has no such key");
        return (*found->second)->value;
    }
    bool TryGetValue(const TKey& key, TValue& value) const // TValue{} for an absent key
    {
        auto found = m_key_dict.find(key);
        value = found == m_key_dict.end() ? TValue{} : (*found->second)->value;
        return found != m_key_dict.end();
    }
    bool Remove(const TKey& key)
    {
        auto found = m_key_dict.find(key);
        if (found == m_key_dict.end())
            return false;
        m_value_list.erase(found->second);
        m_key_dict.erase(found);
        return true;
    }
    void Clear() override
    {
        m_key_dict.clear();
        m_value_list.clear();
    }

    PairPtr Begin() const { return m_value_list.empty() ? nullptr : m_value_list.front(); } // the oldest, or none
    const std::list<PairPtr>& GetAllValue() const { return m_value_list; }                  // live, in order

    tessel::Value GetItem(const tessel::Value& key) const override { return tessel::Value::From(Get(As<TKey>(key))); }
    void SetItem(const tessel::Value& key, const tessel::Value& value) override
    {
        Set(As<TKey>(key), As<TValue>(value));
    }
    bool AddItem(const tessel::Value& key, const tessel::Value& value) override
    {
        return Add(As<TKey>(key), As<TValue>(value));
    }
    tessel::List Keys() const override
    {
        tessel::List keys;
        for (auto& pair : m_value_list)
            keys.push_back(tessel::Value::From(pair->key));
        return keys;
    }

private:
    template <class T>
    static T As(const tessel::Value& value)
    {
        tessel::ListStack stack({value});
        T data{};
        if (!tessel::Pass<T>::Read(stack, 0, data))
            throw std::invalid_argument("the dictionary holds other types");
        return data;
    }

    std::list<PairPtr> m_value_list; // oldest first
    std::unordered_map<TKey, typename std::list<PairPtr>::iterator, Hash, Equal> m_key_dict;
};
