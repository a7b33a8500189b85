/*
 * Reads the middleware's JSON files into plain structs and reports the line of a field that does
 * not fit. Each Parse gives ParseWith a function that takes values through Fields; a misfit throws
 * a Fault, which ParseWith turns into an empty result and a reason. Lines are found by counting
 * the keys taken, so the order of reading matters. ReadMediaFile fetches the text from disk or
 * from the application package.
 */
#include "engine/audio/media_files.h"

#include "engine/assets/package_reader.h"
#include "engine/data/files.h"
#include "engine/data/json.h"
#include "engine/data/text.h"

#include <algorithm>
#include <set>

namespace tessel {

namespace {

constexpr int64_t kLongestMs = 24 * 3600 * 1000;
constexpr int64_t kHighestRate = 768'000;
// 86,400 seconds at 768,000 samples each make 66,355,200,000, which needs 64 bits.
constexpr int64_t kMostSamples = kLongestMs / 1000 * kHighestRate;

// Thrown by Fail and caught in ParseWith, so callers of Parse see only the reason.
struct Fault {
    std::string m_Reason;
};

// Takes the fields of a file in the order of its text, and throws a Fault with the line of one that does not fit.
class Fields {
public:
    // Only a view is kept: the text must outlive this object.
    explicit Fields(std::string_view text) : m_Text(text) {}

    const Map& Object(const Value& value, const char* what)
    {
        const Map* object = value.As<Map>();
        if (!object)
            Fail("", Format("{0} must be an object", what));
        return *object;
    }
    const List& Items(const Map& object, const char* key, bool required)
    {
        // Static because a reference to it is returned when an optional list is absent.
        static const List s_None;
        const Value* value = Take(object, key);
        // A value that is there must be a list; one that is absent is a fault only if required.
        if (value ? !value->As<List>() : required)
            Fail(key, Format("\"{0}\" must be a list", key));
        return value ? *value->As<List>() : s_None;
    }
    int64_t Whole(const Map& object, const char* key, int64_t least, int64_t most)
    {
        const Value* value = Take(object, key);
        const int64_t* number = value ? value->As<int64_t>() : nullptr;
        // A missing key has no place in the text, so its fault goes to the line of the key taken
        // last.
        if (!number || *number < least || *number > most)
            Fail(value ? key : "", Format("\"{0}\" must be a whole number from {1} to {2}", key, least, most));
        return *number;
    }
    const std::string& Text(const Map& object, const char* key)
    {
        const Value* value = Take(object, key);
        if (!value || !value->As<std::string>())
            Fail(value ? key : "", Format("\"{0}\" must be a text", key));
        return *value->As<std::string>();
    }
    WaveInfo Wave(const Map& object)
    {
        const int64_t samples = Whole(object, "Samples", 0, kMostSamples);
        // A wave may have no samples, but its rate is at least 1, so samples can be divided by it.
        return {samples, Whole(object, "Rate", 1, kHighestRate)};
    }

    // At the line where `key` was last taken; without a key, where any was.
    [[noreturn]] void Fail(const std::string& key, const std::string& what)
    {
        const std::string& at = key.empty() ? m_LastKey : key;
        const std::string quoted = '"' + at + '"';
        size_t offset = 0;
        // Each round moves to the next occurrence of the quoted key. If "Name" was taken twice,
        // the second round stops at the second "Name", and the line breaks before it give the
        // line.
        for (int i = 0; i < m_Taken[at]; ++i)
            if (size_t next = m_Text.find(quoted, offset); next != m_Text.npos)
                offset = next + 1;
        throw Fault{Format("line {0}: {1}", 1 + std::ranges::count(m_Text.substr(0, offset), '\n'), what)};
    }

private:
    const Value* Take(const Map& object, const char* key)
    {
        const Value* value = object.Find(key);
        // Only keys that exist are counted, to keep the count in step with the text. A key read
        // without Take must not be named to Fail, as its count would be too low.
        if (value)
            ++m_Taken[m_LastKey = key];
        return value;
    }

    std::string_view m_Text;
    std::map<std::string, int> m_Taken; // parsed values have no places: the n-th key taken is the n-th in the text
    std::string m_LastKey;
};

template <class File, class Fill>
std::optional<File> ParseWith(std::string_view text, std::string& reason, Fill fill)
{
    // Broken JSON gets its reason from the parser; from here on, reasons come from a Fault.
    const auto root = Json::Parse(text, &reason);
    if (!root)
        return std::nullopt;
    try {
        Fields fields(text);
        File file;
        // A throw in here discards the half-filled file, so callers get a whole one or none.
        fill(file, fields, fields.Object(*root, "the file"));
        return file;
    } catch (const Fault& fault) {
        reason = fault.m_Reason;
        return std::nullopt;
    }
}

// Settles the wave in three steps, each overriding the one before: one derived from the length,
// the cue's own, and the bank's if the cue is streamed.
CueInfo ReadCue(Fields& fields, const Map& object, const WaveBankFile& bank)
{
    CueInfo cue;
    cue.m_Name = fields.Text(object, "Name");
    cue.m_LengthMs = fields.Whole(object, "LengthMs", 1, kLongestMs);
    // 250 ms become 250 samples at 1000 a second, which again last 250 ms.
    cue.m_Wave = WaveInfo{cue.m_LengthMs, 1000};
    if (const Value* wave = object.Find("Wave"))
        cue.m_Wave = fields.Wave(fields.Object(*wave, "\"Wave\""));
    if (const Value* streamed = object.Find("Streamed"); streamed && streamed->To<bool>()) {
        const auto wave = bank.m_Waves.find(cue.m_Name);
        // Fail does not return, so the iterator is valid below.
        if (wave == bank.m_Waves.end())
            fields.Fail("Name", "the cue \"" + cue.m_Name + "\" is streamed, but no wave bank has it");
        cue.m_Wave = wave->second;
    }
    return cue;
}

} // namespace

std::optional<ProjectFile> ProjectFile::Parse(std::string_view text, std::string& reason)
{
    return ParseWith<ProjectFile>(text, reason, [](ProjectFile& file, Fields& fields, const Map& root) {
        for (const Value& control : fields.Items(root, "Controls", true)) {
            // An item of this list has no key of its own, so the fault points at "Controls".
            if (!control.As<std::string>())
                fields.Fail("Controls", "every control must be a text");
            file.m_Controls.push_back(*control.As<std::string>());
        }
    });
}

std::optional<WaveBankFile> WaveBankFile::Parse(std::string_view text, std::string& reason)
{
    return ParseWith<WaveBankFile>(text, reason, [](WaveBankFile& file, Fields& fields, const Map& root) {
        for (const Value& item : fields.Items(root, "Waves", true)) {
            const Map& object = fields.Object(item, "a wave");
            const std::string& name = fields.Text(object, "Name");
            // emplace keeps the first wave of a name. By now "Rate" was taken last, so "Name" is
            // given to place the fault at the second wave's name.
            if (!file.m_Waves.emplace(name, fields.Wave(object)).second)
                fields.Fail("Name", "the wave \"" + name + "\" is there twice");
        }
    });
}

std::optional<SheetFile> SheetFile::Parse(std::string_view text, std::string& reason, const WaveBankFile& bank)
{
    return ParseWith<SheetFile>(text, reason, [&](SheetFile& file, Fields& fields, const Map& root) {
        std::set<std::string> names;
        for (const Value& item : fields.Items(root, "Cues", true)) {
            // The reference holds until the next round's emplace_back, which may move the cues.
            const CueInfo& cue = file.m_Cues.emplace_back(ReadCue(fields, fields.Object(item, "a cue"), bank));
            if (!names.insert(cue.m_Name).second)
                fields.Fail("Name", "the cue \"" + cue.m_Name + "\" is there twice");
        }
    });
}

std::optional<MovieFile> MovieFile::Parse(std::string_view text, std::string& reason)
{
    return ParseWith<MovieFile>(text, reason, [](MovieFile& file, Fields& fields, const Map& root) {
        // Taken before the subtitles, whose ranges depend on it.
        file.m_LengthMs = fields.Whole(root, "LengthMs", 1, kLongestMs);
        for (const Value& item : fields.Items(root, "Subtitles", false)) {
            const Map& object = fields.Object(item, "a subtitle");
            Subtitle& subtitle = file.m_Subtitles.emplace_back();
            subtitle.m_Channel = static_cast<int>(fields.Whole(object, "Channel", 0, kChannels - 1));
            // With a length of 4000, FromMs may be 0 to 3999. A FromMs of 500 then allows a ToMs
            // of 501 to 4000, so every subtitle lasts at least 1 ms.
            subtitle.m_FromMs = fields.Whole(object, "FromMs", 0, file.m_LengthMs - 1);
            subtitle.m_ToMs = fields.Whole(object, "ToMs", subtitle.m_FromMs + 1, file.m_LengthMs);
            subtitle.m_Text = fields.Text(object, "Text");
        }
    });
}

std::optional<std::string> ReadMediaFile(const std::string& path, std::string& reason)
{
    if (path.starts_with('/'))
        return Files::Read(path, &reason);
    const int64_t length = PackageReader::GetLength(path);
    // A negative length means no such file; 0 is an empty file and goes on.
    if (length < 0) {
        reason = "the application package has no file \"" + path + "\"";
        return std::nullopt;
    }
    // ReadAsset fills the string's own buffer, so it must have its full size beforehand.
    std::string text(length, '\0');
    PackageReader::ReadAsset(path, text.data(), length);
    return text;
}

} // namespace tessel
