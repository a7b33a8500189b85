// A caller on a connection whose other end is the test. Both threads of the network are the test's own, so that
// everything that is due happens inside the call.
#pragma once
#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/scene/engine.h"
#include "engine/scene/scene_object.h"
#include "src/net/message/net_center.h"
#include "src/net/message/net_message_factory.h"

#include <gmock/gmock.h>

namespace BaseUtil {

class FakeConnection : public NetConnection {
public:
    struct Sent {
        int32_t m_ClsId;
        uint32_t m_Ack, m_Seq, m_Serial;
        friend bool operator==(const Sent&, const Sent&) = default;
        friend std::ostream& operator<<(std::ostream& out, const Sent& sent)
        {
            return out << sent.m_ClsId << " ack " << sent.m_Ack << " seq " << sent.m_Seq << " serial " << sent.m_Serial;
        }
    };

    explicit FakeConnection(const NetContext& context) : NetConnection(context, "fake") {}
    using NetConnection::IsWanted;
    using NetConnection::OpenNT;
    void Up() { HandleConnectDone(); }
    void Down(const std::string& reason) { CloseNT(reason); }
    void Receive(std::shared_ptr<NetMessage> msg, uint32_t ack, uint32_t seq, uint32_t serial = 0)
    {
        EventPacket pack;
        pack.msg = std::move(msg);
        pack.ack = ack;
        pack.seq = seq;
        pack.serial = serial;
        NetBuffer data;
        ASSERT_TRUE(NetPacket::Pack2Data(pack, data));
        HandleRecvDone(data);
    }
    std::vector<Sent> TakeSent() { return std::exchange(m_Sent, {}); }

    bool IsHeld() const override { return m_IsHeld; }

    bool m_UpAtOnce = true, m_IsHeld = false;

protected:
    void ConnectNT() override
    {
        if (m_UpAtOnce)
            Up();
    }
    void DisconnectNT(const std::string&) override {}
    void SendNT(const NetBuffer& data) override
    {
        NetBuffer copy = data;
        NetInStream ins(copy);
        Sent sent{};
        ins.Read(sent.m_ClsId);
        ins.Read(sent.m_Ack);
        ins.Read(sent.m_Seq);
        if (sent.m_Seq) // only calls are reliable here
            ins.Read(sent.m_Serial);
        m_Sent.push_back(sent);
    }

private:
    std::vector<Sent> m_Sent;
};

class CallerTest : public testing::Test {
protected:
    CallerTest()
    {
        EXPECT_EQ(tessel::Engine::Start({.m_VirtualClock = true}), "");
        tessel::Log::s_Print = false;
        m_Tasks = (new tessel::SceneObject("boot"))->Add<TaskManager>();
        BootProbe::s_Phase = BootPhase::Running;
        SingletonManager::OnApplicationStart(); // a test before may have ended it
        m_Center = NetCenter::Instance();
        m_Center->NTSync().Adopt();
        MessageRegister::RegisterEvents();
    }
    void TearDown() override // before the test's own members are gone: callers still report their end
    {
        m_Center->DestroySingleton();
        tessel::Engine::Stop();
        BootProbe::s_Phase = BootPhase::NotStarted;
        tessel::Log::s_Print = true;
    }

    static void Wait(int milliseconds) { tessel::Clock::Advance(milliseconds * 1'000'000ll); }
    void Frame() // the callers first, then the tasks
    {
        m_Center->Update(tick_t(true));
        tessel::Engine::RunFrame(0);
    }

    tessel::Ref<TaskManager> m_Tasks;
    NetCenter* m_Center;
};

} // namespace BaseUtil
