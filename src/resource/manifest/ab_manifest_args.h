// What a manifest says, before it is indexed: read from its text, or put together by the packing tool and by tests.
//
// The text, one line each unless it says otherwise; numbers are decimal, names hold none of | * : and no line end:
//
//   the resource version
//   number of languages, and for each "*" code "*" number that nobody reads
//   number of languages on offer, "*", their codes joined by "*"
//   total number of entries
//   for each language: a line with its code, one with its number of entries, then the entries, a line each:
//       name | 32 digits | bytes | number of file names * file names joined by * | offset | flags | activity
//     Without file names the fourth field is empty; zero is "00" in the last three, and the last may be missing.
//   number of entries that depend on others, then a line for each: entry : number * entries joined by *
//   number of entries that others depend on
//   number of file names that can be asked for
//   number of atlases, then a line for each: atlas : number * sprites joined by *
//
// Entries are counted from 0 in the order of their lines.
#pragma once
#include "src/resource/manifest/file_meta.h"

#include <utility>

struct ManifestEntries {
    std::string m_Text; // every name of the manifest lies in here
    std::vector<FileMeta> m_FileMetas;
};

struct ABManifestArgs {
    // None, with a reason, when anything is missing or out of range: half a manifest must not be saved over a good one.
    static std::optional<ABManifestArgs> Read(std::string text, std::string* reason = nullptr);

    std::string version;
    std::vector<std::string> languages, curLanguages;
    std::shared_ptr<ManifestEntries> entries = std::make_shared<ManifestEntries>(); // in the order of `languages`
    std::vector<std::pair<uint32_t, uint32_t>> depends;                             // (entry, one that it needs)
    struct Atlas {
        std::string name;
        std::vector<std::string_view> sprites;
    };
    std::vector<Atlas> atlas;
    size_t totalPng = 0, name2pathn = 0; // how much room the indexes need
};
