#include "engine/core/unknown_fields.h"

namespace tessel {

namespace {

void Collect(const Form& form, const Value& value, std::vector<std::string>& to)
{
    const List* list = value.As<List>();
    const Map* map = value.As<Map>();
    if (form.m_Kind == Form::Kind::Optional) {
        Collect(*form.m_Parts[0], value, to);
    } else if (form.m_Kind == Form::Kind::List && list) {
        for (const Value& item : *list)
            Collect(*form.m_Parts[0], item, to);
    } else if (form.m_Kind == Form::Kind::Map && map) {
        for (auto& [key, item] : map->Entries())
            Collect(*form.m_Parts[1], item, to);
    } else if (const Type* type = form.m_Kind == Form::Kind::Class && map ? Type::Of(*form.m_Class) : nullptr) {
        for (auto& [key, item] : map->Entries())
            if (const Field* field = type->FindField(key); field && field->m_Copy)
                Collect(*field->m_Form, item, to);
            else
                to.push_back(type->Name() + " has no field \"" + key + "\"");
    }
}

// "LightType: 0 Spot, 1 Directional": files give the number.
std::string Wanted(const Form& form)
{
    std::string text = form.Text();
    const Type* type = form.m_Kind == Form::Kind::Class ? Type::Of(*form.m_Class) : nullptr;
    if (type && type->m_IsEnum)
        for (auto& [name, number] : type->m_Constants)
            text +=
                (&name == &type->m_Constants[0].first ? ": " : ", ") + std::to_string(number.To<int>()) + " " + name;
    return text;
}

std::string FieldToBlame(const Form& form, const Value& value) // empty: it is not inside
{
    std::string blamed;
    const List* list = value.As<List>();
    const Map* map = value.As<Map>();
    if (form.m_Kind == Form::Kind::Optional)
        return FieldToBlame(*form.m_Parts[0], value);
    if (form.m_Kind == Form::Kind::List && list)
        for (size_t i = 0; blamed.empty() && i < list->size(); ++i)
            blamed = FieldToBlame(*form.m_Parts[0], (*list)[i]);
    const Type* type = form.m_Kind == Form::Kind::Class && map ? Type::Of(*form.m_Class) : nullptr;
    if (const Record tried = type ? type->MakeRecord() : Record(); tried.m_Data)
        type->EachData([&](const Field& field) {
            const Value* item = map->Find(field.m_Name);
            if (!blamed.empty() || !item || field.Set(type->Cast(tried.m_Data.get(), field.m_Type), *item))
                return;
            blamed = FieldToBlame(*field.m_Form, *item);
            if (blamed.empty())
                blamed = type->Name() + "." + field.m_Name + " takes " + Wanted(*field.m_Form);
        });
    return blamed;
}

} // namespace

std::vector<std::string> UnknownFields(const Form& form, const Value& value)
{
    std::vector<std::string> lines;
    Collect(form, value, lines);
    return lines;
}

std::string WhatItTakes(const Form& form, const Value& value)
{
    const std::string blamed = FieldToBlame(form, value);
    return blamed.empty() ? "it takes " + Wanted(form) : blamed;
}

} // namespace tessel
