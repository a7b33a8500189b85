// Finds misspelt names and misplaced values in what people write by hand. Reading a record passes over keys that it
// does not know, as the answers of servers need it; the author of a template or a facts file wants to be told.
#pragma once
#include "engine/core/type.h"

namespace tessel {

// One line for each key in `value`, at any depth, that its record does not store: `Stop has no field "m_Nmae"`.
std::vector<std::string> UnknownFields(const Form& form, const Value& value);

// For a value that was refused: `it takes Transform`, or what the innermost field takes that is to blame.
std::string WhatItTakes(const Form& form, const Value& value);

} // namespace tessel
