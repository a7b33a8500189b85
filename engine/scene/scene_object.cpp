/*
 * Builds, switches, copies and ends the objects of a scene, and describes them to scripts. An
 * object owns a list of components with its transform in front, and the transforms form the tree
 * that activity, destruction and cloning walk. An object counts as active only below a root that
 * Scenes knows, so a tree can be built or copied outside and come to life when it is attached. The
 * functions for scripts wrap the C++ ones and throw where a class or parent cannot be used.
 */
#include "engine/scene/scene_object.h"

#include "engine/core/class_argument.h"
#include "engine/core/log.h"
#include "engine/core/name_hints.h"
#include "engine/core/wishes.h"
#include "engine/device/facts.h"
#include "engine/scene/component_faults.h"
#include "engine/scene/scenes.h"

#include <algorithm>

namespace tessel {

// Becomes a root of the scene only after the other constructor has given it a transform.
SceneObject::SceneObject(std::string name) : SceneObject(std::move(name), Outside())
{
    Scenes::AddRoot(this);
}

SceneObject::SceneObject(std::string name, Outside)
{
    m_Name = std::move(name);
    // The first component of every object; Join keeps the transform at index 0 and OnDying counts
    // on it there.
    Add<Transform>();
}

SceneObject* SceneObject::MakeOutside(std::string name)
{
    return new SceneObject(std::move(name), Outside());
}

bool SceneObject::IsInScene() const
{
    return Scenes::IsRoot(m_Transform->GetRoot()->GetOwner());
}

bool SceneObject::IsActiveInHierarchy() const
{
    // Asked first, because a dead object's transform is being destroyed or gone.
    if (m_Dead)
        return false;
    // One inactive object on the way up is enough for false. At the top Scenes decides, so a tree
    // made by MakeOutside is inactive however its own flags stand.
    for (const Transform* at = m_Transform; at; at = at->GetParent()) {
        if (!at->GetOwner()->m_Active)
            return false;
        if (!at->GetParent())
            return Scenes::IsRoot(at->GetOwner());
    }
    return false;
}

void SceneObject::SetActive(bool active)
{
    // Setting the same value again costs no walk through the tree.
    if (std::exchange(m_Active, active) != active)
        ApplyStateToTree();
}

void SceneObject::ApplyStateToTree()
{
    // Callbacks may change the tree: those that are in it now are asked, each looks for itself.
    static std::vector<Ref<Component>> s_Asked; // a stack for all calls: lists switch their rows in every frame
    // A callback may switch another object and come back in here. If this call holds entries 0 to
    // 4, the inner one works from 5 on and cuts the list back to 5, leaving these untouched.
    const size_t begin = s_Asked.size();
    // Takes the components of an object before those of its children, inactive ones included.
    auto collect = [&](auto& self, SceneObject* object) -> void {
        for (Component* component : object->m_Components)
            s_Asked.emplace_back(component);
        for (int i = 0; i < object->m_Transform->ChildCount(); ++i)
            self(self, object->m_Transform->Child(i)->GetOwner());
    };
    collect(collect, this);
    // Each entry is moved out of the list first, since ApplyState may make the list grow and move.
    // A component destroyed before its turn is skipped.
    for (size_t i = begin, end = s_Asked.size(); i < end; ++i)
        if (const Ref<Component> component = std::move(s_Asked[i])) {
            component->ApplyState();
            // Asked again because ApplyState may have ended the component. Routines stop only when
            // the object is inactive; those of a merely disabled component go on.
            if (component && component->m_Owner && !component->m_Owner->IsActiveInHierarchy())
                component->StopAllRoutines();
        }
    s_Asked.resize(begin);
}

void SceneObject::KeepAcrossScenes()
{
    // The mark goes on the root even when a child is asked, so the whole tree it belongs to is
    // kept.
    m_Transform->GetRoot()->GetOwner()->m_Keep = true;
}

Component* SceneObject::Join(Component* component, unsigned callbacks)
{
    // Owner and callbacks have to be set before ApplyState, which may already run the component's
    // own code.
    component->m_Owner = this;
    component->m_Callbacks = callbacks;
    if (auto* transform = dynamic_cast<Transform*>(component)) {
        // An object has one transform. When one of a derived class is added, m_Transform changes
        // over first, the new one takes the old one's place, and only then is the old one
        // destroyed, so m_Transform does not point to a destroyed one.
        if (m_Transform) {
            Transform* old = std::exchange(m_Transform, transform);
            transform->TakePlaceOf(*old);
            DestroyNow(old);
        }
        m_Transform = transform;
        // In front, not at the end: index 0 belongs to the transform.
        m_Components.insert(m_Components.begin(), component);
    } else {
        m_Components.push_back(component);
    }
    component->ApplyState();
    return component;
}

Component* SceneObject::Add(const Type* type)
{
    Object* made = type && type->IsObject() ? type->Make() : nullptr;
    if (auto* component = dynamic_cast<Component*>(made))
        return Join(component, type->m_Callbacks);
    // A type may make an object that is no component; it is destroyed here again, and the caller
    // gets null and an error entry.
    DestroyNow(made);
    Log::Error("\"" + m_Name +
               "\" got no component: " + (type ? type->Name() + " is none that can be made" : "unknown class"));
    return nullptr;
}

// The first match in the order of the list, so the transform is tried before all others. An
// unknown name gives null without an entry in the log.
Component* SceneObject::Get(const std::string& typeName) const
{
    const Type* type = Type::Find(typeName);
    for (Component* component : m_Components)
        if (type && type->Matches(component))
            return component;
    return nullptr;
}

// Ends the other components first, in their order, then the children, then the transform, so that
// components and children can still use it while they end.
void SceneObject::OnDying()
{
    while (m_Components.size() > 1) {
        // Index 0 is the transform, which has to stay until the end.
        Component* first = m_Components[1];
        DestroyNow(first);
        std::erase(m_Components, first); // one that is dying already, further down the stack
    }
    while (m_Transform->ChildCount() > 0) {
        Transform* child = m_Transform->Child(0);
        DestroyNow(child->GetOwner());
        // As with the components: a child that is dying already would otherwise stay in the list
        // and the loop would not end.
        std::erase(m_Transform->m_Children, child);
    }
    m_Transform->Detach();
    // From here on IsActiveInHierarchy answers without touching the transform, which goes next.
    m_Dead = true;
    DestroyNow(m_Transform);
    m_Held = nullptr;
}

namespace {
// Makes the copies of objects and components and notes which belongs to which; the described data
// follows in CopyOutside. `to` must exist already and should be outside the scene, so that nothing
// in it counts as active yet.
void CopyTree(const SceneObject& from, SceneObject& to, CopyMap& copies,
              std::vector<std::pair<Component*, Component*>>& pairs)
{
    copies[from.Id()] = &to;
    to.SetActive(from.GetActive());
    to.SetLayer(from.GetLayer());
    to.SetTag(from.GetTag());
    to.SetFlags(from.GetFlags());
    to.Hold(from.Held());
    for (Component* source : from.Components()) {
        const Type* type = Type::Of(*source);
        // A plain Transform is not added, since the copy has had one from its constructor. One of
        // a derived class is added and replaces it in Join.
        Component* copy = nullptr;
        if (!type)
            Log::Error("A component of \"" + from.GetName() + "\" was not cloned: its class is not described.");
        else if (source == from.GetTransform() && typeid(*source) == typeid(Transform))
            copy = to.GetTransform();
        else
            copy = to.Add(type);
        // Add gives null for a class that cannot be made; the rest of the object is still copied.
        if (copy) {
            copies[source->Id()] = copy;
            pairs.emplace_back(source, copy);
        }
    }
    for (int i = 0; i < from.GetTransform()->ChildCount(); ++i) {
        const SceneObject& child = *from.GetTransform()->Child(i)->GetOwner();
        SceneObject* copy = SceneObject::MakeOutside(child.GetName());
        // Without keeping the world position: the child is to have the same local place under the
        // copy as under the source.
        copy->GetTransform()->SetParent(to.GetTransform(), false);
        CopyTree(child, *copy, copies, pairs);
    }
}
} // namespace

// Copies in three passes: first all objects and components, then their data, then OnCloned. A
// field may refer to something that comes later in the tree or in another source, and its copy has
// to be in `copies` by then. Empty sources are left out, so three sources with one empty give two
// results.
std::vector<SceneObject*> CopyOutside(const std::vector<Ref<SceneObject>>& sources)
{
    std::vector<SceneObject*> results;
    CopyMap copies;
    std::vector<std::pair<Component*, Component*>> pairs;
    for (auto& source : sources)
        if (source) {
            results.push_back(SceneObject::MakeOutside(source->GetName()));
            CopyTree(*source, *results.back(), copies, pairs);
        }
    for (auto& [from, to] : pairs)
        Type::Of(*from)->EachData([&, f = from, t = to](const Field& field) {
            field.m_Copy(field, static_cast<Object*>(t), static_cast<Object*>(f), &copies);
        });
    // Only when all data is in place, so that a component may look at the other copies.
    for (auto& [from, to] : pairs)
        from->OnCloned(*to, copies);
    AWishesOf::LeaveOutOf(copies);
    return results;
}

SceneObject* Clone(const SceneObject& source, Transform* parent)
{
    // Null is allowed and means the root of the scene; a destroyed parent is refused, so that the
    // clone does not turn up there by mistake.
    if (parent && !parent->Alive()) {
        Log::Error("\"" + source.GetName() + "\" was not cloned: the parent of the clone is destroyed.");
        return nullptr;
    }
    // Held by a Ref because SetParent below may run callbacks that destroy the copy.
    Ref<SceneObject> copy = CopyOutside({const_cast<SceneObject*>(&source)})[0];
    // A copy that holds nothing itself takes what the nearest object above the source holds, since
    // it may end up under another parent.
    for (const Transform* at = source.GetTransform(); at && !copy->Held(); at = at->GetParent())
        copy->Hold(at->GetOwner()->Held());
    copy->SetName(source.GetName() + "(Clone)");
    // Here the copy enters the tree of its parent or the scene and may become active, with its
    // data already filled in.
    copy->GetTransform()->SetParent(parent, false);
    return copy.Get(); // none when its own callbacks ended it
}

int LayerByName(const std::string& name)
{
    auto& layers = Facts::Now().Scene.Layers;
    auto found = layers.find(name);
    return found == layers.end() ? -1 : found->second;
}

// Layer 3 gives 8, and an unknown name gives 0, a mask without any layer. The shift needs layer
// numbers below 32.
int LayerMask(const std::string& name)
{
    const int layer = LayerByName(name);
    return layer < 0 ? 0 : 1 << layer;
}

// Scripts name the class of a component, and are told when there is no such class.
namespace {

const Type& ClassNamed(const ClassArgument& name)
{
    // A wrong name is an error for the script, while a component that is just not there gives null
    // in the functions below.
    const Type* type = Type::Find(name.m_Name);
    if (!type || !type->m_Matches)
        throw std::invalid_argument("there is no component class \"" + name.m_Name + "\"" + ComponentHint(name.m_Name));
    return *type;
}

Component* AddNamed(SceneObject& object, const ClassArgument& name)
{
    const Type& type = ClassNamed(name);
    // Stricter than a search: a class that cannot be made may still be looked for by name, but not
    // added.
    if (!type.IsA(TypeOf<Component>()) || !type.m_Make)
        throw std::invalid_argument(type.Name() + " is no component that can be made");
    return object.Add(&type);
}

Component* GetNamed(SceneObject& object, const ClassArgument& name)
{
    return object.Get(ClassNamed(name).Name());
}

std::vector<Component*> AllNamedInChildren(SceneObject& object, const ClassArgument& name, bool inactiveToo)
{
    const Type& type = ClassNamed(name);
    // The class is known only by its name at run time, so all components are collected and the
    // others thrown out.
    std::vector<Component*> found = object.AllInChildren<Component>(inactiveToo);
    std::erase_if(found, [&](Component* component) { return !type.Matches(component); });
    return found;
}

Component* GetNamedInChildren(SceneObject& object, const ClassArgument& name, bool inactiveToo)
{
    const std::vector<Component*> found = AllNamedInChildren(object, name, inactiveToo);
    return found.empty() ? nullptr : found.front();
}

Component* GetNamedInParents(SceneObject& object, const ClassArgument& name)
{
    // Begins with the object itself, which is searched even when inactive; above it only active
    // objects count. From an inactive child of an active panel, both are searched.
    for (Transform* at = object.GetTransform(); at; at = at->GetParent())
        if (SceneObject* owner = at->GetOwner(); owner == &object || owner->IsActiveInHierarchy())
            if (Component* found = GetNamed(*owner, name))
                return found;
    return nullptr;
}

// At the end of the frame.
void DestroyForScript(Object* object)
{
    // An object cannot do without its transform, so a script may not destroy that alone.
    if (dynamic_cast<Transform*>(object))
        throw std::invalid_argument("a transform ends with its object: destroy its Owner");
    Destroy(object);
}

int LayerOrTell(const std::string& name)
{
    const int layer = LayerByName(name);
    std::vector<std::string> names;
    for (auto& known : Facts::Now().Scene.Layers)
        names.push_back(known.first);
    // Told once, not in every frame that asks, together with the names there are. The script still
    // gets -1.
    if (layer < 0)
        Log::Once(LogKind::Warning, "There is no layer \"" + name + "\"" + WhatThereIs(name, names));
    return layer;
}

std::string ComponentName(Component& component) // it goes by the name of its object
{
    return component.GetOwner()->GetName();
}

} // namespace

// The parent that a script names. None stands for the root of the scene, so a destroyed one must not pass for it.
class GivenParent {
public:
    // Throws only when the parent is used; reading the argument just notes that it was destroyed.
    Transform* Get() const
    {
        if (m_IsDestroyed)
            throw std::invalid_argument("a destroyed object can be no parent");
        return m_Found;
    }

private:
    friend struct Pass<GivenParent>;
    Transform* m_Found = nullptr;
    bool m_IsDestroyed = false;
};
template <>
inline constexpr Form kForm<GivenParent> = kForm<Transform>;
template <>
struct Pass<GivenParent> {
    static bool Read(Stack& s, int i, GivenParent& to)
    {
        const Type* type = nullptr;
        // A type without an object marks one that is destroyed. Where there is neither, m_Found
        // stays null and stands for the root.
        to.m_IsDestroyed = !s.m_Do->ToObject(s, i, type) && type;
        return Pass<Transform*>::Read(s, i, to.m_Found);
    }
};

void DescribeSceneObjects()
{
    // A component has no name of its own: setting Name through it renames its object, and with it
    // what all other components there answer.
    Describe<Object>("Object")
        .Property("Name", &Object::GetName, &Object::SetName)
        .Method("Id", &Object::Id)
        .Static("Destroy", DestroyForScript); // also as object:Destroy()
    Describe<Component, Object>("Component")
        .Property(
            "Name", ComponentName,
            +[](Component& component, std::string name) { component.GetOwner()->SetName(std::move(name)); })
        .Method(
            "ToString",
            +[](Component& component) { return ComponentName(component) + " (" + ClassName(typeid(component)) + ")"; })
        .Stored("Enabled", &Component::GetEnabled, &Component::SetEnabled)
        .Property("Owner", &Component::GetOwner)
        .Property("Transform", &Component::GetTransform);
    // SetParent takes a GivenParent, so a destroyed parent throws before the child is moved. The
    // world position is kept unless the script says otherwise, whereas Clone keeps the local one.
    Describe<Transform, Component>("Transform")
        .Stored("LocalPosition", &Transform::GetLocalPosition, &Transform::SetLocalPosition)
        .Stored("LocalRotation", &Transform::GetLocalRotation, &Transform::SetLocalRotation)
        .Stored("LocalScale", &Transform::GetLocalScale, &Transform::SetLocalScale)
        .Property("LocalEuler", &Transform::GetLocalEuler, &Transform::SetLocalEuler)
        .Property("Position", &Transform::GetPosition, &Transform::SetPosition)
        .Property("Rotation", &Transform::GetRotation, &Transform::SetRotation)
        .Property("Euler", &Transform::GetEuler, &Transform::SetEuler)
        .Property("Forward", &Transform::GetForward, &Transform::SetForward)
        .Property("Up", &Transform::GetUp)
        .Property("LocalToWorld", &Transform::GetLocalToWorld)
        .Property("Parent", &Transform::GetParent)
        .Property("Root", &Transform::GetRoot)
        .Property("WorldScale", &Transform::GetWorldScale)
        .Property("SiblingIndex", &Transform::GetSiblingIndex, &Transform::SetSiblingIndex) // from 0, as for Child
        .Method("IsChildOf", &Transform::IsChildOf)
        .Method("ToWorld", &Transform::ToWorld)
        .Method("ToLocal", &Transform::ToLocal)
        .Method(
            "SetParent",
            +[](Transform& child, GivenParent parent, bool keepWorld) { child.SetParent(parent.Get(), keepWorld); },
            Defaults(true))
        .Method("ChildCount", &Transform::ChildCount)
        .Method("Child", &Transform::Child)
        .Method("Find", &Transform::Find)
        .Method("LookAt", &Transform::LookAt, Defaults(Vec3(0, 1, 0)))
        .Method("MoveToFront", &Transform::MoveToFront)
        .Method("MoveToBack", &Transform::MoveToBack);
    // The methods that take a class name go through the functions above, so a misspelt name throws
    // instead of answering null. Searches among children leave out inactive ones by default.
    Describe<SceneObject, Object>("SceneObject")
        .New<std::string>(Defaults("Object"))
        .Property("Active", &SceneObject::GetActive, &SceneObject::SetActive)
        .Property("Layer", &SceneObject::GetLayer, &SceneObject::SetLayer)
        .Property("Tag", &SceneObject::GetTag, &SceneObject::SetTag)
        .Property("Transform", &SceneObject::GetTransform)
        .Method("SetActive", &SceneObject::SetActive)
        .Method("IsActiveInHierarchy", &SceneObject::IsActiveInHierarchy)
        .Method("KeepAcrossScenes", &SceneObject::KeepAcrossScenes)
        .Method(
            "Clone", +[](SceneObject& source, GivenParent parent) { return Clone(source, parent.Get()); },
            Defaults(nullptr))
        .Method("Add", AddNamed)
        .Method("Get", GetNamed)
        .Method("GetInChildren", GetNamedInChildren, Defaults(false))
        .Method("AllInChildren", AllNamedInChildren, Defaults(false))
        .Method("GetInParents", GetNamedInParents)
        .Method("Components", &SceneObject::Components)
        .Static("LayerByName", LayerOrTell);
}

} // namespace tessel
