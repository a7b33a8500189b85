// Shortcuts for building a text.
#pragma once
#include <string>
#include <string_view>

struct ExtensionMethods {
    static void Clear(std::string& sb) { sb.clear(); } // its memory stays
    // The same line end on any platform.
    static void AppendLineEx(std::string& sb, std::string_view str) { sb.append(str).append("\r\n"); }
};
