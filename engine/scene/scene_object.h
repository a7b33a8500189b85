// An object of the scene: a name, a transform and components.
#pragma once
#include "engine/core/type.h"
#include "engine/scene/component.h"
#include "engine/scene/transform.h"

#include <string>
#include <vector>

namespace tessel {

class SceneObject : public Object {
public:
    enum Flag : unsigned { Hidden = 1, NotEditable = 2, NotSaved = 4, KeepWhenUnused = 8 }; // stored only

    explicit SceneObject(std::string name = "Object"); // active, at the root of the scene, with a Transform
    // Outside every scene, where no callback runs: the roots of templates, and objects being built.
    static SceneObject* MakeOutside(std::string name);

    bool GetActive() const { return m_Active; } // its own switch
    void SetActive(bool active);
    bool IsActiveInHierarchy() const; // and that of all its parents
    bool IsInScene() const;
    int GetLayer() const { return m_Layer; }
    void SetLayer(int layer) { m_Layer = layer; }
    const std::string& GetTag() const { return m_Tag; }
    void SetTag(std::string tag) { m_Tag = std::move(tag); }
    unsigned GetFlags() const { return m_Flags; }
    void SetFlags(unsigned flags) { m_Flags = flags; }
    Transform* GetTransform() const { return m_Transform; }
    void KeepAcrossScenes(); // its whole tree; may be called again
    // What it is made of: held until it ends, and by its clones and those of its parts until they end.
    void Hold(std::shared_ptr<const void> resource) { m_Held = std::move(resource); }
    const std::shared_ptr<const void>& Held() const { return m_Held; }

    // A transform of another class takes the place of the one that is there.
    template <class T>
    T* Add()
    {
        return static_cast<T*>(Join(new T, Component::CallbacksOf<T>()));
    }
    Component* Add(const Type* type); // none with an error entry when it cannot be made

    // Look-ups also match derived classes and interfaces. Searches take the object first, then depth first in sibling
    // order.
    template <class T>
    T* Get() const
    {
        for (Component* component : m_Components)
            if (T* found = dynamic_cast<T*>(component))
                return found;
        return nullptr;
    }
    Component* Get(const std::string& typeName) const;
    const std::vector<Component*>& Components() const { return m_Components; }
    template <class T>
    T* GetInChildren(bool inactiveToo = false)
    {
        std::vector<T*> found;
        Collect(found, inactiveToo, true);
        return found.empty() ? nullptr : found.front();
    }
    template <class T>
    std::vector<T*> AllInChildren(bool inactiveToo = false)
    {
        std::vector<T*> found;
        Collect(found, inactiveToo, false);
        return found;
    }
    template <class T>
    T* GetInParents() // itself, then active ancestors
    {
        for (Transform* at = m_Transform; at; at = at->GetParent())
            if (SceneObject* object = at->GetOwner(); object == this || object->IsActiveInHierarchy())
                if (T* found = object->Get<T>())
                    return found;
        return nullptr;
    }

protected:
    void OnDying() override;

private:
    struct Outside {};
    SceneObject(std::string name, Outside);
    friend class Component;
    friend class Transform;
    friend class Scenes;

    Component* Join(Component* component, unsigned callbacks);
    void Forget(Component* component) { std::erase(m_Components, component); }
    void ApplyStateToTree();
    template <class T>
    void Collect(std::vector<T*>& to, bool inactiveToo, bool firstOnly)
    {
        if (!inactiveToo && !IsActiveInHierarchy())
            return;
        for (Component* component : m_Components)
            if (T* found = dynamic_cast<T*>(component)) {
                to.push_back(found);
                if (firstOnly)
                    return;
            }
        for (int i = 0; i < m_Transform->ChildCount() && !(firstOnly && !to.empty()); ++i)
            m_Transform->Child(i)->GetOwner()->Collect(to, inactiveToo, firstOnly);
    }

    Transform* m_Transform = nullptr;
    std::vector<Component*> m_Components; // the transform first
    std::shared_ptr<const void> m_Held;
    std::string m_Tag;
    int m_Layer = 0;
    unsigned m_Flags = 0;
    bool m_Active = true, m_Keep = false, m_Dead = false;
    bool m_IsRoot = false; // stands at the top of the scene
};

// A deep copy with the described fields; references inside the tree point into the copy, run-time fields start fresh,
// and what somebody wants of the source for the moment (wishes.h) is left out. "(Clone)" is put behind the name. The
// copy is as active as its source; its components are created inside the call.
SceneObject* Clone(const SceneObject& source, Transform* parent = nullptr);

// The same under their own names and outside every scene, all at once: references between the sources stay among the
// copies.
std::vector<SceneObject*> CopyOutside(const std::vector<Ref<SceneObject>>& sources);

int LayerByName(const std::string& name); // -1 when missing
int LayerMask(const std::string& name);   // the bit of one layer; 0 when missing

void DescribeSceneObjects();

} // namespace tessel
