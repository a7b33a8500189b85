/*
 * Feeds events into the counters on a virtual clock that the tests advance themselves, so the
 * rates come out exact. Asking for the report closes the period, and the checks read the numbers
 * from it. The last test reads and writes the settings record through its described type instead.
 */
#include "src/net/transport/net_statistics.h"

#include "engine/core/clock.h"
#include "engine/core/value.h"
#include "src/net/transport/network_cfg_info_dc.h"

#include <gtest/gtest.h>

using namespace BaseUtil;

namespace {

class NetStatisticsTest : public testing::Test {
protected:
    NetStatisticsTest() { tessel::Clock::UseVirtual(0); }
    ~NetStatisticsTest() override { tessel::Clock::UseReal(); }
    static void Wait(int milliseconds) { tessel::Clock::Advance(milliseconds * 1'000'000ll); }

    NetStatistics m_Stat;
};

TEST_F(NetStatisticsTest, ReportsSizesASecondAndPlainCounts)
{
    // Time before the first traffic does not count: the period runs from Send to Recv, 2 s, so
    // 1000 bytes make 500 a second.
    Wait(1000);
    m_Stat.Send(1000);
    Wait(2000);
    m_Stat.Recv(500);
    auto report = m_Stat.GetReportData();
    EXPECT_EQ(std::tuple(report->sendSize, report->recvSize, report->totalSize), std::tuple(500, 250, 750));
    EXPECT_EQ(std::tuple(report->sendCount, report->recvCount, report->totalCount), std::tuple(1, 1, 2));

    m_Stat.Send(10); // a single moment has no length
    EXPECT_EQ(m_Stat.GetReportData()->sendSize, 0);
    EXPECT_EQ(report->sendCount, 1) << "one object for all reports";
}

TEST_F(NetStatisticsTest, KeepsCountingUntilThereIsTraffic)
{
    m_Stat.ConnFailed();
    // Without traffic the period stays open, so this failure is still there to make 2 in the next
    // report.
    EXPECT_EQ(m_Stat.GetReportData()->connFailedCount, 0u);
    m_Stat.ConnFailed();
    m_Stat.Send(1);
    EXPECT_EQ(m_Stat.GetReportData()->connFailedCount, 2u);
    m_Stat.Send(1);
    EXPECT_EQ(m_Stat.GetReportData()->connFailedCount, 0u);
}

TEST_F(NetStatisticsTest, SmoothsRoundTripsFromZeroInEveryPeriod)
{
    // The second round must repeat the first, as nothing carries over: 12.5 is an eighth of 100,
    // 21.875 a quarter of the remaining 87.5.
    for (int period = 0; period < 2; ++period) {
        m_Stat.Send(1);
        m_Stat.AliveAck(100);
        EXPECT_FLOAT_EQ(m_Stat.GetReportData()->aliveRto, 100); // 12.5 + 4 · 21.875
    }
    m_Stat.Send(1);
    for (uint32_t delay : {100, 50, 200})
        m_Stat.AliveAck(delay);
    auto report = m_Stat.GetReportData();
    EXPECT_EQ(std::pair(report->minDelay, report->maxDelay), std::pair(50u, 200u));
    EXPECT_NEAR(report->avgDelay, 116.67, 0.01);
}

TEST(NetworkCfgInfo, ScriptsReadAndWriteTheSettings)
{
    DescribeNetStatistics();
    auto* type = tessel::Type::Find("BaseUtil.NetworkCfgInfoDc");
    NetworkCfgInfoDc settings;
    auto* field = type->FindField("max_wait_tick4_recv");
    EXPECT_EQ(field->Get(&settings).To<int>(), 25000);
    EXPECT_TRUE(field->Set(&settings, 5000));
    EXPECT_EQ(settings.max_wait_tick4_recv, 5000);
}

} // namespace
