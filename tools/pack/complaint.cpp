/*
 * Builds every complaint as title, line and reason, with the line found by searching the source's
 * text for the quoted name; FailAt and FailParsing throw it as a ContentError.
 */
#include "tools/pack/complaint.h"

#include "engine/core/name_hints.h"
#include "engine/data/json.h"
#include "engine/data/text.h"

#include <algorithm>

int LineOf(std::string_view text, const std::string& name, size_t* from)
{
    // With its quotes and escapes as JSON has them, "coin" is not found inside "coins".
    const std::string quoted = tessel::Json::Write(name);
    const size_t at = text.find(quoted, from ? *from : 0);
    if (at == text.npos)
        return 0;
    if (from)
        *from = at + quoted.size();
    return 1 + static_cast<int>(std::count(text.begin(), text.begin() + at, '\n'));
}

std::string Complaint(const SourceFile& file, int line, const std::string& what)
{
    return file.Title() + (line ? ":" + std::to_string(line) : "") + ": " + what;
}

void FailAt(const SourceFile& file, int line, const std::string& what)
{
    throw ContentError(Complaint(file, line, what));
}

void FailParsing(const SourceFile& file, const std::string& reason)
{
    int line = 0, length = 0;
    if (std::sscanf(reason.c_str(), "line %d: %n", &line, &length) < 1 && reason.starts_with('"'))
        line = LineOf(file.m_Bytes, reason.substr(1, reason.find('"', 1) - 1));
    FailAt(file, line, reason.substr(length));
}

std::string FileHint(const std::string& wrong, const std::vector<std::string>& names)
{
    // The dot lets "Coin" find "coin.png" but not "coins.png".
    for (const std::string& name : names)
        if (tessel::Lower(name).starts_with(tessel::Lower(wrong) + "."))
            return "; did you mean \"" + name + "\"?";
    return tessel::DidYouMean(wrong, names);
}
