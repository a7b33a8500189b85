// The transport end of one link: the service for its protocol, and a session for each channel, which counts the traffic
// and passes the channel's events on. Everything but the construction happens on the network thread.
#pragma once
#include "src/net/transport/channels/channel.h"
#include "src/net/transport/connections/net_context.h"

#include <map>

namespace BaseUtil {

class NetInterface;

class NetSession : public ADisposableObjectWithId, public std::enable_shared_from_this<NetSession> {
public:
    NetSession(NetInterface& owner, std::shared_ptr<AChannel> channel);

    NetInterface& Owner() const { return m_Owner; }
    void Start();
    void Send(const uint8_t* bytes, int32_t length);    // what the channel cannot take is reported as its error
    void Hold(bool isHeld) { m_Channel->Hold(isHeld); } // reads no further
    void Dispose() override;                            // with its channel; nothing is reported afterwards

private:
    void OnError(AChannel& channel);
    void OnConnectDone(AChannel& channel);
    void OnRecvDone(AChannel& channel, const uint8_t* bytes, int32_t length);
    template <class F>
    void Handle(const char* what, const F& call);

    NetInterface& m_Owner;
    const std::shared_ptr<AChannel> m_Channel;
};

class NetInterface {
public:
    NetInterface(const NetContext& context, NetworkProtocol protocol);                             // connects
    NetInterface(const NetContext& context, NetworkProtocol protocol, const std::string& address); // listens
    ~NetInterface();

    tessel::Event<NetSession&, const std::string&> ErrorCallback; // with the reason
    tessel::Event<NetSession&> ConnectDoneCallback;
    tessel::Event<NetSession&, const uint8_t*, int32_t> RecvDoneCallback;
    tessel::Event<NetSession&> AcceptDoneCallback; // of a listening one: a new session, not started yet

    std::shared_ptr<NetSession> AddSession(const std::string& address); // "host:port"; Start() it
    std::shared_ptr<NetSession> GetSession(int64_t id) const;
    void DelSession(int64_t id);
    void Update();  // once a pass
    void Dispose(); // all sessions, then the service

    const NetContext& Context() const { return m_Context; }
    bool HasService() const { return m_Service != nullptr; } // else there is no such protocol
    AService& Service() const { return *m_Service; }

private:
    std::shared_ptr<NetSession> AddSession(std::shared_ptr<AChannel> channel);

    const NetContext& m_Context;
    std::shared_ptr<AService> m_Service;
    std::map<int64_t, std::shared_ptr<NetSession>> m_Sessions;
};

} // namespace BaseUtil
