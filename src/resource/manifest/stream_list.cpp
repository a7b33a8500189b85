/*
 * Reads the package's list into versions and a set of files. The object owns the text and the set
 * points into it, so the text must stay unchanged.
 */
#include "src/resource/manifest/stream_list.h"

#include "src/base/log/log_wrapper.h"
#include "src/resource/manifest/token_reader.h"

#include <algorithm>

std::shared_ptr<const StreamList> StreamList::Parse(std::string text)
{
    auto list = std::make_shared<StreamList>();
    list->m_Text = std::move(text);
    TokenReader in(list->m_Text);
    // What is no number reads as 0 and ends here too, with null.
    int32_t left = in.ReadIntUntil('\n');
    if (left <= 0) {
        LogWrapper::LogDebug("streamlist format error, first is total num");
        return nullptr;
    }
    // A reader of its own keeps missing fields empty instead of taking them from the next line.
    TokenReader versions(in.ReadUntil());
    list->m_AppVersion = versions.ReadUntil(';');
    list->m_ResVersion = versions.ReadUntil(';');
    list->m_HasFirstAppZips = versions.ReadUntil(';') == "1";
    list->m_SkerryAppVersion = versions.ReadUntil(';');
    list->m_BuildNumber = in.ReadUntil();
    constexpr size_t kSmallestLine = 2;
    // The number comes from the text and may be far too high: with 40 characters left, no more
    // than 20 places are reserved.
    list->m_Files.reserve(std::min<size_t>(left, in.Left() / kSmallestLine));
    // The versions and the build number are two of the lines counted, so 7 leaves 5 files. A bad
    // line counts as well.
    for (left -= 2; left > 0 && in.Left() > 0; --left) {
        const std::string_view line = in.ReadUntil();
        if (auto file = LongNameCompose::MakeFromString(line))
            list->m_Files.insert(*file);
        else
            LogWrapper::LogError("The list of packaged files names no digest in \"" + std::string(line) + "\"");
    }
    return list;
}

bool StreamList::HasName(std::string_view name) const
{
    return std::ranges::any_of(m_Files, [name](const LongNameCompose& file) { return file.Name == name; });
}
