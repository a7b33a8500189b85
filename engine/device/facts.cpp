/*
 * Keeps the process's one record of device facts and the queue of timed events that change it.
 * LoadFile reads and parses a file and passes it to Apply, which sends the facts through Set and
 * adds the events to the queue. TakeDue later takes out the events whose time has come and sends
 * their facts through Set as well. Set finds members by the names given in DescribeFacts, so that
 * has to run before facts are loaded or set by name.
 */
#include "engine/device/facts.h"

#include "engine/core/log.h"
#include "engine/core/unknown_fields.h"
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

Facts& Facts::Now()
{
    return s_Now;
}

void Facts::Reset()
{
    // Assigned in place, so references that Now() gave out stay valid and show the defaults from
    // here on.
    s_Now = Facts();
    s_Events.clear();
}

std::string Facts::LoadFile(const std::string& path)
{
    std::string reason;
    auto text = Files::Read(path, &reason);
    // A reading error goes out as Files::Read worded it; errors of parsing and applying get the
    // path put in front below.
    if (!text)
        return reason;
    auto record = Json::Parse(*text, &reason);
    if (record)
        reason = Apply(*record);
    return reason.empty() ? "" : path + ": " + reason;
}

// Changes the present record rather than starting from defaults: facts that are not named keep
// their values, and events join those already waiting. It stops at the first error, and what was
// applied before that stays.
std::string Facts::Apply(const Value& record)
{
    auto* groups = record.As<Map>();
    if (!groups)
        return "the facts must be one object";
    for (auto& [group, values] : groups->Entries()) {
        if (group == "events") {
            ListStack stack({values});
            // Read into a list of its own, so that a bad list adds none of its events. Misspelled
            // keys are refused too, and a message has either no parts or exactly three.
            std::vector<Event> events;
            if (!Pass<std::vector<Event>>::Read(stack, 0, events) ||
                !UnknownFields(kForm<std::vector<Event>>, values).empty() ||
                std::ranges::any_of(events, [](auto& e) { return !e.Message.empty() && e.Message.size() != 3; }))
                return "\"events\" must be a list of {\"at\": seconds, \"set\": {…}, \"pause\": …, \"focus\": …, "
                       "\"message\": [object, method, text]}";
            s_Events.insert(s_Events.end(), events.begin(), events.end());
            // TakeDue looks only at the front, so the queue must be in order of time. The sort is
            // stable: events of the same moment keep the order in which they were added.
            std::stable_sort(s_Events.begin(), s_Events.end(), [](auto& a, auto& b) { return a.At < b.At; });
        } else if (auto* facts = values.As<Map>(); facts && group != "Android" && group != "finger") {
            // An ordinary group is set fact by fact, so { "Screen": { "Width": 2400 } } becomes
            // Set("Screen.Width", 2400) and the height stays. "Android" and "finger" take the
            // branch below and are replaced whole, because their contents are free and have no
            // described fields.
            for (auto& [name, value] : facts->Entries())
                if (!Set(group + "." + name, value))
                    return "there is no fact \"" + group + "." + name + "\" with such a value";
        } else if (!Set(group, values)) {
            return "there is no fact \"" + group + "\" with such a value";
        }
    }
    return "";
}

// The name is split at its first dot: "Screen.Width" gives the group "Screen" and the field
// "Width". Without a dot the whole member is set at once, as Apply does for "Android".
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
    // The group is written back only after the field was found and took the value. A member that
    // is no record, such as Android, has no fields to find and gives false.
    return field && field->Set(record->m_Data.get(), value) && group->Set(at, part);
}

std::vector<Facts::Event> Facts::TakeDue(double secondsSinceStart)
{
    std::vector<Event> due;
    // An event at exactly this time is due. When several are due, they are applied from the
    // earliest on, so for the same fact the latest one wins.
    while (!s_Events.empty() && s_Events.front().At <= secondsSinceStart) {
        due.push_back(std::move(s_Events.front()));
        s_Events.erase(s_Events.begin());
        // The event was moved out of the queue, so its facts are read from its new place. One that
        // does not fit is logged, and the others are still set.
        for (auto& [name, value] : due.back().Set.Entries())
            if (!Facts::Set(name, value))
                Log::Error("Facts event: there is no fact \"" + name + "\" with such a value");
    }
    return due;
}

// The names given here are the keys of the facts file and the parts of the names that Set takes,
// so renaming one breaks the files that use it. They need not match the members: "finger" stands
// for Finger, and "at" for At.
void DescribeFacts()
{
    Describe<ApplicationFacts>("ApplicationFacts")
        .Data("PackageId", &ApplicationFacts::PackageId)
        .Data("ProductName", &ApplicationFacts::ProductName)
        .Data("Version", &ApplicationFacts::Version)
        .Data("DevelopmentBuild", &ApplicationFacts::DevelopmentBuild)
        .Data("Platform", &ApplicationFacts::Platform)
        .Data("Language", &ApplicationFacts::Language)
        .Data("Reachability", &ApplicationFacts::Reachability)
        .Data("Arguments", &ApplicationFacts::Arguments);
    Describe<ScreenFacts>("ScreenFacts")
        .Data("Width", &ScreenFacts::Width)
        .Data("Height", &ScreenFacts::Height)
        .Data("SafeArea", &ScreenFacts::SafeArea)
        .Data("Dpi", &ScreenFacts::Dpi);
    Describe<SystemFacts>("SystemFacts")
        .Data("DeviceModel", &SystemFacts::DeviceModel)
        .Data("DeviceId", &SystemFacts::DeviceId)
        .Data("OperatingSystem", &SystemFacts::OperatingSystem)
        .Data("ProcessorType", &SystemFacts::ProcessorType)
        .Data("GraphicsName", &SystemFacts::GraphicsName)
        .Data("GraphicsVendor", &SystemFacts::GraphicsVendor)
        .Data("ProcessorCount", &SystemFacts::ProcessorCount)
        .Data("MemoryMb", &SystemFacts::MemoryMb)
        .Data("GraphicsMemoryMb", &SystemFacts::GraphicsMemoryMb)
        .Data("GraphicsId", &SystemFacts::GraphicsId)
        .Data("GraphicsVendorId", &SystemFacts::GraphicsVendorId)
        .Data("ShaderLevel", &SystemFacts::ShaderLevel)
        .Data("RenderTargets", &SystemFacts::RenderTargets)
        .Data("NavigationAgents", &SystemFacts::NavigationAgents)
        .Data("Battery", &SystemFacts::Battery)
        .Data("Instancing", &SystemFacts::Instancing)
        .Data("MotionVectors", &SystemFacts::MotionVectors)
        .Data("ImageEffects", &SystemFacts::ImageEffects)
        .Data("BaseUtcOffset", &SystemFacts::BaseUtcOffset)
        .Data("Accelerometer", &SystemFacts::Accelerometer)
        .Data("FreeDiskSpace", &SystemFacts::FreeDiskSpace)
        .Data("TextureFormats", &SystemFacts::TextureFormats)
        .Data("RenderTextureFormats", &SystemFacts::RenderTextureFormats)
        .Data("GraphicsKind", &SystemFacts::GraphicsKind)
        .Data("LinearColorSpace", &SystemFacts::LinearColorSpace)
        .Data("ReadPixelsMs", &SystemFacts::ReadPixelsMs);
    Describe<RegionFacts>("RegionFacts")
        .Data("Name", &RegionFacts::Name)
        .Data("TwoLetterISORegionName", &RegionFacts::TwoLetterISORegionName)
        .Data("ThreeLetterISORegionName", &RegionFacts::ThreeLetterISORegionName)
        .Data("ThreeLetterWindowsRegionName", &RegionFacts::ThreeLetterWindowsRegionName)
        .Data("EnglishName", &RegionFacts::EnglishName)
        .Data("NativeName", &RegionFacts::NativeName)
        .Data("DisplayName", &RegionFacts::DisplayName)
        .Data("ISOCurrencySymbol", &RegionFacts::ISOCurrencySymbol)
        .Data("CurrencySymbol", &RegionFacts::CurrencySymbol)
        .Data("CurrencyEnglishName", &RegionFacts::CurrencyEnglishName)
        .Data("CurrencyNativeName", &RegionFacts::CurrencyNativeName);
    Describe<SceneFacts>("SceneFacts")
        .Data("Layers", &SceneFacts::Layers)
        .Data("SortingLayers", &SceneFacts::SortingLayers);
    Describe<Facts>("Facts")
        .Data("Application", &Facts::Application)
        .Data("Screen", &Facts::Screen)
        .Data("SystemInfo", &Facts::SystemInfo)
        .Data("Region", &Facts::Region)
        .Data("Scene", &Facts::Scene)
        .Data("Android", &Facts::Android)
        .Data("finger", &Facts::Finger);
    Describe<Facts::Event>("FactsEvent")
        .Data("at", &Facts::Event::At)
        .Data("set", &Facts::Event::Set)
        .Data("pause", &Facts::Event::Pause)
        .Data("focus", &Facts::Event::Focus)
        .Data("message", &Facts::Event::Message);
}

} // namespace tessel
