// Turns readable sources into everything that can be published.
//
// clang-format off
//   pack.json             versions, languages, and what goes where; may be missing
//   app_config.json       the application configuration
//   builtin/…             assets that lie in the application package beside the bundles: the boot scene and what it needs
//   bundles/ui/…          the bundle ui.bundle; k4v_shader gets no suffix
//   files/…               loose files, by their names without folder; cue sheets and movies are checked
//   config/…              small configuration files in JSON, likewise; published enciphered. Scripts here or in
//                         lua/config/ can be required, but "requireall" does not list them
//   lua/…                 scripts, likewise; start.lua becomes the enciphered chunk start.luac
//   gamenative/shop/…     a bundle of the publisher's panels, in the package as QOVAGameNative/android_shop.assetbundle
//   localization/us/…     bundles, files and lua of one language, which go before those above
// clang-format on
//
// What a scene, template or other asset in JSON refers to is looked up, and makes its bundle depend on the other one.
#pragma once
#include "engine/core/asset.h"
#include "src/base/bytes/md5_uint.h"
#include "tools/pack/content_settings.h"

#include <set>
#include <stdexcept>

struct SourceFile {
    const std::string& Title() const { return m_Origin.empty() ? m_Path : m_Origin; } // for complaints

    std::string m_Path; // its place in the content folder
    std::string m_Bytes;
    std::string m_Origin = ""; // where it really lies
};

// One line that says what is wrong where: "content/demo/bundles/ui/shop.prefab:12: there is no asset "coin.png"".
struct ContentError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct ContentEntry {
    std::string LongName() const { return m_Md5.ToString() + "@" + m_Name; }

    std::string m_Name, m_Language;
    std::vector<std::string> m_Files; // what can be asked for by name
    std::string m_Bytes;              // as published
    MD5UInt m_Md5;
    bool m_IsBundle = false, m_IsLua = false;
    std::set<std::string> m_Needs; // other entries
    EntryRule m_Rule;
};

struct Content {
    // Throws ContentError.
    static Content Make(const std::vector<SourceFile>& sources);
    // `place`: where the files count as lying, "bundles/ui"; empty: at the top.
    static std::vector<SourceFile> ReadFolder(const std::string& folder, const std::string& place = "");

    ContentSettings m_Settings;
    std::vector<ContentEntry> m_Entries; // as in the manifest
    std::string m_Manifest;              // its plain text
    std::vector<std::string> m_Warnings; // it can be published, but hardly was meant so: as the text of a ContentError
    std::vector<std::string> m_PackageWarnings; // the same, for whoever makes a package
    struct PackageFile {
        tessel::AssetKind m_Kind;
        std::string m_Name, m_Bytes;
    };
    std::vector<PackageFile> m_PackageFiles; // beside the entries: configuration and built-in assets
};
