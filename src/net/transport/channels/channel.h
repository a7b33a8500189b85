// The only face of the transports: a channel carries the bytes of one connection, a service makes and keeps the
// channels of one transport. Network thread only.
#pragma once
#include "engine/core/delegate.h"
#include "src/base/lifetime/disposable.h"
#include "src/net/transport/channels/net_addr_helper.h"
#include "src/net/transport/net_error.h"

#include <unordered_map>

namespace BaseUtil {

class AService;

enum class ChannelWay : int32_t { Connect = 0, Accept = 1 };

class AChannel : public ADisposableObjectWithId {
public:
    tessel::Event<AChannel&> ErrorCallback; // why: Error()
    tessel::Event<AChannel&> ConnectDoneCallback;
    // The bytes are good only while the handlers run. Where one run ends has no meaning.
    tessel::Event<AChannel&, const uint8_t*, int32_t> RecvDoneCallback;

    AService& Service() const { return m_Service; }
    ChannelWay Way() const { return m_Way; }
    const std::string& Error() const { return m_Error; }
    virtual std::string ToString() const; // "type BaseUtil.TChannel, id 1, way Connect"

    virtual void Start() = 0; // connects, or begins to receive on an accepted one
    // Copies; before the connect is done they wait. A peer that takes nothing of so much is an error.
    void Send(const uint8_t* bytes, int32_t length);
    // Held, the peer is read no further: what it sends waits with it.
    void Hold(bool isHeld);
    bool IsHeld() const { return m_IsHeld; }
    // Leaves its service, and nothing is reported afterwards. What was sent before still goes out, for a second at
    // most.
    void Dispose() override;

    static constexpr int64_t kMostUnsent = 32 << 20; // bytes: two of the largest frames

protected:
    AChannel(AService& service, ChannelWay way) : m_Service(service), m_Way(way) {}
    virtual void Write(const uint8_t* bytes, int32_t length) = 0;
    virtual int64_t Unsent() const = 0; // bytes that wait
    virtual NetError::Code TooMuchUnsent() const { return NetError::ERR_SocketCantSend; }
    virtual void ReadOn() {} // it is held no longer
    void HandleError(std::string error);
    void HandleConnectDone();
    void HandleRecvDone(const uint8_t* bytes, int32_t length);

private:
    AService& m_Service;
    const ChannelWay m_Way;
    std::string m_Error;
    bool m_IsHeld = false;
};

class AService : public ADisposableObject {
public:
    tessel::Event<const std::shared_ptr<AChannel>&> AcceptDoneCallback; // of a listening service

    // To "host:port". The first report comes after the call.
    virtual std::shared_ptr<AChannel> AddChannel(const std::string& address) = 0;
    std::shared_ptr<AChannel> GetChannel(int64_t id) const;
    void DelChannel(int64_t id);                  // disposes it
    virtual void Update() {}                      // once a pass
    virtual IPEndPoint LocalEndPoint() const = 0; // of a listening service
    void Dispose() override;                      // with all its channels

protected:
    void
    HandleAcceptDone(const std::shared_ptr<AChannel>& channel); // a failing handler is logged and costs one channel

    std::unordered_map<int64_t, std::shared_ptr<AChannel>> m_Channels;
};

} // namespace BaseUtil
