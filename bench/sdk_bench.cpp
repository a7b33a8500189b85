// The SDK's records beside the JSON library's own reading and writing of the same text, and data reports.
#include "engine/core/geometry.h"
#include "src/for_native_callers/rivquel.h"
#include "src/sdk/modules/account_records.h"

#include <benchmark/benchmark.h>
#include <nlohmann/json.hpp>

namespace {

// 34 properties of an account answer and the six of its base.
const std::string& Answer()
{
    // Measures two costs of the SDK layer: turning an account answer from JSON text into a record
    // and back, and producing data reports. The answer is written once by the record class itself,
    // so the record and the JSON library work on the same text. The reports carry the same three
    // pairs in both benchmarks, first only encoded into a buffer, then passed through ReportEvent.
    static const std::string text = [] {
        QOVA::QOVAAccountResult result;
        // Nineteen strings of 20 characters each; apart from the profile below, the rest keeps the
        // values it is constructed with.
        for (auto* part : {&result.Channel, &result.SeqID, &result.Username, &result.Uid, &result.Token,
                           &result.TosAcceptanceVersion, &result.PpAcceptanceVersion, &result.GameSaccUid,
                           &result.GameSaccOpenId, &result.OVUid, &result.OVOpenId, &result.UserAgreedGameTos,
                           &result.UserAgreedGamePP, &result.UserAgreedOvPP, &result.UserAgreedOvDt,
                           &result.UserAgreedOvTos, &result.RetMsg, &result.ThirdMsg, &result.ExtraJson})
            *part = "some text of twenty.";
        result.Profile = std::make_shared<QOVA::AccountProfile>();
        return result.ToString();
    }();
    return text;
}

void RecordReadAndWritten(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(QOVA::QOVAAccountResult(Answer()).ToString());
}
BENCHMARK(RecordReadAndWritten)->Unit(benchmark::kMicrosecond);

void LibraryReadsAndWrites(benchmark::State& state)
{
    // Goes through the library's general tree with no typed record, which makes it the yardstick
    // for the benchmark above.
    for (auto _ : state)
        benchmark::DoNotOptimize(nlohmann::json::parse(Answer()).dump());
}
BENCHMARK(LibraryReadsAndWrites)->Unit(benchmark::kMicrosecond);

void DataReportEncoded(benchmark::State& state)
{
    const RVQ::CustomInfo info(std::map<std::string, RVQ::Text>{{"level", "12"}, {"zone", "3"}, {"result", "won"}});
    RVQ::TBufferWriter writer;
    for (auto _ : state) {
        // The passes share one writer, and the reset makes each of them encode a single report
        // from the start.
        writer.Reset();
        info.Encode(writer);
        benchmark::DoNotOptimize(writer.GetBufferData());
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(DataReportEncoded);

void DataReportSent(benchmark::State& state) // through the real border of the library, whose script is empty
{
    const RVQ::CustomInfo info(std::map<std::string, RVQ::Text>{{"level", "12"}, {"zone", "3"}, {"result", "won"}});
    for (auto _ : state)
        RVQ::Rivquel::Instance().ReportEvent(1, "battle", info);
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(DataReportSent);

} // namespace
