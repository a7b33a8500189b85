// Lists, maps and records that C++ and scripts change together. A plain vector, map or record reaches a script as a
// copy, and what the script writes there is lost. Each of these is a handle: its copies are the same thing, and it is
// never none. Templates and scripts may give a table for one, and a clone of its owner gets one of its own.
//
//   SharedList<SharedRecord<Stop>> m_Stops;              // scripts: route.m_Stops[0].m_Name = "Harbour"
//   DescribeSharedList<SharedRecord<Stop>>("StopList");  // once for each kind of list or map; see type.h
#pragma once

#include <map>
#include <memory>
#include <vector>

namespace tessel {

// `index` when it is one of `count` places that count from 0; else throws what a script's author needs to know.
size_t CheckIndex(int64_t index, size_t count);

// Counts from 0, also for scripts.
template <class T>
class SharedList {
public:
    SharedList() = default;
    SharedList(std::vector<T> items) { *m_Items = std::move(items); }
    SharedList(const SharedList&) = default; // and no moving, which would leave none behind
    SharedList& operator=(const SharedList&) = default;
    bool operator==(const SharedList& other) const { return m_Items == other.m_Items; } // the same list

    std::vector<T>& Items() const { return *m_Items; }
    auto begin() const { return m_Items->begin(); } // walk by index where a script may run meanwhile
    auto end() const { return m_Items->end(); }

    int Count() const { return static_cast<int>(m_Items->size()); }
    T Get(int i) const { return Items()[CheckIndex(i, Count())]; }
    void Set(int i, T item) const { Items()[CheckIndex(i, Count())] = std::move(item); }
    void Add(T item) const { m_Items->push_back(std::move(item)); }
    void Insert(int i, T item) const { m_Items->insert(begin() + CheckIndex(i, Count() + 1), std::move(item)); }
    void RemoveAt(int i) const { m_Items->erase(begin() + CheckIndex(i, Count())); }
    void Clear() const { m_Items->clear(); }

    int IndexOf(T item) const // -1: not there
    {
        for (int i = 0; i < Count(); ++i)
            if (Items()[i] == item)
                return i;
        return -1;
    }
    bool Contains(T item) const { return IndexOf(std::move(item)) >= 0; }
    bool Remove(T item) const // the first that is equal
    {
        const int at = IndexOf(std::move(item));
        if (at >= 0)
            RemoveAt(at);
        return at >= 0;
    }

private:
    std::shared_ptr<std::vector<T>> m_Items = std::make_shared<std::vector<T>>();
};

template <class K, class V>
class SharedMap {
public:
    SharedMap() = default;
    SharedMap(std::map<K, V> items) { *m_Items = std::move(items); }
    SharedMap(const SharedMap&) = default;
    SharedMap& operator=(const SharedMap&) = default;
    bool operator==(const SharedMap& other) const { return m_Items == other.m_Items; } // the same map

    std::map<K, V>& Items() const { return *m_Items; }
    auto begin() const { return m_Items->begin(); }
    auto end() const { return m_Items->end(); }

    int Count() const { return static_cast<int>(m_Items->size()); }
    bool ContainsKey(K key) const { return m_Items->contains(key); }
    void Set(K key, V value) const { m_Items->insert_or_assign(std::move(key), std::move(value)); }
    bool Remove(K key) const { return m_Items->erase(key) > 0; }
    void Clear() const { m_Items->clear(); }

private:
    std::shared_ptr<std::map<K, V>> m_Items = std::make_shared<std::map<K, V>>();
};

// Needs no description of its own: scripts see the T.
template <class T>
class SharedRecord {
public:
    SharedRecord() : m_Record(std::make_shared<T>()) {}
    SharedRecord(T record) : m_Record(std::make_shared<T>(std::move(record))) {}
    explicit SharedRecord(std::shared_ptr<T> record) : m_Record(std::move(record)) {} // not none
    SharedRecord(const SharedRecord&) = default;
    SharedRecord& operator=(const SharedRecord&) = default;
    bool operator==(const SharedRecord& other) const { return m_Record == other.m_Record; } // the same record

    T& operator*() const { return *m_Record; }
    T* operator->() const { return m_Record.get(); }
    const std::shared_ptr<T>& Share() const { return m_Record; }

private:
    std::shared_ptr<T> m_Record;
};

} // namespace tessel
