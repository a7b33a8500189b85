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
            if (const Field* field = type->FindField(key); field && field->m_Set)
                Collect(*field->m_Form, item, to);
            else
                to.push_back(type->Name() + " has no field \"" + key + "\"");
    }
}

} // namespace

std::vector<std::string> UnknownFields(const Form& form, const Value& value)
{
    std::vector<std::string> lines;
    Collect(form, value, lines);
    return lines;
}

} // namespace tessel
