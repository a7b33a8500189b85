/*
 * Makes assets that hold bytes or described values, and registers a maker for each such kind. JSON
 * goes through ReadFields, which yields a map or logs why not. From there two ways part:
 * FillFields is used where an asset is handed out after filling in any case, while FillWhole
 * destroys the asset at the first fault. Failures end as an empty result with an error entry, not
 * as an exception.
 */
#include "engine/assets/data_asset.h"

#include "engine/assets/assets.h"
#include "engine/core/log.h"
#include "engine/core/unknown_fields.h"
#include "engine/data/json.h"

namespace tessel {

DataAsset* DataAsset::New(const std::string& typeName)
{
    const Type* type = Type::Find(typeName);
    // The cast is valid only because IsA was asked first; an unknown name and a class of another
    // family both end in the error below.
    auto* made = type && type->IsA(TypeOf<DataAsset>()) ? static_cast<DataAsset*>(type->Make()) : nullptr;
    if (!made)
        Log::Error("There is no data asset of the class \"" + typeName + "\".");
    return made;
}

std::optional<Map> ReadFields(const std::string& name, std::string_view json)
{
    // Holds for text that parses but is something else, such as "[]"; when parsing itself fails,
    // Parse gives its own reason.
    std::string reason = "it is no object";
    auto value = Json::Parse(json, &reason);
    if (Map* fields = value ? value->As<Map>() : nullptr)
        return std::move(*fields);
    Log::Error("Asset \"" + name + "\" cannot be read: " + reason);
    return std::nullopt;
}

namespace {
void FillOrThrow(Asset& asset, const Map& fields)
{
    const Type* own = Type::Of(asset);
    // All names are checked before a value is set: with one good field and one unknown, the good
    // one is not set either.
    for (auto& [key, value] : fields.Entries())
        if (!own->FindField(key))
            throw std::invalid_argument("there is no field \"" + key + "\"");
    // Goes from the asset's own class up to its bases. Fields that the JSON leaves out keep the
    // values they were made with.
    for (const Type* type = own; type; type = type->Base())
        for (auto& field : type->m_Fields)
            if (const Value* value = fields.Find(field->m_Name);
                value && !field->Set(static_cast<Object*>(&asset), *value))
                throw std::invalid_argument("\"" + field->m_Name +
                                            "\" does not take this value: " + WhatItTakes(*field->m_Form, *value));
}
} // namespace

// Takes over `made`: on failure it is destroyed, so the caller must use the answer and not the old
// pointer. ReadFields logs its own errors and the handler logs those of filling, so a fault is not
// reported twice.
Asset* FillWhole(Asset* made, const std::string& name, std::string_view json)
{
    made->SetName(name);
    try {
        if (auto fields = ReadFields(name, json)) {
            FillOrThrow(*made, *fields);
            return made;
        }
    } catch (const std::exception& fault) {
        Log::Error("Asset \"" + name + "\" cannot be read: " + fault.what());
    }
    DestroyNow(made);
    return nullptr;
}

void DescribeDataAssets()
{
    Describe<Asset>("Asset").Property("Name", &Asset::GetName, &Asset::SetName);
    Describe<TextAsset, Asset>("TextAsset").Property("Bytes", &TextAsset::Bytes);
    Describe<DataAsset, Asset>("DataAsset").Static("New", &DataAsset::New);
    Describe<AudioClip, Asset>("AudioClip").Stored("Length", &AudioClip::GetLength, &AudioClip::SetLength);
    Describe<MovieClip, Asset>("MovieClip").Stored("Length", &MovieClip::GetLength, &MovieClip::SetLength);

    Assets::SetMaker(AssetKind::Text, [](const std::string& name, std::string_view bytes) -> Asset* {
        return new TextAsset(name, bytes);
    });
    Assets::SetMaker(AssetKind::Data, [](const std::string& name, std::string_view bytes) -> Asset* {
        // The class has to be known before anything can be made, so "type" is read first. It stays
        // in the map, which FillOrThrow would refuse for a class without such a field.
        auto fields = ReadFields(name, bytes);
        const Value* type = fields ? fields->Find("type") : nullptr;
        DataAsset* made = fields ? DataAsset::New(type ? type->To<std::string>() : "") : nullptr;
        if (made) {
            made->SetName(name);
            FillFields(*made, *fields);
        }
        return made;
    });
    Assets::SetMaker(AssetKind::Audio, MakeDescribed<AudioClip>);
    Assets::SetMaker(AssetKind::Movie, MakeDescribed<MovieClip>);
}

} // namespace tessel
