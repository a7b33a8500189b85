/*
 * Counts traffic, delays and failures, and turns them into a report. The counting methods add to
 * m_Now under m_Lock; GetReportData goes through Show, which takes the counters out, leaves fresh
 * ones and fills the report from what it took. So each report covers the time since the one
 * before. Only Send and Recv open such a period: without them the other counters wait for a later
 * report.
 */
#include "src/net/transport/net_statistics.h"

#include "engine/data/text.h"
#include "src/net/transport/log_net.h"
#include "src/net/transport/network_cfg_info_dc.h"

#include <algorithm>
#include <cmath>

namespace BaseUtil {

// The pointer to member lets the caller choose the counter, so one locked method serves them all.
void NetStatistics::Add(uint32_t Counters::*counter, uint32_t count)
{
    std::lock_guard lock(m_Lock);
    m_Now.*counter += count;
}

void NetStatistics::Traffic(int32_t Counters::*count, float Counters::*total, int32_t size)
{
    std::lock_guard lock(m_Lock);
    m_Now.lastTick = tick_t(true);
    // The first packet after a report opens the period. A lone packet leaves both ticks equal, a
    // period of 0, for which Show reports rates of 0.
    if (!m_Now.firstTick.Enable())
        m_Now.firstTick = m_Now.lastTick;
    m_Now.*count += 1;
    m_Now.*total += static_cast<float>(size);
}

void NetStatistics::Send(int32_t size)
{
    Traffic(&Counters::sendCount, &Counters::sendSize, size);
}
void NetStatistics::Recv(int32_t size)
{
    Traffic(&Counters::recvCount, &Counters::recvSize, size);
}

void NetStatistics::AliveAck(uint32_t elapsed)
{
    std::lock_guard lock(m_Lock);
    auto& now = m_Now;
    const auto delay = static_cast<float>(elapsed);
    now.maxAckDelay = std::max(now.maxAckDelay, elapsed);
    // 0 means no delay yet. Without this case the minimum would stay at 0 for good.
    now.minAckDelay = now.minAckDelay == 0 ? elapsed : std::min(now.minAckDelay, elapsed);
    now.aliveAckDelay += delay;
    now.aliveAckCount += 1;
    // Smoothed as TCP does for its retransmission timeout: an eighth of the new delay, a quarter
    // of the new deviation. The deviation is measured from the average just updated, so the order
    // of these lines matters. Starting from zeros, a delay of 100 gives an average of 12.5, a
    // deviation of 0.25 * 87.5 = 21.875 and an aliveRto of 12.5 + 4 * 21.875 = 100.
    now.aliveRtts = 0.125f * delay + 0.875f * now.aliveRtts;
    now.aliveRttd = 0.75f * now.aliveRttd + 0.25f * std::abs(now.aliveRtts - delay);
    now.aliveRto = now.aliveRtts + 4 * now.aliveRttd;
}

void NetStatistics::ReSend(uint32_t tick)
{
    std::lock_guard lock(m_Lock);
    m_Now.resendCount += 1;
    // Keeps the longest wait before a resend, not a sum.
    m_Now.maxResendWaitTick = std::max(m_Now.maxResendWaitTick, tick);
}

// Each call ends the running period, so two callers would split the numbers between them. The
// report is one object that the next call writes over; whoever keeps the pointer sees it change.
// Without traffic since the last call it still holds the earlier numbers.
std::shared_ptr<const NetworkReportDataDc> NetStatistics::GetReportData()
{
    Show();
    return reportData;
}

void NetStatistics::Show()
{
    // Taken out under the lock and worked on outside it, so threads that count wait only for the
    // exchange and not for the arithmetic or the log.
    Counters now;
    {
        std::lock_guard lock(m_Lock);
        // Leaves m_Now as it is: resends or failures counted without traffic are kept for the next
        // report.
        if (!m_Now.firstTick.Enable())
            return;
        now = std::exchange(m_Now, {});
    }
    const uint32_t period = TimeHelper::Elapsed(now.lastTick, now.firstTick);
    // The period is in milliseconds: 5000 bytes in 2000 give 2500 a second. A period of 0 gives 0
    // instead of a division by zero.
    auto perSecond = [&](float size) { return period ? size * 1000 / static_cast<float>(period) : 0; };
    auto& report = *reportData;
    // Traffic may come without a single acknowledged delay, hence the check before dividing.
    report.avgDelay = now.aliveAckCount ? now.aliveAckDelay / static_cast<float>(now.aliveAckCount) : 0;
    report.minDelay = now.minAckDelay;
    report.maxDelay = now.maxAckDelay;
    report.sendSize = perSecond(now.sendSize);
    report.recvSize = perSecond(now.recvSize);
    report.totalSize = perSecond(now.sendSize + now.recvSize);
    report.sendCount = static_cast<float>(now.sendCount);
    report.recvCount = static_cast<float>(now.recvCount);
    report.totalCount = report.sendCount + report.recvCount;
    report.resendCount = now.resendCount;
    report.maxResendWaitTick = now.maxResendWaitTick;
    report.repeatCount = now.repeatCount;
    report.lostCount = now.lostCount;
    report.connFailedCount = now.connFailedCount;
    report.rangeCount = now.rangeCount;
    report.conflictCount = now.conflictCount;
    report.aliveRto = now.aliveRto;
    report.connectTimeoutCount = now.connectTimeoutCount;
    report.recvTimeoutCount = now.recvTimeoutCount;
    report.callTimeoutCount = now.callTimeoutCount;

    // The labels are those that readers of old logs search for; the numbers are plain counts and bytes a second.
    auto line = [](const char* what, float count, float size, const char* end) {
        // All three lines come from this one function, so LogNet counts them as one kind when it
        // limits their number.
        LogNet::Info([&] { return tessel::Format("{0} count: {1} / s, size: {2} MB / s{3}", what, count, size, end); });
    };
    line("send", report.sendCount, report.sendSize, "");
    line("recv", report.recvCount, report.recvSize, "");
    line("total", report.totalCount, report.totalSize, "\n");
}

// Drops the running period unreported; the last report stays as it was.
void NetStatistics::Reset()
{
    std::lock_guard lock(m_Lock);
    m_Now = {};
}

void NetStatistics::Dispose()
{
    // A second call does nothing, so counts made after the first are not cleared by it.
    if (IsDisposed())
        return;
    ADisposableObject::Dispose();
    Reset();
}

// Makes the configuration and report records known to scripts; NetStatistics itself is not
// described here. The names are typed by hand beside the members: renaming a field leaves its
// script name alone, and a new field stays unknown to scripts until it gets a line.
void DescribeNetStatistics()
{
    using Cfg = NetworkCfgInfoDc;
    tessel::Describe<Cfg>("BaseUtil.NetworkCfgInfoDc")
        .New<>()
        .Data("network_cfg_ver", &Cfg::network_cfg_ver)
        .Data("max_wait_tick4_send", &Cfg::max_wait_tick4_send)
        .Data("max_wait_tick4_recv", &Cfg::max_wait_tick4_recv)
        .Data("max_wait_tick4_connect", &Cfg::max_wait_tick4_connect)
        .Data("max_wait_tick4_calltimelong", &Cfg::max_wait_tick4_calltimelong)
        .Data("resend_delay_cd", &Cfg::resend_delay_cd)
        .Data("wait_tick4_report", &Cfg::wait_tick4_report);
    using Report = NetworkReportDataDc;
    tessel::Describe<Report>("BaseUtil.NetworkReportDataDc")
        .New<>()
        .Data("avgDelay", &Report::avgDelay)
        .Data("minDelay", &Report::minDelay)
        .Data("maxDelay", &Report::maxDelay)
        .Data("totalSize", &Report::totalSize)
        .Data("sendSize", &Report::sendSize)
        .Data("recvSize", &Report::recvSize)
        .Data("totalCount", &Report::totalCount)
        .Data("sendCount", &Report::sendCount)
        .Data("recvCount", &Report::recvCount)
        .Data("resendCount", &Report::resendCount)
        .Data("maxResendWaitTick", &Report::maxResendWaitTick)
        .Data("repeatCount", &Report::repeatCount)
        .Data("lostCount", &Report::lostCount)
        .Data("connFailedCount", &Report::connFailedCount)
        .Data("rangeCount", &Report::rangeCount)
        .Data("conflictCount", &Report::conflictCount)
        .Data("aliveRto", &Report::aliveRto)
        .Data("connectTimeoutCount", &Report::connectTimeoutCount)
        .Data("recvTimeoutCount", &Report::recvTimeoutCount)
        .Data("callTimeoutCount", &Report::callTimeoutCount);
}

} // namespace BaseUtil
