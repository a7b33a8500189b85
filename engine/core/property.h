// PROPERTY(float, Depth, 0) makes the field m_Depth with GetDepth and SetDepth; REFERENCE(Camera, WorldCamera) the same
// for an engine object, which reads as none once destroyed. REFERENCE(Graphic, Mark, ShowMark()) also calls that each
// time it is set.
#pragma once
#include "engine/core/object.h"

#include <type_traits>

namespace tessel::detail {
// How a property's value travels: small plain data such as a float by value, and everything else,
// such as std::string, by const reference. A getter of the second kind returns a reference to the
// field itself, so it shows later changes and must not be kept longer than the object. T must be
// complete here, because its size is asked for.
template <class T>
using In = std::conditional_t<std::is_trivially_copyable_v<T> && sizeof(T) <= 16, T, const T&>;
}

// Whatever follows the name lands in the braces of the field: `0` gives m_Depth{0}, `1, 2` gives
// {1, 2}, and nothing gives {}, so a number starts at 0. Braces refuse narrowing, so 0.5 does not
// compile for an int. A type with a comma of its own, such as a map, would be split into two
// arguments and needs an alias. The expansion ends with `public:`, so members written after it are
// public until the class says otherwise.
#define PROPERTY(type, name, ...)                                                                                      \
public:                                                                                                                \
    tessel::detail::In<type> Get##name() const                                                                         \
    {                                                                                                                  \
        return m_##name;                                                                                               \
    }                                                                                                                  \
    void Set##name(tessel::detail::In<type> value)                                                                     \
    {                                                                                                                  \
        m_##name = value;                                                                                              \
    }                                                                                                                  \
                                                                                                                       \
protected:                                                                                                             \
    type m_##name{__VA_ARGS__};                                                                                        \
                                                                                                                       \
public:

// The extra argument is pasted in after the assignment, so it already sees the new target. It runs
// inside the setter, also when the same object or none is set, but not when the target is
// destroyed: the getter then just starts to return none. Several calls may be given with commas
// between them, and without any an empty statement is left. The field doesn't keep its target
// alive. This too leaves the class at `public:`.
#define REFERENCE(type, name, ...)                                                                                     \
public:                                                                                                                \
    type* Get##name() const                                                                                            \
    {                                                                                                                  \
        return m_##name.Get();                                                                                         \
    }                                                                                                                  \
    void Set##name(type* value)                                                                                        \
    {                                                                                                                  \
        m_##name = value;                                                                                              \
        __VA_ARGS__;                                                                                                   \
    }                                                                                                                  \
                                                                                                                       \
protected:                                                                                                             \
    tessel::Ref<type> m_##name;                                                                                        \
                                                                                                                       \
public:
