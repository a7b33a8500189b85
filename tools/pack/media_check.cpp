/*
 * Proves that sound and movie files can be parsed, using the engine's own parsers, and turns a
 * failed parse into a ContentError. The suffix picks the parser. A cue sheet is the one kind that
 * needs a second file: it is parsed together with the wave bank of the same name, once for each
 * offered language in which clients would get this sheet. Versions finds the sheet and the bank
 * for a language among all the sources.
 */
#include "tools/pack/media_check.h"

#include "engine/audio/media_files.h"
#include "engine/data/text.h"
#include "src/resource/settings/localization.h"
#include "tools/pack/complaint.h"

#include <algorithm>
#include <map>

using tessel::Lower;

namespace {

// FailParsing has to throw, for the line after it dereferences the result. Further arguments, such
// as a sheet's wave bank, are handed on to the parser.
template <class File, class... A>
File Parse(const SourceFile& file, const A&... more)
{
    std::string reason;
    auto parsed = File::Parse(file.m_Bytes, reason, more...);
    if (!parsed)
        FailParsing(file, reason);
    return std::move(*parsed);
}

// A file under localization/en/ belongs to "en". Whatever lies elsewhere is the common version and
// counts as the development language.
std::string LanguageOf(const SourceFile& file)
{
    const auto folders = tessel::Split(file.m_Path, '/');
    return folders[0] == "localization" && folders.size() > 1 ? folders[1] : Localization::s_DevelopLanguage;
}

// The files of one name, by language. As for clients, their folders don't count.
class Versions {
public:
    // The name must come in lower case, since the paths are lowered before they are compared. For
    // a path shorter than the name the subtraction wraps around, but the size test fails before
    // the result is used. Of two files with one language, the first in the sources stays.
    Versions(const std::vector<SourceFile>& sources, const std::string& name)
    {
        for (const SourceFile& file : sources)
            if (const size_t at = file.m_Path.size() - name.size();
                file.m_Path.size() > name.size() && file.m_Path[at - 1] == '/' && Lower(file.m_Path.substr(at)) == name)
                m_Files.emplace(LanguageOf(file), &file);
    }
    const SourceFile* For(const std::string& language) const // its own goes before the common one
    {
        for (const std::string& from : {language, std::string(Localization::s_DevelopLanguage)})
            if (const auto found = m_Files.find(from); found != m_Files.end())
                return found->second;
        return nullptr;
    }

private:
    std::map<std::string, const SourceFile*> m_Files;
};

void CheckSheet(const SourceFile& sheet, const std::vector<SourceFile>& sources,
                const std::vector<std::string>& languages, std::vector<std::string>& warnings)
{
    const std::string name = Lower(sheet.m_Path.substr(sheet.m_Path.rfind('/') + 1));
    const Versions sheets(sources, name), banks(sources, name.substr(0, name.rfind('.')) + ".awb");
    // Without a bank the sheet is parsed against an empty one, so it passes only if it needs
    // nothing from a bank.
    const auto check = [&](const std::string& language) {
        const SourceFile* bank = banks.For(language);
        Parse<tessel::SheetFile>(sheet, bank ? Parse<tessel::WaveBankFile>(*bank) : tessel::WaveBankFile());
    };
    std::vector<std::string> faults;
    bool isHeard = false;
    // A language that has its own version of the sheet is left out, as that version is checked
    // when its own turn comes.
    for (const std::string& language : languages)
        if (sheets.For(language) == &sheet) {
            try {
                check(language);
                isHeard = true;
            } catch (const ContentError& error) {
                const SourceFile* bank = banks.For(language);
                faults.push_back(std::string(error.what()) + ": in \"" + language + "\", with " +
                                 (bank ? bank->Title() : "none") + ", the whole sheet is silent");
            }
        }
    // If the sheet works in no offered language, or none of them uses it, it is parsed again
    // outside the try block, so that an error now reaches the caller. The faults are added only
    // after this, as warnings for a sheet that got through.
    if (!isHeard)
        check(LanguageOf(sheet));
    warnings.insert(warnings.end(), faults.begin(), faults.end());
}

} // namespace

bool CheckMedia(const SourceFile& file, const std::vector<SourceFile>& sources,
                const std::vector<std::string>& languages, std::vector<std::string>& warnings)
{
    const std::string path = Lower(file.m_Path);
    if (path.ends_with(".acf"))
        Parse<tessel::ProjectFile>(file);
    else if (path.ends_with(".awb"))
        Parse<tessel::WaveBankFile>(file);
    else if (path.ends_with(".acb"))
        CheckSheet(file, sources, languages, warnings);
    else if (path.ends_with(".usme"))
        Parse<tessel::MovieFile>(file);
    else
        return false;
    return true;
}
