#include "tools/pack/asset_source.h"

#include "engine/assets/texture.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/lua/lua_state.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <map>

using tessel::AssetKind, tessel::Value;

namespace {

// Kinds that are stored as they are, and those whose text is JSON.
const std::map<std::string_view, AssetKind> kPlain{
    {".txt", AssetKind::Text}, {".csv", AssetKind::Text},    {".json", AssetKind::Text},  {".bytes", AssetKind::Text},
    {".cfg", AssetKind::Text}, {".png", AssetKind::Texture}, {".jpg", AssetKind::Texture}};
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

std::string SuffixOf(const std::string& path)
{
    return tessel::Lower(std::filesystem::path(path).extension().string());
}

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

// The length in seconds of a sound in the RIFF form: the data chunk's bytes by the bytes of a second.
double WaveLength(const SourceFile& file)
{
    const std::string& bytes = file.m_Bytes;
    auto number = [&](size_t at) {
        uint32_t value = 0;
        if (at + sizeof value <= bytes.size())
            std::memcpy(&value, &bytes[at], sizeof value);
        return value;
    };
    uint32_t bytesPerSecond = 0;
    if (bytes.starts_with("RIFF") && bytes.size() > 12 && bytes.compare(8, 4, "WAVE") == 0)
        for (size_t at = 12; at + 8 <= bytes.size(); at += 8 + size_t(number(at + 4)) + number(at + 4) % 2) {
            if (bytes.compare(at, 4, "fmt ") == 0)
                bytesPerSecond = number(at + 16);
            else if (bytes.compare(at, 4, "data") == 0 && bytesPerSecond > 0)
                return double(number(at + 4)) / bytesPerSecond;
        }
    FailAt(file.m_Path, 0, "this is no sound file that can be read");
}

} // namespace

void CheckScript(tessel::LuaState& lua, const SourceFile& file)
{
    try {
        lua.Load(file.m_Bytes, "@" + file.m_Path);
    } catch (const tessel::ScriptError& error) {
        throw ContentError(error.what(), true); // names the path and the line
    }
}

int LineOf(std::string_view text, const std::string& name)
{
    const size_t at = text.find(tessel::Json::Write(name));
    return at == text.npos ? 0 : 1 + static_cast<int>(std::count(text.begin(), text.begin() + at, '\n'));
}

void FailAt(const std::string& path, int line, const std::string& text)
{
    throw ContentError(path + (line ? ":" + std::to_string(line) : "") + ": " + text, true);
}

void FailParsing(const SourceFile& file, const std::string& reason)
{
    int line = 0, length = 0;
    if (std::sscanf(reason.c_str(), "line %d: %n", &line, &length) < 1 && reason.starts_with('"'))
        line = LineOf(file.m_Bytes, reason.substr(1, reason.find('"', 1) - 1));
    FailAt(file.m_Path, line, reason.substr(length));
}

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
        if (m_Kind == AssetKind::Texture && !tessel::Texture::IsImage(m_Bytes))
            FailAt(file.m_Path, 0, "this is no PNG or JPEG picture of at most 8192 pixels a side");
        return;
    }
    if (suffix == ".wav") {
        m_Kind = AssetKind::Audio;
        m_Bytes = "{\"Length\":" + tessel::NumberText(WaveLength(file)) + "}";
        return;
    }
    auto json = kJson.find(suffix);
    if (json == kJson.end())
        FailAt(file.m_Path, 0, "nothing in a bundle has the suffix \"" + suffix + "\"");
    m_Kind = json->second;
    std::string reason;
    auto value = tessel::Json::Parse(file.m_Bytes, &reason);
    if (!value)
        FailParsing(file, reason);
    CollectReferences(*value, file.m_Bytes, m_References);
    auto* fields = value->As<tessel::Map>();
    const Value* sprites = m_Kind == AssetKind::Atlas && fields ? fields->Find("Sprites") : nullptr;
    if (sprites && sprites->As<tessel::List>())
        for (const Value& sprite : *sprites->As<tessel::List>())
            if (auto* part = sprite.As<tessel::Map>(); part && part->Find("Name")) {
                const auto name = part->Find("Name")->To<std::string>();
                m_Sprites.push_back({tessel::Lower(name), LineOf(file.m_Bytes, name)});
            }
}
