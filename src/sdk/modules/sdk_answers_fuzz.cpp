// What the publisher's SDK answers, [method id, answer], on its way to a script that observes everything. Any other
// input is taken as a message of the platform.
#include "engine/data/digest.h"
#include "engine/data/json.h"
#include "engine/lua/lua_state.h"
#include "engine/scene/engine.h"
#include "src/base/lifetime/singleton.h"
#include "src/sdk/modules/qova_api.h"
#include "src/sdk/modules/qova_message_center.h"
#include "src/sdk/register.h"
#include "tests/fixtures/fuzzing.h"
#include "tests/fixtures/game_folder.h"

using namespace tessel;
using QOVA::JsonSerializable, QOVA::QOVAMessageCenter;

namespace {

// Makes one object of each registered record type and collects the JSON keys it knows, to be
// handed to Fuzzing::Begin. RegisterSdk must have run, or the SDK's records are not among the
// types walked.
std::vector<std::string> RecordKeys()
{
    // A set, as keys such as "content" occur in several records: each comes out once, in sorted
    // order.
    std::set<std::string> keys;
    for (const Type* type : Type::All())
        if (const Record made = type->MakeRecord(); made.m_Data && type->IsA(TypeOf<JsonSerializable>())) {
            auto* record = static_cast<JsonSerializable*>(type->Cast(made.m_Data.get(), TypeOf<JsonSerializable>()));
            for (const QOVA::Property* property : record->AllProperties())
                keys.insert(property->m_Key);
        }
    return {keys.begin(), keys.end()};
}

// Registers one script function with each Add...Observer of QOVAAPI, found by name, so a new one
// is covered without a change here. The function sends each answer through both ToString and
// ToJsonString.
void ObserveEverything(LuaState& lua)
{
    lua.ExportAll();
    lua.Run("function observer(answer) return answer:ToString() .. answer:ToJsonString() end", "=fuzz");
    for (const auto& procedure : Type::Find("QOVAAPI")->m_Procedures)
        if (procedure->m_Name.starts_with("Add") && procedure->m_Name.ends_with("Observer"))
            lua.Run("QOVA.QOVAAPI." + procedure->m_Name + "(observer)", "=fuzz");
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv)
{
    static GameFolder s_Phone;
    Engine::Start({.m_Storage = s_Phone.Storage(), .m_VirtualClock = true});
    BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::Running;
    BaseUtil::SingletonManager::OnApplicationStart();
    // Has to come before ObserveEverything and RecordKeys, which both look up the registered
    // types.
    RegisterSdk();
    static LuaState s_Lua;
    ObserveEverything(s_Lua);

    std::vector<std::string> seeds{R"(109@&@{"ret":0}@&@)"};
    // Module 100 gives the ids 101 to 169, the others 19 each, such as 201 to 219; with the
    // message above that makes 431 seeds.
    for (int module = 100; module <= 2000; module += 100) // each has a hundred ids, of which few are in use
        for (int id = module + 1; id < module + (module == 100 ? 70 : 20); ++id)
            seeds.push_back(Json::Write(List{id, *Json::Parse(R"({"ret":0,"msg":"a","extra_json":"{}"})")}));
    Fuzzing::Begin(argc, argv, seeds, RecordKeys());
    return 0;
}

extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t room, unsigned seed)
{
    return Fuzzing::JsonMutator(seed).Mutate(data, size, room);
}

// A list of two is an answer: [101,{"ret":0}] calls OnQOVAResult with 101 and the text {"ret":0}.
// For the rest the length decides: odd goes to OnWakeLogin, even goes in base64 to OnQOVAMessage,
// as does the first seed with its 18 characters.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const std::string text(data, data + size);
    const Value value = Json::Parse(text).value_or(Value());
    QOVAMessageCenter& center = *QOVAMessageCenter::Instance();
    try {
        if (auto* pair = value.As<List>(); pair && pair->size() == 2)
            QOVAMessageCenter::OnQOVAResult(pair->front().To<int32_t>(), Json::Write(pair->back()));
        else if (size % 2)
            center.OnWakeLogin(text);
        else
            center.OnQOVAMessage(Digest::ToBase64(text));
        center.GetWakeUpLoginRet();
    } catch (const std::exception&) { // a record that does not fit: the callers of these log it
    }
    // Stands after the catch, so that an input that threw leaves no wake-up login to the next one
    // either.
    center.ClearWakeUpLoginRet();
    Engine::RunFrame();
    return 0;
}
