#include "src/gamenative/runtime/json_body.h"

#include "engine/data/json.h"

namespace {

bool HasBareQuote(std::string_view value)
{
    for (size_t i = 0; i < value.size(); i += value[i] == '\\' ? 2 : 1)
        if (value[i] == '"')
            return true;
    return false;
}

} // namespace

std::string JsonBody(std::string_view value)
{
    // The parser alone would take a quote with a comment behind it.
    if (!HasBareQuote(value) && tessel::Json::Parse('"' + std::string(value) + '"'))
        return std::string(value);
    const std::string quoted = tessel::Json::Write(value);
    return quoted.substr(1, quoted.size() - 2);
}
