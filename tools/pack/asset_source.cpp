/*
 * Turns one source file into an asset for a bundle, choosing its kind by the suffix in lower case.
 * The constructor takes one of three ways: plain files keep their bytes and only pictures are
 * checked, a .wav is replaced by a short JSON text with its length, and other known suffixes must
 * parse as JSON, which is then searched for references, doubled keys and sprite names. Content
 * that cannot be used ends in an exception with file and line, while doubtful content adds a
 * warning and goes on. DoubledKey and CheckScript can also be called by themselves. Nothing is
 * shared between calls but the two constant suffix tables.
 */
#include "tools/pack/asset_source.h"

#include "engine/assets/image_file.h"
#include "engine/assets/texture.h"
#include "engine/data/digest.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/lua/lua_state.h"
#include "tools/pack/complaint.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <map>
#include <set>

using tessel::AssetKind, tessel::Value;

namespace {

// Kinds that are stored as they are, and those whose text is JSON.
const std::map<std::string_view, AssetKind> kPlain{
    {".txt", AssetKind::Text}, {".csv", AssetKind::Text},    {".json", AssetKind::Text},  {".bytes", AssetKind::Text},
    {".cfg", AssetKind::Text}, {".png", AssetKind::Texture}, {".jpg", AssetKind::Texture}};
// These files are also stored byte for byte; the difference to the plain ones is that they are
// parsed and searched first. A .wav is in neither table because its stored form has to be made.
const std::map<std::string_view, AssetKind> kJson{{".prefab", AssetKind::Template},
                                                  {".tessel", AssetKind::Scene},
                                                  {".asset", AssetKind::Data},
                                                  {".sprite", AssetKind::Sprite},
                                                  {".spriteatlas", AssetKind::Atlas},
                                                  {".mat", AssetKind::Material},
                                                  {".shader", AssetKind::Shader},
                                                  {".shadervariants", AssetKind::ShaderSet},
                                                  {".mesh", AssetKind::Mesh},
                                                  {".anim", AssetKind::Clip},
                                                  {".controller", AssetKind::Controller},
                                                  {".font", AssetKind::Font},
                                                  {".sound", AssetKind::Audio},
                                                  {".movie", AssetKind::Movie},
                                                  {".skeleton", AssetKind::Skeleton}};

// The dot stays and case does not matter: "ui/Shop.PNG" gives ".png". A name without a suffix
// gives an empty string, which is in neither table.
std::string SuffixOf(const std::string& path)
{
    return tessel::Lower(std::filesystem::path(path).extension().string());
}

// Walks lists and maps to any depth. A text under "asset" or "template" is a reference; anything
// else under these keys is searched further. A name that is used twice is collected twice, both
// times with the same line, as the line is looked up by the name alone.
void CollectReferences(const Value& value, std::string_view text, std::vector<AssetReference>& to)
{
    if (auto* list = value.As<tessel::List>())
        for (const Value& item : *list)
            CollectReferences(item, text, to);
    if (auto* map = value.As<tessel::Map>())
        for (auto& [key, item] : map->Entries()) {
            auto* name = key == "asset" || key == "template" ? item.As<std::string>() : nullptr;
            if (name)
                to.push_back({*name, LineOf(text, *name)});
            else
                CollectReferences(item, text, to);
        }
}

struct Wave {
    double m_Seconds;
    bool m_IsWhole; // else the file ends before its sound does
};

// Of a sound in the RIFF form: the data chunk's bytes by the bytes of a second.
Wave ReadWave(const SourceFile& file)
{
    const std::string& bytes = file.m_Bytes;
    // Gives 0 where fewer than four bytes are left, so a header that is cut short is never read
    // past the end.
    auto number = [&](size_t at) {
        uint32_t value = 0;
        if (at + sizeof value <= bytes.size())
            std::memcpy(&value, &bytes[at], sizeof value);
        return value;
    };
    uint32_t bytesPerSecond = 0;
    // The first chunk follows the twelve bytes of the RIFF header. Each has eight bytes of kind
    // and size, then its data, padded to an even length: a size of 16 leads from 12 to 36, and a
    // size of 5 takes 14 bytes in all.
    if (bytes.starts_with("RIFF") && bytes.size() > 12 && bytes.compare(8, 4, "WAVE") == 0)
        for (size_t at = 12; at + 8 <= bytes.size(); at += 8 + size_t(number(at + 4)) + number(at + 4) % 2) {
            if (bytes.compare(at, 4, "fmt ") == 0)
                bytesPerSecond = number(at + 16);
            else if (bytes.compare(at, 4, "data") == 0 && bytesPerSecond > 0)
                return {double(number(at + 4)) / bytesPerSecond, at + 8 + number(at + 4) <= bytes.size()};
        }
    // Reached without the RIFF and WAVE marks, or when no data chunk follows a format with a rate
    // above 0.
    FailAt(file, 0, "this is no sound file that can be read");
}

// Tells a whole PNG by the checksums of its chunks, a hundred times faster than by its pixels. False: not sure.
bool IsSurelyWhole(std::string_view png)
{
    const auto number = [&](size_t at) { // big-endian
        uint32_t value = 0;
        for (size_t i = 0; i < 4; ++i)
            value = value << 8 | static_cast<unsigned char>(png[at + i]);
        return value;
    };
    constexpr size_t kAround = 12; // length, kind and checksum
    // Chunks begin after the signature of eight bytes. A first chunk with 13 bytes of data has its
    // checksum at 29, and the next chunk starts at 33.
    for (size_t at = 8, length; at + kAround <= png.size(); at += kAround + length) {
        length = number(at);
        // The length comes from the file, so it is compared with what is left before anything is
        // read by it. Subtracting cannot wrap, as the loop condition leaves room for the twelve
        // bytes. The checksum covers the kind and the data, but not the length.
        if (length > png.size() - at - kAround ||
            tessel::Digest::Crc32(png.substr(at + 4, 4 + length)) != number(at + 8 + length))
            return false;
        // Only the end chunk proves the file whole. One that stops neatly between two chunks has
        // good checksums too, and is left to the decoder.
        if (png.substr(at + 4, 4) == "IEND")
            return true;
    }
    return false;
}

// Decoding is the slow way and runs only if the chunks did not settle it. JPEG pictures have no
// such chunks and go to the decoder, and a PNG with a wrong checksum still passes if it can be
// decoded.
void CheckPicture(const SourceFile& file)
{
    if (!tessel::Texture::IsImage(file.m_Bytes))
        FailAt(file, 0, "this is no PNG or JPEG picture of at most 8192 pixels a side");
    if (!IsSurelyWhole(file.m_Bytes) && !tessel::ImageFile::Decode(file.m_Bytes))
        FailAt(file, 0, "this picture is cut off or damaged");
}

// The clip, sound or movie would never play.
void CheckLength(const SourceFile& file, const tessel::Map& fields)
{
    const Value* length = fields.Find("Length");
    if (length && length->To<double>() < 0)
        FailAt(file, LineOf(file.m_Bytes, "Length"), "\"Length\" is a number of seconds, not below 0");
}

// Finds the first key that stands twice in the same object, depth first, or gives an empty string.
// The set belongs to one call, so equal keys in different objects are fine:
// {"a":{"x":1},"b":{"x":2}} gives nothing, {"a":1,"a":2} gives "a".
std::string FindDoubledKey(const Value& json)
{
    std::string found;
    if (auto* list = json.As<tessel::List>())
        for (size_t i = 0; found.empty() && i < list->size(); ++i)
            found = FindDoubledKey((*list)[i]);
    std::set<std::string_view> keys;
    if (auto* map = json.As<tessel::Map>())
        for (auto& [key, item] : map->Entries())
            if (found.empty())
                found = keys.insert(key).second ? FindDoubledKey(item) : key;
    return found;
}

// Ends the complaint about an unknown suffix: with the right folder for scripts, cue sheets and
// movies, otherwise with the suffixes that are known. They come from the tables, so a new entry
// there appears here by itself.
std::string WhatFitsInPlaceOf(const std::string& suffix)
{
    if (suffix == ".lua")
        return ": scripts lie in the folder lua";
    if (suffix == ".acb" || suffix == ".awb" || suffix == ".acf" || suffix == ".usme")
        return ": cue sheets and movies lie in the folder files";
    std::vector<std::string> known{".wav"};
    for (const auto* kinds : {&kPlain, &kJson})
        for (auto& [name, kind] : *kinds)
            known.emplace_back(name);
    std::string text = ", but";
    for (const std::string& name : known)
        text += " " + name;
    return text;
}

} // namespace

std::string DoubledKey(const SourceFile& file, const Value& json)
{
    const std::string key = FindDoubledKey(json);
    return key.empty() ? ""
                       : Complaint(file, LineOf(file.m_Bytes, key),
                                   "one object has \"" + key + "\" twice, and the later one counts");
}

void CheckScript(tessel::LuaState& lua, const SourceFile& file)
{
    try {
        // Lua takes a chunk name after "=" literally, so its messages begin with "script:" and the
        // line, which is the form read below.
        lua.Load(file.m_Bytes, "=script"); // a long name would be shortened
    } catch (const tessel::ScriptError& error) {
        int line = 0, length = 0;
        // For "script:12: unexpected symbol" the line becomes 12 and the length 11, so the
        // complaint starts at "unexpected". If the message has another form, both stay 0 and it is
        // passed on whole.
        std::sscanf(error.what(), "script:%d: %n", &line, &length);
        FailAt(file, line, error.what() + length);
    }
}

// Gives nothing for .wav as well as for unknown suffixes, because the bytes of a .wav are not its
// stored form. Such a file has to go through the constructor.
std::optional<AssetKind> AssetSource::KindOf(const std::string& path)
{
    for (const auto* kinds : {&kPlain, &kJson})
        if (auto found = kinds->find(SuffixOf(path)); found != kinds->end())
            return found->second;
    return std::nullopt;
}

AssetSource::AssetSource(const SourceFile& file) : m_Bytes(file.m_Bytes)
{
    const std::string suffix = SuffixOf(file.m_Path);
    if (auto plain = kPlain.find(suffix); plain != kPlain.end()) {
        m_Kind = plain->second;
        if (m_Kind == AssetKind::Texture)
            CheckPicture(file);
        return;
    }
    if (suffix == ".wav") {
        m_Kind = AssetKind::Audio;
        const Wave wave = ReadWave(file);
        // Only the length is stored, none of the samples: half a second becomes an object whose
        // "Length" is 0.5.
        m_Bytes = "{\"Length\":" + tessel::NumberText(wave.m_Seconds) + "}";
        if (!wave.m_IsWhole)
            m_Warnings.push_back(Complaint(file, 0, "this sound is cut off"));
        return;
    }
    auto json = kJson.find(suffix);
    if (json == kJson.end())
        FailAt(file, 0, "nothing in a bundle has the suffix \"" + suffix + "\"" + WhatFitsInPlaceOf(suffix));
    m_Kind = json->second;
    std::string reason;
    auto value = tessel::Json::Parse(file.m_Bytes, &reason);
    if (!value)
        FailParsing(file, reason);
    CollectReferences(*value, file.m_Bytes, m_References);
    if (const std::string doubled = DoubledKey(file, *value); !doubled.empty())
        m_Warnings.push_back(doubled);
    // Null when the outermost value is no object; the checks of length and sprites are then
    // skipped.
    auto* fields = value->As<tessel::Map>();
    if (fields && (m_Kind == AssetKind::Clip || m_Kind == AssetKind::Audio || m_Kind == AssetKind::Movie))
        CheckLength(file, *fields);
    const Value* sprites = m_Kind == AssetKind::Atlas && fields ? fields->Find("Sprites") : nullptr;
    if (sprites && sprites->As<tessel::List>())
        for (const Value& sprite : *sprites->As<tessel::List>())
            if (auto* part = sprite.As<tessel::Map>(); part && part->Find("Name")) {
                // The name is kept in lower case, but its line is sought with the spelling of the
                // file. Entries without a name are passed over.
                const auto name = part->Find("Name")->To<std::string>();
                m_Sprites.push_back({tessel::Lower(name), LineOf(file.m_Bytes, name)});
            }
}
