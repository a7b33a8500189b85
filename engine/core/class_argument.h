// A class as an argument of a script: by its name, or the class itself, as in object:Get("Image") and
// object:Get(Image).
#pragma once
#include "engine/core/type.h"

namespace tessel {

struct ClassArgument {
    static constexpr const char* kNameKey = "__class"; // of a class's table in a script machine
    std::string m_Name;                                // maybe of no class
};

template <>
inline constexpr Form kForm<ClassArgument> = Word("class or its name");

template <>
struct Pass<ClassArgument> {
    static bool Read(Stack& s, int i, ClassArgument& to)
    {
        Value name = s.m_Do->ToValue(s, i);
        if (name.Kind() == ValueKind::Table && name.As<Script>())
            name = name.To<Script>()->Get(ClassArgument::kNameKey);
        to.m_Name = name.To<std::string>();
        return name.Kind() == ValueKind::Text;
    }
};

} // namespace tessel
