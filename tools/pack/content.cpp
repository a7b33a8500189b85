/*
 * Turns source files into the content of a release: entries with their bytes, files for the
 * package, warnings and the manifest. The settings come first, because languages and rules depend
 * on them. Then each file goes by its folder: loose ones become entries at once, those of bundles
 * wait until their folder is complete. Meanwhile names, holders, sprites and references gather in
 * shared maps. Once all entries exist, references become needs between entries, which later checks
 * follow. A ContentError ends the run; lesser faults are gathered as warnings.
 */
#include "tools/pack/content.h"

#include "engine/assets/pack_file.h"
#include "engine/core/name_hints.h"
#include "engine/core/unknown_fields.h"
#include "engine/data/cipher.h"
#include "engine/data/files.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/lua/lua_state.h"
#include "src/app/app_config.h"
#include "src/app/app_config_info.h"
#include "src/resource/manifest/ab_manifest.h"
#include "src/resource/resource_lookup.h"
#include "src/resource/settings/localization.h"
#include "tools/pack/asset_source.h"
#include "tools/pack/complaint.h"
#include "tools/pack/media_check.h"
#include "tools/pack/panel_bundle.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <map>

using tessel::Lower;

namespace {

// Without a slash rfind gives npos, and npos + 1 wraps around to 0, so the whole path comes back.
std::string FileName(const std::string& path)
{
    return path.substr(path.rfind('/') + 1);
}

// Scripts that a machine has itself: "require" never comes to ours.
constexpr std::string_view kModulesOfMachine[] = {"bit",  "coroutine", "debug",   "ffi",    "io",   "jit",
                                                  "math", "os",        "package", "string", "table"};

// Good for one call of Make, which moves the result out. The maps keep pointers to the caller's
// source files, so that vector must neither change nor go away while the maker works.
class ContentMaker {
public:
    explicit ContentMaker(const std::vector<SourceFile>& sources) : m_Sources(sources) {}

    Content Make()
    {
        for (const SourceFile& file : m_Sources)
            if (file.m_Path == "pack.json")
                ReadSettings(file);
        for (const bool ofLanguages : {false, true}) // the common files first: they are not to blame
            for (const SourceFile& file : m_Sources)
                if (file.m_Path.starts_with("localization/") == ofLanguages)
                    Sort(file);
        for (auto& [key, files] : m_Bundles)
            MakeBundle(key.first, key.second, files);
        for (auto& [name, files] : m_PanelBundles)
            m_Content.m_PackageFiles.push_back(
                {tessel::AssetKind::Any, "QOVAGameNative/android_" + name + ".assetbundle", MakePanelBundle(files)});
        // A reference may lead to a bundle that is made later than its own, so this has to wait
        // until m_Entries, m_Holders, m_Assets and m_BuiltIn are complete.
        Connect();
        if (m_SettingsFile)
            m_Content.m_Settings.CheckRules(*m_SettingsFile, m_Content.m_Entries, m_Content.m_Warnings);
        CheckPicturesOfLanguages();
        CheckChinese();
        CheckFirstScreens();
        // Common entries first, then the languages as pack.json lists them. The sort is stable, so
        // entries of one language keep the order in which they were made. It moves entries about,
        // so no pointer to one may be kept across it.
        std::stable_sort(m_Content.m_Entries.begin(), m_Content.m_Entries.end(),
                         [&](auto& a, auto& b) { return PlaceOf(a.m_Language) < PlaceOf(b.m_Language); });
        MakeManifest();
        return std::move(m_Content);
    }

private:
    // Kept until all entries are made. m_From is the full entry name with its language in front,
    // and m_File is where a complaint about the reference belongs.
    struct Reference {
        std::string m_From; // entry; empty: a built-in asset
        const SourceFile* m_File;
        AssetReference m_To;
    };
    // Remembers who took a name first, so that the complaint about a second one can tell both.
    struct Place { // of a name
        std::string m_Entry;
        const SourceFile* m_File;
    };
    struct NamedFile {
        std::string m_Name;
        const SourceFile* m_File;
    };

    void Warn(const SourceFile& file, int line, const std::string& what)
    {
        m_Content.m_Warnings.push_back(Complaint(file, line, what));
    }
    void Pass(const std::vector<std::string>& warnings)
    {
        m_Content.m_Warnings.insert(m_Content.m_Warnings.end(), warnings.begin(), warnings.end());
    }
    // Lets a check that throws serve where the content is still usable. The check ends at its
    // first fault, so one call adds one warning at most; other exceptions pass through.
    void OnlyWarn(const std::function<void()>& check)
    {
        try {
            check();
        } catch (const ContentError& error) {
            m_Content.m_Warnings.emplace_back(error.what());
        }
    }
    void WarnOfDoubledKey(const SourceFile& file, const tessel::Value& json)
    {
        if (const std::string complaint = DoubledKey(file, json); !complaint.empty())
            m_Content.m_Warnings.push_back(complaint);
    }

    // A later pack.json replaces the settings of an earlier one as a whole, nothing is merged.
    // Warnings from both stay.
    void ReadSettings(const SourceFile& file)
    {
        if (m_SettingsFile)
            Warn(file, 0, "it goes before " + m_SettingsFile->Title());
        m_SettingsFile = &file;
        m_Content.m_Settings = ContentSettings::Read(file, m_Content.m_Warnings);
    }

    // With two languages on offer they get 1 and 2, and an unknown one gets 3, which is how Sort
    // recognises it. The development language is 0 even when pack.json lists it too.
    size_t PlaceOf(const std::string& language) const
    {
        auto& languages = m_Content.m_Settings.Languages;
        return language == Localization::s_DevelopLanguage
                   ? 0
                   : 1 + (std::find(languages.begin(), languages.end(), language) - languages.begin());
    }

    // Decides by folder alone what a file becomes. The prefixes are cut off path one after
    // another, while file.m_Path stays whole for complaints.
    void Sort(const SourceFile& file)
    {
        std::string language = Localization::s_DevelopLanguage, path = file.m_Path;
        // Cuts the folder off only when it is there, so a test that fails leaves path as it was
        // for the next one.
        auto take = [&](const char* folder) {
            const bool is = path.starts_with(folder);
            if (is)
                path.erase(0, std::string_view(folder).size());
            return is;
        };
        if (file.m_Path == "pack.json")
            return;
        if (file.m_Path == "app_config.json")
            return AddConfiguration(file);
        // Tested before a language is cut off, so this folder counts only at the top:
        // localization/<language>/builtin ends in the failure at the bottom. The same goes for
        // gamenative.
        if (take("builtin/"))
            return AddBuiltIn(file, path);
        if (take("gamenative/")) {
            if (path.find('/') == path.npos)
                FailAt(file, 0, "the folder gamenative holds one folder for each bundle");
            // Deeper folders stay with the bundle: gamenative/shop/a/b.png belongs to "shop".
            return m_PanelBundles[path.substr(0, path.find('/'))].push_back(&file);
        }
        if (take("localization/")) {
            language = path.substr(0, path.find('/'));
            // The development language passes even when pack.json does not offer it, because its
            // place is 0. A file lying directly in localization is taken for a language of its own
            // name and usually fails here.
            if (PlaceOf(language) > m_Content.m_Settings.Languages.size())
                FailAt(file, 0,
                       "the language \"" + language + "\" is not on offer in pack.json" +
                           tessel::WhatThereIs(language, m_Content.m_Settings.Languages));
            path.erase(0, language.size() + 1);
        }
        // Where the second slash is: in "bundles/shop/coin.png" at 12, so the bundle's name is the
        // 4 characters from 8 on. "bundles/coin.png" has none and thus no bundle, so it falls
        // through to the failure.
        const size_t folder = path.find('/', path.find('/') + 1);
        if (path.starts_with("bundles/") && folder != path.npos)
            m_Bundles[{language, path.substr(8, folder - 8)}].push_back(&file);
        else if (take("files/"))
            AddLoose(file, language, Loose::Plain);
        else if (take("config/"))
            AddLoose(file, language, path.ends_with(".lua") ? Loose::ConfigLua : Loose::Config);
        else if (take("lua/"))
            AddLoose(file, language, path.starts_with("config/") ? Loose::ConfigLua : Loose::Lua);
        else
            FailAt(file, 0, WhereItCouldLie(file, path));
    }

    // Here path differs from file.m_Path only when a language was cut off. The test for bundles
    // goes first, since its answer fits with and without a language.
    static std::string WhereItCouldLie(const SourceFile& file, const std::string& path) // in its language's folder
    {
        if (path.starts_with("bundles/"))
            return "the folder bundles holds one folder for each bundle";
        if (path != file.m_Path)
            return "the folder of a language holds bundles/<name>, files, config and lua";
        return "it lies in no folder whose meaning is known: builtin, bundles/<name>, files, config, lua, "
               "gamenative/<name>, localization/<language>; beside them lie pack.json and app_config.json";
    }

    // A doubled name is only warned of and both files are added; m_OfPackage keeps the first one,
    // so a third is compared with that as well.
    void AddPackageFile(const SourceFile& file, tessel::AssetKind kind, const std::string& name, std::string bytes)
    {
        if (auto [other, isNew] = m_OfPackage.emplace(name, &file); !isNew)
            Warn(file, 0, other->second->Title() + " goes before it");
        m_Content.m_PackageFiles.push_back({kind, name, std::move(bytes)});
    }

    // Also fills m_Configuration, which CheckChinese and CheckFirstScreens consult after all files
    // are sorted; without this file they have less to check.
    void AddConfiguration(const SourceFile& file)
    {
        std::string reason, bytes = file.m_Bytes;
        m_Configuration = tessel::Json::Read<AppConfigInfo>(bytes, &reason);
        if (!m_Configuration)
            FailParsing(file, reason);
        // Parsed once more as a plain value, because doubled and unknown keys can be told only
        // from what was written, not from the typed m_Configuration.
        const tessel::Value written = *tessel::Json::Parse(file.m_Bytes);
        WarnOfDoubledKey(file, written);
        for (const std::string& fault : UnknownFields(tessel::kForm<AppConfigInfo>, written)) {
            const auto words = tessel::Split(fault, '"'); // the second one is the wrong name
            Warn(file, words.size() > 1 ? LineOf(file.m_Bytes, words[1]) : 0, fault);
        }
        // Works in place on the copy, so file.m_Bytes stays readable for LineOf.
        tessel::Cipher::Encipher(ResourceConfig::s_LuaKey, bytes.data(), bytes.size());
        AddPackageFile(file, tessel::AssetKind::Any, file.m_Path, std::move(bytes));
    }

    // Built-in assets become package files, not entries. Their references are kept with an empty
    // m_From, so Connect lets them find built-in assets only.
    void AddBuiltIn(const SourceFile& file, const std::string& path)
    {
        AssetSource asset(file);
        // A reference may name the asset in three ways: builtin/ui/Coin.prefab is known as
        // "ui/coin.prefab", "coin.prefab" and "ui/coin".
        for (const std::string& name : {path, FileName(path), path.substr(0, path.rfind('.'))})
            m_BuiltIn.insert(Lower(name));
        for (auto& reference : asset.m_References)
            m_References.push_back({"", &file, std::move(reference)});
        Pass(asset.m_Warnings);
        AddPackageFile(file, asset.m_Kind, path, std::move(asset.m_Bytes));
    }

    // ConfigLua is checked and named like Lua, but its entry is not marked as Lua and gets no
    // second name. It stands for scripts in config and in lua/config.
    enum class Loose { Plain, Config, Lua, ConfigLua }; // all but the first are enciphered
    // Makes one entry of one file, named by the file in lower case without its folder. Scripts get
    // a "c" behind: lua/shop/Till.lua becomes "till.luac".
    void AddLoose(const SourceFile& file, const std::string& language, Loose kind)
    {
        const bool isLua = kind == Loose::Lua || kind == Loose::ConfigLua;
        std::string name = Lower(FileName(file.m_Path)), bytes = file.m_Bytes;
        if (isLua) {
            if (!name.ends_with(".lua"))
                FailAt(file, 0, "the folder lua holds scripts only, what they read lies in files or in a bundle");
            CheckScript(m_Lua, file);
            // Compared without the suffix, so "math.lua" is warned of; at this point the name is
            // in lower case and surely ends in ".lua".
            if (std::ranges::find(kModulesOfMachine, name.substr(0, name.size() - 4)) != std::end(kModulesOfMachine))
                Warn(file, 0, "\"require\" of this name gives the script machine's own module: choose another one");
            name += 'c';
        }
        CheckTable(file);
        // Stays false for whatever is enciphered. Media are exempt from the size limit below.
        bool isMedia = false;
        if (kind == Loose::Plain)
            isMedia = CheckMedia(file, m_Sources, m_Content.m_Settings.Languages, m_Content.m_Warnings);
        else
            tessel::Cipher::Encipher(ResourceConfig::s_LuaKey, bytes.data(), bytes.size());
        std::vector<NamedFile> names{{name, &file}};
        // A script directly in lua has its plain name only, in a language's folder too.
        // lua/shop/till.lua is held both as "till.luac" and as "lua/shop/till.lua".
        if (kind == Loose::Lua && !file.m_Path.ends_with("lua/" + FileName(file.m_Path)))
            names.push_back({Lower(file.m_Path), &file}); // so that "requireall" can leave its folder out
        // A reference into m_Entries: finish with it before another entry is added, which may move
        // them all.
        ContentEntry& entry = AddEntry(name, language, names, std::move(bytes));
        entry.m_IsLua = kind == Loose::Lua;
        if (!isMedia && entry.m_Rule.Place == "Package" && std::ssize(entry.m_Bytes) > ResourceLookup::kLargestAsset)
            m_Content.m_PackageWarnings.push_back(
                Complaint(file, 0,
                          "the client reads no text or script of more than 16 MiB from the package: say "
                          "\"Place\": \"Server\" in its rule"));
        // Being enciphered is told first, since changing the Place would not help such a file.
        if (entry.m_Rule.Patch && kind != Loose::Plain)
            Warn(file, 0, "it never runs as a patch, since it is enciphered: patches lie in the folder files");
        else if (entry.m_Rule.Patch && entry.m_Rule.Place != "Server")
            Warn(file, 0, "a patch runs only where it was downloaded: say \"Place\": \"Server\" in its rule");
        // Files of the folder files have not gone through the script check above. A patch there
        // has to be a script whatever its suffix, but a fault in it does not stop the packing.
        if (entry.m_Rule.Patch && kind == Loose::Plain)
            OnlyWarn([&] { CheckScript(m_Lua, file); });
    }

    // Passes over whatever does not end in .json, so callers can hand it any file.
    void CheckTable(const SourceFile& file)
    {
        std::string reason;
        if (!Lower(file.m_Path).ends_with(".json"))
            return;
        const auto json = tessel::Json::Parse(file.m_Bytes, &reason);
        if (!json) // scripts may read it in a way of their own
            return OnlyWarn([&] { FailParsing(file, reason); });
        WarnOfDoubledKey(file, *json);
        // For a language "xx" this looks at "xx_login_ui_cs.json" and its like; "login_ui_cs.json"
        // itself may have another shape and is not tested.
        for (const std::string& language : m_Content.m_Settings.Languages)
            for (const std::string table : {"hotupdate_ui_cs.json", "login_ui_cs.json", "state_region_cs.json"})
                if (Lower(FileName(file.m_Path)) == language + "_" + table && !json->As<tessel::List>())
                    Warn(file, 0,
                         "the client passes it over: the file of one language is a plain list, as those inside " +
                             table);
    }

    // Packs the files of one folder into one entry and notes what they hold and what they refer
    // to. files is never empty, because the key in m_Bundles comes into being with its first file.
    void MakeBundle(const std::string& language, const std::string& name, const std::vector<const SourceFile*>& files)
    {
        const std::string folder = "bundles/" + name + "/";
        // The client asks for the shader bundle by its bare name, so that one gets no suffix.
        const std::string entryName = Lower(name) + (name == ResourceConfig::s_ShaderABName ? "" : ".bundle");
        std::vector<AssetSource> assets;
        std::vector<NamedFile> names;
        std::vector<tessel::PackEntry> packed;
        // Room for all at once keeps each AssetSource where it is, so whatever packed borrows from
        // one stays valid until the pack is written.
        assets.reserve(files.size());
        for (const SourceFile* file : files) {
            auto& asset = assets.emplace_back(*file);
            CheckTable(*file);
            names.push_back({Lower(FileName(file->m_Path)), file});
            // Searched for rather than cut at a fixed length, since a language's folder may stand
            // before it. The rest keeps its subfolders and its letter case.
            const std::string_view path =
                std::string_view(file->m_Path).substr(file->m_Path.find(folder) + folder.size());
            packed.push_back({asset.m_Kind, path, asset.m_Bytes});
            // Both ways to refer to it: bundles/shop/ui/Coin.png is noted as
            // "shop.bundle/ui/coin.png" and "shop.bundle/coin.png", with the language and "_" in
            // front if it has one.
            for (const std::string& known : {Lower(path), names.back().m_Name})
                m_Assets.insert(Localized(language, entryName) + "/" + known);
            for (auto& reference : asset.m_References)
                m_References.push_back({Localized(language, entryName), file, std::move(reference)});
            Pass(asset.m_Warnings);
            if (asset.m_Kind == tessel::AssetKind::Texture && language != Localization::s_DevelopLanguage)
                m_PicturesOfLanguages.emplace_back(language, file);
            // A sprite belongs to one atlas in all languages. Atlases are compared by bare file
            // name, so "shop.png" may hold the same sprite in the common bundle and in each
            // language's, but "bag.png" may not hold it as well.
            for (auto& sprite : asset.m_Sprites) {
                CheckName(sprite.m_Name, *file, sprite.m_Line);
                auto& atlas = m_Atlases[sprite.m_Name];
                if (!atlas.empty() && atlas != names.back().m_Name)
                    FailAt(*file, sprite.m_Line, "the sprite \"" + sprite.m_Name + "\" is in " + atlas + " already");
                atlas = names.back().m_Name;
            }
        }
        // So many zero bytes go before the pack. AddEntry asks for the rule by the same name, so
        // the offset that the manifest tells is the one used here; the digest covers the zeros
        // too.
        const size_t offset = m_Content.m_Settings.RuleFor(Localized(language, entryName)).Offset;
        ContentEntry& entry =
            AddEntry(entryName, language, names, std::string(offset, '\0') + tessel::PackFile::Write(packed));
        entry.m_IsBundle = true;
        if (entry.m_Rule.Patch)
            Warn(*files[0], 0, "a bundle never runs as a patch: patches lie in the folder files");
    }

    // Common entries have no prefix; an empty name gives the bare prefix, such as "xx_".
    static std::string Localized(const std::string& language, const std::string& name)
    {
        return language == Localization::s_DevelopLanguage ? name : language + "_" + name;
    }

    // MakeManifest joins an entry's file names with "*", so a name holding one would fall apart
    // into two. A slash is allowed, as scripts in subfolders need it.
    static void CheckName(const std::string& name, const SourceFile& file, int line = 0) // the manifest's separators
    {
        if (name.find_first_of("|*:\\\r\n") != name.npos)
            FailAt(file, line, "no name may hold | * : \\ or a line end");
    }

    // All entries come through here, which keeps two rules: an entry's name is unique over all,
    // and a file name is unique within its language. The same file name in two languages is
    // wanted, as one stands in for the other. files needs at least one element, whose source gets
    // the blame for the entry's name.
    ContentEntry& AddEntry(const std::string& name, const std::string& language, const std::vector<NamedFile>& files,
                           std::string bytes)
    {
        const SourceFile& first = *files[0].m_File;
        ContentEntry entry;
        entry.m_Name = Localized(language, name);
        entry.m_Language = language;
        entry.m_Rule = m_Content.m_Settings.RuleFor(entry.m_Name);
        // Has to come before the move in the next line, which takes the bytes away.
        entry.m_Md5 = MD5UInt(tessel::Digest::Md5Of(bytes));
        entry.m_Bytes = std::move(bytes);
        CheckName(entry.m_Name, first);
        if (entry.m_Rule.Place == "Zips" && entry.m_Rule.Necessary)
            Warn(*m_SettingsFile, LineOf(m_SettingsFile->m_Bytes, entry.m_Rule.Name),
                 entry.m_Name + " would be fetched twice, singly and in " + entry.m_Rule.Zip +
                     ".zip: say \"Necessary\": false in its rule");
        // emplace leaves an existing name alone, so other->second is the file that came first.
        if (auto [other, isNew] = m_Names.emplace(entry.m_Name, &first); !isNew)
            FailAt(first, 0,
                   "there is another " + entry.m_Name + ", from " + other->second->Title() +
                       Hint(first, *other->second));
        for (const auto& [file, source] : files) {
            CheckName(file, *source);
            if (auto [place, isNew] = m_Holders[language].emplace(file, Place{entry.m_Name, source}); !isNew)
                FailAt(*source, 0,
                       "\"" + file + "\" is in " + place->second.m_Entry + " already, from " +
                           place->second.m_File->Title() + Hint(*source, *place->second.m_File));
            entry.m_Files.push_back(file);
        }
        return m_Content.m_Entries.emplace_back(std::move(entry));
    }

    // Why two files are in each other's way.
    static std::string Hint(const SourceFile& a, const SourceFile& b)
    {
        // Sort gives files/a.txt and the same file in the development language's folder one
        // language, so they clash though their paths differ. That is the case when just one of the
        // two lies there.
        const std::string common = std::string("localization/") + Localization::s_DevelopLanguage + "/";
        if (a.m_Path.starts_with(common) != b.m_Path.starts_with(common))
            return std::string(": \"") + Localization::s_DevelopLanguage + "\" is the language of the common files";
        // Bundles are named in lower case, so the folders Shop and shop want the same entry, even
        // if the files that stand for them have different names.
        if (a.m_Path.starts_with("bundles/") && b.m_Path.starts_with("bundles/") &&
            FileName(a.m_Path) != FileName(b.m_Path))
            return ": letter case does not count";
        return ": names count without their folder";
    }

    // What an asset refers to: its own language's files go first.
    std::string HolderOf(const std::string& file, const std::string& language)
    {
        // Another language's file is never found, and "" means that neither has it. The brackets
        // add an empty map for a language without files, so this cannot be const.
        for (const std::string& from : {language, std::string(Localization::s_DevelopLanguage)})
            if (auto found = m_Holders[from].find(file); found != m_Holders[from].end())
                return found->second.m_Entry;
        return "";
    }

    // Turns each reference into a need of one entry for another, or fails at the first that leads
    // nowhere. Needs within the same bundle and for built-in assets are not noted.
    void Connect()
    {
        // These pointers hold because entries are neither added nor sorted before this method
        // ends.
        std::map<std::string, ContentEntry*> entries;
        for (ContentEntry& entry : m_Content.m_Entries)
            entries[entry.m_Name] = &entry;
        for (auto& [from, file, to] : m_References) {
            const std::string name = Lower(to.m_Name);
            // First the entry by bare file name, then the test of the full name: "ui/coin.png"
            // finds "shop.bundle" by "coin.png" and counts only if m_Assets has
            // "shop.bundle/ui/coin.png". Loose files hold names too but are not in m_Assets, so
            // they drop out there.
            const std::string found = from.empty() ? "" : HolderOf(FileName(name), entries[from]->m_Language);
            // Clients find neither a loose file so, nor one by a folder that it does not lie in.
            const std::string holder = m_Assets.contains(found + "/" + name) ? found : "";
            if (holder.empty() && !m_BuiltIn.contains(name))
                FailAt(*file, to.m_Line,
                       "there is no asset \"" + to.m_Name + "\"" + WhatFitsInPlaceOf(to.m_Name, from));
            // insert tells whether the need is new, so the activities of two entries are compared
            // once, at the first reference between them.
            if (!holder.empty() && holder != from && entries[from]->m_Needs.insert(holder).second)
                CheckActivity(*entries[from], *entries[holder], *file, to);
        }
    }

    // A bundle opens only where all is that it needs.
    void CheckActivity(const ContentEntry& from, const ContentEntry& needed, const SourceFile& file,
                       const AssetReference& to)
    {
        // 0: everybody gets it. What is in the package is there, too, but not its next release.
        const auto onlyFor = [](const EntryRule& rule) { return rule.Necessary ? 0 : rule.Activity; };
        // If the needed bundle is for activity 7, one for 7 may use it, while one for 8 or for
        // everybody is warned of. A bundle that everybody gets is fine for all.
        const int activity = onlyFor(needed.m_Rule);
        if (activity != 0 && activity != onlyFor(from.m_Rule) && needed.m_Name != ResourceConfig::s_ShaderABName)
            Warn(file, to.m_Line,
                 "it needs \"" + to.m_Name + "\" of " + needed.m_Name + ", which only players of activity " +
                     std::to_string(activity) + " have: for all others nothing of " + from.m_Name + " opens");
    }

    std::string WhatFitsInPlaceOf(const std::string& asset, const std::string& from) const
    {
        // A file of just this name does exist but is out of reach, so the reason helps more than a
        // similar name would.
        for (const SourceFile& file : m_Sources)
            if (Lower(FileName(file.m_Path)) == Lower(asset))
                return (from.empty()                               ? ": a built-in asset finds built-in ones only, not "
                        : file.m_Path.starts_with("localization/") ? ": it finds none of another language, as "
                                                                   : ": it finds those of bundles and builtin, not ") +
                       file.Title();
        // The entry is cut off at the first slash, so "shop.bundle/ui/coin.png" is offered as
        // "ui/coin.png", the way a reference would have to name it.
        std::vector<std::string> known(m_BuiltIn.begin(), m_BuiltIn.end());
        for (const std::string& name : m_Assets)
            known.push_back(name.substr(name.find('/') + 1));
        return FileHint(asset, known);
    }

    // An asset shows the picture of its own language, or else the common one.
    void CheckPicturesOfLanguages()
    {
        // By bare file name, since a reference may or may not tell the folder. The pointers hold
        // as long as m_References does not grow.
        std::multimap<std::string, const Reference*> users;
        for (const Reference& reference : m_References)
            users.emplace(Lower(FileName(reference.m_To.m_Name)), &reference);
        for (const auto& [language, picture] : m_PicturesOfLanguages) {
            const auto [first, last] = users.equal_range(Lower(FileName(picture->m_Path)));
            // The language of the asset that refers decides which picture it gets. If only the
            // common "shop.bundle" uses coin.png, a coin.png of "xx" stays unseen until some entry
            // beginning with "xx_" refers to it.
            const std::string own = Localized(language, "");
            if (first != last &&
                std::none_of(first, last, [&](auto& user) { return user.second->m_From.starts_with(own); }))
                Warn(*picture, 0,
                     first->second->m_File->Title() + " goes on showing the common picture: copy it beside this one");
        }
    }

    void CheckChinese()
    {
        if (!m_Configuration || !std::ranges::count(m_Content.m_Settings.Languages, Localization::s_DevelopLanguage))
            return;
        const AppConfig configuration(*m_Configuration);
        // A missing key counts as "false", and nothing but the exact text "true" switches it on.
        const bool isEnabled = configuration.GetGameConfig("EnableChinese", "false") == "true";
        // One edition begins in "tw", whatever the phone speaks.
        if (!isEnabled && configuration.GetGameConfig("GameVersion", "") != AppConfig::HMT_GV)
            Warn(
                *m_SettingsFile, LineOf(m_SettingsFile->m_Bytes, "Languages"),
                "Chinese is on offer, but Chinese phones stay English as long as the \"GameConfig\" of app_config.json "
                "lacks { \"Key\": \"EnableChinese\", \"Value\": \"true\" }");
    }

    // The client shows these before it can fetch anything.
    void CheckFirstScreens()
    {
        std::vector<std::string> screens{"LaunchUI.prefab"};
        // Any value except "false" adds the login screens, even an empty one; a missing key does
        // not.
        if (m_Configuration && AppConfig(*m_Configuration).GetGameConfig("TMPLoginSwitch", "false") != "false")
            screens.insert(screens.end(), {"CSUI.prefab", "UILoginRoot.prefab", "UILoginMainNew.prefab"});
        std::set<std::string> rules; // each is told once
        for (const std::string& screen : screens) {
            // The list of what is still to be looked at, beginning with the screen's holder in
            // each language. Doubles and "" may be in it: no entry is called "", and each rule is
            // told once.
            std::vector<std::string> needed{HolderOf(Lower(screen), Localization::s_DevelopLanguage)};
            for (const std::string& language : m_Content.m_Settings.Languages)
                needed.push_back(HolderOf(Lower(screen), language));
            // By index, because the list grows while it is read and an iterator would not survive
            // that.
            for (size_t i = 0; i < needed.size(); ++i) {
                const auto entry = std::ranges::find(m_Content.m_Entries, needed[i], &ContentEntry::m_Name);
                if (entry == m_Content.m_Entries.end())
                    continue;
                const EntryRule& rule = entry->m_Rule;
                // The insert stands last, so only rules that do keep something out are remembered
                // as told.
                if (rule.Place != "Package" && rule.Place != "Expansion" && rules.insert(rule.Name).second)
                    m_Content.m_PackageWarnings.push_back(Complaint(
                        *m_SettingsFile, LineOf(m_SettingsFile->m_Bytes, rule.Name),
                        "the rule for \"" + rule.Name + "\" keeps " + entry->m_Name + " out of the package, but " +
                            screen + " needs it before anything can be fetched: a new player sees black"));
                // Follows needs of needs. An entry already on the list is not added again, so the
                // walk ends even where bundles need each other.
                for (const std::string& next : entry->m_Needs)
                    if (next != ResourceConfig::s_ShaderABName && std::ranges::find(needed, next) == needed.end())
                        needed.push_back(next);
            }
        }
    }

    // Puts the entries, their needs and the atlases into the manifest's text. It needs the final
    // order of the entries, since they are referred to by index.
    void MakeManifest()
    {
        ABManifestArgs args;
        args.version = m_Content.m_Settings.ResVersion;
        args.curLanguages = m_Content.m_Settings.Languages;
        // The same languages with the development language put first, whether or not it is on
        // offer: from "a", it and "b" comes it, "a", "b". That matches the order of PlaceOf;
        // curLanguages stays as pack.json has it.
        args.languages = args.curLanguages;
        std::erase(args.languages, Localization::s_DevelopLanguage);
        args.languages.insert(args.languages.begin(), Localization::s_DevelopLanguage);
        std::map<std::string, uint32_t> indices;
        // Sized once and never grown: m_Files points into these strings, and a short string that
        // moves takes its characters along.
        std::vector<std::string> files(m_Content.m_Entries.size()); // the manifest borrows its texts
        for (const ContentEntry& entry : m_Content.m_Entries) {
            const auto index = static_cast<uint32_t>(indices.size());
            indices[entry.m_Name] = index;
            for (const std::string& file : entry.m_Files)
                files[index] += (files[index].empty() ? "" : "*") + file;
            FileMeta& meta = args.entries->m_FileMetas.emplace_back(LongNameCompose{entry.m_Name, entry.m_Md5});
            meta.m_Files = files[index];
            // Counts the zeros before a bundle too, as they are part of its bytes.
            meta.m_Len = static_cast<uint32_t>(entry.m_Bytes.size());
            meta.m_Offset = entry.m_Rule.Offset;
            meta.m_ActivityID = entry.m_Rule.Activity;
            meta.m_LanguageType = Localization::Convert2LangID(entry.m_Language, args.languages);
            meta.SetFlag(3, entry.m_IsBundle);
            meta.SetFlag(4, entry.m_IsLua);
            meta.SetFlag(5, entry.m_Rule.Necessary);
            meta.SetFlag(7, entry.m_Rule.Patch);
            meta.SetFlag(8, entry.m_Rule.Place == "Zips");
        }
        // A loop of its own, since a need may lead to an entry further down, whose index is known
        // only after the first loop.
        for (const ContentEntry& entry : m_Content.m_Entries)
            for (const std::string& needed : entry.m_Needs)
                args.depends.emplace_back(indices[entry.m_Name], indices[needed]);
        // Turns sprite to atlas around into atlas to sprites. The views point to the keys of
        // m_Atlases, which no longer change.
        std::map<std::string, std::vector<std::string_view>> atlases;
        for (auto& [sprite, atlas] : m_Atlases)
            atlases[atlas].push_back(sprite);
        for (auto& [name, sprites] : atlases)
            args.atlas.push_back({name, sprites});

        std::string reason;
        auto manifest = ABManifest::Make(std::move(args), &reason);
        if (!manifest)
            throw ContentError(reason);
        // Compares what the manifest gives back with what was put in. A need that it does not
        // return is taken for part of a circle, which no order of loading could satisfy. The
        // shader bundle is left out of this.
        for (const ContentEntry& entry : m_Content.m_Entries) {
            auto kept = manifest->GetDepend(entry.m_Name);
            for (const std::string& needed : entry.m_Needs)
                if (needed != ResourceConfig::s_ShaderABName &&
                    std::find(kept.begin(), kept.end(), needed) == kept.end())
                    throw ContentError("The bundles " + entry.m_Name + " and " + needed +
                                       " need each other, maybe through others: " + WhyNeeded(entry.m_Name, needed));
        }
        m_Content.m_Manifest = manifest->ToString();
    }

    // Finds the first reference that made the one entry need the other, so that the complaint
    // about a circle names a place to cut it. Connect leaves m_References whole for this.
    std::string WhyNeeded(const std::string& entry, const std::string& needed)
    {
        for (const Reference& reference : m_References)
            if (reference.m_From == entry && m_Assets.contains(needed + "/" + Lower(reference.m_To.m_Name)))
                return Complaint(*reference.m_File, reference.m_To.m_Line, "it needs " + reference.m_To.m_Name);
        return "";
    }

    const std::vector<SourceFile>& m_Sources;
    // Stays null without a pack.json.
    const SourceFile* m_SettingsFile = nullptr;
    std::optional<AppConfigInfo> m_Configuration; // of the client, when it is there
    Content m_Content;
    std::map<std::pair<std::string, std::string>, std::vector<const SourceFile*>> m_Bundles; // by language and name
    std::map<std::string, const SourceFile*> m_Names, m_OfPackage;        // of the entries, and beside them
    // Holds bundled and loose files alike, as they share their names within a language; m_Assets
    // has the bundled ones only.
    std::map<std::string, std::map<std::string, Place>> m_Holders;        // by language: file to entry
    std::set<std::string> m_Assets;                                       // entry/file and entry/whole/path/in/it
    std::map<std::string, std::string> m_Atlases;                         // sprite to atlas
    std::map<std::string, std::vector<const SourceFile*>> m_PanelBundles; // by name
    // Language and file of each texture that is not common.
    std::vector<std::pair<std::string, const SourceFile*>> m_PicturesOfLanguages;
    // In lower case, each asset under all the names that a reference may use.
    std::set<std::string> m_BuiltIn;
    // One machine for all scripts that are checked.
    tessel::LuaState m_Lua;
    std::vector<Reference> m_References;
};

} // namespace

// The forms of the settings and of the configuration have to be described before the maker reads
// either.
Content Content::Make(const std::vector<SourceFile>& sources)
{
    DescribeContentSettings();
    DescribeAppConfigInfo();
    return ContentMaker(sources).Make();
}

// Reads all files below the folder as if they lay in place: with "bundles/" as place,
// shop/coin.png becomes bundles/shop/coin.png. The first file that cannot be read ends it.
std::vector<SourceFile> Content::ReadFolder(const std::string& folder, const std::string& place)
{
    // Takes slashes off the end; from an empty place, or one of slashes only, nothing remains,
    // because npos + 1 is 0.
    const std::string before = place.substr(0, place.find_last_not_of('/') + 1);
    std::vector<SourceFile> sources;
    for (const std::string& path : tessel::Files::List(folder)) {
        // The slash put in front lets a hidden name at the very top be found like one further
        // down.
        if (("/" + path).find("/.") != path.npos) // of an editor or the version control
            continue;
        std::string reason;
        auto bytes = tessel::Files::Read(folder + "/" + path, &reason);
        if (!bytes)
            throw ContentError(reason);
        sources.push_back({before.empty() ? path : before + "/" + path, std::move(*bytes), folder + "/" + path});
    }
    // The error code keeps is_directory from throwing, so a folder that cannot be looked at counts
    // as missing.
    if (std::error_code error; sources.empty())
        throw ContentError(std::filesystem::is_directory(folder, error) ? "there is nothing in the folder " + folder
                                                                        : "there is no folder " + folder);
    return sources;
}
