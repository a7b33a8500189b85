// nalvora-pack: makes an application package and a content server's folder from readable sources.
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "tools/pack/publish.h"

#include <cstdio>

namespace {

constexpr const char* kUsage =
    "usage: nalvora-pack SOURCES [--package FILE] [--server FOLDER] [--manifest FILE]\n"
    "  SOURCES   folder with pack.json, app_config.json, builtin/, bundles/, files/, config/, lua/, localization/\n"
    "  FILE      the application package; the manifest as a readable text\n"
    "  FOLDER    of a content server: this version is added to it\n";

void Say(const std::string& line)
{
    std::puts(line.c_str());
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
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        std::string* value = name == "--package"    ? &package
                             : name == "--server"   ? &server
                             : name == "--manifest" ? &manifest
                                                    : nullptr;
        if (value && ++i < count)
            *value = arguments[i];
        else if (!value && sources.empty() && !name.starts_with('-'))
            sources = name;
        else
            return std::fputs(kUsage, stderr), 2;
    }
    if (sources.empty())
        return std::fputs(kUsage, stderr), 2;
    try {
        const Content content = Content::Make(Content::ReadFolder(sources));
        Report(content);
        if (!package.empty()) {
            WritePackage(content, package);
            Say("Application package: " + package);
        }
        if (!server.empty()) {
            WriteServer(content, server);
            Say("Content server: " + server);
        }
        if (std::string reason; !manifest.empty() && !tessel::Files::WriteAtomic(manifest, content.m_Manifest, &reason))
            throw ContentError(reason);
        return 0;
    } catch (const ContentError& error) {
        std::fprintf(stderr, "%s%s\n", error.m_InSources ? (sources + "/").c_str() : "", error.what());
        return 1;
    }
}
