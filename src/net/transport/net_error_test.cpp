/*
 * Holds the error texts, the choice of codes that count as failures, and the network state to
 * fixed expectations. The texts are spelled out here and not taken from the tables, so renaming a
 * code fails the test. The network state is driven by setting the device's reachability by hand.
 */
#include "src/net/transport/net_error.h"

#include "engine/device/facts.h"
#include "src/net/transport/net_state.h"

#include <gtest/gtest.h>

#include <cerrno>

using namespace BaseUtil;

TEST(NetError, HasTheNamesThatPeersAndScriptsKnow)
{
    // Covers the edges of the ranges: 11004 is the last number looked up as a socket error and
    // 11005 the first beyond. 5 and -1 have no name and come back as digits.
    const std::pair<int32_t, const char*> texts[] = {{0, "ERR_Normal"},
                                                     {10054, "ConnectionReset"},
                                                     {11004, "NoData"},
                                                     {11005, "11005"},
                                                     {102001, "ERR_KcpCantConnect"},
                                                     {200000, "ERR_Exception"},
                                                     {5, "5"},
                                                     {-1, "-1"}};
    for (auto& [code, text] : texts)
        EXPECT_EQ(NetError::ToString(code), text);
    EXPECT_EQ(NetError::OfSystem(ECONNREFUSED), "ConnectionRefused");
    // A real errno that the table does not list, so the general text must come.
    EXPECT_EQ(NetError::OfSystem(ENOTTY), "SocketError");
}

TEST(NetError, TellsWhichCodesAreFailures)
{
    // 200000 is the last code that counts as a failure, and 200001 no longer does. Negative codes
    // count, 0 does not.
    for (auto [code, failure] : {std::pair{0, false}, {-1, true}, {1, true}, {200000, true}, {200001, false}})
        EXPECT_EQ(NetError::IsRpcNeedThrowException(code), failure) << code;
}

TEST(NetState, FollowsTheDevice)
{
    using Way = NetState::WayType;
    // 7 stands for numbers the enum does not know: they become Other, and still count as having a
    // network.
    for (auto [reachability, way] :
         {std::pair{0, Way::None}, {1, Way::CarrierData}, {2, Way::LocalArea}, {7, Way::Other}}) {
        tessel::Facts::Now().Application.Reachability = reachability;
        EXPECT_EQ(NetState::Way(), way);
        EXPECT_EQ(NetState::UseNetwork(), reachability != 0);
    }
    // The facts outlive the test; without this, later tests would find a reachability of 7.
    tessel::Facts::Reset();
}
