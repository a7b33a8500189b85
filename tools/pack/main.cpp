// nalvora-pack: makes an application package and a content server's folder from readable sources.
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/scene/engine.h"
#include "src/boot/register.h"
#include "tools/pack/asset_trial.h"
#include "tools/pack/complaint.h"
#include "tools/pack/publish.h"
#include "tools/pack/template_check.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr const char* kUsage =
    "usage: nalvora-pack SOURCES [FOLDER=PLACE]… [--package FILE] [--server FOLDER] [--manifest FILE]\n"
    "  SOURCES   folder with pack.json, app_config.json, builtin/, bundles/, files/, config/, lua/, localization/,\n"
    "            gamenative/\n"
    "  FOLDER=PLACE   another folder whose files lie at this place of SOURCES: content/ui=bundles/ui; without a\n"
    "            place it is laid out like SOURCES: content/login=\n"
    "  FILE      the application package; the manifest as a readable text\n"
    "  FOLDER    of a content server: this version is added to it\n";

// Report lines go to stdout and warnings to stderr, so the table can be redirected by itself.
void Say(const std::string& line)
{
    std::puts(line.c_str());
}

void Warn(const std::string& line)
{
    std::fprintf(stderr, "nalvora-pack: warning: %s\n", line.c_str());
}

// Faulty panels are refused. Of the game's assets the client loads what it knows, so there it is only a warning.
void CheckAssets(const std::vector<SourceFile>& files)
{
    std::string refused;
    // FaultsOfTemplate looks component types up by name, so the engine has to run and
    // RegisterClient has to describe the client's classes before the first file is checked.
    tessel::Engine::Start({});
    RegisterClient();
    // One fault is enough to refuse the content: once refused is filled, the remaining templates
    // are passed over.
    for (const SourceFile& file : files)
        if (file.m_Path.starts_with("gamenative/") && refused.empty())
            if (const std::vector<std::string> faults = FaultsOfTemplate(file); !faults.empty())
                refused = faults[0];
    for (const std::string& fault : FaultsOfAssets(files))
        Warn(fault);
    // The engine is stopped before the refusal is thrown, which is why the loop stores the fault
    // instead of throwing it on the spot.
    tessel::Engine::Stop();
    if (!refused.empty())
        throw ContentError(refused);
}

// Parts of a game may be packed to look at them, but no phone starts without these.
void TellWhatNoPhoneStartsWithout(const Content& content, const std::string& sources)
{
    const auto isEntry = [&](const char* name) {
        return std::ranges::find(content.m_Entries, name, &ContentEntry::m_Name) != content.m_Entries.end();
    };
    const auto isBeside = [&](const char* name) {
        return std::ranges::find(content.m_PackageFiles, name, &Content::PackageFile::m_Name) !=
               content.m_PackageFiles.end();
    };
    // Entries carry their built names, so lua/launch.lua is sought as launch.luac, while the
    // warning names the source that has to be added.
    for (const auto& [isThere, what] : {std::pair{isBeside("app_config.json"), "app_config.json"},
                                        {isBeside("boot.tessel"), "builtin/boot.tessel"},
                                        {isEntry("launch.luac"), "lua/launch.lua"},
                                        {isEntry("cfg_lod.luac"), "config/cfg_lod.lua"}})
        if (!isThere)
            Warn(sources + " has no " + what + ", and the client cannot start without it");
}

std::string PlaceOfVersion(const std::vector<SourceFile>& files) // "content/demo/pack.json:3: "
{
    // Extra folders are read after SOURCES, so a pack.json that one of them lays at the root comes
    // later and is the one named here. The place stays empty when no file has that path.
    std::string place;
    for (const SourceFile& file : files)
        if (file.m_Path == "pack.json") // the last one counts
            place = Complaint(file, LineOf(file.m_Bytes, "ResVersion"), "");
    return place;
}

// Gives exit status 2 for a wrong command line, which main returns as it is. Refused content ends
// with 1 instead.
int Complain(const std::string& what)
{
    std::fprintf(stderr, "nalvora-pack: %s (nalvora-pack --help)\n", what.c_str());
    return 2;
}

void Report(const Content& content)
{
    constexpr const char* kLine = "{0,10}  {1,-9}  {2,5}  {3,-32}  {4}";
    Say(tessel::Format(kLine, "bytes", "place", "names", "entry", "needs"));
    // The total covers the entries alone. Files that go only into the package are listed after it,
    // and their sizes are not part of it.
    size_t total = 0;
    for (const ContentEntry& entry : content.m_Entries) {
        std::string needs;
        for (const std::string& needed : entry.m_Needs)
            needs += (needs.empty() ? "" : ", ") + needed;
        Say(tessel::Format(kLine, entry.m_Bytes.size(), entry.m_Rule.Place, entry.m_Files.size(), entry.m_Name, needs));
        total += entry.m_Bytes.size();
    }
    Say(tessel::Format("{0,10}  in all; version {1}, and in the application package alone:", total,
                       content.m_Settings.ResVersion));
    for (auto& file : content.m_PackageFiles)
        Say(tessel::Format("{0,10}  {1}", file.m_Bytes.size(), file.m_Name));
}

} // namespace

// The arguments are sorted out first, then the sources are read, built, checked and reported, and
// only then are the asked-for outputs written. Without an output option the run is a check with a
// report. A ContentError from any step inside the try block is printed and ends the run with
// status 1.
int main(int count, char** arguments)
{
    std::string sources, package, server, manifest;
    std::vector<std::pair<std::string, std::string>> others; // folder and place
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        if (name == "--help" || name == "-h")
            return std::fputs(kUsage, stdout), 0;
        // Points at the string that the next argument fills; null for a word that takes no value.
        std::string* value = name == "--package"    ? &package
                             : name == "--server"   ? &server
                             : name == "--manifest" ? &manifest
                                                    : nullptr;
        // FOLDER=PLACE is split at its first sign: content/ui=bundles/ui gives content/ui and
        // bundles/ui, and content/login= gives an empty place. The first plain word is SOURCES and
        // is not split.
        const size_t sign = name.find('=');
        // The step to the next argument happens only for an option with a value: for --package
        // out.bin, i moves from the option to out.bin. When the option is the last word, i reaches
        // count and there is nothing to take.
        if (value && ++i == count)
            return Complain(name + " needs a value");
        if (value)
            *value = arguments[i];
        else if (name.starts_with('-'))
            return Complain("there is no option " + name);
        else if (sources.empty())
            sources = name;
        else if (sign == name.npos)
            return Complain("say where " + name + " lies in " + sources + ": " + name + "=bundles/ui, or " + name +
                            "= when it is laid out like that");
        else
            others.emplace_back(name.substr(0, sign), name.substr(sign + 1));
    }
    if (sources.empty())
        return Complain("which content folder?");
    try {
        auto files = Content::ReadFolder(sources);
        for (auto& [folder, place] : others)
            for (SourceFile& file : Content::ReadFolder(folder, place))
                files.push_back(std::move(file));
        // Building and checking come before the first write, so content that is refused here
        // leaves the package and the server folder as they were.
        const Content content = Content::Make(files);
        CheckAssets(files);
        Report(content);
        std::ranges::for_each(content.m_Warnings, Warn);
        // The files a phone needs to start matter only when a package is made, so a run for a
        // server alone does not mention them.
        if (!package.empty()) {
            TellWhatNoPhoneStartsWithout(content, sources);
            std::ranges::for_each(content.m_PackageWarnings, Warn);
            WritePackage(content, package);
            Say("Application package: " + package);
        }
        if (!server.empty()) {
            // Both questions concern the folder as it is before this version is added. After
            // WriteServer the published manifest would be this one, and the first question would
            // have lost its meaning. Neither warning stops the write.
            if (WouldReplaceVersion(content, server))
                Warn(server + " had other content as version " + content.m_Settings.ResVersion +
                     ", and phones that have it keep it: raise ResVersion in pack.json");
            if (const std::string fate = WhatHigherVersionsDo(content, server); !fate.empty())
                Warn(PlaceOfVersion(files) + "version " + content.m_Settings.ResVersion + " is below one that " +
                     server + " has: " + fate + ". ResVersion never goes back");
            WriteServer(content, server);
            Say("Content server: " + server);
        }
        // This copy stays plain text, without the enciphering that the package and the server
        // folder get.
        if (std::string reason; !manifest.empty() && !tessel::Files::WriteAtomic(manifest, content.m_Manifest, &reason))
            throw ContentError(reason);
        return 0;
    } catch (const ContentError& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
