// What an argument, result or field is for the author of a script or template: said in error messages and in the
// reference, and used to find misspelt fields. Constants only, so that describing a class compiles no code for it.
// Include type.h, which brings this.
#pragma once
#include "engine/core/delegate.h"
#include "engine/core/shared.h"

#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>

namespace tessel {

struct Form {
    enum class Kind { Word, Class, List, Map, Optional, Function, ComesBack };

    Kind m_Kind;
    const char* m_Word = nullptr;            // of Word
    const std::type_info* m_Class = nullptr; // of Class, and of a List or Map that is shared
    const Form* const* m_Parts = nullptr;    // item; key and value; result and arguments. Ends with none
    const std::type_info* m_Whole = nullptr; // of a whole number: how large it may be

    std::string Text() const; // "integer", "{Vec2}", "function(text)"
};

// A type with a Pass of its own that is no described class says here what it is: Word("text").
constexpr Form Word(const char* word)
{
    return {Form::Kind::Word, word};
}
template <class T>
inline constexpr Form kForm = std::is_same_v<T, bool> ? Word("bool")
                              : std::is_integral_v<T> ? Form{Form::Kind::Word, "integer", nullptr, nullptr, &typeid(T)}
                              : std::is_floating_point_v<T> ? Word("number")
                                                            : Form{Form::Kind::Class, nullptr, &typeid(T)};
template <class... T>
inline constexpr const Form* kForms[sizeof...(T) + 1] = {&kForm<T>..., nullptr};

template <class T>
inline constexpr Form kForm<const T> = kForm<T>;
template <class T>
inline constexpr Form kForm<const T&> = kForm<T>;
template <class T>
inline constexpr Form kForm<T&&> = kForm<T>;
template <class T>
inline constexpr Form kForm<T&> = std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, std::string>
                                      ? Form{Form::Kind::ComesBack, nullptr, nullptr, kForms<T>}
                                      : kForm<T>;
template <class T>
inline constexpr Form kForm<T*> = std::is_same_v<T, const char> ? Word("text") : kForm<T>;
template <class T>
inline constexpr Form kForm<Ref<T>> = kForm<T>;
template <class T>
inline constexpr Form kForm<std::shared_ptr<T>> = kForm<T>;
template <class T>
inline constexpr Form kForm<SharedRecord<T>> = kForm<T>;
template <class T>
inline constexpr Form kForm<std::optional<T>> = {Form::Kind::Optional, nullptr, nullptr, kForms<T>};
template <class T>
inline constexpr Form kForm<std::vector<T>> = {Form::Kind::List, nullptr, nullptr, kForms<T>};
template <class T>
inline constexpr Form kForm<SharedList<T>> = {Form::Kind::List, nullptr, &typeid(SharedList<T>), kForms<T>};
template <class K, class V>
inline constexpr Form kForm<std::map<K, V>> = {Form::Kind::Map, nullptr, nullptr, kForms<K, V>};
template <class K, class V>
inline constexpr Form kForm<SharedMap<K, V>> = {Form::Kind::Map, nullptr, &typeid(SharedMap<K, V>), kForms<K, V>};
template <class R, class... A>
inline constexpr Form kForm<Delegate<R(A...)>> = {Form::Kind::Function, nullptr, nullptr, kForms<R, A...>};
template <class... A>
inline constexpr Form kForm<Event<A...>> = {Form::Kind::Function, nullptr, &typeid(Event<A...>), kForms<void, A...>};

} // namespace tessel
