// Sorted keys with a list of values each; the lists of keys that went are used again.
#pragma once
#include <algorithm>
#include <cstdint>
#include <deque>
#include <map>
#include <stdexcept>
#include <vector>

namespace BaseUtil {

// A key is present only while its list has a value: Add fills a new list at once, and Remove drops
// the key with its last value. GetOne relies on this when it takes the front without asking.
template <class T, class K>
class MultiMap {
public:
    void Add(const T& t, K k) // also one that is there already
    {
        auto [entry, isNew] = dictionary.try_emplace(t);
        // Only a new key needs a list; a present one goes on with its own.
        if (isNew)
            entry->second = FetchList();
        entry->second.push_back(std::move(k));
    }
    bool Remove(const T& t, const K& k) // the first equal one
    {
        auto entry = dictionary.find(t);
        if (entry == dictionary.end())
            return false;
        auto& list = entry->second;
        auto found = std::find(list.begin(), list.end(), k);
        if (found == list.end())
            return false;
        // Erasing keeps the order of the values that remain.
        list.erase(found);
        if (list.empty())
            Remove(t);
        return true;
    }
    bool Remove(const T& t)
    {
        auto entry = dictionary.find(t);
        if (entry == dictionary.end())
            return false;
        // The list is moved out before the entry that holds it is erased.
        RecycleList(std::move(entry->second));
        dictionary.erase(entry);
        return true;
    }
    // Frees the lists instead of recycling them; the spare ones in the queue stay.
    void Clear() { dictionary.clear(); }

    // The pointer holds until its key is removed or the map is cleared; adding other keys does not
    // disturb it.
    const std::vector<K>* Get(const T& t) const // live, or none
    {
        auto entry = dictionary.find(t);
        return entry == dictionary.end() ? nullptr : &entry->second;
    }
    // A copy, which later changes to the map do not touch.
    std::vector<K> GetAll(const T& t) const { return Get(t) ? *Get(t) : std::vector<K>(); }
    K GetOne(const T& t) const { return Get(t) ? Get(t)->front() : K{}; }
    bool Contains(const T& t, const K& k) const
    {
        return Get(t) && std::find(Get(t)->begin(), Get(t)->end(), k) != Get(t)->end();
    }
    bool ContainsKey(const T& t) const { return dictionary.contains(t); }
    int32_t Count() const { return int32_t(dictionary.size()); }
    const auto& First() const // of the smallest key; throws when there is none
    {
        if (dictionary.empty())
            throw std::out_of_range("the map is empty");
        return *dictionary.begin();
    }
    const T& FirstKey() const { return First().first; }
    const std::map<T, std::vector<K>>& GetDictionary() const { return dictionary; }

private:
    std::vector<K> FetchList()
    {
        std::vector<K> list;
        if (!queue.empty()) {
            // The list was emptied when it was recycled, so only its memory comes along.
            list = std::move(queue.front());
            queue.pop_front();
        }
        return list;
    }
    void RecycleList(std::vector<K> list)
    {
        // Clearing destroys the values but keeps the capacity, which is what makes the list worth
        // keeping.
        list.clear();
        // Tested before the push, so up to 101 lists are kept; further ones are freed.
        if (queue.size() <= 100)
            queue.push_back(std::move(list));
    }

    std::map<T, std::vector<K>> dictionary;
    std::deque<std::vector<K>> queue;
};

} // namespace BaseUtil
