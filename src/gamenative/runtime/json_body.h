// A value as it may stand between the quotes of a JSON text that is put together by hand.
#pragma once
#include <string>
#include <string_view>

// Unchanged when it may stand there already, for callers escape JSON that they pass on themselves; else escaped.
std::string JsonBody(std::string_view value);
