// One source file as an asset of a bundle: its kind by its suffix, its stored form, and what it refers to.
#pragma once
#include "engine/core/value.h"
#include "tools/pack/content.h"

namespace tessel {
class LuaState;
}

struct AssetReference {
    std::string m_Name;
    int m_Line;
};

struct AssetSource {
    explicit AssetSource(const SourceFile& file); // throws ContentError for bad content and unknown suffixes
    static std::optional<tessel::AssetKind> KindOf(const std::string& path); // of a file that is stored as it is

    tessel::AssetKind m_Kind;
    std::string m_Bytes; // as stored
    std::vector<AssetReference> m_References;
    std::vector<AssetReference> m_Sprites; // of an atlas
    std::vector<std::string> m_Warnings;   // the client takes it, but hardly as it was meant
};

// "One object has "Tint" twice" as a complaint about the file, or empty.
std::string DoubledKey(const SourceFile& file, const tessel::Value& json);

void CheckScript(tessel::LuaState& lua, const SourceFile& file); // throws ContentError when it does not compile
