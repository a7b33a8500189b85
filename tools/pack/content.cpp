#include "tools/pack/content.h"

#include "engine/assets/pack_file.h"
#include "engine/data/cipher.h"
#include "engine/data/files.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/lua/lua_state.h"
#include "src/app/app_config_info.h"
#include "src/app/version.h"
#include "src/resource/manifest/ab_manifest.h"
#include "src/resource/settings/localization.h"
#include "tools/pack/asset_source.h"
#include "tools/pack/media_check.h"
#include "tools/pack/panel_bundle.h"

#include <algorithm>
#include <map>

using tessel::Lower;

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

std::string FileName(const std::string& path)
{
    return path.substr(path.rfind('/') + 1);
}

bool Fits(const std::string& pattern, const std::string& name)
{
    if (pattern == "*")
        return true;
    if (pattern.starts_with('*'))
        return name.ends_with(pattern.substr(1));
    return pattern.ends_with('*') ? name.starts_with(pattern.substr(0, pattern.size() - 1)) : name == pattern;
}

class ContentMaker {
public:
    explicit ContentMaker(const std::vector<SourceFile>& sources) : m_Sources(sources) {}

    Content Make()
    {
        for (const SourceFile& file : m_Sources)
            if (file.m_Path == "pack.json")
                ReadSettings(file);
        for (const SourceFile& file : m_Sources)
            Sort(file);
        for (auto& [key, files] : m_Bundles)
            MakeBundle(key.first, key.second, files);
        for (auto& [name, files] : m_PanelBundles)
            m_Content.m_PackageFiles.push_back(
                {tessel::AssetKind::Any, "QOVAGameNative/android_" + name + ".assetbundle", MakePanelBundle(files)});
        Connect();
        std::stable_sort(m_Content.m_Entries.begin(), m_Content.m_Entries.end(),
                         [&](auto& a, auto& b) { return PlaceOf(a.m_Language) < PlaceOf(b.m_Language); });
        MakeManifest();
        return std::move(m_Content);
    }

private:
    struct Reference {
        std::string m_From; // entry
        std::string m_Path;
        AssetReference m_To;
    };

    // A misspelt setting would send files to the wrong place.
    static void CheckFields(const SourceFile& file, const char* type, const tessel::Value& settings)
    {
        const auto fields = settings.To<tessel::Map>();
        for (auto& [name, value] : fields.Entries()) {
            if (!tessel::Type::Find(type)->FindField(name))
                FailAt(file.m_Path, LineOf(file.m_Bytes, name), "there is no setting \"" + name + "\"");
            if (name == "Entries")
                for (const tessel::Value& rule : value.To<tessel::List>())
                    CheckFields(file, "EntryRule", rule);
        }
    }

    void ReadSettings(const SourceFile& file)
    {
        std::string reason;
        auto settings = tessel::Json::Read<ContentSettings>(file.m_Bytes, &reason);
        if (!settings)
            FailParsing(file, reason);
        CheckFields(file, "ContentSettings", *tessel::Json::Parse(file.m_Bytes));
        m_Content.m_Settings = std::move(*settings);
        if (m_Content.m_Settings.Languages.empty())
            FailAt(file.m_Path, LineOf(file.m_Bytes, "Languages"), "no language is on offer");
        for (const EntryRule& rule : m_Content.m_Settings.Entries)
            if (rule.Place != "Package" && rule.Place != "Expansion" && rule.Place != "Zips" && rule.Place != "Server")
                FailAt(file.m_Path, LineOf(file.m_Bytes, rule.Place),
                       "\"" + rule.Place + "\" is no place: Package, Expansion, Zips or Server");
        for (const std::string& version : {m_Content.m_Settings.AppVersion, m_Content.m_Settings.ResVersion})
            try {
                Version::Parse(version);
            } catch (const std::invalid_argument&) {
                FailAt(file.m_Path, LineOf(file.m_Bytes, version),
                       "\"" + version + "\" is no version: two to four numbers with dots");
            }
    }

    size_t PlaceOf(const std::string& language) const
    {
        auto& languages = m_Content.m_Settings.Languages;
        return language == Localization::s_DevelopLanguage
                   ? 0
                   : 1 + (std::find(languages.begin(), languages.end(), language) - languages.begin());
    }

    void Sort(const SourceFile& file)
    {
        std::string language = Localization::s_DevelopLanguage, path = file.m_Path;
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
        if (take("builtin/")) {
            AssetSource asset(file);
            for (const std::string& name : {path, FileName(path), path.substr(0, path.rfind('.'))})
                m_BuiltIn.insert(Lower(name));
            for (auto& reference : asset.m_References)
                m_References.push_back({"", file.m_Path, std::move(reference)});
            return m_Content.m_PackageFiles.push_back({asset.m_Kind, path, std::move(asset.m_Bytes)});
        }
        if (take("gamenative/")) {
            if (path.find('/') == path.npos)
                FailAt(file.m_Path, 0, "the folder gamenative holds one folder for each bundle");
            return m_PanelBundles[path.substr(0, path.find('/'))].push_back(&file);
        }
        if (take("localization/")) {
            language = path.substr(0, path.find('/'));
            if (PlaceOf(language) > m_Content.m_Settings.Languages.size())
                FailAt(file.m_Path, 0, "the language \"" + language + "\" is not on offer in pack.json");
            path.erase(0, language.size() + 1);
        }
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
            FailAt(file.m_Path, 0,
                   "it lies in no folder whose meaning is known: builtin, bundles/<name>, files, config, lua, "
                   "gamenative/<name>, localization/<language>");
    }

    void AddConfiguration(const SourceFile& file)
    {
        std::string reason, bytes = file.m_Bytes;
        if (!tessel::Json::Read<AppConfigInfo>(bytes, &reason))
            FailParsing(file, reason);
        tessel::Cipher::Encipher(ResourceConfig::s_LuaKey, bytes.data(), bytes.size());
        m_Content.m_PackageFiles.push_back({tessel::AssetKind::Any, file.m_Path, std::move(bytes)});
    }

    enum class Loose { Plain, Config, Lua, ConfigLua }; // all but the first are enciphered
    void AddLoose(const SourceFile& file, const std::string& language, Loose kind)
    {
        const bool isLua = kind == Loose::Lua || kind == Loose::ConfigLua;
        std::string name = Lower(FileName(file.m_Path)), bytes = file.m_Bytes;
        if (isLua) {
            if (!name.ends_with(".lua"))
                FailAt(file.m_Path, 0, "the folder lua holds scripts only");
            CheckScript(m_Lua, file);
            name += 'c';
        }
        if (kind == Loose::Plain)
            CheckMedia(file, m_Sources);
        else
            tessel::Cipher::Encipher(ResourceConfig::s_LuaKey, bytes.data(), bytes.size());
        std::vector<std::string> names{name};
        if (kind == Loose::Lua && !file.m_Path.ends_with("lua/" + FileName(file.m_Path)))
            names.push_back(Lower(file.m_Path)); // so that "requireall" can leave its folder out
        AddEntry(name, language, std::move(names), std::move(bytes), file.m_Path).m_IsLua = kind == Loose::Lua;
    }

    void MakeBundle(const std::string& language, const std::string& name, const std::vector<const SourceFile*>& files)
    {
        const std::string folder = "bundles/" + name + "/";
        const std::string entryName = Lower(name) + (name == ResourceConfig::s_ShaderABName ? "" : ".bundle");
        std::vector<AssetSource> assets;
        std::vector<std::string> names;
        std::vector<tessel::PackEntry> packed;
        assets.reserve(files.size());
        for (const SourceFile* file : files) {
            auto& asset = assets.emplace_back(*file);
            names.push_back(Lower(FileName(file->m_Path)));
            const std::string_view path =
                std::string_view(file->m_Path).substr(file->m_Path.find(folder) + folder.size());
            packed.push_back({asset.m_Kind, path, asset.m_Bytes});
            for (const std::string& known : {Lower(path), names.back()})
                m_Assets.insert(Localized(language, entryName) + "/" + known);
            for (auto& reference : asset.m_References)
                m_References.push_back({Localized(language, entryName), file->m_Path, std::move(reference)});
            for (auto& sprite : asset.m_Sprites) {
                CheckName(sprite.m_Name, file->m_Path, sprite.m_Line);
                auto& atlas = m_Atlases[sprite.m_Name];
                if (!atlas.empty() && atlas != names.back())
                    FailAt(file->m_Path, sprite.m_Line,
                           "the sprite \"" + sprite.m_Name + "\" is in " + atlas + " already");
                atlas = names.back();
            }
        }
        const size_t offset = RuleFor(Localized(language, entryName)).Offset;
        AddEntry(entryName, language, std::move(names), std::string(offset, '\0') + tessel::PackFile::Write(packed),
                 files[0]->m_Path)
            .m_IsBundle = true;
    }

    static std::string Localized(const std::string& language, const std::string& name)
    {
        return language == Localization::s_DevelopLanguage ? name : language + "_" + name;
    }

    EntryRule RuleFor(const std::string& name) const
    {
        EntryRule found;
        for (const EntryRule& rule : m_Content.m_Settings.Entries)
            if (Fits(rule.Name, name))
                found = rule;
        return found;
    }

    static void CheckName(const std::string& name, const std::string& path, int line = 0) // the manifest's separators
    {
        if (name.find_first_of("|*:\\\r\n") != name.npos)
            FailAt(path, line, "no name may hold | * : \\ or a line end");
    }

    ContentEntry& AddEntry(const std::string& name, const std::string& language, std::vector<std::string> files,
                           std::string bytes, const std::string& path)
    {
        ContentEntry entry;
        entry.m_Name = Localized(language, name);
        entry.m_Language = language;
        entry.m_Rule = RuleFor(entry.m_Name);
        entry.m_Md5 = MD5UInt(tessel::Digest::Md5Of(bytes));
        entry.m_Bytes = std::move(bytes);
        CheckName(entry.m_Name, path);
        if (entry.m_Rule.Place == "Zips" && entry.m_Rule.Necessary)
            m_Content.m_Warnings.push_back(entry.m_Name + " would be fetched twice, singly and in " + entry.m_Rule.Zip +
                                           ".zip: say \"Necessary\": false in its rule");
        if (!m_Names.insert(entry.m_Name).second)
            FailAt(path, 0, "there is another " + entry.m_Name);
        for (const std::string& file : files) {
            CheckName(file, path);
            if (auto [place, isNew] = m_Holders[language].emplace(file, entry.m_Name); !isNew)
                FailAt(path, 0,
                       "\"" + file + "\" is in " + place->second + " already: names count without their folder");
        }
        entry.m_Files = std::move(files);
        return m_Content.m_Entries.emplace_back(std::move(entry));
    }

    // What an asset refers to: its own language's files go first.
    std::string HolderOf(const std::string& file, const std::string& language)
    {
        for (const std::string& from : {language, std::string(Localization::s_DevelopLanguage)})
            if (auto found = m_Holders[from].find(file); found != m_Holders[from].end())
                return found->second;
        return "";
    }

    void Connect()
    {
        std::map<std::string, ContentEntry*> entries;
        for (ContentEntry& entry : m_Content.m_Entries)
            entries[entry.m_Name] = &entry;
        for (auto& [from, path, to] : m_References) {
            const std::string name = Lower(to.m_Name);
            std::string holder = from.empty() ? "" : HolderOf(FileName(name), entries[from]->m_Language);
            // Clients find neither a loose file so, nor one by a folder that it does not lie in.
            if (!m_Assets.contains(holder + "/" + name))
                holder.clear();
            if (holder.empty() && !m_BuiltIn.contains(name))
                FailAt(path, to.m_Line, "there is no asset \"" + to.m_Name + "\"");
            if (!holder.empty() && holder != from)
                entries[from]->m_Needs.insert(holder);
        }
    }

    void MakeManifest()
    {
        ABManifestArgs args;
        args.version = m_Content.m_Settings.ResVersion;
        args.curLanguages = m_Content.m_Settings.Languages;
        args.languages = args.curLanguages;
        std::erase(args.languages, Localization::s_DevelopLanguage);
        args.languages.insert(args.languages.begin(), Localization::s_DevelopLanguage);
        std::map<std::string, uint32_t> indices;
        std::vector<std::string> files(m_Content.m_Entries.size()); // the manifest borrows its texts
        for (const ContentEntry& entry : m_Content.m_Entries) {
            const auto index = static_cast<uint32_t>(indices.size());
            indices[entry.m_Name] = index;
            for (const std::string& file : entry.m_Files)
                files[index] += (files[index].empty() ? "" : "*") + file;
            FileMeta& meta = args.entries->m_FileMetas.emplace_back(LongNameCompose{entry.m_Name, entry.m_Md5});
            meta.m_Files = files[index];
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
        for (const ContentEntry& entry : m_Content.m_Entries)
            for (const std::string& needed : entry.m_Needs)
                args.depends.emplace_back(indices[entry.m_Name], indices[needed]);
        std::map<std::string, std::vector<std::string_view>> atlases;
        for (auto& [sprite, atlas] : m_Atlases)
            atlases[atlas].push_back(sprite);
        for (auto& [name, sprites] : atlases)
            args.atlas.push_back({name, sprites});

        std::string reason;
        auto manifest = ABManifest::Make(std::move(args), &reason);
        if (!manifest)
            throw ContentError(reason);
        for (const ContentEntry& entry : m_Content.m_Entries) {
            auto kept = manifest->GetDepend(entry.m_Name);
            for (const std::string& needed : entry.m_Needs)
                if (needed != ResourceConfig::s_ShaderABName &&
                    std::find(kept.begin(), kept.end(), needed) == kept.end())
                    throw ContentError("The bundles " + entry.m_Name + " and " + needed +
                                       " need each other, maybe through others");
        }
        m_Content.m_Manifest = manifest->ToString();
    }

    const std::vector<SourceFile>& m_Sources;
    Content m_Content;
    std::map<std::pair<std::string, std::string>, std::vector<const SourceFile*>> m_Bundles; // by language and name
    std::set<std::string> m_Names;                                                           // of the entries
    std::map<std::string, std::map<std::string, std::string>> m_Holders;  // by language: file to entry
    std::set<std::string> m_Assets;                                       // entry/file and entry/whole/path/in/it
    std::map<std::string, std::string> m_Atlases;                         // sprite to atlas
    std::map<std::string, std::vector<const SourceFile*>> m_PanelBundles; // by name
    std::set<std::string> m_BuiltIn;
    tessel::LuaState m_Lua;
    std::vector<Reference> m_References;
};

} // namespace

Content Content::Make(const std::vector<SourceFile>& sources)
{
    DescribeContentSettings();
    DescribeAppConfigInfo();
    return ContentMaker(sources).Make();
}

std::vector<SourceFile> Content::ReadFolder(const std::string& folder, const std::string& place)
{
    std::vector<SourceFile> sources;
    for (const std::string& path : tessel::Files::List(folder)) {
        if (("/" + path).find("/.") != path.npos) // of an editor or the version control
            continue;
        std::string reason;
        auto bytes = tessel::Files::Read(folder + "/" + path, &reason);
        if (!bytes)
            throw ContentError(reason);
        sources.push_back({place.empty() ? path : place + "/" + path, std::move(*bytes)});
    }
    if (sources.empty())
        throw ContentError("there is nothing in the folder " + folder);
    return sources;
}
