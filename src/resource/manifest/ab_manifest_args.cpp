/*
 * Turns the text of a manifest into an ABManifestArgs, or into a reason that names the line where
 * reading stopped. The text first moves into a shared ManifestEntries, because entry names, file
 * lists and sprites are views into it and not copies. ManifestReader then walks it once, front to
 * back, in the order of the format; a failed check throws, and Read turns that into an empty
 * result. Entries are read before dependencies, which are positions in the entry list and are
 * checked against its size.
 */
#include "src/resource/manifest/ab_manifest_args.h"

#include "src/resource/manifest/token_reader.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

namespace {

// Every item that was counted must begin before the end: then a count can't outgrow the bytes that are there.
class ManifestReader {
public:
    explicit ManifestReader(std::string_view text) : m_Text(text), m_In(text) {}

    std::string Line() const // of the last token
    {
        const size_t end = std::min(std::max<size_t>(m_In.Offset(), 1) - 1, m_Text.size());
        return std::to_string(1 + std::count(m_Text.begin(), m_Text.begin() + end, '\n'));
    }

    ABManifestArgs ReadAll()
    {
        m_Args.version = m_In.ReadUntil();
        for (int32_t left = CountLanguages(); left > 0; --left) {
            m_Args.languages.emplace_back(Text('*'));
            Number('*', '\n');
        }
        for (int32_t left = CountLanguages(); left > 0; --left)
            m_Args.curLanguages.emplace_back(Text('*'));
        // The total only reserves room. How many entries are read is decided by the count in front
        // of each language's block.
        m_Args.entries->m_FileMetas.reserve(Room(Number('\n'), kSmallestEntry));
        for (size_t language = 0; language < m_Args.languages.size(); ++language) {
            // Blocks must follow the order of the language list, since an entry keeps only the
            // position of its language.
            Check(Text('\n') == m_Args.languages[language], "here begins another language");
            for (int32_t left = Number('\n'); left > 0; --left)
                m_Args.entries->m_FileMetas.push_back(Entry(static_cast<uint8_t>(language)));
        }
        ReadDepends();
        Number('\n');
        m_Args.name2pathn = Room(Number('\n'), 2);
        for (int32_t left = Number('\n'); left > 0; --left) {
            auto& atlas = m_Args.atlas.emplace_back();
            atlas.name = Text(':');
            for (int32_t sprites = Number('*'); sprites > 0; --sprites)
                atlas.sprites.push_back(Text('*'));
            EndLine();
            m_Args.totalPng += atlas.sprites.size();
        }
        return std::move(m_Args);
    }

private:
    static constexpr size_t kSmallestEntry = 10; // "a||0||0|0\n"

    static void Check(bool good, const char* what)
    {
        if (!good)
            throw std::runtime_error(what);
    }
    int32_t Number(char stop) { return Number(stop, stop); }
    int32_t Number(char stop, char other)
    {
        Check(m_In.Left() > 0, "it is cut off");
        return m_In.ReadIntUntil(stop, other);
    }
    int32_t CountLanguages()
    {
        const int32_t count = Number('*');
        // That position is a uint8_t, so 256 languages, numbered 0 to 255, are the most that fit.
        Check(count > 0 && count <= 256, "its languages are no list");
        return count;
    }
    std::string_view Text(char stop)
    {
        Check(m_In.Left() > 0, "it is cut off");
        return m_In.ReadUntil(stop);
    }
    void EndLine()
    {
        if (!m_In.LineEnded())
            m_In.ReadUntil();
    }
    size_t Room(int32_t hint, size_t smallest) const
    {
        // A wrong count must not reserve huge memory: with 1,000 bytes left, a count of a million
        // makes room for 100 entries, and a negative one for none.
        return std::min<size_t>(std::max(hint, 0), m_In.Left() / smallest);
    }

    FileMeta Entry(uint8_t language)
    {
        const std::string_view name = Text('|');
        // The name becomes part of a path.
        Check(name.find_first_of(std::string_view("/\\\0", 3)) == name.npos, "the name is no file name");
        auto digest = MD5UInt::Parse(Text('|'));
        Check(digest.has_value(), "the digest has not 32 hexadecimal digits");
        FileMeta meta({name, *digest});
        const std::string_view length = Text('|');
        auto [rest, error] = std::from_chars(length.data(), length.data() + length.size(), meta.m_Len);
        // An empty field fails here, and so do digits with something behind them, such as "12x".
        Check(error == std::errc() && rest == length.data() + length.size(), "the length is no number");
        if (const std::string_view files = Text('|'); !files.empty()) {
            TokenReader in(files);
            const int32_t count = in.ReadIntUntil('*');
            // From "2*a.png*b.png" the count is 2 and the list "a.png*b.png", whose single star
            // makes two names. The minimum keeps substr from throwing when the offset lies past
            // the end.
            meta.m_Files = files.substr(std::min(in.Offset(), files.size()));
            Check(count == (meta.m_Files.empty() ? 0 : 1 + std::count(meta.m_Files.begin(), meta.m_Files.end(), '*')),
                  "there are more or fewer file names than counted");
        }
        meta.m_Offset = static_cast<uint8_t>(Number('|'));
        meta.m_flag = static_cast<uint16_t>(Number('|', '\n'));
        // When the flags ended the line there is no activity; reading on would take the next
        // entry's name for it.
        if (!m_In.LineEnded())
            meta.m_ActivityID = static_cast<uint16_t>(m_In.ReadIntUntil('|', '\n'));
        EndLine();
        meta.m_LanguageType = language;
        return meta;
    }

    void ReadDepends()
    {
        auto entry = [&](char stop, char other) {
            const int32_t index = Number(stop, other);
            Check(index >= 0 && size_t(index) < m_Args.entries->m_FileMetas.size(),
                  "there is no such entry to depend on");
            return static_cast<uint32_t>(index);
        };
        for (int32_t left = Number('\n'); left > 0; --left) {
            const uint32_t from = entry(':', ':');
            // "3:2*5*7" becomes the pairs (3, 5) and (3, 7).
            for (int32_t count = Number('*', '\n'); count > 0; --count)
                m_Args.depends.emplace_back(from, entry('*', '\n'));
            EndLine();
        }
    }

    std::string_view m_Text;
    TokenReader m_In;
    ABManifestArgs m_Args;
};

} // namespace

std::optional<ABManifestArgs> ABManifestArgs::Read(std::string text, std::string* reason)
{
    auto entries = std::make_shared<ManifestEntries>();
    entries->m_Text = std::move(text);
    ManifestReader reader(entries->m_Text);
    try {
        ABManifestArgs args = reader.ReadAll();
        // The list joins the object that owns the text, so whoever holds the entries also keeps
        // alive what their views point to.
        entries->m_FileMetas = std::move(args.entries->m_FileMetas);
        args.entries = std::move(entries);
        return args;
    } catch (const std::exception& error) {
        if (reason)
            *reason = "line " + reader.Line() + " of the manifest: " + error.what();
        return std::nullopt;
    }
}
