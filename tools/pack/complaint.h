// How the packer names what is wrong with the sources: "content/shop/lua/till.lua:3: …", with what would fit.
#pragma once
#include "tools/pack/content.h"

// Where the quoted name stands first, or first from there on, which moves behind it; 0: nowhere.
int LineOf(std::string_view text, const std::string& name, size_t* from = nullptr);
std::string Complaint(const SourceFile& file, int line, const std::string& what); // line 0: the file as a whole
[[noreturn]] void FailAt(const SourceFile& file, int line, const std::string& what);
// For what the JSON parser complains about: "line 3: …", or "\"Name\" has …".
[[noreturn]] void FailParsing(const SourceFile& file, const std::string& reason);

// `; did you mean "coin.png"?` for a file or entry that is none of these, also when only its suffix is missing.
std::string FileHint(const std::string& wrong, const std::vector<std::string>& names);
