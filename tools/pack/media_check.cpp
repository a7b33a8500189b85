#include "tools/pack/media_check.h"

#include "engine/audio/media_files.h"
#include "engine/data/text.h"
#include "tools/pack/complaint.h"

using tessel::Lower;

namespace {

template <class File, class... A>
File Parse(const SourceFile& file, const A&... more)
{
    std::string reason;
    auto parsed = File::Parse(file.m_Bytes, reason, more...);
    if (!parsed)
        FailParsing(file, reason);
    return std::move(*parsed);
}

tessel::WaveBankFile WaveBankBeside(const SourceFile& sheet, const std::vector<SourceFile>& sources)
{
    const std::string path = Lower(sheet.m_Path.substr(0, sheet.m_Path.rfind('.')) + ".awb");
    for (const SourceFile& file : sources)
        if (Lower(file.m_Path) == path)
            return Parse<tessel::WaveBankFile>(file);
    return {};
}

} // namespace

void CheckMedia(const SourceFile& file, const std::vector<SourceFile>& sources)
{
    const std::string path = Lower(file.m_Path);
    if (path.ends_with(".acf"))
        Parse<tessel::ProjectFile>(file);
    else if (path.ends_with(".awb"))
        Parse<tessel::WaveBankFile>(file);
    else if (path.ends_with(".acb"))
        Parse<tessel::SheetFile>(file, WaveBankBeside(file, sources));
    else if (path.ends_with(".usme"))
        Parse<tessel::MovieFile>(file);
}
