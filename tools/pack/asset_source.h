// One source file as an asset of a bundle: its kind by its suffix, its stored form, and what it refers to.
#pragma once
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
};

void CheckScript(tessel::LuaState& lua, const SourceFile& file); // throws ContentError when it does not compile
int LineOf(std::string_view text, const std::string& name);      // where the quoted name stands first; 0: nowhere
[[noreturn]] void FailAt(const std::string& path, int line, const std::string& text); // line 0: the file as a whole
// For what the JSON parser complains about: "line 3: …", or "\"Name\" has …".
[[noreturn]] void FailParsing(const SourceFile& file, const std::string& reason);
