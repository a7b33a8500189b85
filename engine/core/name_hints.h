// For whoever has written a name that does not exist: the name that he meant, or those that there are.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace tessel {

class Type;

// `; did you mean "Buy"?`, or empty when no name is like the wrong one. Ends a sentence.
std::string DidYouMean(std::string_view wrong, const std::vector<std::string_view>& names);
std::string DidYouMean(std::string_view wrong, const std::vector<std::string>& names);

// The same; or else the names, while they are few: `; there are "Row", "Head"`.
std::string WhatThereIs(std::string_view wrong, const std::vector<std::string>& names);

// The same for a member of a class.
std::string MemberHint(const Type& type, std::string_view wrong);

} // namespace tessel
