/*
 * Turns a line of the zip list into a ZipInfo and back; digest and length are required, while
 * unreadable flags or counts become 0.
 */
#include "src/hotupdate/firstapp/zip_info.h"

#include "engine/data/files.h"
#include "engine/data/text.h"

#include <charconv>

namespace HotUpdate {

namespace {
// The whole text must be a number that fits T: "12x", an empty text and, for uint8_t, "256" give
// none.
template <class T>
std::optional<T> Number(std::string_view text)
{
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(value) : std::nullopt;
}
} // namespace

std::shared_ptr<ZipInfo> ZipInfo::Parse(std::string_view line)
{
    std::vector<std::string> fields = tessel::Split(line, '|');
    // Missing fields become empty and extra ones are dropped.
    fields.resize(5);
    const auto md5 = MD5UInt::Parse(fields[1]);
    const auto length = Number<uint32_t>(fields[2]);
    // Tested behind an "@", as GetLongName places the name on the disk.
    if (!md5 || !length || !tessel::Files::SafeJoin("", "@" + fields[0]))
        return nullptr;
    return std::make_shared<ZipInfo>(fields[0], *md5, *length, Number<uint8_t>(fields[3]).value_or(0),
                                     Number<int32_t>(fields[4]).value_or(0));
}

std::string ZipInfo::ToString() const
{
    return tessel::Format("{0}|{1}|{2}|{3}|{4}", m_Name, m_Md5.ToString(), m_Len, int(m_Flag), m_FileCountInZip);
}

} // namespace HotUpdate
