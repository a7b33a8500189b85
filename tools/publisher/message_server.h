// The server side of callers, for tests and for the local publisher: takes each reliable message once and in order, and
// answers.
//
//   MessageServer server(NetworkProtocol::TCP);            // knows the version and the zone query
//   server.m_Zones->zone_info.push_back(…);
//   server.Answer<Question>([](auto& question) { auto reply = std::make_shared<Reply>(); … return reply; });
//   server.Start();                                        // then connect to server.Address()
#pragma once
#include "src/net/message/net_caller_nt.h"
#include "tools/publisher/game_server.h"

class MessageServer : public GameServer {
public:
    explicit MessageServer(BaseUtil::NetworkProtocol protocol);
    ~MessageServer();

    // Set before Start, used on the server's thread.
    std::shared_ptr<CEventReplyGetVersionInfo2> m_Version = std::make_shared<CEventReplyGetVersionInfo2>();
    std::shared_ptr<CEventReplyZoneInfo> m_Zones = std::make_shared<CEventReplyZoneInfo>();
    bool m_IsFaithful = false; // there is one client, and its numbers go on when it comes back, also after a new Start

    // What comes back is the reply to a request, or a push; it may be none.
    template <class T>
    void Answer(std::function<std::shared_ptr<BaseUtil::NetMessage>(const T&)> answer)
    {
        m_Kinds[T().CLSID()] = {
            []() -> std::shared_ptr<BaseUtil::NetMessage> { return std::make_shared<T>(); },
            [answer](const BaseUtil::NetMessage& msg) { return answer(static_cast<const T&>(msg)); },
        };
    }
    void Push(std::shared_ptr<BaseUtil::NetMessage> msg); // to every client. Any thread

private:
    struct Kind {
        std::function<std::shared_ptr<BaseUtil::NetMessage>()> m_Make;
        std::function<std::shared_ptr<BaseUtil::NetMessage>(const BaseUtil::NetMessage&)> m_Answer;
    };
    class Connection;
    struct Session {
        std::shared_ptr<Connection> m_Conn;
        std::shared_ptr<BaseUtil::NetCallerNT> m_Caller;
    };
    Session SessionOf(GamePeer& peer, const BaseUtil::NetToken& service);
    void Handle(BaseUtil::NetCallerNT& caller);

    std::map<int32_t, Kind> m_Kinds; // by class id
    BaseUtil::NetStatistics m_Stat;
    const BaseUtil::NetContext m_Context;
    std::vector<Session> m_Sessions; // on the server's thread
};
