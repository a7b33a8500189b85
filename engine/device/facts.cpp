#include "engine/device/facts.h"

#include "engine/core/log.h"
#include "engine/data/files.h"
#include "engine/data/json.h"

#include <algorithm>

namespace tessel {

namespace {
Facts s_Now;
std::vector<Facts::Event> s_Events; // those to come, by time

struct FactsFile : Facts {
    std::vector<Facts::Event> events;
};
} // namespace

Facts& Facts::Now() { return s_Now; }

void Facts::Reset()
{
    s_Now = Facts();
    s_Events.clear();
}

std::string Facts::LoadFile(const std::string& path)
{
    std::string reason;
    auto text = Files::Read(path, &reason);
    if (!text)
        return reason;
    auto record = Json::Parse(*text, &reason);
    if (record)
        reason = Apply(*record);
    return reason.empty() ? "" : path + ": " + reason;
}

std::string Facts::Apply(const Value& record)
{
    auto* groups = record.As<Map>();
    if (!groups)
        return "the facts must be one object";
    for (auto& [group, values] : groups->Entries()) {
        if (group == "events") {
            ListStack stack({values});
            std::vector<Event> events;
            if (!Pass<std::vector<Event>>::Read(stack, 0, events) ||
                std::ranges::any_of(events, [](auto& e) { return !e.Message.empty() && e.Message.size() != 3; }))
                return "\"events\" must be a list of {\"at\": seconds, \"set\": {…}, \"pause\": …, \"focus\": …, "
                       "\"tap\": [x, y], \"message\": [object, method, text]}";
            s_Events.insert(s_Events.end(), events.begin(), events.end());
            std::stable_sort(s_Events.begin(), s_Events.end(), [](auto& a, auto& b) { return a.At < b.At; });
        } else if (auto* facts = values.As<Map>(); facts && group != "Android") {
            for (auto& [name, value] : facts->Entries())
                if (!Set(group + "." + name, value))
                    return "there is no fact \"" + group + "." + name + "\" with such a value";
        } else if (!Set(group, values)) {
            return "there is no fact \"" + group + "\" with such a value";
        }
    }
    return "";
}

bool Facts::Set(const std::string& name, const Value& value)
{
    void* at = &s_Now;
    const Type* type = TypeOf<Facts>();
    const size_t dot = name.find('.');
    const Field* group = type->FindField(name.substr(0, dot));
    if (!group || dot == std::string::npos)
        return group && group->Set(at, value);
    // A group is changed as a whole: read, changed, written back.
    Value part = group->Get(at);
    auto* record = part.As<Record>();
    const Field* field = record ? record->m_Type->FindField(name.substr(dot + 1)) : nullptr;
    return field && field->Set(record->m_Data.get(), value) && group->Set(at, part);
}

std::vector<Facts::Event> Facts::TakeDue(double secondsSinceStart)
{
    std::vector<Event> due;
    while (!s_Events.empty() && s_Events.front().At <= secondsSinceStart) {
        due.push_back(std::move(s_Events.front()));
        s_Events.erase(s_Events.begin());
        for (auto& [name, value] : due.back().Set.Entries())
            if (!Facts::Set(name, value))
                Log::Error("Facts event: there is no fact \"" + name + "\" with such a value");
    }
    return due;
}

void DescribeFacts()
{
#define FACT(type, name) .Data(#name, &type::name)
    Describe<ApplicationFacts>("ApplicationFacts")
        FACT(ApplicationFacts, PackageId) FACT(ApplicationFacts, ProductName) FACT(ApplicationFacts, Version)
        FACT(ApplicationFacts, DevelopmentBuild) FACT(ApplicationFacts, Platform) FACT(ApplicationFacts, Language)
        FACT(ApplicationFacts, Reachability) FACT(ApplicationFacts, Arguments);
    Describe<ScreenFacts>("ScreenFacts")
        FACT(ScreenFacts, Width) FACT(ScreenFacts, Height) FACT(ScreenFacts, SafeArea) FACT(ScreenFacts, Dpi);
    Describe<SystemFacts>("SystemFacts")
        FACT(SystemFacts, DeviceModel) FACT(SystemFacts, DeviceId) FACT(SystemFacts, OperatingSystem)
        FACT(SystemFacts, ProcessorType) FACT(SystemFacts, GraphicsName) FACT(SystemFacts, GraphicsVendor)
        FACT(SystemFacts, ProcessorCount) FACT(SystemFacts, MemoryMb) FACT(SystemFacts, GraphicsMemoryMb)
        FACT(SystemFacts, GraphicsId) FACT(SystemFacts, GraphicsVendorId) FACT(SystemFacts, ShaderLevel)
        FACT(SystemFacts, RenderTargets) FACT(SystemFacts, NavigationAgents) FACT(SystemFacts, Battery)
        FACT(SystemFacts, Instancing) FACT(SystemFacts, MotionVectors) FACT(SystemFacts, ImageEffects) FACT(SystemFacts, Accelerometer)
        FACT(SystemFacts, FreeDiskSpace) FACT(SystemFacts, TextureFormats) FACT(SystemFacts, ReadPixelsMs);
    Describe<SceneFacts>("SceneFacts") FACT(SceneFacts, Layers) FACT(SceneFacts, SortingLayers);
    Describe<Facts>("Facts")
        FACT(Facts, Application) FACT(Facts, Screen) FACT(Facts, SystemInfo) FACT(Facts, Scene) FACT(Facts, Android);
    Describe<Facts::Event>("FactsEvent").Data("at", &Facts::Event::At).Data("set", &Facts::Event::Set)
        .Data("pause", &Facts::Event::Pause).Data("focus", &Facts::Event::Focus)
        .Data("tap", &Facts::Event::Tap).Data("message", &Facts::Event::Message);
#undef FACT
}

} // namespace tessel
