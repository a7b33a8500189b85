#include "tools/reference/reference.h"

#include "engine/core/type.h"
#include "engine/data/text.h"

#include <algorithm>

using namespace tessel;

const char* const Reference::c_Legend = R"(What scripts and templates see of the client.

  Shop.New(text)              called on the class        :Buy(integer) -> bool   called on an object
  Shop.Most = 30              a constant                 .Name: text             a property; "stored": templates set it, clones copy it
  (bool = true)               may be left out            text?                   may be nil, as every object may
  integer&                    comes back as a further result
  {text}, {[text] = integer}  a table, always a copy: assign it to change it
  event(text)                 x.on = f, x.on = x.on + f, x.on = x.on - f, x.on = nil

Vectors, colours, rectangles, boxes, a ColorBlock, a FogShape and the settings of a post-processing model are values:
t.Position.x = 1 changes a copy; read it, change it and assign it. Records may be given as tables.
Classes with "[integer]" or "[text]" are the client's own lists and maps; lists count from 0.
Globals beside Lua's own: logtrace, logdebug, loginfo, logwarn, logerror, logfatal, logassert, logexception, logkey, logprof,
requireall, DefineMessage, IsDestroyed, null.
)";

namespace {

std::string ConstantText(const Value& value)
{
    if (const auto* text = value.As<std::string>())
        return '"' + *text + '"';
    if (const auto* truth = value.As<bool>())
        return *truth ? "true" : "false";
    if (const auto* number = value.As<double>())
        return NumberText(*number);
    return value.As<int64_t>() ? std::to_string(*value.As<int64_t>()) : NameOf(value.Kind());
}

std::string LinesOf(const Procedure& procedure)
{
    const std::string& name = procedure.m_Name;
    if (name == "__set")
        return "";
    std::string text;
    for (const Procedure::Overload& overload : procedure.m_Overloads) {
        if (name == "__get")
            text += "  [" + overload.m_Forms[1]->Text() + "]: " + overload.m_Forms[0]->Text() + "\n";
        else if (name.starts_with("__"))
            text += "  operator " + name.substr(2) + overload.Text() + "\n";
        else
            text += "  " + (procedure.m_Static ? procedure.m_Type->Name() + "." : ":") + name + overload.Text() + "\n";
    }
    return text;
}

std::string LineOf(const Field& field)
{
    const char* kind = !field.m_Set ? ", read-only" : field.m_Copy ? ", stored" : "";
    return "  " + (field.m_Static ? field.m_Type->Name() : "") + "." + field.m_Name + ": " + field.m_Form->Text() +
           kind + "\n";
}

std::string SectionOf(const Type& type)
{
    std::string text = "\n" + type.Name() + (type.Base() ? " : " + type.Base()->Name() : "") +
                       (type.m_IsEnum ? " (integers; IntToEnum gives one back)" : "") + "\n";
    for (auto& [name, value] : type.m_Constants)
        text += "  " + type.Name() + "." + name + " = " + ConstantText(value) + "\n";
    if (type.m_New)
        text += LinesOf(*type.m_New);
    for (auto& field : type.m_Fields)
        text += LineOf(*field);
    for (auto& procedure : type.m_Procedures)
        text += LinesOf(*procedure);
    return text;
}

// The first class in a form that has no description, or empty.
std::string Undescribed(const Form& form)
{
    if (form.m_Class && !Type::Of(*form.m_Class)) {
        const Form alone{Form::Kind::Class, nullptr, form.m_Class};
        if (alone.Text() == ClassName(*form.m_Class)) // else it is one of the machine's own kinds
            return alone.Text();
    }
    for (const Form* const* part = form.m_Parts; part && *part; ++part)
        if (std::string name = Undescribed(**part); !name.empty())
            return name;
    return "";
}

} // namespace

std::string Reference::Of(const std::string& word)
{
    std::vector<Type*> types = Type::All();
    std::ranges::sort(types, {}, &Type::Name);
    std::string text;
    for (const Type* type : types)
        if (Lower(type->Name()).find(Lower(word)) != std::string::npos)
            text += SectionOf(*type);
    return text;
}

std::vector<std::string> Reference::Unusable()
{
    std::vector<std::string> lines;
    for (const Type* type : Type::All()) {
        auto check = [&](const std::string& member, const Form& form) {
            if (const std::string name = Undescribed(form); !name.empty())
                lines.push_back(type->Name() + "." + member + ": " + name);
        };
        auto checkAll = [&](const Procedure& procedure) {
            for (const Procedure::Overload& overload : procedure.m_Overloads)
                for (const Form* const* form = overload.m_Forms; form && *form; ++form)
                    check(procedure.m_Name, **form);
        };
        for (auto& field : type->m_Fields)
            check(field->m_Name, *field->m_Form);
        for (auto& procedure : type->m_Procedures)
            checkAll(*procedure);
        if (type->m_New)
            checkAll(*type->m_New);
    }
    return lines;
}
