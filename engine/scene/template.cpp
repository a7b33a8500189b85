/*
 * Turns JSON text into trees of objects outside every scene, which the template owns until it
 * ends. Build makes the objects and components and notes which part of the text belongs to which
 * component; FillAll then follows the references and sets the fields. The notes point into the
 * parsed text, which must therefore live until the filling is done. FillFields uses the second
 * half alone, on an object that exists already. A fault inside the text is logged with the path of
 * its object, and the rest is still built.
 */
#include "engine/scene/template.h"

#include "engine/core/log.h"
#include "engine/core/name_hints.h"
#include "engine/core/unknown_fields.h"
#include "engine/data/json.h"
#include "engine/device/facts.h"
#include "engine/scene/component_faults.h"
#include "engine/scene/scenes.h"

#include <algorithm>
#include <span>

namespace tessel {

namespace {

// Makes all objects first, fills fields afterwards: a reference may point anywhere in the text.
class Builder {
public:
    explicit Builder(std::string name) : m_Name(std::move(name)) {}

    // Makes the object of one node and, through "children", the tree below it. A node that is not
    // a map gives null and leaves nothing behind.
    SceneObject* Build(const Value& node, Transform* parent)
    {
        auto* map = node.As<Map>();
        if (!map) {
            Complain("an object must be written as { \"name\": … }", parent);
            return nullptr;
        }
        SceneObject* object = nullptr;
        // Read before the other entries wherever it stands in the text, because it brings the
        // object that they change.
        if (std::string included = Entry<std::string>(*map, "template", parent); !included.empty())
            object = Include(included, parent);
        // A failed include still gets an empty object, so that the entries and children of the
        // node are built and checked.
        if (!object)
            object = SceneObject::MakeOutside("Object");
        // Set before the loop so that complaints show the right path. Without the entry an
        // included template keeps its own name.
        if (map->Find("name"))
            object->SetName(Entry<std::string>(*map, "name", parent));
        // Joined to the parent before the entries are read, which lets complaints name the whole
        // path.
        if (parent)
            object->GetTransform()->SetParent(parent, false);
        for (auto& [key, value] : map->Entries()) {
            // The transform is asked for anew in each branch, as "rect" puts another in its place.
            // "components" or "children" without a list fall through to the complaint at the end.
            if (key == "active")
                object->SetActive(Entry<bool>(*map, key, object->GetTransform()));
            else if (key == "layer")
                SetLayer(*object, value);
            else if (key == "tag")
                object->SetTag(Entry<std::string>(*map, key, object->GetTransform()));
            else if (key == "rect")
                Fill(object->GetTransform()->GetOwner()->Add(Type::Find("UiTransform")), value);
            else if (key == "transform")
                Fill(object->GetTransform(), value);
            else if (key == "components" && value.As<List>())
                for (const Value& component : *value.As<List>())
                    AddComponent(*object, component);
            else if (key == "children" && value.As<List>())
                for (const Value& child : *value.As<List>())
                    Build(child, object->GetTransform());
            else if (key != "name" && key != "template")
                Complain("unknown or unfit entry \"" + key + "\"" + EntryHint(key), object->GetTransform());
        }
        return object;
    }

    // Must come after the last Build, since a reference may lead to an object that stands later in
    // the text.
    void FillAll(const std::vector<Ref<SceneObject>>& roots)
    {
        m_Roots = &roots;
        // The first round sets everything but the places, the second just these. An
        // "AnchoredPosition" written above the size it depends on, or whose parent is filled
        // later, thus still meets final sizes.
        for (const bool arePlacesDue : {false, true}) // measured from anchors, pivots and sizes, of the parents too
            for (auto& [component, fields] : m_Fields)
                FillObject(*component, *fields, component->GetTransform(), arePlacesDue);
    }

    // The place "at" is where references are looked up from and what complaints name. It may be
    // null, and then "ref" is not followed.
    void FillObject(Object& object, const Map& fields, Transform* at, bool arePlacesDue = false)
    {
        const Type* type = Type::Of(object);
        for (auto& [name, raw] : fields.Entries()) {
            // "type" names the class and is no field. A place counts as such only on the transform
            // itself: a "Position" of another component is set in the first round. With a null
            // "at" nothing is put off.
            if (name == "type" || (at == &object && IsPlace(name)) != arePlacesDue)
                continue;
            const Field* field = type ? type->FindField(name) : nullptr;
            // References are looked up only for fields that exist, so an unknown field brings one
            // complaint and not a second about its target.
            const bool mayRefer = field && HoldsRecord(raw);
            const Value resolved = mayRefer ? Resolve(raw, at) : Value();
            const Value& value = mayRefer ? resolved : raw; // most fields are plain: not copied
            // Entries still holds both of two equal names, while Find gives one; another address
            // therefore means a double. Both are set in turn.
            if (fields.Find(name) != &raw)
                Complain("\"" + name + "\" stands there twice, the last one counts", at);
            // Reported but not refused: the value is still handed to the field below.
            if (field)
                for (const std::string& line : UnknownFields(*field->m_Form, value))
                    Complain(line + " (in \"" + name + "\" of " + type->Name() + ")", at);
            // A throwing setter costs just its own field; the loop goes on with the next.
            try {
                if (!field)
                    Complain((type ? type->Name() : "?") + " has no field \"" + name + "\"" +
                                 (type ? MemberHint(*type, name) : ""),
                             at);
                else if (!field->m_Set)
                    Complain(type->Name() + " does not take a value for \"" + name + "\": it is read-only", at);
                else if (!field->Set(&object, value))
                    Complain(type->Name() + " does not take this value for \"" + name +
                                 "\": " + WhatItTakes(*field->m_Form, value) +
                                 (mayRefer ? ReferenceHint(raw, value, field->m_Form->Text()) : ""),
                             at);
            } catch (const std::exception& refusal) { // of a setter that checks what it is given
                Complain(type->Name() + " does not take this value for \"" + name + "\": " + refusal.what(), at);
            }
        }
    }

private:
    // A field that is worked out from sizes or anchors must be named here, or it is set in the
    // first round, before those are known.
    static bool IsPlace(const std::string& name)
    {
        return name == "LocalPosition" || name == "AnchoredPosition" || name == "Position";
    }

    template <class T>
    T Entry(const Map& map, const std::string& key, Transform* at)
    {
        T entry{};
        const Value* written = map.Find(key);
        // Pass reads from a position in a stack, so the value is wrapped as its single entry.
        // Build asks for "template" even where there is none, hence the empty Value for a missing
        // key.
        ListStack one({written ? *written : Value()});
        if (!Pass<T>::Read(one, 0, entry))
            Complain("\"" + key + "\" takes " + kForm<T>.Text() + ", and not " + Json::Write(*written).substr(0, 80),
                     at);
        return entry;
    }

    static std::string EntryHint(const std::string& key)
    {
        // These two names are known, so they arrive here only when their value was not a list.
        if (key == "components" || key == "children")
            return ": it takes a list";
        return WhatThereIs(
            key, {"name", "active", "layer", "tag", "template", "rect", "transform", "components", "children"});
    }

    void AddComponent(SceneObject& object, const Value& value)
    {
        auto* map = value.As<Map>();
        const Value* name = map ? map->Find("type") : nullptr;
        // No map, no "type" and an unknown class all end as a null type and share one complaint.
        const Type* type = name ? Type::Find(name->To<std::string>()) : nullptr;
        if (!type)
            return Complain("unknown component " + Json::Write(name ? *name : value).substr(0, 80) +
                                (name ? ComponentHint(name->To<std::string>()) : ": it needs a \"type\""),
                            object.GetTransform());
        // One that every object has, or that an included template brought, is filled and not doubled.
        Component* component = type->IsA(TypeOf<Transform>()) ? object.Get(type->Name()) : nullptr;
        // Get finds nothing when a UiTransform is asked for on an object with a plain Transform;
        // Add then puts the new one in its place. Other classes are added each time, so two
        // entries of one class give two components.
        Fill(component ? component : object.Add(type), value);
    }

    // Sets nothing yet, but notes the fields for FillAll. A null component is passed over in
    // silence because Add has logged the reason.
    void Fill(Component* component, const Value& fields)
    {
        if (component && fields.As<Map>())
            m_Fields.emplace_back(component, fields.As<Map>());
        else if (component)
            Complain("the fields of a " + ClassName(typeid(*component)) + " must be written as { \"name\": value }",
                     component->GetTransform());
    }

    SceneObject* Include(const std::string& name, Transform* parent)
    {
        // Static, since finding an included template may build it with a Builder of its own, and
        // the depth must be counted across them.
        static int s_Depth = 0; // templates that include each other would never end
        SceneObject* copy = nullptr;
        if (++s_Depth <= Json::kMostLevels / 10) {
            auto* included = Template::s_FindAsset ? dynamic_cast<Template*>(Template::s_FindAsset(name, "")) : nullptr;
            // A copy, so that what this text changes does not reach the included template or
            // others that use it.
            if (included && included->Root())
                copy = CopyOutside({included->Root()})[0];
            else
                Complain("there is no template \"" + name + "\"" + HintAtAsset(name), parent);
        } else {
            Complain("the template \"" + name + "\" includes itself", parent);
        }
        // Runs on both paths; a count left too high would refuse later templates that are in
        // order.
        --s_Depth;
        return copy;
    }

    void SetLayer(SceneObject& object, const Value& value)
    {
        const std::string* name = value.As<std::string>();
        const int64_t* number = value.As<int64_t>();
        // A missing name and a value that is neither text nor a number both become -1, so one
        // check covers them.
        const int64_t layer = name ? LayerByName(*name) : number ? *number : -1;
        // Checked before the value is narrowed to int: 4294967297 would turn into layer 1.
        if (layer < 0 || layer > 31) {
            std::vector<std::string> layers;
            for (auto& known : Facts::Now().Scene.Layers)
                layers.push_back(known.first);
            return Complain("there is no layer " + Json::Write(value) + WhatThereIs(name ? *name : "", layers),
                            object.GetTransform());
        }
        object.SetLayer(int(layer));
    }

    // Looks through lists at any depth and stops at the first map. It may be a plain record, which
    // Resolve finds out.
    static bool HoldsRecord(const Value& value) // which may be a reference
    {
        const List* list = value.As<List>();
        return value.As<Map>() || (list && std::ranges::any_of(*list, HoldsRecord));
    }

    // Gives a copy of the value in which references are replaced by the objects they lead to.
    // Lists and plain records are gone through to the bottom, so a reference may stand deep inside
    // them.
    Value Resolve(const Value& value, Transform* at)
    {
        if (auto* list = value.As<List>()) {
            List resolved;
            for (const Value& item : *list)
                resolved.push_back(Resolve(item, at));
            return resolved;
        }
        auto* map = value.As<Map>();
        if (!map)
            return value;
        auto text = [&](const char* key) { return map->Find(key) ? map->Find(key)->To<std::string>() : ""; };
        if (map->Find("asset")) {
            CheckReference(*map, "asset", "part", at);
            Object* asset = Template::s_FindAsset ? Template::s_FindAsset(text("asset"), text("part")) : nullptr;
            if (!asset)
                Complain("there is no asset \"" + text("asset") + "\" " + text("part") +
                             HintAtAsset(text("asset"), text("part")),
                         at);
            // Null when nothing was found, so the field is still given a value after the
            // complaint.
            return asset;
        }
        // Without a place there is no tree to search, and the map is then taken as a plain record.
        if (at && map->Find("ref")) {
            CheckReference(*map, "ref", "type", at);
            Object* target = FindTarget(text("ref"), text("type"), at);
            if (!target)
                Complain("nothing stands at \"" + text("ref") + "\" " + text("type") +
                             HintAtTarget(text("ref"), text("type"), at),
                         at);
            return target;
        }
        Map resolved;
        for (auto& [key, item] : map->Entries())
            resolved.Add(key, Resolve(item, at));
        return resolved;
    }

    // Only complains; the reference is followed all the same with the entries that fit.
    void CheckReference(const Map& map, const std::string& first, const std::string& second, Transform* at)
    {
        for (auto& [key, value] : map.Entries())
            if (key != first && key != second)
                Complain("a reference has no entry \"" + key + "\"" + WhatThereIs(key, {first, second}), at);
            else if (!value.As<std::string>())
                Complain("\"" + key + "\" of a reference takes text, and not " + Json::Write(value).substr(0, 80), at);
    }

    static std::string HintAtAsset(const std::string& name, const std::string& part = "")
    {
        return Template::s_HintAtAsset ? Template::s_HintAtAsset(name, part) : "";
    }

    // The children at the place where the path leads nowhere, or the components that are there.
    std::string HintAtTarget(const std::string& path, const std::string& type, Transform* at)
    {
        // Looks again without the type. If an object stands there, just the component was missing,
        // and the hint offers those it has.
        if (const auto* object = type.empty() ? nullptr : dynamic_cast<SceneObject*>(FindTarget(path, "", at))) {
            std::vector<std::string> components;
            for (const Component* component : object->Components())
                components.push_back(ClassName(typeid(*component)));
            return WhatThereIs(type, components);
        }
        if (path.starts_with('/'))
            return "";
        const Transform* parent = at->GetRoot();
        size_t begin = 0;
        // Follows the path as far as it leads. For "a/b/c" with "a" but no "b", it stops in "a"
        // with begin at 2, and the children of "a" are offered against "b".
        for (size_t slash; (slash = path.find('/', begin)) != std::string::npos; begin = slash + 1)
            if (const Transform* next = parent->Find(path.substr(begin, slash - begin)))
                parent = next;
            else
                break;
        std::vector<std::string> children;
        for (int i = 0; i < parent->ChildCount(); ++i)
            children.push_back(parent->Child(i)->GetOwner()->GetName());
        return " in \"" + parent->GetOwner()->GetName() + "\"" +
               WhatThereIs(path.substr(begin, path.find('/', begin) - begin), children);
    }

    // An object where one of its components is due, or an asset of another class.
    static std::string ReferenceHint(const Value& raw, const Value& value, const std::string& due)
    {
        const Ref<Object>* object = value.As<Ref<Object>>();
        const Map* map = raw.As<Map>();
        if (!object || !map)
            return "";
        if (const Value* asset = map->Find("asset")) {
            const std::string file = asset->To<std::string>(), got = ClassName(typeid(**object));
            const bool isPicture = due == "Sprite" && got == "Texture";
            // For "art/coin.png" the advice is to add "art/coin.sprite": the ending after the last
            // dot is replaced.
            return ", and " + file + " is a " + got +
                   (isPicture ? ": put a " + file.substr(0, file.rfind('.')) + ".sprite beside it, and name that" : "");
        }
        return dynamic_cast<SceneObject*>(object->Get()) && !map->Find("type")
                   ? ", which the reference names by its \"type\""
                   : "";
    }

    Object* FindTarget(const std::string& path, const std::string& type, Transform* at)
    {
        // A relative path begins at the top of the tree and not at the object that holds the
        // reference. An empty one means the top itself.
        Transform* target = at->GetRoot();
        if (path.starts_with('/')) {
            const size_t slash = path.find('/', 1);
            target = nullptr;
            // "/Shop/Buy" looks for the root "Shop" and then for "Buy" below it. A root of the
            // same name is tried next if the path fails in the first. The roots are known only
            // once FillAll has begun.
            for (auto& root : *m_Roots)
                if (!target && root->GetName() == path.substr(1, slash - 1))
                    target = slash == std::string::npos ? root->GetTransform()
                                                        : root->GetTransform()->Find(path.substr(slash + 1));
        } else if (!path.empty()) {
            target = target->Find(path);
        }
        if (!target)
            return nullptr;
        // Null as well when the object is there but has no component of this type.
        return type.empty() ? static_cast<Object*>(target->GetOwner()) : target->GetOwner()->Get(type);
    }

    // Puts the names together from the object upwards, as in "/Shop/Buy"; without a place it says
    // "top".
    void Complain(const std::string& what, Transform* at)
    {
        std::string path;
        for (; at; at = at->GetParent())
            path = "/" + at->GetOwner()->GetName() + path;
        Log::Error("Template \"" + m_Name + "\", " + (path.empty() ? "top" : path) + ": " + what);
    }

    std::string m_Name;
    std::vector<std::pair<Component*, const Map*>> m_Fields; // they lie in the text, which outlives us
    // Belongs to the caller of FillAll and is null before that call.
    const std::vector<Ref<SceneObject>>* m_Roots = nullptr;
};

} // namespace

Template* Template::FromText(const std::string& name, std::string_view json)
{
    std::string reason;
    // Must stay until FillAll has returned, because the noted fields point into it.
    auto value = Json::Parse(json, &reason);
    if (!value || (!value->As<Map>() && !value->As<List>())) {
        Log::Error("Template \"" + name +
                   "\" cannot be read: " + (value ? "it is neither an object nor a list" : reason));
        return nullptr;
    }
    auto* made = new Template(name);
    Builder builder(name);
    const List* list = value->As<List>();
    // A single object is treated as a list of one. Nodes that could not be built are left out, so
    // a template may end up with fewer roots than the text has nodes, or with none.
    for (const Value& node : list ? std::span(*list) : std::span(&*value, 1))
        if (SceneObject* root = builder.Build(node, nullptr))
            made->m_Roots.emplace_back(root);
    builder.FillAll(made->m_Roots);
    return made;
}

// Has no place in a tree to offer: assets are found, "ref" is not followed, and the fields are set
// in one round in the order of the text.
void FillFields(Object& object, const Map& fields)
{
    Builder(object.GetName()).FillObject(object, fields, nullptr);
}

// The roots stand outside every scene, where Scenes::Clear does not reach them, so the template
// ends them itself. Copies made from them are objects of their own and stay.
void Template::OnDying()
{
    for (auto& root : m_Roots)
        DestroyNow(root.Get());
}

} // namespace tessel
