// Calls of the publisher SDK's native adapter.
//
//   Adapter::Guarded("Logout", "logout_adapter", channel, channelOnly);                    // a failure is logged
//   return Adapter::Ask("GetInstanceID", std::string(), "get_instance_id_adapter", channel); // and answers the default
//
// Texts are readable for the entry during the call; truth values pass as int32; text results come on the C heap and are
// freed here. Answers that take longer arrive at the result hub.
#pragma once
#include "engine/core/type.h"
#include "engine/native/native_library.h"
#include "src/sdk/adapter/qova_log.h"

#include <cstdlib>
#include <optional>
#include <string>

namespace QOVA {

using Text = std::optional<std::string>; // none passes as a null pointer

// An argument that is an empty JSON object when it is left out, by scripts too.
struct JsonText : std::string {
    JsonText() : std::string("{}") {}
    template <class T>
    requires std::is_convertible_v<T, std::string> JsonText(const T& text) : std::string(text) {}
};

class Adapter {
public:
    // A missing library or entry throws.
    template <class R = void, class... A>
    static R Call(const char* entry, const A&... arguments)
    {
        auto* function = Library().Entry<typename Native<R>::Result(typename Native<A>::Type...)>(entry);
        if constexpr (std::is_void_v<R>)
            function(Native<A>::Pass(arguments)...);
        else
            return Native<R>::Take(function(Native<A>::Pass(arguments)...));
    }

    template <class R, class... A>
    static R Ask(const char* operation, R onFailure, const char* entry, const A&... arguments)
    {
        try {
            return Call<R>(entry, arguments...);
        } catch (...) {
            LogFailure(operation);
            return onFailure;
        }
    }
    template <class... A> // false: it failed
    static bool Guarded(const char* operation, const char* entry, const A&... arguments)
    {
        return Guard(operation, [&] { Call(entry, arguments...); });
    }
    template <class F>
    static bool Guard(const char* operation, F work)
    {
        try {
            work();
            return true;
        } catch (...) {
            LogFailure(operation);
            return false;
        }
    }

    // The one entry that takes a function: (method id, JSON text) to a text on the C heap.
    static void CallWithHandler(const char* entry, char* (*handler)(int32_t, const char*))
    {
        Library().Entry<void(char* (*)(int32_t, const char*))>(entry)(handler);
    }

private:
    static tessel::NativeLibrary& Library();
    static void LogFailure(const char* operation); // the exception being handled

    template <class T>
    struct Native {
        using Type = std::conditional_t<std::is_same_v<T, bool> || std::is_enum_v<T>, int32_t, T>;
        using Result = Type;
        static Type Pass(const T& value) { return static_cast<Type>(value); }
        static T Take(Type value) { return static_cast<T>(value); }
    };
};

template <>
struct Adapter::Native<void> {
    using Result = void;
};
template <>
struct Adapter::Native<Text> {
    using Type = const char*;
    using Result = char*;
    static Type Pass(const Text& text) { return text ? text->c_str() : nullptr; }
    static Text Take(char* text)
    {
        if (!text)
            return std::nullopt;
        Text copy = text;
        std::free(text);
        return copy;
    }
};

template <>
struct Adapter::Native<std::string> {
    using Type = const char*;
    using Result = char*;
    static Type Pass(const std::string& text) { return text.c_str(); }
    static std::string Take(char* text) { return Native<Text>::Take(text).value_or(""); }
};
template <>
struct Adapter::Native<JsonText> : Adapter::Native<std::string> {
};
template <size_t N>
struct Adapter::Native<char[N]> {
    using Type = const char*;
    static Type Pass(const char* text) { return text; }
};
} // namespace QOVA

template <>
inline constexpr tessel::Form tessel::kForm<QOVA::JsonText> = Word("JSON text");
template <>
struct tessel::Pass<QOVA::JsonText> {
    static bool Read(Stack& s, int i, QOVA::JsonText& to)
    {
        return s.m_Do->Kind(s, i) == ValueKind::None || Pass<std::string>::Read(s, i, static_cast<std::string&>(to));
    }
};
