// What a stand-in for a publisher's native library is made of: entries that write down their call and answer as the
// script file says. scripted_library.cpp tells how; each stand-in is a real shared library with a copy of its own.
#pragma once
#include <cstdint>
#include <cstdlib>
#include <string>
#include <type_traits>

extern const char* const kLibraryName; // each stand-in says it: "QOVATesselAdapter"

using Text = const char*;
using Handler = char* (*)(int32_t method, const char* answer);

struct Bytes {
    Bytes(const void* data, int32_t size) : m_Data(static_cast<const uint8_t*>(data)), m_Size(size) {}
    const uint8_t* m_Data;
    int32_t m_Size;
};

// One call on its way into the trace: "entry(name=value, …)".
class TraceLine {
public:
    TraceLine(const char* entry, std::string names); // names: "channel, permissions, extraJson"
    void Add(Text text);
    void Add(Bytes bytes);
    void Add(const void* address);
    void Add(bool truth);
    template <class N>
    requires std::is_arithmetic_v<N>
    void Add(N number)
    {
        if constexpr (std::is_floating_point_v<N>)
            AddNumber(double(number));
        else
            AddNumber(int64_t(number));
    }

    const char* m_Entry;
    std::string m_Text;
    Text m_FirstText = nullptr;

private:
    std::string NextName();
    void AddNumber(double number);
    void AddNumber(int64_t number);
    void Write(const std::string& name, const std::string& value);

    std::string m_Names;
};

// What the script says that an entry gives at once.
struct Answer {
    enum class Kind { Unsaid, None, Whole, Number, Text } m_Kind = Kind::Unsaid; // a truth value is a whole number
    int64_t m_Whole = 0;
    double m_Number = 0;
    std::string m_Text = "null"; // as JSON, or the text itself

    template <class R>
    R As(R otherwise = {}) const
    {
        return m_Kind == Kind::Whole ? R(m_Whole) : m_Kind == Kind::Number ? R(m_Number) : otherwise;
    }
    char* AsText() const; // on the C heap, for the caller to free; null when the script says none
};

namespace scripted {

Answer Take(const TraceLine& line);          // writes it down, and starts the answers that come later
Answer FieldOf(Text json, const char* name); // of a later answer
void Forget(const std::string& entry);       // the script says nothing of it from now on
void SetHandler(Handler handler);
void Stop(); // no answer comes any more

} // namespace scripted

template <class R, class... A>
R Run(const char* entry, std::string names, A... arguments)
{
    TraceLine line(entry, std::move(names));
    (line.Add(arguments), ...);
    const Answer answer = scripted::Take(line);
    if constexpr (std::is_same_v<R, char*>)
        return answer.AsText();
    else if constexpr (!std::is_void_v<R>)
        return answer.As<R>();
}

#define ENTRY(result, name, parameters, ...)                                                                           \
    extern "C" result name parameters                                                                                  \
    {                                                                                                                  \
        return Run<result>(#name, #__VA_ARGS__ __VA_OPT__(, ) __VA_ARGS__);                                            \
    }
