#include "src/app/version.h"

#include "engine/core/type.h"
#include "engine/data/text.h"

#include <stdexcept>

Version Version::Parse(const std::string& text)
{
    const auto parts = tessel::Split(text, '.');
    // Parts that the text leaves out keep these values: "1.2" gives 1, 2, -1, -1 and so sorts
    // below "1.2.0".
    int32_t numbers[] = {0, 0, -1, -1};
    bool valid = parts.size() >= 2 && parts.size() <= 4;
    // The count is checked before the loop, which keeps i within the four numbers; the first bad
    // part ends it.
    for (size_t i = 0; valid && i < parts.size(); ++i) {
        const auto number = tessel::ToNumber<int32_t>(parts[i]);
        valid = number && *number >= 0;
        numbers[i] = number.value_or(0);
    }
    // Reached with a partly filled array as well, as for "1.x", so nothing may be returned before
    // this test.
    if (!valid)
        throw std::invalid_argument("\"" + text + "\" is no version: two to four numbers with points between them");
    return {numbers[0], numbers[1], numbers[2], numbers[3]};
}

std::string Version::ToString() const
{
    std::string text = std::to_string(Major) + "." + std::to_string(Minor);
    for (int32_t number : {Build, Revision})
        if (number >= 0)
            text += "." + std::to_string(number);
    return text;
}

void DescribeVersion()
{
    tessel::Describe<Version>("Version")
        .Data("Major", &Version::Major)
        .Data("Minor", &Version::Minor)
        .Data("Build", &Version::Build)
        .Data("Revision", &Version::Revision)
        .Static("Parse", &Version::Parse)
        .Method("ToString", &Version::ToString)
        .Method(
            "CompareTo", +[](Version& a, const Version& b) { return a < b ? -1 : int(a > b); })
        .Method("__tostring", &Version::ToString)
        .Method(
            "__eq", +[](Version& a, const Version& b) { return a == b; })
        .Method(
            "__lt", +[](Version& a, const Version& b) { return a < b; })
        .Method(
            "__le", +[](Version& a, const Version& b) { return a <= b; });
}
