// One conversation of the KCP protocol: whole messages, in order, over datagrams that may be lost, repeated or swapped.
// It knows no socket and no clock: blocks to send go to `output`, blocks that came are given to Input, and Update tells
// the time.
//
// A block is a row of segments, all numbers little-endian:
//
//   offset width
//   0      4     uint32 conv  number of the conversation, the same at both ends
//   4      1     uint8  cmd   81 data, 82 acknowledgement, 83 asks for the window, 84 tells it
//   5      1     uint8  frg   parts of the message that still follow
//   6      2     uint16 wnd   segments that the sender of this has room for
//   8      4     uint32 ts    when it was sent, by the sender's clock; an acknowledgement brings back the data's
//   12     4     uint32 sn    number of the segment
//   16     4     uint32 una   everything before this number has arrived
//   20     4     uint32 len
//   24     len   data
#pragma once
#include <cstdint>
#include <functional>
#include <list>
#include <utility>
#include <vector>

namespace BaseUtil {

class Kcp {
public:
    // How the game's servers speak it. There is no congestion window: a quick answer counts more than a fair share.
    static constexpr int32_t kInterval = 10;  // milliseconds between two flushes
    static constexpr int32_t kFastResend = 2; // later segments that arrive make a missing one lost
    static constexpr uint32_t kWindow = 256;  // segments under way, each direction
    static constexpr int32_t kMtu = 512;      // largest block
    static constexpr int32_t kOverhead = 24;
    static constexpr int32_t kPart = kMtu - kOverhead;
    static constexpr int32_t kMostParts = 127; // of one message
    static constexpr int32_t kLongest = kMostParts * kPart;

    using Output = std::function<void(const uint8_t* block, int32_t length)>; // calls nothing of this object
    Kcp(uint32_t conv, Output output) : m_Conv(conv), m_Output(std::move(output)) {}

    bool Send(const uint8_t* message, int32_t length); // false: too long, nothing was taken
    int32_t WaitSnd() const { return static_cast<int32_t>(m_ToSend.size() + m_Sent.size()); } // not yet acknowledged

    bool Input(const uint8_t* block, int32_t length); // false: no block of this conversation, or one that lies
    int32_t PeekSize() const;                         // of the next whole message; negative: there is none
    void Recv(std::vector<uint8_t>& message);         // takes it

    void Update(uint32_t current);       // milliseconds; sends what is due
    void Flush();                        // sends it now
    void Hurry() { m_IsInHurry = true; } // the end is near: what is lost goes out again without growing patience

private:
    struct Segment {
        uint8_t m_Frg = 0;
        uint32_t m_Sn = 0;
        std::vector<uint8_t> m_Data;
        uint32_t m_ResendAt = 0, m_Rto = 0, m_Overtaken = 0, m_Times = 0; // of a sent one
    };
    struct Header {
        uint32_t m_Conv;
        uint8_t m_Cmd, m_Frg;
        uint16_t m_Wnd;
        uint32_t m_Ts, m_Sn, m_Una, m_Len;
    };

    void Acknowledged(uint32_t sn);
    void MeasureRoundTrip(int32_t rtt);
    void TakeData(const Header& header, const uint8_t* data);
    void MoveReceived();
    void ProbeWindow();
    void Put(Header header, const uint8_t* data = nullptr);
    void FlushBlock();

    const uint32_t m_Conv;
    const Output m_Output;
    std::vector<uint8_t> m_Block; // being filled

    std::list<Segment> m_ToSend, m_Sent; // m_Sent: under way, by number
    uint32_t m_NextSn = 0, m_FirstUnacked = 0;
    uint32_t m_PeerWindow = 128; // until it tells

    std::list<Segment> m_Arrived, m_Ready; // m_Arrived: with gaps, by number; m_Ready: in order, to be taken
    uint32_t m_NextExpected = 0;
    std::vector<std::pair<uint32_t, uint32_t>> m_Acks; // sn and ts that are owed

    uint32_t m_Current = 0, m_FlushAt = 0;
    bool m_Updated = false, m_IsInHurry = false;
    int32_t m_Srtt = 0, m_RttVar = 0, m_Rto = 200;
    uint32_t m_ProbeAt = 0, m_ProbeWait = 0;
    bool m_AskWindow = false, m_TellWindow = false;
};

} // namespace BaseUtil
