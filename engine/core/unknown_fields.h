// Finds misspelt names and misplaced values in what people write by hand. Reading a record passes over keys that it
// does not know, as the answers of servers need it; the author of a template, a facts file or a script wants to be
// told.
#pragma once
#include "engine/core/type.h"

namespace tessel {

// One line for each key in `value`, at any depth, that its record does not store: `Stop has no field "m_Nmae"; did you
// mean "m_Name"?`. So too for a record where a list is due, and a number that its enumeration does not have.
std::vector<std::string> UnknownFields(const Form& form, const Value& value);

// For a value that was refused: `it takes Transform`, or what the innermost field takes that is to blame.
std::string WhatItTakes(const Form& form, const Value& value);

// For a call by a script that was taken with m_IsOdd: each line of UnknownFields becomes a warning, told once.
void TellOddArguments(const Procedure& procedure, Stack& stack);
void TellOddValue(const Field& field, Stack& stack); // the same for the first argument, which was written to a field

// For a call that was refused, what its error message lists does not say: `; Item.count takes integer`, or empty.
std::string WhyUnfit(const Procedure& procedure, Stack& stack);

} // namespace tessel
