// Assets that carry bytes or values only.
#pragma once
#include "engine/core/asset.h"
#include "engine/core/property.h"
#include "engine/core/value.h"

#include <optional>
#include <string_view>

namespace tessel {

// Any bytes, zeros too.
class TextAsset : public Asset {
public:
    TextAsset(std::string name, std::string_view bytes) : Asset(std::move(name)), m_Bytes(bytes) {}
    const std::string& Bytes() const { return m_Bytes; }

private:
    std::string m_Bytes;
};

// Base of described classes that scenes and scripts share: { "type": "CustomAsset", "meshAsset": { "asset": "cell.mesh"
// } }. All holders see the same object, and what they write into it.
class DataAsset : public Asset {
public:
    static DataAsset* New(const std::string& typeName); // none, with an error entry, when it is no described data asset
};

class AudioClip : public Asset {
    PROPERTY(float, Length, 0) // seconds
};

class MovieClip : public Asset {
    PROPERTY(float, Length, 0)
};

// The JSON object in an asset's bytes; none, with an error entry, when they are something else.
std::optional<Map> ReadFields(const std::string& name, std::string_view json);

// Makes an asset from its described fields, { "Length": 2, "Icon": { "asset": "coin.png" } }.
template <class T>
Asset* MakeDescribed(const std::string& name, std::string_view json);

// The same for an asset that is of no use in part, and names no others: fields are filled in the order of their
// description, and one that is unknown or refused ends `made`, with an error entry. Answers `made` or none.
Asset* FillWhole(Asset* made, const std::string& name, std::string_view json);

void DescribeDataAssets();

} // namespace tessel

#include "engine/scene/template.h"

template <class T>
tessel::Asset* tessel::MakeDescribed(const std::string& name, std::string_view json)
{
    auto fields = ReadFields(name, json);
    if (!fields)
        return nullptr;
    auto* made = new T;
    made->SetName(name);
    FillFields(*made, *fields);
    return made;
}
