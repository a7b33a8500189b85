// The observers of one kind of answer, and the way of an answer to them.
//
// An observer equals one with the same function and object, made anew or not; the list holds no two equal ones. An
// answer goes to those who are there when it comes, without those removed meanwhile: a tessel::Event for any thread.
#pragma once
#include "engine/core/log.h"
#include "engine/core/main_thread.h"
#include "src/sdk/adapter/json_serializable.h"

#include <algorithm>
#include <mutex>

namespace QOVA {

template <class T, class R = void>
using OnQOVAResultHandler = tessel::Delegate<R(std::shared_ptr<T>)>;

template <class T, class R = void>
class ResultEvents {
public:
    using Handler = OnQOVAResultHandler<T, R>;
    using Report = void (*)(const std::string&);

    // `none`: what is logged when an answer finds nobody. The others: lines of some lists; the answer follows
    // `answered`.
    explicit ResultEvents(const char* none, Report report = QOVALog::LogError, const char* added = nullptr,
                          const char* removed = nullptr, const char* answered = nullptr)
        : m_None(none), m_Report(report), m_Added(added), m_Removed(removed), m_Answered(answered)
    {
    }

    // Log lines come outside the lock: who reads the log may register, too.
    void Add(Handler handler)
    {
        {
            std::lock_guard lock(m_Lock);
            ForgetEnded(); // each would keep what is left of its script machine
            if (!handler || Find(handler) != m_Handlers.size())
                return;
            m_Handlers.push_back(std::move(handler));
        }
        if (m_Added)
            QOVALog::Log(m_Added);
    }
    void Remove(const Handler& handler)
    {
        Handler gone; // what it holds may remove others when it ends
        {
            std::lock_guard lock(m_Lock);
            const size_t at = Find(handler);
            if (at == m_Handlers.size())
                return;
            gone = std::move(m_Handlers[at]);
            m_Handlers.erase(m_Handlers.begin() + at);
        }
        if (m_Removed)
            QOVALog::Log(m_Removed);
    }
    bool Empty() const
    {
        std::lock_guard lock(m_Lock);
        return std::ranges::none_of(m_Handlers, &Handler::operator bool); // those of closed script machines are none
    }

    // Throws when the text is no such record; nobody hears of it then.
    void Answer(const std::string& json)
    {
        if (m_Answered)
            QOVALog::Log(m_Answered + json);
        ReportNone();
        Deliver(std::make_shared<T>(json));
    }
    void ReportNone() const
    {
        if (Empty())
            m_Report(m_None);
    }
    void Deliver(const std::shared_ptr<T>& record)
    {
        for (const Handler& handler : Present())
            if (Has(handler))
                CallOne(handler, record);
    }
    // The first observer's answer that comes without an error.
    R AskFirst(const std::shared_ptr<T>& record)
    {
        R answer{};
        for (const Handler& handler : Present())
            if (Has(handler) && CallOne(handler, record, &answer))
                break;
        return answer;
    }

private:
    void ForgetEnded()
    {
        std::erase_if(m_Handlers, [](const Handler& handler) { return !handler; });
    }
    size_t Find(const Handler& handler) const
    {
        size_t at = 0;
        while (at < m_Handlers.size() && !(m_Handlers[at] == handler))
            ++at;
        return at;
    }
    bool Has(const Handler& handler) const
    {
        std::lock_guard lock(m_Lock);
        return handler && Find(handler) != m_Handlers.size();
    }
    std::vector<Handler> Present()
    {
        std::lock_guard lock(m_Lock);
        ForgetEnded();
        return m_Handlers;
    }
    template <class... Answer>
    bool CallOne(const Handler& handler, const std::shared_ptr<T>& record, Answer*... answer)
    {
        // Some answers come on the adapter's threads, where no script may run: it hears of them in the next frame.
        if (!tessel::MainThread::IsCurrent() &&
            dynamic_cast<const tessel::ScriptTarget<R, std::shared_ptr<T>>*>(handler.GetTarget().get())) {
            tessel::MainThread::Post([this, handler, record] {
                if (Has(handler)) // it may have been removed meanwhile
                    CallOne(handler, record);
            });
            return sizeof...(Answer) == 0; // too late for an answer: the next observer is asked
        }
        try {
            if constexpr (sizeof...(Answer) == 0)
                handler(record);
            else
                ((*answer = handler(record)), ...);
            return true;
        } catch (...) {
            auto error = std::current_exception();
            const std::string stack = tessel::TracebackOf(error);
            QOVALog::LogError(tessel::TextOf(error) + (stack.empty() ? "" : "\n" + stack));
            return false;
        }
    }

    const char* m_None;
    Report m_Report;
    const char *m_Added, *m_Removed, *m_Answered;
    mutable std::mutex m_Lock; // the adapter's threads walk some lists
    std::vector<Handler> m_Handlers;
};

// The pair of operations through which game code and scripts register.
#define QOVA_OBSERVERS(AddName, RemoveName, events)                                                                    \
    static void AddName(decltype(events)::Handler callback)                                                            \
    {                                                                                                                  \
        events.Add(std::move(callback));                                                                               \
    }                                                                                                                  \
    static void RemoveName(const decltype(events)::Handler& callback)                                                  \
    {                                                                                                                  \
        events.Remove(callback);                                                                                       \
    }

} // namespace QOVA
