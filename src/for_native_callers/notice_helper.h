// Tells whoever has asked for it what happens to connections, calls and the login.
#pragma once
#include "engine/core/value.h"
#include "src/base/lifetime/singleton.h"

#include <map>

namespace BaseUtil {

enum class NoticeType : int32_t {
    ConnectDone,
    ConnectFailed,
    ConnectClosed,
    ReceiveDone,
    CallBegin,
    CallDone,
    CallTimelong,
    CallTimeout,
    GameLogin,
    GameLogout,
    AskLoginReset,
    LoginReset,
    AuthReset
};

using NoticeFunction = tessel::Delegate<void(const tessel::List& args)>;

class INoticeHandler { // removes itself before it dies
public:
    virtual ~INoticeHandler() = default;
    virtual void OnNotice(NoticeType type, const tessel::List& args) = 0;
};

class NoticeHelper : public ASingleton<NoticeHelper> {
public:
    // Each listener once for a type, however often it is added.
    void AddListener(NoticeType type, INoticeHandler* handler);
    void AddListener(NoticeType type, NoticeFunction function);
    void RemoveListener(NoticeType type, INoticeHandler* handler);
    void RemoveListener(NoticeType type, const NoticeFunction& function);
    void OnNotice(NoticeType type, const tessel::List& args) const; // to functions first
    void Dispose() override;

private:
    friend class NonPublicCtor<NoticeHelper>;
    NoticeHelper() = default;

    std::map<NoticeType, tessel::Event<NoticeType, const tessel::List&>> m_Handlers;
    std::map<NoticeType, tessel::Event<const tessel::List&>> m_Functions;
};

} // namespace BaseUtil
