/*
 * Turns descriptions of types and signatures into the text that a script author reads. Form::Text
 * walks a form and its parts recursively, and Overload::Text writes a signature from such forms
 * and adds the default values. Function forms and overloads both end in ResultText, which leaves
 * out a result of nothing. The forms are read and not changed.
 */
#include "engine/core/type.h"

#include <typeindex>

namespace tessel {

namespace {

std::string NameOfClass(const std::type_info& cpp)
{
    static const std::unordered_map<std::type_index, const char*> words = {
        {typeid(void), "nothing"},
        {typeid(std::string), "text"},
        {typeid(std::string_view), "text"},
        {typeid(std::u16string), "text"},
        {typeid(Value), "any"},
        {typeid(Map), "table"},
        {typeid(ScriptRef), "table or function"},
        {typeid(Callable::element_type), "function"},
        {typeid(Pointer), "pointer"},
        {typeid(Record), "record"},
    };
    // Several C++ classes share a word, as the three string classes do. A class without a word
    // falls back to ClassName.
    const auto word = words.find(cpp);
    return word != words.end() ? word->second : ClassName(cpp);
}

bool IsNothing(const Form& form)
{
    return form.m_Kind == Form::Kind::Class && *form.m_Class == typeid(void);
}

std::string ResultText(const Form& result)
{
    // A ComesBack result is written as its part, without the "&" an argument would get: a result
    // of std::string& reads " -> text".
    return IsNothing(result) ? ""
                             : " -> " + (result.m_Kind == Form::Kind::ComesBack ? *result.m_Parts[0] : result).Text();
}

std::string DefaultText(const Value& value)
{
    char number[32];
    switch (value.Kind()) {
    case ValueKind::None:
        return "nil";
    case ValueKind::Bool:
        return value.To<bool>() ? "true" : "false";
    case ValueKind::Integer:
        return std::to_string(value.To<int64_t>());
    case ValueKind::Number:
        std::snprintf(number, sizeof number, "%g", value.To<double>());
        return number;
    case ValueKind::Text:
        return '"' + value.To<std::string>() + '"';
    default:
        return "…";
    }
}

} // namespace

std::string Form::Text() const
{
    switch (m_Kind) {
    case Kind::Word:
        return m_Word;
    case Kind::Class:
        return NameOfClass(*m_Class);
    case Kind::List:
        return m_Class ? NameOfClass(*m_Class) : "{" + m_Parts[0]->Text() + "}";
    case Kind::Map:
        return m_Class ? NameOfClass(*m_Class) : "{[" + m_Parts[0]->Text() + "] = " + m_Parts[1]->Text() + "}";
    case Kind::Optional:
        return m_Parts[0]->Text() + "?";
    case Kind::ComesBack:
        return m_Parts[0]->Text() + "&";
    case Kind::Function:
        break;
    }
    std::string text = m_Class ? "event(" : "function(";
    // Part 0 is the result, so arguments start at 1 and run to the closing null: parts {void,
    // text, integer} give "function(text, integer)".
    for (int i = 1; m_Parts[i]; ++i)
        text += (i > 1 ? ", " : "") + m_Parts[i]->Text();
    return text + ")" + ResultText(*m_Parts[0]);
}

std::string Procedure::Overload::Text() const
{
    if (!m_Forms)
        return "(…)";
    std::string text = "(";
    for (int i = 0; i < m_Most; ++i) {
        text += (i ? ", " : "") + m_Forms[i + 1]->Text();
        // Defaults belong to the last arguments: with m_Least 1 and m_Most 3, argument 1 takes
        // m_Defaults[0] and argument 2 takes m_Defaults[1].
        if (i >= m_Least)
            text += " = " + DefaultText(m_Defaults[i - m_Least]);
    }
    return text + ")" + ResultText(*m_Forms[0]);
}

} // namespace tessel
