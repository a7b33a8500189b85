/*
 * Carries many KCP connections over one UDP socket. A datagram comes in through Recv, is checked
 * by OnRecvDone and goes to the channel that its id and sender's address name, which feeds it to
 * KCP and reports the bytes that come out. Update sets the clock of a pass and drives each
 * channel's retries and KCP with it. A disposed channel whose data is not yet acknowledged moves
 * to m_Leaving, and the socket stays open until that list is empty.
 */
#include "src/net/transport/channels/k_service.h"

#include "src/base/bytes/byte_helper.h"
#include "src/net/transport/log_net.h"
#include "src/net/transport/net_thread_sync.h"

#include <algorithm>
#include <cstring>
#include <random>

#include <boost/asio/buffer.hpp>

namespace BaseUtil {

namespace {

enum KcpProtocalType : uint8_t { SYN = 1, ACK = 2, FIN = 3, MSG = 4 };
// One byte for the kind and four for each of the two ids: 1 + 4 + 4.
constexpr int32_t kHead = 9; // of a MSG, before its block

constexpr uint32_t kRequestRetry = 300, kAcceptRetry = 200, kMaxAcceptTime = 8000; // milliseconds
constexpr int32_t kLargestMessage = 65535;
constexpr uint16_t kForeignPort = 54915; // on it others broadcast; their datagrams are no news

// Copied out, since the numbers start at offsets 1, 5 and 9, where a cast pointer would be
// misaligned.
template <class T>
T NumberAt(const uint8_t* datagram, int32_t offset)
{
    T value;
    std::memcpy(&value, datagram + offset, sizeof(T));
    return value;
}

// The way is blocked, for a moment perhaps: between two networks, by a full queue or a firewall. As good as lost on the
// way: KCP sends it again, and the time-outs decide.
bool IsLoss(const ErrorCode& error)
{
    for (const auto loss : {asio::error::would_block, asio::error::network_unreachable, asio::error::host_unreachable,
                            asio::error::network_down, asio::error::no_buffer_space, asio::error::no_permission})
        if (error == loss)
            return true;
    return false;
}

std::string ToHex(const uint8_t* bytes, int32_t length)
{
    return ByteHelper::ToHex({reinterpret_cast<const char*>(bytes), static_cast<size_t>(length)}, "{0,3:X2}");
}

} // namespace

KService::KService(NetThreadSync& thread) : m_Thread(thread), m_Socket(thread.Io()), m_CurTick(true) {}

KService::~KService()
{
    Dispose();
    // While m_Farewell is set, UpdateLeaving is subscribed; left there, it would be called on a
    // destroyed service.
    if (m_Farewell)
        m_Thread.UpdateCallback.Remove({this, &KService::UpdateLeaving});
}

void KService::Listen(const IPEndPoint& endPoint)
{
    const auto local = ToSystem<udp>(endPoint);
    m_Socket = udp::socket(m_Thread.Io(), local);
    m_Socket.non_blocking(true);
    m_IsListening = true;
    Recv();
}

void KService::Open(const udp& family)
{
    ErrorCode error;
    if (m_Socket.is_open() && m_Socket.local_endpoint(error).protocol() == family)
        return;
    m_Socket.close(error);
    m_Socket.open(family, error); // a failure shows with the first datagram
    m_Socket.bind(udp::endpoint(family, 0), error);
    m_Socket.non_blocking(true, error);
    Recv();
}

std::shared_ptr<AChannel> KService::AddChannel(const std::string& address)
{
    // From the system's source: who cannot see the datagrams must not guess the id.
    std::random_device source;
    std::uniform_int_distribution<uint32_t> range(1000, INT32_MAX - 1);
    uint32_t conv = 0;
    do {
        conv = range(source);
    } while (GetChannel(conv));
    auto channel = std::make_shared<KChannel>(*this, conv, NetAddrHelper::SplitAddr(address));
    m_Channels[conv] = channel;
    return channel;
}

void KService::Update()
{
    m_CurTick = tick_t(true);
    std::vector<std::shared_ptr<AChannel>> now; // they come and go while they are updated
    for (auto& [id, channel] : m_Channels)
        now.push_back(channel);
    for (auto& channel : now)
        static_cast<KChannel&>(*channel).Update();
}

void KService::Dispose()
{
    if (IsDisposed())
        return;
    AService::Dispose(); // first: the channels say good-bye through the socket
    // With channels still leaving, the socket stays open, and UpdateLeaving closes it after the
    // last one.
    if (m_Leaving.empty())
        CloseSocket();
}

void KService::CloseSocket()
{
    ErrorCode ignored;
    m_Socket.close(ignored);
}

void KService::SeeOff(std::shared_ptr<KChannel> channel)
{
    m_Leaving.push_back(std::move(channel));
    if (m_Farewell)
        return;
    m_Farewell = m_Thread.Farewell();
    m_Thread.UpdateCallback.Add({this, &KService::UpdateLeaving}); // the receive that is under way keeps this alive
}

void KService::UpdateLeaving(const tick_t& curTick)
{
    // Set first: HasLeft steps the channels against this clock, and after a Dispose nothing else
    // here moves it.
    m_CurTick = curTick;
    std::erase_if(m_Leaving, [](const auto& channel) { return channel->HasLeft(); });
    if (!m_Leaving.empty())
        return;
    m_Farewell.reset();
    m_Thread.UpdateCallback.Remove({this, &KService::UpdateLeaving});
    if (IsDisposed())
        CloseSocket();
}

ErrorCode KService::SendTo(const udp::endpoint& to, const uint8_t* datagram, int32_t length)
{
    ErrorCode error;
    m_Socket.send_to(asio::buffer(datagram, length), to, 0, error);
    if (!IsLoss(error))
        return error;
    const LogNet::Scope lines(m_Lines);
    LogNet::Warning("BaseUtil.KService.SendTo lost a datagram {0}", TextOf(error));
    return {};
}

void KService::Recv()
{
    m_Socket.async_receive_from(asio::buffer(m_RecvBuffer), m_Sender,
                                [self = shared_from_this()](const ErrorCode& error, size_t length) {
                                    // Open may close the socket and open it anew. The old receive
                                    // then ends as aborted although the socket is open, and must
                                    // not start a second one beside that of Open.
                                    if (!self->m_Socket.is_open() || error == asio::error::operation_aborted)
                                        return;
                                    const LogNet::Scope lines(self->m_Lines);
                                    if (error)
                                        LogNet::Error("BaseUtil.KService.OnRecvDone recv failed {0}", TextOf(error));
                                    else
                                        self->OnRecvDone(self->m_RecvBuffer, static_cast<int32_t>(length));
                                    // One failed receive does not end the service, but on a bad
                                    // descriptor each further one would fail as well.
                                    if (self->m_Socket.is_open() && error != asio::error::bad_descriptor)
                                        self->Recv();
                                });
}

void KService::OnRecvDone(const uint8_t* datagram, int32_t length)
{
    struct Kind {
        const char* m_Name;
        int32_t m_Least, m_Most;
    };
    // These are the lengths that SendTo makes: 5 is the kind and one id, 9 adds the second id, 13
    // adds the code of a fin, and a msg has at least one byte after its 9.
    static constexpr Kind kKinds[] = {{"syn", 5, 5}, {"ack", 9, 9}, {"fin", 13, 13}, {"msg", 10, INT32_MAX}};

    if (length == 0)
        return LogNet::Error("BaseUtil.KService.OnRecvDone invalid recv {0}", length);
    const uint8_t type = datagram[0];
    if (type < SYN || type > MSG) {
        if (LocalEndPoint().port != kForeignPort)
            LogNet::Error([&] {
                return tessel::Format("BaseUtil.KService.OnRecvDone socket {0} unknown type[{1}]: {2}",
                                      LocalEndPoint().ToString(), length, ToHex(datagram, length));
            });
        return;
    }
    const Kind& kind = kKinds[type - SYN];
    if (length < kind.m_Least || length > kind.m_Most)
        return LogNet::Warning([&] {
            return tessel::Format("BaseUtil.KService.OnRecvDone invalid kcp {0}[{1}]: {2}", kind.m_Name, length,
                                  ToHex(datagram, length));
        });

    const auto sender = NumberAt<uint32_t>(datagram, 1);
    if (type == SYN)
        return OnSyn(sender);
    const auto channel = FindChannel(NumberAt<uint32_t>(datagram, 5));
    if (!channel)
        return;
    // Each side writes its own id first and the other's second. An ACK is not compared with
    // RemoteConv, as it is what first tells a requester that id.
    if (type == ACK)
        channel->OnConnectDone(sender);
    else if (channel->RemoteConv() != sender)
        return;
    else if (type == FIN)
        channel->OnError(NumberAt<int32_t>(datagram, 9));
    else
        channel->OnRecvDone(datagram + kHead, length - kHead);
}

std::shared_ptr<KChannel> KService::FindChannel(uint32_t localConv)
{
    auto channel = std::static_pointer_cast<KChannel>(GetChannel(localConv));
    // A leaving channel is no longer in m_Channels, but it still waits for acknowledgements, which
    // come through here.
    if (!channel)
        if (const auto leaving = std::ranges::find(m_Leaving, localConv, &KChannel::LocalConv);
            leaving != m_Leaving.end())
            channel = *leaving;
    if (!channel || channel->Remote() == m_Sender)
        return channel;
    channel->OnStranger(m_Sender);
    return nullptr;
}

void KService::OnSyn(uint32_t remoteConv)
{
    if (!m_IsListening || IsDisposed())
        return;
    const auto isKnown = [&](const KChannel& channel) { // it repeats its SYN until our ACK arrives
        return channel.RemoteConv() == remoteConv && channel.Remote() == m_Sender;
    };
    for (auto& [id, channel] : m_Channels)
        if (isKnown(static_cast<KChannel&>(*channel)))
            return;
    // A SYN that arrives late must not open a second channel while the first is leaving.
    for (auto& channel : m_Leaving)
        if (isKnown(*channel))
            return;
    // The ACK does not leave here but with Start, which whoever takes the channel has to call.
    HandleAcceptDone(std::make_shared<KChannel>(*this, ++m_ConnGenerator, m_Sender, remoteConv));
}

KChannel::KChannel(KService& service, uint32_t localConv, IPEndPoint host)
    : AChannel(service, ChannelWay::Connect),
      m_Service(service),
      m_Host(std::move(host)),
      m_CreateTick(service.CurTick()),
      m_LastUpdateTick(m_CreateTick)
{
    m_Id = localConv;
}

KChannel::KChannel(KService& service, uint32_t localConv, const udp::endpoint& remote, uint32_t remoteConv)
    : AChannel(service, ChannelWay::Accept),
      m_Service(service),
      m_Remote(remote),
      m_RemoteConv(remoteConv),
      m_CreateTick(true), // the last pass may be long ago
      m_LastUpdateTick(m_CreateTick)
{
    m_Id = localConv;
    // Both ends give KCP the requester's id: here remoteConv, in OnConnectDone LocalConv(). If the
    // requester drew 5000 and this side counted 1, both use 5000.
    m_Kcp.emplace(remoteConv, [this](const uint8_t* block, int32_t length) { SendTo(MSG, block, length); });
}

std::string KChannel::ToString() const
{
    return AChannel::ToString() + ", remote " + FromSystem(m_Remote).ToString();
}

void KChannel::Start()
{
    if (IsDisposed() || m_State != State::None)
        return;
    if (Way() == ChannelWay::Accept) {
        m_State = State::Accepting;
        return Handshake();
    }
    m_State = State::Connecting;
    // Until the name is found m_Remote has port 0, which keeps Step and HasLeft from sending.
    m_Lookup = std::make_unique<HostLookup>(m_Service.Thread(), m_Host, [this](const IPEndPoint& found) {
        m_Remote = ToSystem<udp>(found);
        m_Service.Open(m_Remote.protocol());
        Handshake();
    });
}

void KChannel::Handshake()
{
    m_LastUpdateTick = m_Service.CurTick();
    SendTo(m_State == State::Accepting ? ACK : SYN);
}

void KChannel::Update()
{
    if (IsDisposed())
        return;
    // SendTo also runs inside KCP's own calls, where a handler could dispose the channel in their
    // midst; so it only keeps the error, and this pass reports it.
    if (ErrorCode error = std::exchange(m_SendError, {}))
        return HandleError(TextOf(ConnectError(error, FromSystem(m_Remote))));
    Step();
}

void KChannel::Step()
{
    const uint32_t waited = TimeHelper::Elapsed(m_Service.CurTick(), m_LastUpdateTick);
    if (m_State == State::Connected) {
        KcpUpdate();
    } else if (m_State == State::Connecting) {
        if (waited >= kRequestRetry && m_Remote.port() != 0) // else its name is still being looked up
            Handshake();
    } else if (m_State == State::Accepting && waited >= kAcceptRetry) {
        // The ACK is repeated about every 200 until 8000 have passed since the channel was made.
        // Moving m_LastUpdateTick keeps a channel that nobody disposes from reporting again before
        // another 200.
        if (TimeHelper::Elapsed(m_Service.CurTick(), m_CreateTick) >= kMaxAcceptTime) {
            m_LastUpdateTick = m_Service.CurTick();
            return HandleError(NetError::ToString(NetError::ERR_KcpCantConnect));
        }
        KcpUpdate();
        Handshake();
    }
}

void KChannel::OnConnectDone(uint32_t remoteConv)
{
    // The acceptor repeats its ACK, so more than one may come. Only the first may set up KCP, or
    // the state built since would be lost.
    if (m_State != State::Connecting)
        return;
    m_State = State::Connected;
    m_RemoteConv = remoteConv;
    m_LastUpdateTick = m_Service.CurTick();
    m_Kcp.emplace(LocalConv(), [this](const uint8_t* block, int32_t length) { SendTo(MSG, block, length); });
    KcpUpdate();
    HandleConnectDone();
}

void KChannel::OnError(int32_t code)
{
    // Our own FIN will carry the same code back.
    m_Code = code;
    // Lets ReadOn pass over a hold, and HasLeft stop waiting for acknowledgements.
    m_HasPeerLeft = true;
    ReadOn(); // it has our acknowledgements, and takes all that it has said for heard
    HandleError(NetError::ToString(code));
}

void KChannel::OnStranger(const udp::endpoint& sender)
{
    if (!std::exchange(m_IsStrangerTold, true))
        LogNet::Error("{0} does not take what comes from {1}: a server answers from the address that it was asked at",
                      *this, FromSystem(sender));
}

void KChannel::Write(const uint8_t* bytes, int32_t length)
{
    m_Unsent += length;
    // Cuts at Kcp::kLongest: two such lengths and 10 bytes more give three entries. Before there
    // is a KCP they wait for OnConnectDone.
    for (int32_t part; length > 0; bytes += part, length -= part) { // where a message ends has no meaning
        part = std::min(length, Kcp::kLongest);
        m_Waiting.emplace_back(bytes, bytes + part);
    }
    if (m_Kcp)
        KcpUpdate();
}

void KChannel::KcpUpdate()
{
    const uint32_t now = m_Service.CurTick().Tick();
    // Hands over blocks only while fewer than a window's worth wait in KCP; the rest stays in
    // m_Waiting for a later pass or the next acknowledgement.
    for (; !m_Waiting.empty() && m_Kcp->WaitSnd() < int32_t(Kcp::kWindow); m_Waiting.pop_front()) {
        const auto size = static_cast<int32_t>(m_Waiting.front().size());
        m_Kcp->Send(m_Waiting.front().data(), size);
        m_Kcp->Update(now);
        m_Unsent -= size;
    }
    // Runs with nothing new to send as well, since KCP repeats and acknowledges here too.
    m_Kcp->Update(now);
}

void KChannel::OnRecvDone(const uint8_t* block, int32_t length)
{
    if (!m_Kcp) // it names the id 0, which a requester takes for its peer's until the ACK
        return;
    m_State = State::Connected; // the first one tells an acceptor that its ACK has arrived
    m_Kcp->Input(block, length);
    // The input may have acknowledged blocks and so made room for waiting ones. ReadOn comes last
    // because its handlers may dispose the channel.
    KcpUpdate();
    ReadOn();
}

void KChannel::ReadOn()
{
    // Asked anew before each message, as a handler may hold or dispose the channel. Held messages
    // stay in KCP, whose receive window fills and slows the peer.
    const auto mayRead = [&] { return m_Kcp && !IsDisposed() && (!IsHeld() || m_HasPeerLeft); };
    for (int32_t size; mayRead() && (size = m_Kcp->PeekSize()) >= 0;) {
        // Ends with an error: 0 as a reset, more than 65535 as too large. 65535 itself still
        // passes.
        if (size == 0 || size > kLargestMessage) // what no peer of ours sends
            return HandleError(NetError::OfSystem(size == 0 ? ENETRESET : EMSGSIZE));
        m_LastUpdateTick = m_Service.CurTick();
        m_Kcp->Recv(m_Message);
        HandleRecvDone(m_Message.data(), size);
    }
}

void KChannel::SendTo(uint8_t kind, const void* tail, int32_t length)
{
    if (m_SendError) // is reported soon; a line for each datagram helps nobody
        return;
    m_Datagram.resize(kHead + length);
    m_Datagram[0] = kind;
    const uint32_t ids[] = {LocalConv(), m_RemoteConv};
    std::memcpy(&m_Datagram[1], ids, sizeof(ids));
    if (length > 0)
        std::memcpy(&m_Datagram[kHead], tail, length);
    // A requester does not know the peer's id yet, so its SYN stops after its own.
    const int32_t size = kind == SYN ? 5 : kHead + length;
    if (ErrorCode error = m_Service.SendTo(m_Remote, m_Datagram.data(), size)) {
        LogNet::Error("{0}.SendTo exception {1}", *this, TextOf(error));
        m_SendError = error;
    }
}

// The peer listens no longer after the FIN, and what is under way may be lost or overtaken by it: first everything is
// acknowledged.
void KChannel::Dispose()
{
    if (IsDisposed())
        return;
    AChannel::Dispose();
    m_Lookup.reset();
    m_LeaveUntil = std::chrono::steady_clock::now() + NetThreadSync::LongestFarewell;
    if (m_Kcp && Error().empty()) {
        KcpUpdate();
        m_Kcp->Hurry();
        m_Kcp->Flush();
    }
    // With nothing outstanding, HasLeft sends the FIN right away. Otherwise the service takes a
    // shared pointer, as m_Channels holds the channel no longer, and asks again in each pass.
    if (!HasLeft())
        m_Service.SeeOff(shared_from_this());
}

// More than a question: while the wait lasts it steps the channel, and afterwards it sends the
// FIN. The wait ends when all is acknowledged, on an error, on the peer's FIN or at m_LeaveUntil.
bool KChannel::HasLeft()
{
    const bool isHeard = !m_Kcp || (m_Waiting.empty() && m_Kcp->WaitSnd() == 0);
    if (!isHeard && Error().empty() && !m_HasPeerLeft && !m_SendError &&
        std::chrono::steady_clock::now() < m_LeaveUntil) {
        Step();
        return false;
    }
    // The change to None lets the FIN go out once, and a channel that was never started sends
    // none.
    if (std::exchange(m_State, State::None) != State::None && m_Remote.port() != 0)
        SendTo(FIN, &m_Code, sizeof(m_Code));
    return true;
}

} // namespace BaseUtil
