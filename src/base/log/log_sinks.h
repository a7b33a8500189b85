// Those who hear of a line of the log, in order. Any thread may call them while another one adds and removes.
#pragma once
#include "engine/core/delegate.h"

#include <algorithm>
#include <atomic>
#include <mutex>

namespace BaseUtil {

template <class A>
class LogSinks {
public:
    using Handler = tessel::Delegate<void(A)>;

    void Add(Handler handler)
    {
        Edit([&](List& list) { list.push_back(std::move(handler)); });
    }
    void Remove(const Handler& handler) // a call that is running may still reach it
    {
        Edit([&](List& list) {
            if (auto found = std::find(list.begin(), list.end(), handler); found != list.end())
                list.erase(found);
        });
    }
    void Clear()
    {
        Edit([](List& list) { list.clear(); });
    }

    bool Empty() const { return m_Count == 0; }
    void operator()(A message) const
    {
        std::unique_lock lock(m_Lock);
        const std::shared_ptr<const List> list = m_List;
        lock.unlock();
        if (list)
            for (const Handler& handler : *list)
                handler(message);
    }

private:
    using List = std::vector<Handler>;
    template <class F>
    void Edit(F edit)
    {
        std::lock_guard lock(m_Lock);
        auto list = m_List ? std::make_shared<List>(*m_List) : std::make_shared<List>(); // calls keep the old one
        edit(*list);
        m_Count = list->size();
        m_List = std::move(list);
    }

    mutable std::mutex m_Lock;
    std::shared_ptr<const List> m_List; // guarded by the lock
    std::atomic<size_t> m_Count{0};
};

} // namespace BaseUtil
