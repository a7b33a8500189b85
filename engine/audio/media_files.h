// The files of the sound middleware: small JSON texts that say what a recording would be like.
//
//   .acf   { "Controls": ["intensity"] }
//   .acb   { "Cues": [ { "Name": "click", "LengthMs": 250, "Wave": { "Samples": 11025, "Rate": 44100 } },
//                      { "Name": "song", "LengthMs": 60000, "Streamed": true } ] }
//   .awb   { "Waves": [ { "Name": "song", "Samples": 2646000, "Rate": 44100 } ] }
//   .usme  { "LengthMs": 4000, "Subtitles": [ { "Channel": 2, "FromMs": 500, "ToMs": 1500, "Text": "Hello" } ] }
//
// A streamed cue has its wave in the bank of the same name; one with neither has a wave of its length.
// Every Parse gives none for a faulty text, with a reason that begins "line 3: ".
#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tessel {

struct WaveInfo {
    int64_t m_Samples = 0;
    int64_t m_Rate = 0; // samples a second
};

struct CueInfo {
    std::string m_Name;
    int64_t m_LengthMs = 0;
    std::optional<WaveInfo> m_Wave;
};

struct ProjectFile {
    static std::optional<ProjectFile> Parse(std::string_view text, std::string& reason);
    std::vector<std::string> m_Controls;
};

struct WaveBankFile {
    static std::optional<WaveBankFile> Parse(std::string_view text, std::string& reason);
    std::map<std::string, WaveInfo> m_Waves;
};

struct SheetFile {
    // The streamed cues get their waves from `bank`; one that it lacks is a fault.
    static std::optional<SheetFile> Parse(std::string_view text, std::string& reason, const WaveBankFile& bank);
    std::vector<CueInfo> m_Cues;
};

struct MovieFile {
    static constexpr int kChannels = 9;
    struct Subtitle {
        int m_Channel;
        int64_t m_FromMs, m_ToMs;
        std::string m_Text;
    };
    static std::optional<MovieFile> Parse(std::string_view text, std::string& reason);
    int64_t m_LengthMs = 0;
    std::vector<Subtitle> m_Subtitles;
};

// A path that is not rooted names a file of the application package.
std::optional<std::string> ReadMediaFile(const std::string& path, std::string& reason);

// The reason names the file.
template <class File, class... A>
std::optional<File> LoadMediaFile(const std::string& path, std::string& reason, const A&... more)
{
    const auto text = ReadMediaFile(path, reason);
    auto file = text ? File::Parse(*text, reason, more...) : std::nullopt;
    if (text && !file)
        reason = path + ", " + reason;
    return file;
}

} // namespace tessel
