// "pack.json" of a content folder: versions, languages, and where each file is published.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

struct ContentEntry;
struct SourceFile;

// Where files of the manifest go, by entry name; "*" at either end stands for anything. The last rule that fits counts.
struct EntryRule {
    std::string Name = "*";
    // "Package", "Expansion" (the file beside the package), "Zips" (fetched at the first start) or "Server" (hot
    // update). The server has every file.
    std::string Place = "Package";
    std::string Zip = "first"; // the archive, for "Zips"
    bool Necessary = true;     // a hot update fetches it before the game starts
    bool Patch = false;        // a hot patch of the scripts' host
    uint16_t Activity = 0;     // fetched only by players of this activity, when it is not necessary
    uint8_t Offset = 0;        // bytes before the bundle in its file
};

struct ContentSettings {
    // Throws ContentError; adds to the warnings, as the next one does.
    static ContentSettings Read(const SourceFile& file, std::vector<std::string>& warnings);
    // Finds the rules that send nothing anywhere: they are misspelt, or later ones take all from them.
    void CheckRules(const SourceFile& file, const std::vector<ContentEntry>& entries,
                    std::vector<std::string>& warnings) const;
    EntryRule RuleFor(const std::string& entry) const;

    std::string PackageId = "com.corvane.nalvora", ProductName = "Nalvora"; // what the phone knows of the application
    bool DevelopmentBuild = false;                                          // its log speaks
    std::string AppVersion = "1.0.0", ResVersion = "1.0.0", BuildNumber = "1";
    std::string UpdateVersion;                // the application version that the update component knows
    std::vector<std::string> Languages{"us"}; // on offer
    std::string ResRoot = "res";              // the server's folder for files of every version
    std::vector<EntryRule> Entries;
};

void DescribeContentSettings();
