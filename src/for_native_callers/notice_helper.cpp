/*
 * Keeps two tables of listeners by notice type, one of functions and one of handler objects, and
 * tells the functions before the handlers. A handler is stored as a delegate to its OnNotice, so
 * building the same delegate again is enough to find it for the duplicate check and for removal.
 */
#include "src/for_native_callers/notice_helper.h"

namespace BaseUtil {

namespace {

template <class E>
void AddOnce(E& event, typename E::Handler listener)
{
    // An empty listener counts as already there and is not added.
    bool isThere = !listener;
    event.Each([&](const auto& other) { isThere |= other == listener; });
    if (!isThere)
        event.Add(std::move(listener));
}

template <class E, class... A>
void Tell(const std::map<NoticeType, E>& events, NoticeType type, const A&... args)
{
    // Looks up with find because operator[] would add an entry, which a const map does not allow.
    if (auto found = events.find(type); found != events.end())
        found->second(args...);
}

} // namespace

void NoticeHelper::AddListener(NoticeType type, INoticeHandler* handler)
{
    if (handler)
        AddOnce(m_Handlers[type], {handler, &INoticeHandler::OnNotice});
}

void NoticeHelper::AddListener(NoticeType type, NoticeFunction function)
{
    AddOnce(m_Functions[type], std::move(function));
}

void NoticeHelper::RemoveListener(NoticeType type, INoticeHandler* handler)
{
    if (handler)
        m_Handlers[type].Remove({handler, &INoticeHandler::OnNotice});
}

void NoticeHelper::RemoveListener(NoticeType type, const NoticeFunction& function)
{
    m_Functions[type].Remove(function);
}

void NoticeHelper::OnNotice(NoticeType type, const tessel::List& args) const
{
    Tell(m_Functions, type, args);
    Tell(m_Handlers, type, type, args);
}

void NoticeHelper::Dispose()
{
    ASingleton::Dispose();
    m_Handlers.clear();
    m_Functions.clear();
}

} // namespace BaseUtil
