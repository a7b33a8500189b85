// What remote calls and message bodies cost, beside a plain ping-pong over the same socket and protocol buffers.
#include "bench/plain_ping_pong.h"
#include "engine/scene/engine.h"
#include "engine/scene/scene_object.h"
#include "src/net/message/net_center.h"
#include "src/net/message/proto_buf_message.h"
#include "tools/publisher/message_server.h"
#include "zone_list.pb.h"

using namespace BaseUtil;

namespace {

// Compares the program's own encoding with protocol buffers on a list of 1,000 zones, then times
// the scrambling of bodies and whole calls to a local server. Zones() generates the names and
// numbers for both list types, so the two encoders get matching rows. For the calls, coroutines in
// a TaskManager each wait for an answer and call again, while the benchmark drives the network
// center and the engine frame by frame.
constexpr int kZones = 1000;

// The caller names the list type, and the adder alone knows how to fill a row of it; the strings
// arrive as temporaries that it can move from.
template <class List, class Add>
List Zones(Add add)
{
    List list;
    for (int i = 0; i < kZones; ++i)
        add(list, i, "World " + std::to_string(i), "zone" + std::to_string(i) + ".game.example");
    return list;
}

CEventReplyZoneInfo OurZones()
{
    return Zones<CEventReplyZoneInfo>([](auto& list, int i, std::string name, std::string domain) {
        list.zone_info.push_back({i, std::move(name), std::move(domain), 8000, 1, i % 3, false});
    });
}

bench::ZoneList TheirZones()
{
    return Zones<bench::ZoneList>([](auto& list, int i, std::string name, std::string domain) {
        auto& zone = *list.add_zone_info();
        zone.set_id(i);
        zone.set_zone_name(std::move(name));
        zone.set_domain_name(std::move(domain));
        zone.set_port(8000);
        zone.set_status(1);
        zone.set_type(i % 3);
    });
}

void EncodeZones(benchmark::State& state)
{
    const auto zones = OurZones();
    NetBuffer buffer;
    for (auto _ : state) {
        // Each pass starts from an empty buffer, so the length read after the loop is that of one
        // list.
        buffer.Clear();
        NetOutStream outs(buffer);
        zones.SaveFields(outs);
    }
    state.SetBytesProcessed(state.iterations() * buffer.length());
}
BENCHMARK(EncodeZones)->Unit(benchmark::kMicrosecond);

void EncodeZonesProtocolBuffers(benchmark::State& state)
{
    const auto zones = TheirZones();
    std::string buffer;
    for (auto _ : state)
        zones.SerializeToString(&buffer);
    state.SetBytesProcessed(state.iterations() * buffer.size());
}
BENCHMARK(EncodeZonesProtocolBuffers)->Unit(benchmark::kMicrosecond);

void DecodeZones(benchmark::State& state)
{
    NetBuffer buffer;
    NetOutStream outs(buffer);
    OurZones().SaveFields(outs);
    for (auto _ : state) {
        CEventReplyZoneInfo zones;
        // Each pass gets a new stream and a new list, so reading starts at the front again and the
        // timing includes building and freeing the rows.
        NetInStream ins(buffer);
        zones.LoadFields(ins);
        benchmark::DoNotOptimize(zones.zone_info.size());
    }
    state.SetBytesProcessed(state.iterations() * buffer.length());
}
BENCHMARK(DecodeZones)->Unit(benchmark::kMicrosecond);

void DecodeZonesProtocolBuffers(benchmark::State& state)
{
    const std::string buffer = TheirZones().SerializeAsString();
    for (auto _ : state) {
        bench::ZoneList zones;
        zones.ParseFromString(buffer);
        benchmark::DoNotOptimize(zones.zone_info_size());
    }
    state.SetBytesProcessed(state.iterations() * buffer.size());
}
BENCHMARK(DecodeZonesProtocolBuffers)->Unit(benchmark::kMicrosecond);

template <void Scramble(uint32_t, uint8_t*, int32_t)>
void Body(benchmark::State& state)
{
    std::vector<uint8_t> bytes(64 << 10, 'x');
    for (auto _ : state)
        Scramble(2013, bytes.data(), static_cast<int32_t>(bytes.size()));
    state.SetBytesProcessed(state.iterations() * bytes.size());
}
BENCHMARK(Body<ProtoBufMessage::Encrypt>)->Name("ScrambleBody");
BENCHMARK(Body<ProtoBufMessage::Decrypt>)->Name("UnscrambleBody");

// The coroutine holds its own share of the caller but only borrows the counter, which goes up once
// the wait for a call has ended.
tessel::Routine CallForEver(std::shared_ptr<NetCaller> caller, int64_t* done)
{
    while (true) {
        co_await caller->Call(std::make_shared<CEventRequestZoneInfo>(), false, 60000);
        ++*done;
    }
}

void CallsFromWaitingTasks(benchmark::State& state)
{
    LogWrapper::SetLevel(LogWrapper::Level::Error);
    tessel::Engine::Start({});
    auto* tasks = (new tessel::SceneObject)->Add<TaskManager>();
    BootProbe::s_Phase = BootPhase::Running;
    auto& center = *NetCenter::Instance();
    center.Init();
    {
        // The server lives in this inner block, so it is gone before the center is destroyed
        // below.
        MessageServer server(NetworkProtocol::TCP);
        server.Start();
        auto caller = center.CallCenter().AddCaller<NetCaller>("bench");
        // Added before the address is set, so that no connection can come up unnoticed.
        caller->ConnectDoneCallback.Add([](NetCaller::Ref it) { it->GainAuth(); });
        caller->SetLinkConn(server.Address());
        int64_t done = 0;
        for (int i = 0; i < state.range(0); ++i)
            tasks->StartTask(CallForEver(caller, &done));
        const auto frameUntil = [&](int64_t count) {
            while (done < count) {
                center.Update(tick_t(true));
                tessel::Engine::RunFrame();
            }
        };
        // Runs until as many calls are done as there are tasks, which keeps connecting and the
        // first calls out of the timing.
        frameUntil(state.range(0));
        for (auto _ : state)
            frameUntil(done + 1);
        state.SetItemsProcessed(state.iterations());
        center.CallCenter().DelCaller("bench", "done");
    }
    center.DestroySingleton();
    tessel::Engine::Stop();
}
// Wall time, because waiting for the socket takes little processor time but is part of a round
// trip.
BENCHMARK(CallsFromWaitingTasks)->Arg(1)->Arg(10)->Arg(100)->UseRealTime();

} // namespace
