/*
 * Writes a plain-text manual of the classes in the type registry, joined with names and notes from
 * the tables in read_sources.inc. Reference::Of sorts the types and hands those that match to
 * SectionOf, which builds a section line by line from constants, constructor, fields and
 * procedures. Start values are read from a live Sample, so main starts the engine and registers
 * the client's classes first. Unusable and Untold walk the same registry and gather what the
 * manual cannot tell. The tables are found by keys such as "Shop:Buy/0", so a renamed class or
 * method has to be renamed there too.
 */
#include "tools/reference/reference.h"

#include "engine/core/asset.h"
#include "engine/data/text.h"
#include "engine/scene/scene_object.h"

#include <algorithm>
#include <map>

using namespace tessel;

namespace {

// kArguments: "Shop:Buy/0" → "name,count", for its first overload; "Shop:Buy/onSold" → what that function gets, as
// "Shop:OnSold" does for a property. kNotes: "Shop", "Shop:Buy" → what comments say.
// kGlobals and kCalls: the functions that scripts get, and that they define. kFaults: what components tell of a faulty
// template.
#include "read_sources.inc"

// Explains the notation that the functions below write, with an invented class. Whoever changes
// LineOf, ArgumentsText or LinesOf has to change the matching example here.
constexpr const char* kLegend = R"(What scripts and templates see of the client.

  Shop.New(name: text)                  called on the class
  :Buy(count: integer = 1) -> bool      called on an object; what has a start value may be left out
  Shop.Most = 30                        a constant
  .Name: text = "Corner"                a property with its start value. Templates set all but those that are
                                        "read-only" or "for scripts"
  .Type: LightType = 1 Directional      templates write the number, scripts LightType.Directional
  text?                                 may be nil, as every object may
  count: integer&                       comes back as a further result
  {text}, {[text] = integer}            a table, always a copy: assign it to change it
  event(text)                           x.on = f, x.on = x.on + f, x.on = x.on - f, x.on = nil
  calls :Open()                         a function of yours that the client calls on your table
  logs: needs a Text                    what a component says of a template that lacks something

Vectors, colours, rectangles, boxes, a ColorBlock, a FogShape and the settings of a post-processing model are values:
t.Position.x = 1 changes a copy; read it, change it and assign it. Records may be given as tables.
IntList, StringMap and others like them are the client's own lists and maps: what you write there holds. Lists count from
0; ToTable gives a copy that counts from 1.
)";

// A missing key gives an empty view, which callers treat as "nothing known". The view points into
// the table's own texts and not into the key, so it may outlive the key.
std::string_view In(const std::map<std::string_view, std::string_view>& table, const std::string& key)
{
    const auto found = table.find(key);
    return found != table.end() ? found->second : "";
}

// Filled to 120 columns; further lines are indented.
std::string Wrapped(const std::string& text, size_t indent)
{
    constexpr size_t kColumns = 120;
    std::string result = text + "\n";
    // The 1 stands for the newline at the end. The search begins 120 characters into the line, so
    // a blank exactly there still leaves a full line of 120.
    for (size_t begin = 0; result.size() - begin > kColumns + 1;) {
        const size_t blank = result.rfind(' ', begin + kColumns);
        // Stops when no blank is left behind the indentation, as with one very long word; the rest
        // then stays too long. Without this check the loop would break at the same indentation
        // again and again.
        if (blank == std::string::npos || blank <= begin + indent)
            break;
        result.replace(blank, 1, "\n" + std::string(indent, ' '));
        // The next line begins behind the newline just put in, so its indentation counts towards
        // its 120 columns.
        begin = blank + 1;
    }
    return result;
}

std::string WithNote(const std::string& line, std::string_view note)
{
    return Wrapped(note.empty() ? line : line + "  -- " + std::string(note), 6);
}

// As templates write it: 0.5, "text", [1, 1]. Empty for none and for what has many parts.
std::string ValueText(const Value& value, const Type* type = nullptr)
{
    if (const auto* text = value.As<std::string>())
        return '"' + *text + '"';
    if (const auto* truth = value.As<bool>())
        return *truth ? "true" : "false";
    if (const auto* number = value.As<double>())
        return NumberText(static_cast<float>(*number));
    if (const auto* whole = value.As<int64_t>()) {
        // Enumerations show number and name, such as "1 Directional", since templates write the
        // one and scripts the other. If two constants share a number, the first is shown; a number
        // without a constant stands alone.
        if (type && type->m_IsEnum)
            for (auto& [name, constant] : type->m_Constants)
                if (constant.To<int64_t>() == *whole)
                    return std::to_string(*whole) + " " + name;
        return std::to_string(*whole);
    }
    std::string text;
    int count = 0;
    bool isPlain = true;
    // A record is written as a list if it has two to four fields and all are numbers: a vector of
    // 1 and 1 gives "[1, 1]". One text or nested record among them makes the result empty, as does
    // a value of any other kind.
    if (const auto* record = value.As<Record>(); record && record->m_Type)
        record->m_Type->EachData([&](const Field& field) {
            const Value part = field.Get(record->m_Data.get());
            isPlain = isPlain && (part.As<double>() || part.As<int64_t>());
            text += (count++ ? ", " : "") + ValueText(part);
        });
    return isPlain && count > 1 && count <= 4 ? "[" + text + "]" : "";
}

// Null for forms that are not a class, so ValueText then writes a bare number without looking for
// a constant.
const Type* ClassIn(const Form& form)
{
    return form.m_Kind == Form::Kind::Class ? Type::Of(*form.m_Class) : nullptr;
}

// For a result that comes back through an argument, the form inside is shown instead. A function
// that returns nothing gets no arrow at all.
std::string ResultText(const Form& result)
{
    const std::string text = (result.m_Kind == Form::Kind::ComesBack ? *result.m_Parts[0] : result).Text();
    return text == "nothing" ? "" : " -> " + text;
}

// "function(index: integer)", where the sources name what it gets.
std::string FormText(const Form& form, const std::string& key)
{
    // The first part of a function's form is its result; the arguments follow up to a null
    // pointer. With the known name "index" and one integer this gives "function(index: integer)".
    const std::string_view known = In(kArguments, key);
    if (form.m_Kind != Form::Kind::Function || known.empty())
        return form.Text();
    std::string text = form.m_Class ? "event" : "function";
    const Form* const* part = form.m_Parts;
    // Walks names and arguments side by side. If there are more names than arguments the loop
    // leaves early, and if there are fewer the check behind it notices; both fall back to the text
    // without names, so that no name lands on the wrong argument.
    for (const std::string& name : Split(known, ','))
        if (*++part)
            text += (part == form.m_Parts + 1 ? "(" : ", ") + name + (name.empty() ? "" : ": ") + (*part)->Text();
        else
            return form.Text();
    return part[1] ? form.Text() : text + ")" + ResultText(*form.m_Parts[0]);
}

// The names of its arguments: none, or one each, which may be empty.
std::vector<std::string> NamesOf(const Procedure& procedure, const Procedure::Overload& overload)
{
    const Type& type = *procedure.m_Type;
    // The place of the overload is worked out from its address, so callers must pass a reference
    // into m_Overloads and not a copy.
    const auto place = std::to_string(&overload - procedure.m_Overloads.data());
    const auto names = Split(In(kArguments, type.Name() + ":" + procedure.m_Name + "/" + place), ',');
    // The names count when there is one for every argument and the first is not empty. If the
    // table and the code disagree on the number, none are used.
    if (std::ssize(names) == overload.m_Most && !names[0].empty())
        return names;
    std::vector<std::string> fields; // a plain record is made of its fields in their order
    // This second attempt is for constructors alone. Forms are compared one further on because
    // m_Forms[0] is the result, and a single field that does not fit leaves too few names, so that
    // none are returned.
    for (int i = 0; &procedure == type.m_New.get() && i < overload.m_Most && i < std::ssize(type.m_Fields); ++i)
        if (type.m_Fields[i]->m_Form->Text() == overload.m_Forms[i + 1]->Text())
            fields.push_back(type.m_Fields[i]->m_Name);
    return std::ssize(fields) == overload.m_Most ? fields : std::vector<std::string>();
}

// A function that takes the object itself may be static, as it also works for destroyed ones.
bool TakesSelf(const Procedure& procedure, const Procedure::Overload& overload)
{
    // The argument has to be required and be named "self" in the sources. A function whose names
    // are unknown therefore counts as an ordinary static one.
    const std::vector<std::string> names = NamesOf(procedure, overload);
    return procedure.m_Static && overload.m_Least > 0 && !names.empty() && names[0] == "self";
}

// Writes one overload as "(count: integer = 1) -> bool", leaving out the object when it is passed
// as the first argument.
std::string ArgumentsText(const Procedure& procedure, const Procedure::Overload& overload)
{
    if (!overload.m_Forms)
        return "(…)";
    const std::vector<std::string> names = NamesOf(procedure, overload);
    std::string text = "(";
    // True counts as 1 here, so the loop skips "self", which the colon in front of the name
    // already stands for.
    for (int i = TakesSelf(procedure, overload); i < overload.m_Most; ++i) {
        const Form& form = *overload.m_Forms[i + 1];
        const std::string name = names.empty() ? "" : names[i];
        text += (text.size() > 1 ? ", " : "") + name + (name.empty() ? "" : ": ") +
                FormText(form, procedure.m_Type->Name() + ":" + procedure.m_Name + "/" + name);
        if (i < overload.m_Least)
            continue;
        // Defaults are stored for the optional arguments alone. With 1 required and 3 in all,
        // argument 1 has default 0 and argument 2 has default 1. Where ValueText gives nothing,
        // "nil" is written.
        const std::string value = ValueText(overload.m_Defaults[i - overload.m_Least], ClassIn(form));
        text += " = " + (value.empty() ? "nil" : value);
    }
    return text + ")" + ResultText(*overload.m_Forms[0]);
}

// One line for each overload, or an empty text for "__set", whose index and type the line of
// "__get" shows.
std::string LinesOf(const Procedure& procedure)
{
    const std::string &name = procedure.m_Name, &type = procedure.m_Type->Name();
    std::string text;
    std::string_view note = In(kNotes, type + ":" + name);
    for (const Procedure::Overload& overload : procedure.m_Overloads) {
        if (name == "__set")
            break;
        const bool isOnObject = !procedure.m_Static || TakesSelf(procedure, overload);
        std::string line = "  " + (isOnObject ? ":" : type + ".") + name + ArgumentsText(procedure, overload);
        // Reading by index has the index as its first argument and the element as its result, so
        // it is written as "[integer]: text". Other names with two underscores become operators:
        // "__add" is "operator add".
        if (name == "__get")
            line = "  [" + overload.m_Forms[1]->Text() + "]: " + overload.m_Forms[0]->Text();
        else if (name.starts_with("__"))
            line = "  operator " + name.substr(2) + overload.Text();
        // The exchange empties the note after its first use, so several overloads do not repeat
        // it.
        text += WithNote(line, std::exchange(note, ""));
    }
    return text;
}

// m_Type is the class that owns the field. In components and assets a setter is enough; in other
// classes the field must also have m_Copy. Static fields are out in either case.
bool MaySetInTemplate(const Field& field)
{
    return field.m_Set && !field.m_Static &&
           (field.m_Copy || field.m_Type->IsA(TypeOf<Component>()) || field.m_Type->IsA(TypeOf<Asset>()));
}

// A new object of a class, or of one that comes from it, to read start values from. A component lies on an object
// outside every scene, where no callback runs.
class Sample {
public:
    explicit Sample(const Type& type)
    {
        // Nothing is made for a class without a field that shows a start value, which spares the
        // work and any effects of its constructor.
        if (std::ranges::none_of(type.m_Fields, [](auto& field) { return MaySetInTemplate(*field); }))
            return;
        if (!type.IsObject())
            m_Record = type.MakeRecord();
        // An abstract class cannot be made, so the first class found that comes from it and can be
        // made stands in. The values shown are then those that this class starts with.
        for (const Type* one : Type::All())
            if (type.IsObject() && !m_Object && one->IsA(&type) && one->m_Make) {
                m_Owner = one->IsA(TypeOf<Component>()) ? SceneObject::MakeOutside("") : nullptr;
                m_Object = m_Owner ? m_Owner->Add(one) : one->Make();
            }
    }
    // Destroying the owner takes its component along, so one call is enough. For records and for
    // classes that were not made the pointer is null.
    ~Sample() { DestroyNow(m_Owner ? m_Owner : m_Object); }

    std::string ValueOf(const Field& field) const
    {
        // Either the object or the record's data; null when neither was made, which gives an empty
        // text and so no start value in the line.
        void* self = m_Object ? m_Object : m_Record.m_Data.get();
        try {
            return self ? ValueText(field.Get(self), ClassIn(*field.m_Form)) : "";
        } catch (const std::exception&) { // it has none before it is in use
            return "";
        }
    }

private:
    Record m_Record;
    SceneObject* m_Owner = nullptr;
    Object* m_Object = nullptr;
};

// Writes for example ".Name: text = "Corner"", followed by who may set it. Static fields carry the
// class name in front, as they are reached through the class.
std::string LineOf(const Field& field, const Sample& sample)
{
    const std::string& type = field.m_Type->Name();
    std::string line = "  " + (field.m_Static ? type : "") + "." + field.m_Name + ": " +
                       FormText(*field.m_Form, type + ":" + field.m_Name);
    if (const std::string value = MaySetInTemplate(field) ? sample.ValueOf(field) : ""; !value.empty())
        line += " = " + value;
    // Without a setter a field is "read-only". One that has a setter but that templates cannot
    // reach is "for scripts", and the others need no remark.
    line += !field.m_Set ? ", read-only" : field.m_Static || MaySetInTemplate(field) ? "" : ", for scripts";
    return WithNote(line, In(kNotes, type + ":" + field.m_Name));
}

// The lists, maps and events of the client have the same members each; one of them shows these.
const char* PatternOf(const Type& type)
{
    // The kind is told by the procedures a class has and not by its name: call and add make an
    // event; a constructor, an index and ToTable make a container, which is a list if it can
    // insert and a map if not.
    auto has = [&](const char* name) { return type.FindProcedure(name) != nullptr; };
    const char* pattern = has("__call") && has("__add")                     ? "PlainEvent"
                          : !type.m_New || !has("__get") || !has("ToTable") ? nullptr
                          : has("Insert")                                   ? "IntList"
                                                                            : "StringMap";
    // The pattern classes themselves give null and so are described in full, for the others to
    // point to.
    return pattern && type.Name() != pattern ? pattern : nullptr;
}

std::string SectionOf(const Type& type)
{
    if (const char* pattern = PatternOf(type)) {
        // PatternOf has made sure that one of the two exists. Its result tells the element types,
        // which is what sets this class apart from its pattern.
        const Procedure* first = type.FindProcedure(type.FindProcedure("ToTable") ? "ToTable" : "__add");
        return "\n" + type.Name() + "\n  " + first->m_Overloads[0].m_Forms[0]->Text() + ", with the members of " +
               pattern + "\n";
    }
    std::string text = "\n" + type.Name() + (type.Base() ? " : " + type.Base()->Name() : "") +
                       (type.m_IsEnum ? " (integers; IntToEnum gives one back)" : "") + "\n";
    if (const std::string_view note = In(kNotes, type.Name()); !note.empty())
        text += Wrapped("  " + std::string(note), 2);
    for (auto& [name, value] : type.m_Constants)
        text +=
            WithNote("  " + type.Name() + "." + name + " = " + ValueText(value), In(kNotes, type.Name() + ":" + name));
    if (type.m_New)
        text += LinesOf(*type.m_New);
    // One sample serves all fields of the class and is destroyed when the section is done.
    const Sample sample(type);
    for (auto& field : type.m_Fields)
        text += LineOf(*field, sample);
    for (auto& procedure : type.m_Procedures)
        text += LinesOf(*procedure);
    // The faults are listed under the short class name, unlike the notes and calls, which use the
    // full one.
    for (auto& [name, fault] : kFaults)
        if (name == type.ShortName())
            text += Wrapped("  logs: " + std::string(fault), 6);
    // The character right behind the class name has to be a colon or a dot. So "Shopper:Open()" is
    // not listed under "Shop", while "Shop:Open()" is, as "calls :Open()".
    for (auto& [function, note] : kCalls)
        if (function.starts_with(type.Name()) && function.find_first_of(":.", type.Name().size()) == type.Name().size())
            text += WithNote("  calls " + std::string(function.substr(type.Name().size())), note);
    return text;
}

// Visits every overload of every class, constructors included. It passes references to the stored
// overloads, as NamesOf needs.
void EachOperation(const std::function<void(const Procedure&, const Procedure::Overload&)>& visit)
{
    for (const Type* type : Type::All()) {
        auto visitAll = [&](const Procedure& procedure) {
            for (const Procedure::Overload& overload : procedure.m_Overloads)
                visit(procedure, overload);
        };
        for (auto& procedure : type->m_Procedures)
            visitAll(*procedure);
        if (type->m_New)
            visitAll(*type->m_New);
    }
}

// A form without a class is looked up as void. Functions and described classes are not plain, as
// they say something about themselves even without a name.
bool IsPlain(const Form& form) // a text, a number…
{
    return form.m_Kind != Form::Kind::Function && !Type::Of(form.m_Class ? *form.m_Class : typeid(void));
}

// The first class in a form that has no description, or empty.
std::string Undescribed(const Form& form)
{
    if (form.m_Class && !Type::Of(*form.m_Class)) {
        // The class is wrapped in a form of its own because the text of the whole form may hold
        // more than the name.
        const Form alone{Form::Kind::Class, nullptr, form.m_Class};
        if (alone.Text() == ClassName(*form.m_Class)) // else it is one of the machine's own kinds
            return alone.Text();
    }
    // Looks through parts inside parts, such as the elements of a table or the arguments of a
    // function, up to the null pointer at the end.
    for (const Form* const* part = form.m_Parts; part && *part; ++part)
        if (std::string name = Undescribed(**part); !name.empty())
            return name;
    return "";
}

} // namespace

std::string Reference::Beginning()
{
    std::string text = kLegend;
    text += "\nTemplates\n" + std::string(In(kNotes, "templates"));
    text += "\n\nGlobal functions beside Lua's own\n";
    for (auto& [function, note] : kGlobals)
        text += WithNote("  " + std::string(function), note);
    text += "\nWhat the client calls, where scripts have it. Functions of tables are told with their classes, as "
            "\"calls\"\n";
    // Leaves out functions whose class is known, since SectionOf tells those. For "Shop:Open(x:
    // text)" the search runs backwards from the bracket, so it finds the colon behind "Shop" and
    // not the one behind "x"; a name without either is looked up whole.
    for (auto& [function, note] : kCalls)
        if (!Type::Find(std::string(function.substr(0, function.find_last_of(":.", function.find('('))))))
            text += WithNote("  " + std::string(function), note);
    return text;
}

// Upper and lower case do not matter, and an empty word is found in every name. An empty result
// tells main that no class matched.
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
    // Adds one line for a field, argument or result that names a class without a description, so a
    // class used in several places appears several times.
    auto check = [&](const Type& type, const std::string& member, const Form& form) {
        if (const std::string name = Undescribed(form); !name.empty())
            lines.push_back(type.Name() + "." + member + ": " + name);
    };
    for (const Type* type : Type::All())
        for (auto& field : type->m_Fields)
            check(*type, field->m_Name, *field->m_Form);
    EachOperation([&](const Procedure& procedure, const Procedure::Overload& overload) {
        // Begins with the result at place 0, so undescribed results are reported like arguments.
        // An overload without forms is passed over.
        for (const Form* const* form = overload.m_Forms; form && *form; ++form)
            check(*procedure.m_Type, procedure.m_Name, **form);
    });
    return lines;
}

// Gathers the functions whose arguments a reader could not make out, because the sources gave no
// names for them.
std::vector<std::string> Reference::Untold()
{
    std::vector<std::string> lines;
    for (const std::string_view function : kUntoldCalls)
        lines.push_back("calls " + std::string(function));
    EachOperation([&](const Procedure& procedure, const Procedure::Overload& overload) {
        // Operators explain themselves, and the members of lists, maps and events are told once
        // with their pattern class.
        if (!overload.m_Forms || procedure.m_Name.starts_with("__") || PatternOf(*procedure.m_Type))
            return;
        const std::vector<std::string> names = NamesOf(procedure, overload);
        // The class of a single object tells enough.
        const bool isClear = overload.m_Most == 0 || (overload.m_Most == 1 && !IsPlain(*overload.m_Forms[1]));
        // A single unnamed text is reported, while a single unnamed object of a described class is
        // not. With two or more arguments one empty name is enough for a line.
        if (!isClear && (names.empty() || std::ranges::count(names, "")))
            lines.push_back(procedure.m_Type->Name() + "." + procedure.m_Name + overload.Text());
    });
    return lines;
}
