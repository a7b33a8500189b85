#include "src/net/transport/channels/kcp.h"

#include <algorithm>
#include <cstring>

namespace BaseUtil {

namespace {

enum Command : uint8_t { kData = 81, kAck = 82, kAskWindow = 83, kTellWindow = 84 };

constexpr int32_t kShortestRto = 30, kLongestRto = 60000;
constexpr uint32_t kMostFastResends = 5; // of one segment; after that only its time-out counts
constexpr uint32_t kFirstProbe = 7000, kLongestProbe = 120000;

int32_t Since(uint32_t later, uint32_t earlier)
{
    return static_cast<int32_t>(later - earlier);
} // right across a wrap

template <class T>
uint8_t* Store(uint8_t* to, T value)
{
    std::memcpy(to, &value, sizeof(T));
    return to + sizeof(T);
}
template <class T>
const uint8_t* Load(const uint8_t* from, T& value)
{
    std::memcpy(&value, from, sizeof(T));
    return from + sizeof(T);
}

} // namespace

bool Kcp::Send(const uint8_t* message, int32_t length)
{
    if (length < 0 || length > kLongest)
        return false;
    const int32_t parts = std::max(1, (length + kPart - 1) / kPart);
    for (int32_t left = parts - 1; left >= 0; --left) {
        const int32_t size = std::min(length, kPart);
        m_ToSend.push_back({.m_Frg = static_cast<uint8_t>(left), .m_Data = {message, message + size}});
        message += size;
        length -= size;
    }
    return true;
}

int32_t Kcp::PeekSize() const
{
    if (m_Ready.empty() || m_Ready.size() <= m_Ready.front().m_Frg)
        return -1;
    int32_t size = 0;
    for (const Segment& segment : m_Ready) {
        size += static_cast<int32_t>(segment.m_Data.size());
        if (segment.m_Frg == 0)
            break;
    }
    return size;
}

void Kcp::Recv(std::vector<uint8_t>& message)
{
    const bool wasFull = m_Ready.size() >= kWindow;
    message.clear();
    for (bool last = false; !last && !m_Ready.empty(); m_Ready.pop_front()) {
        const Segment& segment = m_Ready.front();
        message.insert(message.end(), segment.m_Data.begin(), segment.m_Data.end());
        last = segment.m_Frg == 0;
    }
    MoveReceived();
    m_TellWindow |= wasFull && m_Ready.size() < kWindow; // the peer has stopped and waits to hear of the room
}

bool Kcp::Input(const uint8_t* block, int32_t length)
{
    if (length < kOverhead)
        return false;
    bool acked = false;
    uint32_t newestAck = 0;
    while (length >= kOverhead) {
        Header header{};
        block = Load(block, header.m_Conv);
        block = Load(block, header.m_Cmd);
        block = Load(block, header.m_Frg);
        block = Load(block, header.m_Wnd);
        block = Load(block, header.m_Ts);
        block = Load(block, header.m_Sn);
        block = Load(block, header.m_Una);
        block = Load(block, header.m_Len);
        length -= kOverhead;
        if (header.m_Conv != m_Conv || header.m_Len > static_cast<uint32_t>(length) || header.m_Cmd < kData ||
            header.m_Cmd > kTellWindow)
            return false;

        m_PeerWindow = header.m_Wnd;
        while (!m_Sent.empty() && Since(header.m_Una, m_Sent.front().m_Sn) > 0)
            m_Sent.pop_front();
        if (header.m_Cmd == kAck) {
            MeasureRoundTrip(Since(m_Current, header.m_Ts));
            Acknowledged(header.m_Sn);
            if (!acked || Since(header.m_Sn, newestAck) > 0)
                newestAck = header.m_Sn;
            acked = true;
        } else if (header.m_Cmd == kData) {
            TakeData(header, block);
        } else if (header.m_Cmd == kAskWindow) {
            m_TellWindow = true;
        }
        m_FirstUnacked = m_Sent.empty() ? m_NextSn : m_Sent.front().m_Sn;
        block += header.m_Len;
        length -= static_cast<int32_t>(header.m_Len);
    }
    if (acked && Since(newestAck, m_NextSn) < 0)
        for (Segment& segment : m_Sent) {
            if (Since(newestAck, segment.m_Sn) <= 0)
                break;
            ++segment.m_Overtaken;
        }
    return true;
}

void Kcp::Acknowledged(uint32_t sn)
{
    for (auto segment = m_Sent.begin(); segment != m_Sent.end() && Since(sn, segment->m_Sn) >= 0; ++segment)
        if (segment->m_Sn == sn) {
            m_Sent.erase(segment);
            return;
        }
}

void Kcp::MeasureRoundTrip(int32_t rtt)
{
    if (rtt < 0)
        return;
    rtt = std::min(rtt, kLongestRto); // the peer chooses the number
    if (m_Srtt == 0) {
        m_Srtt = rtt;
        m_RttVar = rtt / 2;
    } else {
        m_RttVar = (3 * m_RttVar + std::abs(rtt - m_Srtt)) / 4;
        m_Srtt = std::max(1, (7 * m_Srtt + rtt) / 8);
    }
    m_Rto = std::clamp(m_Srtt + std::max(kInterval, 4 * m_RttVar), kShortestRto, kLongestRto);
}

void Kcp::TakeData(const Header& header, const uint8_t* data)
{
    const int32_t ahead = Since(header.m_Sn, m_NextExpected);
    if (ahead >= static_cast<int32_t>(kWindow))
        return;
    m_Acks.emplace_back(header.m_Sn, header.m_Ts); // also of one that came before: its acknowledgement was lost
    if (ahead < 0)
        return;
    auto place = m_Arrived.end(); // mostly the end
    while (place != m_Arrived.begin() && Since(std::prev(place)->m_Sn, header.m_Sn) > 0)
        --place;
    if (place != m_Arrived.begin() && std::prev(place)->m_Sn == header.m_Sn)
        return;
    m_Arrived.insert(place, {.m_Frg = header.m_Frg, .m_Sn = header.m_Sn, .m_Data = {data, data + header.m_Len}});
    MoveReceived();
}

void Kcp::MoveReceived()
{
    while (!m_Arrived.empty() && m_Arrived.front().m_Sn == m_NextExpected && m_Ready.size() < kWindow) {
        m_Ready.splice(m_Ready.end(), m_Arrived, m_Arrived.begin());
        ++m_NextExpected;
    }
}

void Kcp::Update(uint32_t current)
{
    m_Current = current;
    if (!std::exchange(m_Updated, true))
        m_FlushAt = current;
    int32_t late = Since(current, m_FlushAt);
    if (late >= 10000 || late < -10000) { // the clock has jumped
        m_FlushAt = current;
        late = 0;
    }
    if (late < 0)
        return;
    m_FlushAt += kInterval;
    if (Since(current, m_FlushAt) >= 0)
        m_FlushAt = current + kInterval;
    Flush();
}

void Kcp::ProbeWindow()
{
    if (m_PeerWindow != 0) {
        m_ProbeWait = 0;
        return;
    }
    if (m_ProbeWait == 0) {
        m_ProbeWait = kFirstProbe;
    } else if (Since(m_Current, m_ProbeAt) >= 0) {
        m_ProbeWait = std::min(m_ProbeWait + m_ProbeWait / 2, kLongestProbe);
        m_AskWindow = true;
    } else {
        return;
    }
    m_ProbeAt = m_Current + m_ProbeWait;
}

void Kcp::Flush()
{
    Header header{.m_Conv = m_Conv, .m_Cmd = kAck};
    header.m_Wnd = static_cast<uint16_t>(kWindow - std::min<size_t>(m_Ready.size(), kWindow));
    header.m_Una = m_NextExpected;
    for (auto [sn, ts] : std::exchange(m_Acks, {})) {
        header.m_Sn = sn;
        header.m_Ts = ts;
        Put(header);
    }
    header.m_Sn = header.m_Ts = 0;

    ProbeWindow();
    for (auto [wanted, command] : {std::pair{&m_AskWindow, kAskWindow}, {&m_TellWindow, kTellWindow}})
        if (std::exchange(*wanted, false)) {
            header.m_Cmd = command;
            Put(header);
        }

    const uint32_t end = m_FirstUnacked + std::min(kWindow, m_PeerWindow);
    while (!m_ToSend.empty() && Since(m_NextSn, end) < 0) {
        m_Sent.splice(m_Sent.end(), m_ToSend, m_ToSend.begin());
        m_Sent.back().m_Sn = m_NextSn++;
    }

    header.m_Cmd = kData;
    header.m_Ts = m_Current;
    for (Segment& segment : m_Sent) {
        if (segment.m_Times == 0) {
            segment.m_Rto = m_Rto;
            segment.m_ResendAt = m_Current + segment.m_Rto;
        } else if (Since(m_Current, segment.m_ResendAt) >= 0 ||
                   (m_IsInHurry && Since(m_Current, segment.m_ResendAt - segment.m_Rto) >= m_Rto)) {
            segment.m_Rto = m_IsInHurry ? m_Rto : std::min<uint32_t>(segment.m_Rto + segment.m_Rto / 2, kLongestRto);
            segment.m_ResendAt = m_Current + segment.m_Rto;
        } else if (segment.m_Overtaken >= kFastResend && segment.m_Times <= kMostFastResends) {
            segment.m_Overtaken = 0;
            segment.m_ResendAt = m_Current + segment.m_Rto;
        } else {
            continue;
        }
        ++segment.m_Times;
        header.m_Frg = segment.m_Frg;
        header.m_Sn = segment.m_Sn;
        header.m_Len = static_cast<uint32_t>(segment.m_Data.size());
        Put(header, segment.m_Data.data());
    }
    FlushBlock();
}

void Kcp::Put(Header header, const uint8_t* data)
{
    const size_t at = m_Block.size(), size = kOverhead + header.m_Len;
    if (at + size > kMtu) {
        FlushBlock();
        return Put(header, data);
    }
    m_Block.resize(at + size);
    uint8_t* to = m_Block.data() + at;
    to = Store(to, header.m_Conv);
    to = Store(to, header.m_Cmd);
    to = Store(to, header.m_Frg);
    to = Store(to, header.m_Wnd);
    to = Store(to, header.m_Ts);
    to = Store(to, header.m_Sn);
    to = Store(to, header.m_Una);
    to = Store(to, header.m_Len);
    std::copy_n(data, header.m_Len, to);
}

void Kcp::FlushBlock()
{
    if (!m_Block.empty())
        m_Output(m_Block.data(), static_cast<int32_t>(m_Block.size()));
    m_Block.clear();
}

} // namespace BaseUtil
