/*
 * Turns the text of pack.json into ContentSettings and decides by entry name which rule places a
 * published file. Read parses, then checks names, languages, places and versions, so later steps
 * get settings that passed these checks. RuleFor and CheckRules match names through the same Fits,
 * so a warning speaks of the same match that places the file. DescribeContentSettings has to run
 * before Read, because the check of setting names looks up the types it describes.
 */
#include "tools/pack/content_settings.h"

#include "engine/core/name_hints.h"
#include "engine/data/json.h"
#include "src/app/version.h"
#include "tools/pack/asset_source.h"
#include "tools/pack/complaint.h"

#include <algorithm>

// The names given here are the keys that pack.json may use. CheckFields takes its list from them,
// so a member added to either struct but not described here is refused as an unknown setting.
void DescribeContentSettings()
{
    tessel::Describe<EntryRule>("EntryRule")
        .Data("Name", &EntryRule::Name)
        .Data("Place", &EntryRule::Place)
        .Data("Zip", &EntryRule::Zip)
        .Data("Necessary", &EntryRule::Necessary)
        .Data("Patch", &EntryRule::Patch)
        .Data("Activity", &EntryRule::Activity)
        .Data("Offset", &EntryRule::Offset);
    tessel::Describe<ContentSettings>("ContentSettings")
        .Data("PackageId", &ContentSettings::PackageId)
        .Data("ProductName", &ContentSettings::ProductName)
        .Data("DevelopmentBuild", &ContentSettings::DevelopmentBuild)
        .Data("AppVersion", &ContentSettings::AppVersion)
        .Data("ResVersion", &ContentSettings::ResVersion)
        .Data("BuildNumber", &ContentSettings::BuildNumber)
        .Data("UpdateVersion", &ContentSettings::UpdateVersion)
        .Data("Languages", &ContentSettings::Languages)
        .Data("ResRoot", &ContentSettings::ResRoot)
        .Data("Entries", &ContentSettings::Entries);
}

namespace {

bool Fits(const std::string& pattern, const std::string& name)
{
    // A star stands for any text at one end: "shop*" fits "shop.luac", and "*.luac" fits it too.
    // Without a star the whole name must be equal, case included.
    if (pattern == "*")
        return true;
    if (pattern.starts_with('*'))
        return name.ends_with(pattern.substr(1));
    return pattern.ends_with('*') ? name.starts_with(pattern.substr(0, pattern.size() - 1)) : name == pattern;
}

// A misspelt setting would send files to the wrong place.
void CheckFields(const SourceFile& file, const char* type, const tessel::Value& settings)
{
    std::vector<std::string> known;
    for (const auto& field : tessel::Type::Find(type)->m_Fields)
        known.push_back(field->m_Name);
    const auto fields = settings.To<tessel::Map>();
    for (auto& [name, value] : fields.Entries()) {
        if (std::ranges::find(known, name) == known.end())
            FailAt(file, LineOf(file.m_Bytes, name),
                   "there is no setting \"" + name + "\"" + tessel::WhatThereIs(name, known));
        // A rule is itself checked by its own type. This goes one level down, since EntryRule has
        // no field "Entries" and such a key inside a rule fails as unknown.
        if (name == "Entries")
            for (const tessel::Value& rule : value.To<tessel::List>())
                CheckFields(file, "EntryRule", rule);
    }
}

} // namespace

ContentSettings ContentSettings::Read(const SourceFile& file, std::vector<std::string>& warnings)
{
    std::string reason;
    const auto settings = tessel::Json::Read<ContentSettings>(file.m_Bytes, &reason);
    if (!settings)
        FailParsing(file, reason);
    // The struct no longer shows which keys were written, so the text is parsed again to look for
    // misspelt and doubled ones. The result is dereferenced unchecked because the same bytes were
    // just read with success.
    const tessel::Value written = *tessel::Json::Parse(file.m_Bytes);
    CheckFields(file, "ContentSettings", written);
    if (const std::string doubled = DoubledKey(file, written); !doubled.empty())
        warnings.push_back(doubled);
    // This catches a list written as []. When the key is missing, the default "us" stays.
    if (settings->Languages.empty())
        FailAt(file, LineOf(file.m_Bytes, "Languages"), "no language is on offer");
    for (const EntryRule& rule : settings->Entries)
        if (rule.Place != "Package" && rule.Place != "Expansion" && rule.Place != "Zips" && rule.Place != "Server")
            FailAt(file, LineOf(file.m_Bytes, rule.Place),
                   "\"" + rule.Place + "\" is no place: Package, Expansion, Zips or Server");
    // The exception of Version::Parse knows neither file nor line, so it is turned into a
    // complaint that has both.
    for (const std::string& version : {settings->AppVersion, settings->ResVersion})
        try {
            Version::Parse(version);
        } catch (const std::invalid_argument&) {
            FailAt(file, LineOf(file.m_Bytes, version),
                   "\"" + version + "\" is no version: two to four numbers with dots");
        }
    return *settings;
}

EntryRule ContentSettings::RuleFor(const std::string& entry) const
{
    // Searching from the back finds the rule written last, so a general "*" belongs before its
    // exceptions. A name that no rule fits gets a default EntryRule: in the package and necessary.
    const auto last =
        std::find_if(Entries.rbegin(), Entries.rend(), [&](const EntryRule& rule) { return Fits(rule.Name, entry); });
    return last == Entries.rend() ? EntryRule() : *last;
}

void ContentSettings::CheckRules(const SourceFile& file, const std::vector<ContentEntry>& entries,
                                 std::vector<std::string>& warnings) const
{
    std::vector<std::string> names;
    for (const ContentEntry& entry : entries)
        names.push_back(entry.m_Name);
    for (auto rule = Entries.begin(); rule != Entries.end(); ++rule) {
        const auto isIn = [&](const std::string& name) { return Fits(rule->Name, name); };
        // Names outside the rule count as taken, so that all_of below asks just about those that
        // fit. With no fitting name it would hold as well, which is why none_of is tested first.
        const auto isTaken = [&](const std::string& name) {
            return !isIn(name) ||
                   std::any_of(rule + 1, Entries.end(), [&](const EntryRule& later) { return Fits(later.Name, name); });
        };
        const int line = LineOf(file.m_Bytes, rule->Name);
        if (std::ranges::none_of(names, isIn))
            warnings.push_back(
                Complaint(file, line, "no entry is named \"" + rule->Name + "\"" + FileHint(rule->Name, names)));
        else if (std::ranges::all_of(names, isTaken))
            warnings.push_back(Complaint(
                file, line, "the rule for \"" + rule->Name + "\" never counts: later ones take all its entries"));
        else if (rule->Activity != 0 && rule->Necessary)
            warnings.push_back(Complaint(file, line,
                                         "every player fetches the files of the rule for \"" + rule->Name +
                                             "\", whatever its Activity: say \"Necessary\": false"));
    }
}
