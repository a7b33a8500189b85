// A dotted version: two to four numbers, compared from the left. A missing build or revision is below any present one.
#pragma once
#include <compare>
#include <cstdint>
#include <string>

struct Version {
    static Version Parse(const std::string& text); // throws std::invalid_argument
    std::string ToString() const;
    auto operator<=>(const Version&) const = default;

    int32_t Major = 0, Minor = 0, Build = -1, Revision = -1; // -1: missing
};

void DescribeVersion();
