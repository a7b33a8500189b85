// JSON texts to and from Values and described classes.
//
// Objects keep their order and are written without blanks. Whole numbers and floats stay apart (1 and 1.0), floats are
// written in their shortest form. At most 200 levels.
#pragma once
#include "engine/core/type.h"

#include <optional>
#include <string>
#include <string_view>

namespace tessel {

struct Json {
    static constexpr int kMostLevels = 200;

    // None with a reason ("line 3: …") when the text is no JSON. Comments are allowed: people write some of our files.
    static std::optional<Value> Parse(std::string_view text, std::string* reason = nullptr);
    static std::string Write(const Value& value);

    // A described class: unknown keys are ignored, absent ones keep their start value, one value of a wrong type fails
    // the whole record.
    template <class T>
    static std::optional<T> Read(std::string_view text, std::string* reason = nullptr)
    {
        auto value = Parse(text, reason);
        if (!value)
            return std::nullopt;
        ListStack stack({std::move(*value)});
        T record{};
        if (Pass<T>::Read(stack, 0, record))
            return record;
        if (reason)
            *reason = FirstMisfit(TypeOf<T>(), stack.m_Values[0]);
        return std::nullopt;
    }
    // Fields in order of declaration, base class first; missing texts as "".
    template <class T>
    static std::string WriteRecord(const T& record)
    {
        return Write(Value::From(record));
    }

private:
    static std::string FirstMisfit(const Type* type, const Value& value);
};

} // namespace tessel
