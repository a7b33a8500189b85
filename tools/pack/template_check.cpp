/*
 * Compares the JSON of a template or scene with the types that the engine has registered, and
 * collects a complaint for each name it does not find. Checker goes down the tree of objects;
 * components and transforms are checked field by field against their type, and nested values
 * against the field's form. Complaints are gathered and not thrown, so one pass finds all that it
 * can. The types must be registered before, or components would be reported as unknown.
 */
#include "tools/pack/template_check.h"

#include "engine/core/name_hints.h"
#include "engine/core/unknown_fields.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/scene/component.h"
#include "engine/scene/component_faults.h"
#include "tools/pack/complaint.h"

#include <algorithm>
#include <map>

using tessel::List, tessel::Map, tessel::Type, tessel::Value;

namespace {

// References stand for objects, whose fields are none of the template's business.
Value WithoutReferences(const Value& value)
{
    if (auto* list = value.As<List>()) {
        List plain;
        for (const Value& item : *list)
            plain.push_back(WithoutReferences(item));
        return plain;
    }
    auto* map = value.As<Map>();
    if (!map)
        return value;
    // The reference becomes an empty value but its key stays: {"icon": {"asset": "a"}, "size": 3}
    // keeps both keys, so a misspelt "icon" can still be noticed.
    if (map->Find("asset") || map->Find("ref"))
        return {};
    Map plain;
    for (auto& [key, item] : map->Entries())
        plain.Add(key, WithoutReferences(item));
    return plain;
}

// Gathers what may be set on the type and its bases, stopping short of Component, so the fields of
// Component itself are not suggested. Static fields and those without a setter are left out too.
std::string FieldHint(const std::string& wrong, const Type* type)
{
    std::vector<std::string> names;
    for (; type && type != tessel::TypeOf<tessel::Component>(); type = type->Base())
        for (const auto& field : type->m_Fields)
            if (field->m_Set && !field->m_Static)
                names.push_back(field->m_Name);
    return tessel::WhatThereIs(wrong, names);
}

// Keeps a reference to the file, which must outlive the checker. The faults are complete once
// CheckObject has returned for the last root.
class Checker {
public:
    explicit Checker(const SourceFile& file) : m_File(file) {}

    void CheckObject(const Value& node)
    {
        // These entries are accepted without a look at their values. The longer list serves only
        // for the hint about what an object may have.
        static const std::vector<std::string> kPlain{"name", "template", "active", "layer", "tag"};
        static const std::vector<std::string> kAll{"name", "template",  "active",     "layer",   "tag",
                                                   "rect", "transform", "components", "children"};
        auto* map = node.As<Map>();
        if (!map)
            return;
        for (auto& [key, value] : map->Entries()) {
            if (key == "rect" || key == "transform")
                CheckFields(Type::Find(key == "rect" ? "UiTransform" : "Transform"), value);
            else if (key == "components" && value.As<List>())
                for (const Value& component : *value.As<List>())
                    CheckComponent(component);
            else if (key == "children" && value.As<List>())
                for (const Value& child : *value.As<List>())
                    CheckObject(child);
            else if (std::ranges::find(kPlain, key) == kPlain.end())
                Complain(key, "an object has no entry \"" + key + "\"" + tessel::WhatThereIs(key, kAll));
        }
    }

    std::vector<std::string> m_Faults;

private:
    void CheckComponent(const Value& component)
    {
        auto* map = component.As<Map>();
        // A component that is no map, or that names no type, goes on with an empty text.
        const Value* name = map ? map->Find("type") : nullptr;
        const std::string text = name ? name->To<std::string>() : "";
        const Type* type = Type::Find(text);
        // Being a known type is not enough: it must derive from Component, so a registered type of
        // another sort is reported as well.
        if (type && type->IsA(tessel::TypeOf<tessel::Component>()))
            CheckFields(type, component);
        else
            Complain(text, "there is no component \"" + text + "\"" + tessel::ComponentHint(text));
    }

    void CheckFields(const Type* type, const Value& fields)
    {
        auto* map = fields.As<Map>();
        if (!type || !map)
            return;
        for (auto& [name, value] : map->Entries()) {
            // This entry names the component's type and was read by CheckComponent; it is no field
            // of the type.
            if (name == "type")
                continue;
            // An unknown field gets one complaint and its value is not looked into. For a known
            // one, faults deeper in the value are reported at the line of the outer field, since
            // that is the word searched for.
            const tessel::Field* field = type->FindField(name);
            if (!field)
                Complain(name, type->Name() + " has no field \"" + name + "\"" + FieldHint(name, type));
            else
                for (const std::string& line : UnknownFields(*field->m_Form, WithoutReferences(value)))
                    Complain(name, line + " (in \"" + name + "\" of " + type->Name() + ")");
        }
    }

    void Complain(const std::string& word, const std::string& what)
    {
        size_t& from = m_Told[word]; // the same mistake often comes again
        m_Faults.push_back(Complaint(m_File, LineOf(m_File.m_Bytes, word, &from), what));
    }

    const SourceFile& m_File;
    std::map<std::string, size_t> m_Told; // where its last complaint ends
};

} // namespace

std::vector<std::string> FaultsOfTemplate(const SourceFile& file)
{
    const std::string path = tessel::Lower(file.m_Path);
    // Another suffix, or text that does not parse, leaves no value, and the list of faults stays
    // empty.
    const auto value =
        path.ends_with(".prefab") || path.ends_with(".tessel") ? tessel::Json::Parse(file.m_Bytes) : std::nullopt;
    Checker checker(file);
    // A file may hold a list of root objects or a single one.
    if (auto* roots = value ? value->As<List>() : nullptr)
        for (const Value& root : *roots)
            checker.CheckObject(root);
    else if (value)
        checker.CheckObject(*value);
    return std::move(checker.m_Faults);
}
