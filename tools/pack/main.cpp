// nalvora-pack: makes an application package and a content server's folder from readable sources.
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "tools/pack/publish.h"

#include <cstdio>

namespace {

constexpr const char* kUsage =
    "usage: nalvora-pack SOURCES [--package FILE] [--server FOLDER] [--manifest FILE]\n"
    "  SOURCES   folder with pack.json, app_config.json, builtin/, bundles/, files/, lua/, localization/\n"
    "  FILE      the application package; the manifest as a readable text\n"
    "  FOLDER    of a content server: this version is added to it\n";

void Say(const std::string& line)
{
    std::puts(line.c_str());
}

void Report(const Content& content)
{
    size_t total = 0;
    for (const ContentEntry& entry : content.m_Entries) {
        std::string needs;
        for (const std::string& needed : entry.m_Needs)
            needs += (needs.empty() ? "  needs " : ", ") + needed;
        Say(tessel::Format("{0,10}  {1,-9}  {2,-32}  {3} files{4}", entry.m_Bytes.size(), entry.m_Rule.Place,
                           entry.m_Name, entry.m_Files.size(), needs));
        total += entry.m_Bytes.size();
    }
    Say(tessel::Format("{0,10}  bytes in {1} entries of version {2}, {3} files beside them", total,
                       content.m_Entries.size(), content.m_Settings.ResVersion, content.m_PackageFiles.size()));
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
