// What a caller owns to reach one peer: a direct link or a pipe. Made by std::make_shared.
//
// The owner fills the callbacks, then calls Init. From then on they run, and are changed, on the network thread only;
// Dispose empties them there when it is through. Init, Connect, Disconnect, Send and Dispose come from any thread and
// are carried out on the network thread, at once when the caller is on it.
//
// A handler that hands its event to another thread passes Attempt() along: when IsCurrent() then says no, the owner has
// disconnected since, and the event is about a connection that it has left already.
#pragma once
#include "src/base/lifetime/disposable.h"
#include "src/base/time/time_helper.h"
#include "src/net/transport/connections/net_context.h"
#include "src/net/transport/connections/net_packet.h"

#include <functional>

namespace BaseUtil {

class NetConnection : public ADisposableObjectWithKey<std::string>, public std::enable_shared_from_this<NetConnection> {
public:
    enum class ConnState : int32_t { Connecting = 0, Connected = 1, Disconnecting = 2, Disconnected = 3 };

    tessel::Event<NetConnection&> ConnectDoneCallback;
    tessel::Event<NetConnection&, const std::string&> ConnectFailedCallback; // never came up; the reason
    tessel::Event<NetConnection&, const std::string&> ConnectClosedCallback; // was up
    tessel::Event<NetConnection&, NetBuffer&> RecvDoneCallback; // the buffer is good only while the handlers run
    tessel::Event<> AutoAliveCallback;                          // every max_wait_tick4_send while connected
    std::function<bool()> IsFull; // yes: the owner has enough for now, and the peer is read no further

    void Init();
    void Connect();
    void Keep(); // it is up, whoever has connected it: the owner wants it too
    void Disconnect(std::string reason);
    // Dropped silently while not connected. The buffer or packet must not change afterwards.
    void Send(std::shared_ptr<NetBuffer> data);
    void Send(std::shared_ptr<const INetPacket> pack);
    void Dispose() override;

    ConnState State() const { return m_State; }
    bool IsConnecting() const { return m_State == ConnState::Connecting; }
    bool IsConnected() const { return m_State == ConnState::Connected; }
    bool IsDisconnecting() const { return m_State == ConnState::Disconnecting; }
    bool IsDisconnected() const { return m_State == ConnState::Disconnected; }
    virtual bool IsHeld() const { return false; } // read no further for now: its silence is ours

    uint32_t Attempt() const { return m_Attempt; } // network thread
    bool IsCurrent(uint32_t attempt) const { return attempt == m_AskedAttempt; }

    // Network thread. Unset while they have no meaning.
    tick_t StartConnTick() const { return m_StartConnTick; }
    tick_t LastAliveTick() const { return m_LastAliveTick; }
    tick_t LastSendTick() const { return m_LastSendTick; }
    tick_t LastRecvTick() const { return m_LastRecvTick; }

protected:
    NetConnection(const NetContext& context, std::string key)
        : ADisposableObjectWithKey(std::move(key)), m_Context(context)
    {
    }

    // The kinds of connection fill these in.
    virtual void ConnectNT() = 0;
    virtual void DisconnectNT(const std::string& reason) = 0;
    virtual void SendNT(const NetBuffer& data) = 0;
    virtual void UpdateNT() {}
    virtual void DisposeNT() {}

    // And call these, on the network thread.
    void OpenNT();                               // as Connect does, but not for the owner
    bool IsWanted() const { return m_IsWanted; } // by the owner
    void HandleConnectDone();
    void HandleRecvDone(NetBuffer& data);
    void Output(int32_t length);             // after a send
    void Input(int32_t length);              // for everything that comes in
    void CloseNT(const std::string& reason); // an end that the owner did not ask for

    const NetContext& m_Context;

private:
    void Update(const tick_t& curTick);

    std::atomic<ConnState> m_State = ConnState::Disconnected; // written on the network thread
    std::atomic<uint32_t> m_AskedAttempt = 0;                 // Disconnect calls so far
    uint32_t m_Attempt = 0;                                   // of them those carried out
    bool m_ConnectAgain = false, m_IsWanted = false;
    tick_t m_StartConnTick, m_LastAliveTick, m_LastSendTick, m_LastRecvTick;
    NetBuffer m_SendData;                           // packets are written here
    tessel::Delegate<void(const tick_t&)> m_Update; // in the thread's pass from Init to Dispose; keeps this alive
};

} // namespace BaseUtil
