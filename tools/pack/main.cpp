// nalvora-pack: makes an application package and a content server's folder from readable sources.
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/scene/engine.h"
#include "src/boot/register.h"
#include "tools/pack/publish.h"
#include "tools/pack/template_check.h"

#include <algorithm>
#include <cstdio>
#include <map>

namespace {

constexpr const char* kUsage =
    "usage: nalvora-pack SOURCES [FOLDER=PLACE]… [--package FILE] [--server FOLDER] [--manifest FILE]\n"
    "  SOURCES   folder with pack.json, app_config.json, builtin/, bundles/, files/, config/, lua/, localization/,\n"
    "            gamenative/\n"
    "  FOLDER=PLACE   another folder whose files lie at this place of SOURCES: content/ui=bundles/ui; without a\n"
    "            place it is laid out like SOURCES: content/login=\n"
    "  FILE      the application package; the manifest as a readable text\n"
    "  FOLDER    of a content server: this version is added to it\n";

struct Origins {
    std::string Named(std::string fault) const // which begins with a place in SOURCES
    {
        const std::string path = fault.substr(0, fault.find(':'));
        const auto other = m_Others.find(path);
        return fault.replace(0, path.size(), other == m_Others.end() ? m_Sources + "/" + path : other->second);
    }

    const std::string& m_Sources;
    std::map<std::string, std::string> m_Others; // the place in SOURCES, and where the file lies
};

void Say(const std::string& line)
{
    std::puts(line.c_str());
}

void Warn(const std::string& line)
{
    std::fprintf(stderr, "nalvora-pack: warning: %s\n", line.c_str());
}

// Of the game's templates the client loads what it knows, so what they misspell is only a warning.
void CheckTemplates(const std::vector<SourceFile>& files, const Origins& origins)
{
    std::string refused;
    tessel::Engine::Start({});
    RegisterClient();
    for (const SourceFile& file : files)
        for (const std::string& fault : FaultsOfTemplate(file)) {
            if (!file.m_Path.starts_with("gamenative/"))
                Warn(origins.Named(fault));
            else if (refused.empty())
                refused = fault;
        }
    tessel::Engine::Stop();
    if (!refused.empty())
        throw ContentError(refused, true);
}

void Report(const Content& content)
{
    constexpr const char* kLine = "{0,10}  {1,-9}  {2,5}  {3,-32}  {4}";
    Say(tessel::Format(kLine, "bytes", "place", "names", "entry", "needs"));
    size_t total = 0;
    for (const ContentEntry& entry : content.m_Entries) {
        std::string needs;
        for (const std::string& needed : entry.m_Needs)
            needs += (needs.empty() ? "" : ", ") + needed;
        Say(tessel::Format(kLine, entry.m_Bytes.size(), entry.m_Rule.Place, entry.m_Files.size(), entry.m_Name, needs));
        total += entry.m_Bytes.size();
    }
    Say(tessel::Format("{0,10}  in all; version {1}, and beside the entries:", total, content.m_Settings.ResVersion));
    for (auto& file : content.m_PackageFiles)
        Say(tessel::Format("{0,10}  {1}", file.m_Bytes.size(), file.m_Name));
}

} // namespace

int main(int count, char** arguments)
{
    std::string sources, package, server, manifest;
    std::vector<std::pair<std::string, std::string>> others; // folder and place
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        if (name == "--help" || name == "-h")
            return std::fputs(kUsage, stdout), 0;
        std::string* value = name == "--package"    ? &package
                             : name == "--server"   ? &server
                             : name == "--manifest" ? &manifest
                                                    : nullptr;
        if (value && ++i < count)
            *value = arguments[i];
        else if (!value && sources.empty() && !name.starts_with('-'))
            sources = name;
        else if (const size_t sign = name.find('='); !value && sign != name.npos)
            others.emplace_back(name.substr(0, sign), name.substr(sign + 1));
        else
            return std::fputs(kUsage, stderr), 2;
    }
    if (sources.empty())
        return std::fputs(kUsage, stderr), 2;
    Origins origins{sources, {}};
    try {
        auto files = Content::ReadFolder(sources);
        for (auto& [folder, place] : others)
            for (SourceFile& file : Content::ReadFolder(folder, place)) {
                origins.m_Others[file.m_Path] = folder + "/" + file.m_Path.substr(place.empty() ? 0 : place.size() + 1);
                files.push_back(std::move(file));
            }
        const Content content = Content::Make(files);
        CheckTemplates(files, origins);
        Report(content);
        std::ranges::for_each(content.m_Warnings, Warn);
        if (!package.empty()) {
            WritePackage(content, package);
            Say("Application package: " + package);
        }
        if (!server.empty()) {
            if (WouldReplaceVersion(content, server))
                Warn(server + " had other content as version " + content.m_Settings.ResVersion +
                     ", and phones that have it keep it: raise ResVersion in pack.json");
            WriteServer(content, server);
            Say("Content server: " + server);
        }
        if (std::string reason; !manifest.empty() && !tessel::Files::WriteAtomic(manifest, content.m_Manifest, &reason))
            throw ContentError(reason);
        return 0;
    } catch (const ContentError& error) {
        std::fprintf(stderr, "%s\n", error.m_InSources ? origins.Named(error.what()).c_str() : error.what());
        return 1;
    }
}
