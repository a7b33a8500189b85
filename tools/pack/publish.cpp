/*
 * Writes packed content as an application package or into a content server's folder, and compares
 * it with what such a folder already holds. Data files have digests in their names, so they are
 * written without a flush each and flushed together; the files that lead to them are replaced
 * atomically. In WriteServer the manifest comes after the flush, which makes it the step that
 * publishes a version. WriteServer and WouldReplaceVersion share ManifestPath and
 * PublishedManifest, so both mean the same file and the same bytes.
 */
#include "tools/pack/publish.h"

#include "engine/assets/pack_file.h"
#include "engine/data/cipher.h"
#include "engine/data/files.h"
#include "engine/data/gzip.h"
#include "engine/data/json.h"
#include "engine/data/zip.h"
#include "src/resource/settings/resource_config.h"
#include "tools/pack/releases.h"

#include <map>

using tessel::Files;

namespace {

void Write(const std::string& path, std::string_view bytes)
{
    std::string reason;
    if (!Files::WriteAtomic(path, bytes, &reason))
        throw ContentError(reason);
}

// A file with its digest in its name is the same in every release. It counts for none before FlushAll.
void WriteOnce(const std::string& path, std::string_view bytes)
{
    // A file that is there with the same bytes is left alone. One that is missing or was cut short
    // by a broken run differs, and is written again.
    if (std::string reason; Files::Read(path) != bytes && !Files::WriteUnflushed(path, bytes, &reason))
        throw ContentError(reason);
}

void FlushAll(const std::string& folder)
{
    if (std::string reason; !Files::FlushAll(folder, &reason))
        throw ContentError(reason);
}

// The same files make the same archive, byte for byte: its digest is its name.
std::string WriteZip(const std::string& name, const std::vector<const ContentEntry*>& entries,
                     const std::string& folder)
{
    constexpr int64_t kAnyTime = 315'532'800; // 1980, the format's first year
    // The final name holds the digest, which is known only when the archive is complete, so it is
    // built under a temporary name. The folder must end in a slash.
    const std::string temporary = folder + name + ".new";
    if (std::string reason; !Files::MakeFolder(folder, &reason))
        throw ContentError(reason);
    tessel::ZipWriter zip(temporary);
    for (const ContentEntry* entry : entries)
        zip.AddBytes(entry->LongName(), entry->m_Bytes, 6, kAnyTime);
    if (!zip.Close())
        throw ContentError(zip.Error());
    // Digest and size are both taken before the move, while the temporary name still exists.
    const std::string digest = MD5UInt(*tessel::Digest::Md5OfFile(temporary)).ToString();
    const int64_t size = Files::Size(temporary);
    if (std::string reason; !Files::MoveOver(temporary, folder + digest + "@" + name, &reason))
        throw ContentError(reason);
    // One line of the zip list: name, digest, size in bytes, a 0 and the number of entries, parted
    // by bars. Three entries in 2048 bytes end in "|2048|0|3".
    return name + "|" + digest + "|" + std::to_string(size) + "|0|" + std::to_string(entries.size()) + "\n";
}

// The platform part brings its own leading slash, so none is put between it and the application
// version.
std::string ManifestPath(const ContentSettings& settings, const std::string& folder)
{
    return folder + "/" + settings.AppVersion + ResourceConfig::s_Plat + "/" + settings.ResVersion + "/" +
           ResourceConfig::s_ManifestName;
}

// WouldReplaceVersion compares these bytes with the published file, so the same manifest must give
// the same bytes in every run. A time stamp in the packed data would make each version look
// changed.
std::string PublishedManifest(const Content& content)
{
    return Enciphered(tessel::Gzip::Pack(content.m_Manifest));
}

} // namespace

// The bytes are enciphered in place in the parameter, which is the function's own copy; the
// caller's text is left as it was.
std::string Enciphered(std::string bytes)
{
    tessel::Cipher::Encipher(ResourceConfig::s_LuaKey, bytes.data(), bytes.size());
    return bytes;
}

void WritePackage(const Content& content, const std::string& package)
{
    auto& settings = content.m_Settings;
    std::string names, expansion;
    // This list is filled completely before the package entries are made from it. If it grew
    // afterwards, its names could move away from under them.
    std::vector<std::pair<std::string, std::string_view>> files; // long names, which the package borrows
    size_t shipped = 0;
    // The folder goes first, or expansion files that this version no longer has would stay among
    // the new ones.
    Files::DeleteFolder(package + ".main"); // of an older version
    bool hasZips = false;
    for (const ContentEntry& entry : content.m_Entries) {
        const std::string name = entry.LongName();
        const bool isBeside = entry.m_Rule.Place == "Expansion";
        // Entries for zips are not shipped: they only set the flag in the list. Neither their
        // names nor their number appear there.
        hasZips |= entry.m_Rule.Place == "Zips";
        if (isBeside) {
            expansion += name + ":" + std::to_string(entry.m_Bytes.size()) + "\n";
            // Files are spread over subfolders by the first two characters of their names: ab12
            // goes to ab/ab12.
            WriteOnce(package + ".main/" + name.substr(0, 2) + "/" + name, entry.m_Bytes);
        } else if (entry.m_Rule.Place == "Package") {
            files.emplace_back(name, entry.m_Bytes);
        } else {
            continue;
        }
        names += name + "\n";
        ++shipped;
    }
    // The manifest, the list and the identity text have to live until PackFile::Write returns,
    // because the entries only borrow them.
    const std::string manifest = Enciphered(content.m_Manifest);
    // Package and expansion files both count as shipped: two of one and one of the other give 5 in
    // the first line. Versions, zip flag and build number follow, then one name per line.
    const std::string list =
        Enciphered(std::to_string(shipped + 2) + "\n" + settings.AppVersion + ";" + settings.ResVersion + ";" +
                   (hasZips ? "1" : "0") + ";" + settings.UpdateVersion + "\n" + settings.BuildNumber + "\n" + names);
    tessel::Map identity; // names of the phone's facts
    identity["PackageId"] = settings.PackageId;
    identity["ProductName"] = settings.ProductName;
    identity["Version"] = settings.AppVersion;
    identity["DevelopmentBuild"] = settings.DevelopmentBuild;
    const std::string application = tessel::Json::Write(identity);
    std::vector<tessel::PackEntry> entries{{tessel::AssetKind::Any, "application.json", application},
                                           {tessel::AssetKind::Any, ResourceConfig::s_ManifestName, manifest},
                                           {tessel::AssetKind::Any, ResourceConfig::s_StreamName, list}};
    for (auto& file : content.m_PackageFiles)
        entries.push_back({file.m_Kind, file.m_Name, file.m_Bytes});
    for (auto& [name, bytes] : files)
        entries.push_back({tessel::AssetKind::Any, name, bytes});
    // Without expansion entries the folder was deleted above and nothing was put in it, so there
    // is nothing to flush. AssetDataInfo is written even then, as an empty file.
    if (!expansion.empty())
        FlushAll(package + ".main");
    Write(package + ".main/AssetDataInfo", expansion);
    Write(package, tessel::PackFile::Write(entries));
}

void WriteServer(const Content& content, const std::string& folder)
{
    auto& settings = content.m_Settings;
    const std::string version = folder + "/" + settings.AppVersion + ResourceConfig::s_Plat;
    // The map keeps the zips in order of name, so the list does not depend on which entry came
    // first.
    std::map<std::string, std::vector<const ContentEntry*>> zips;
    for (const ContentEntry& entry : content.m_Entries) {
        // The server gets each entry as a single file whatever its place, including those that
        // also go into a zip.
        WriteOnce(folder + "/" + settings.ResRoot + ResourceConfig::s_Plat + "/" + entry.LongName(), entry.m_Bytes);
        if (entry.m_Rule.Place == "Zips")
            zips[entry.m_Rule.Zip + ".zip"].push_back(&entry);
    }
    std::string list = settings.AppVersion + "\n" + std::to_string(zips.size()) + "\n";
    for (auto& [name, entries] : zips)
        list += WriteZip(name, entries, version + "/zips/");
    Write(version + "/zips/hotupdate_cfg", Enciphered(list));
    // Last: whoever sees the manifest finds everything that it names.
    FlushAll(folder);
    Write(ManifestPath(settings, folder), PublishedManifest(content));
}

std::string WhatHigherVersionsDo(const Content& content, const std::string& folder)
{
    const Release own{Version::Parse(content.m_Settings.AppVersion), Version::Parse(content.m_Settings.ResVersion)};
    std::string fate;
    // Releases come in ascending order, by application version first, and a later match overwrites
    // an earlier one. For 1.2 with resources 50, beside 1.1 with 60 and 1.2 with 70, the answer is
    // that clients go on with 70. A release of a higher application version changes nothing.
    for (const Release& other : ReleasesIn(folder)) {
        if (other.m_ResVersion <= own.m_ResVersion)
            continue;
        if (other.m_AppVersion == own.m_AppVersion)
            fate = "clients go on with version " + other.m_ResFolder;
        else if (other.m_AppVersion < own.m_AppVersion)
            fate = "players who have version " + other.m_ResFolder + " of the application " + other.m_AppFolder +
                   " read that their game is newer than the server, and can only quit";
    }
    return fate;
}

bool WouldReplaceVersion(const Content& content, const std::string& folder)
{
    // A version that is not there yet replaces nothing, and publishing identical content again
    // does not count as a replacement.
    const auto published = Files::Read(ManifestPath(content.m_Settings, folder));
    return published && *published != PublishedManifest(content);
}
