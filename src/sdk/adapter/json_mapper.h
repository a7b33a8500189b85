// Single values of a record from JSON (To) and into it (Put, Add).
//
// Values are converted leniently: 7.5 fills 8, "12" fills 12. What cannot be converted, null for a number among it,
// throws.
#pragma once
#include "src/sdk/adapter/adapter.h"
#include "src/sdk/adapter/record_list.h"

#include <limits>
#include <memory>

namespace QOVA::mapper {

[[noreturn]] void Unfit(const tessel::Value& value, const char* wanted);
void To(const tessel::Value& value, bool& to);
void To(const tessel::Value& value, double& to);
void To(const tessel::Value& value, Text& to);
int64_t ToInteger(const tessel::Value& value, int64_t least, uint64_t most);
template <class T>
requires std::is_integral_v<T>
void To(const tessel::Value& value, T& to)
{
    to = static_cast<T>(ToInteger(value, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
}
template <class T>
void To(const tessel::Value& value, std::shared_ptr<T>& to)
{
    to = std::make_shared<T>(value);
}
template <class T>
void To(const tessel::Value& value, RecordList<T>& to)
{
    auto* list = value.As<tessel::List>();
    if (!list || to)
        return;
    tessel::SharedList<T> items; // set when all of it is converted: a list that is set is never filled again
    for (const tessel::Value& item : *list) {
        T element{};
        if constexpr (requires { element.get(); }) {
            if (!item.IsNone())
                To(item, element);
        } else {
            To(item, element);
        }
        items.Items().push_back(std::move(element));
    }
    to.m_List = items;
}

void Put(std::string& to, const std::string& text); // quoted; everything but printable ASCII as \uXXXX
void Put(std::string& to, double number);
template <class T> // false: it is none, and nothing was written
bool Add(std::string& to, const T& value, bool byName)
{
    if constexpr (std::is_same_v<T, bool>) {
        to += value ? "true" : "false";
    } else if constexpr (std::is_integral_v<T>) {
        to += std::to_string(value);
    } else if constexpr (std::is_floating_point_v<T>) {
        Put(to, value);
    } else if constexpr (std::is_same_v<T, Text>) {
        if (!value)
            return false;
        Put(to, *value);
    } else if constexpr (requires { value->AllProperties(); }) {
        if (!value)
            return false;
        to += value->Write(byName);
    } else {
        if (!value)
            return false;
        to += '[';
        for (auto& item : *value) {
            to += to.back() == '[' ? "" : ",";
            if (!Add(to, item, false)) // records in a list always have their keys
                to += "null";
        }
        to += ']';
    }
    return true;
}

} // namespace QOVA::mapper
