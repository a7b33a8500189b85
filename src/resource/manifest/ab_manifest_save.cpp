// The client's own copy of the manifest: its text, the safe way onto the disk, and back.
#include "src/resource/manifest/ab_manifest.h"

#include "engine/core/clock.h"
#include "engine/data/cipher.h"
#include "engine/data/digest.h"
#include "engine/data/files.h"
#include "src/app/local_db.h"
#include "src/base/log/invoked.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/manifest/folder_check.h"
#include "src/resource/resource_lookup.h"
#include "src/resource/settings/localization.h"

#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <sys/stat.h>

using tessel::Files;

namespace {

class ManifestWriter {
public:
    explicit ManifestWriter(size_t room) { m_Text.reserve(room); }

    ManifestWriter& operator<<(std::string_view text)
    {
        m_Text += text;
        return *this;
    }
    ManifestWriter& operator<<(char c)
    {
        m_Text += c;
        return *this;
    }
    ManifestWriter& operator<<(size_t number)
    {
        char digits[20];
        m_Text.append(digits, std::to_chars(digits, std::end(digits), number).ptr);
        return *this;
    }
    void Digest(const MD5UInt& digest)
    {
        constexpr char kDigits[] = "0123456789abcdef";
        if (!digest.IsZero())
            for (uint8_t byte : digest.Bytes())
                *this << kDigits[byte >> 4] << kDigits[byte & 15];
    }
    void Flags(unsigned number) // readers of old expect two digits for zero
    {
        number ? *this << size_t(number) : *this << "00";
    }
    std::string Take() { return std::move(m_Text); }

private:
    std::string m_Text;
};

void Write(ManifestWriter& out, const FileMeta& meta)
{
    out << meta.LongNameCompose().Name << '|';
    out.Digest(meta.LongNameCompose().MD5UInt);
    out << '|' << size_t(meta.m_Len) << '|';
    if (!meta.m_Files.empty())
        out << size_t(1 + std::count(meta.m_Files.begin(), meta.m_Files.end(), '*')) << '*' << meta.m_Files;
    out << '|';
    out.Flags(meta.m_Offset);
    out << '|';
    out.Flags(meta.m_flag);
    out << '|';
    out.Flags(meta.m_ActivityID);
    out << '\n';
}

// Behind the text stands what other readers pass over: ListVersion, "|", and 8 digits, the CRC-32 of everything before
// the "|". Without them a single damaged byte could ask the server for files that never were, at every start.
void Seal(std::string& text, const std::string& listVersion)
{
    text += listVersion;
    char digits[10];
    std::snprintf(digits, sizeof digits, "|%08x", tessel::Digest::Crc32(text));
    text += digits;
}

bool TakeSeal(std::string& text, std::string& listVersion) // false: the text is damaged
{
    constexpr size_t kDigits = 8;
    const size_t bar = text.size() - std::min(text.size(), kDigits + 1);
    uint32_t crc = 0;
    const char *begin = text.data() + bar + 1, *end = text.data() + text.size();
    if (text.size() <= kDigits || text[bar] != '|' || std::from_chars(begin, end, crc, 16).ptr != end)
        return true; // it comes from the package, or from an older client
    if (tessel::Digest::Crc32({text.data(), bar}) != crc)
        return false;
    const size_t line = text.rfind('\n', bar) + 1;
    listVersion = text.substr(line, bar - line);
    text.resize(line);
    return true;
}

int64_t SettledBefore(const std::string& manifest) // what had not changed for a while when it was saved
{
    struct stat facts {};
    const bool isKnown = ::stat(manifest.c_str(), &facts) == 0 && facts.st_mtim.tv_sec <= std::time(nullptr);
    return isKnown ? facts.st_mtim.tv_sec - FolderCheck::kFlushed : 0; // else the phone's clock was wrong
}

} // namespace

std::shared_ptr<ABManifest> ABManifest::LoadLocal(const std::string& file)
{
    LogWrapper::LogDebug("CreateFromFile " + file);
    auto text = ResourceLookup::ReadFile(file);
    if (!text) {
        LogWrapper::LogError("LoadLocal file not exists " + file);
        return nullptr;
    }
    std::string reason = "it is damaged", listVersion;
    auto manifest = TakeSeal(*text, listVersion) ? ParseText(std::move(*text), &reason) : nullptr;
    if (!manifest) {
        LogWrapper::LogError(file + ": " + reason + "\n" + BaseUtil::Invoked::Stack());
        return nullptr;
    }
    if (!listVersion.empty())
        manifest->m_ListVersion = listVersion;
    manifest->m_Settled = SettledBefore(file);
    return manifest;
}

std::string ABManifest::ToString() const
{
    auto& metas = m_Index->m_Entries->m_FileMetas;
    ManifestWriter out(m_Index->m_Entries->m_Text.size() + 4096);
    out << m_Version << '\n' << m_Languages.size();
    for (const std::string& language : m_Languages)
        out << '*' << language << '*' << (language == Localization::s_DevelopLanguage ? "0" : "1000");
    out << '\n' << m_CurLanauages.size();
    for (const std::string& language : m_CurLanauages)
        out << '*' << language;
    out << '\n' << metas.size() << '\n';
    auto next = metas.begin();
    for (size_t i = 0; i < m_Languages.size(); ++i) {
        auto end = std::find_if(next, metas.end(), [&](const FileMeta& meta) { return meta.m_LanguageType != i; });
        out << m_Languages[i] << '\n' << size_t(end - next) << '\n';
        for (; next != end; ++next)
            Write(out, *next);
    }

    // The shader bundle is always open, so no dependency here. Other readers expect it at direct users of shaders.
    const FileMeta* shader = m_Index->Find(ResourceConfig::s_ShaderABName);
    auto usesShader = [&](size_t i) {
        const std::string_view name = metas[i].LongNameCompose().Name;
        return shader && m_Index->m_Depends.Of(i).empty() &&
               (name == "lodsetting_asset.bundle" || name == "csui_prefab.bundle" ||
                name.ends_with(ResourceConfig::s_FontABName));
    };
    size_t dependents = 0, depended = m_Index->m_Dependrs.CountNotEmpty();
    ManifestWriter lines(0);
    for (size_t i = 0; i < metas.size(); ++i) {
        const auto needs = m_Index->m_Depends.Of(i);
        if (usesShader(i))
            lines << i << ":1*" << m_Index->IndexOf(*shader) << '\n';
        else if (!needs.empty()) {
            lines << i << ':' << needs.size();
            for (uint32_t needed : needs)
                lines << '*' << size_t(needed);
            lines << '\n';
        } else
            continue;
        ++dependents;
    }
    out << dependents << '\n' << lines.Take() << depended << '\n' << m_Index->m_Name2path.size() << '\n';

    out << m_Index->m_Atlases.size() << '\n';
    for (auto& atlas : m_Index->m_Atlases) {
        out << atlas.name << ':' << atlas.sprites.size();
        for (std::string_view sprite : atlas.sprites)
            out << '*' << sprite;
        out << '\n';
    }
    return out.Take();
}

void ABManifest::SetDirty()
{
    if (m_Dirty == 0)
        m_Dirty = tessel::Clock::WallMilliseconds();
}

void ABManifest::Save()
{
    const int64_t now = tessel::Clock::WallMilliseconds();
    const int64_t passed = std::abs(now - m_Dirty); // the phone's clock may be set back
    if (ResourceConfig::s_ManifestNoSave || m_Dirty == 0 || passed < ResourceConfig::s_ManifestSaveTime)
        return;
    LogWrapper::LogError("-----------> [HotUpdateManager] ABManifest.Save,", m_Dirty, ",", now, ",", passed);
    SaveImmediately();
}

bool ABManifest::SaveImmediately()
{
    if (ResourceConfig::s_ManifestNoSave)
        return true;
    LogWrapper::LogDebug("ABManifest.SaveImmediately ");
    std::string reason;
    std::string text = ToString();
    Seal(text, m_ListVersion);
    if (!SaveFile(ResourceConfig::ManifestPath(), std::move(text), &reason)) {
        SetDirty(); // the next timed save tries again
        LogWrapper::LogError(reason + "\n" + BaseUtil::Invoked::Stack());
        return false;
    }
    m_Dirty = 0;
    return true;
}

bool ABManifest::SaveFile(const std::string& path, std::string contents, std::string* reason)
{
    tessel::Cipher::Encipher(ResourceConfig::s_LuaKey, contents.data(), contents.size());
    if (const auto saved = Files::Map(path); saved && saved->Bytes() == contents)
        return true; // a start with nothing new saves twice: it need not wait for the disk
    LogWrapper::LogDebug("SaveFile:" + path);
    // The copy's name is remembered first: should the process end and `path` be lost, start-up goes on from there.
    const std::string copy = path + std::to_string(tessel::Clock::WallMilliseconds() % 1000) + ".tmp";
    LocalDB::SetString(ResourceConfig::c_ManifestTmpDBKey, copy);
    if (Files::WriteAtomic(copy, contents, reason) && Files::MoveOver(copy, path, reason))
        return true;
    Files::Delete(copy);
    return false;
}
