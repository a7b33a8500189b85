// Counts the traffic and the troubles of all connections, in periods that a report closes. Any thread.
#pragma once
#include "src/base/lifetime/disposable.h"
#include "src/base/time/time_helper.h"

#include <memory>
#include <mutex>

namespace BaseUtil {

// Sizes are bytes a second, whole counts are plain, delays are milliseconds.
struct NetworkReportDataDc {
    float avgDelay = 0;
    uint32_t minDelay = 0, maxDelay = 0;
    float totalSize = 0, sendSize = 0, recvSize = 0;
    float totalCount = 0, sendCount = 0, recvCount = 0;
    uint32_t resendCount = 0, maxResendWaitTick = 0, repeatCount = 0, lostCount = 0, connFailedCount = 0;
    uint32_t rangeCount = 0, conflictCount = 0;
    float aliveRto = 0;
    uint32_t connectTimeoutCount = 0, recvTimeoutCount = 0, callTimeoutCount = 0;
};

class NetStatistics : public ADisposableObject {
public:
    void Send(int32_t size);
    void Recv(int32_t size);
    void AliveAck(uint32_t elapsed); // the round trip of a keep-alive
    void ReSend(uint32_t tick);      // after waiting so long
    void Lost(uint32_t cnt) { Add(&Counters::lostCount, cnt); }
    void Repeat(uint32_t cnt) { Add(&Counters::repeatCount, cnt); }
    void Range() { Add(&Counters::rangeCount); }
    void Conflict() { Add(&Counters::conflictCount); }
    void ConnFailed() { Add(&Counters::connFailedCount); }
    void ConnectionTimeout() { Add(&Counters::connectTimeoutCount); }
    void RecvTimeout() { Add(&Counters::recvTimeoutCount); }
    void CallTimeout() { Add(&Counters::callTimeoutCount); }

    // Closes the period, unless nothing was sent or received in it. The report is one object, written anew each time.
    std::shared_ptr<const NetworkReportDataDc> GetReportData();
    void Show();
    void Reset(); // the last report stays
    void Dispose() override;

private:
    struct Counters {
        int32_t sendCount = 0, recvCount = 0;
        float sendSize = 0, recvSize = 0;
        tick_t firstTick, lastTick;
        uint32_t resendCount = 0, maxResendWaitTick = 0;
        uint32_t repeatCount = 0, lostCount = 0, rangeCount = 0, conflictCount = 0, connFailedCount = 0;
        uint32_t aliveAckCount = 0, minAckDelay = 0, maxAckDelay = 0;
        float aliveAckDelay = 0, aliveRtts = 0, aliveRttd = 0, aliveRto = 0;
        uint32_t connectTimeoutCount = 0, recvTimeoutCount = 0, callTimeoutCount = 0;
    };
    void Add(uint32_t Counters::*counter, uint32_t count = 1);
    void Traffic(int32_t Counters::*count, float Counters::*total, int32_t size);

    std::mutex m_Lock;
    Counters m_Now; // guarded by m_Lock
    const std::shared_ptr<NetworkReportDataDc> reportData = std::make_shared<NetworkReportDataDc>(); // main thread
};

void DescribeNetStatistics(); // the settings too

} // namespace BaseUtil
