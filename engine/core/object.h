// The base of everything the engine owns (scene objects, components, assets) and the references that notice its end.
//
// An Object is made with `new` and dies when the engine says so (Destroy, DestroyNow), never because a Ref goes.
#pragma once
#include <atomic>
#include <cstdint>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <utility>

namespace tessel {

class Object;

// What a Ref holds on to: it outlives its object for as long as any Ref is left.
struct ObjectCell {
    ObjectCell(int32_t id, Object* object) : m_Id(id), m_Object(object) {}
    void Take() { m_Refs.fetch_add(1, std::memory_order_relaxed); }
    void Drop()
    {
        if (m_Refs.fetch_sub(1, std::memory_order_acq_rel) == 1)
            delete this;
    }

    std::atomic<int> m_Refs{1};
    const int32_t m_Id;
    Object* m_Object; // none from the moment of death
};

class Object {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    int32_t Id() const { return m_Cell->m_Id; } // never 0, never used twice in a run
    bool Alive() const { return m_Cell->m_Object != nullptr; }
    int Holders() const { return m_Cell->m_Refs.load(std::memory_order_relaxed) - 1; }

    const std::string& GetName() const { return m_Name; }
    virtual void SetName(std::string name) { m_Name = std::move(name); }

protected:
    Object();
    virtual ~Object();
    virtual void OnDying() {} // last callbacks; Refs still find the object

    std::string m_Name;

private:
    friend class Graveyard;
    template <class T>
    friend class Ref;

    ObjectCell* m_Cell;
    bool m_Dying = false;
};

// A reference that reads as none once its object is destroyed. Any thread may copy and drop one, only the main thread
// looks through it. All dead ones equal each other, so maps are keyed by Id().
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : m_Cell(CellOf(object)), m_Target(object) { Take(); }
    Ref(const Ref& other) : m_Cell(other.m_Cell), m_Target(other.m_Target) { Take(); }
    Ref(Ref&& other) noexcept : m_Cell(std::exchange(other.m_Cell, nullptr)), m_Target(other.m_Target) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.Get())) {}
    Ref& operator=(Ref other) noexcept
    {
        std::swap(m_Cell, other.m_Cell);
        std::swap(m_Target, other.m_Target);
        return *this;
    }
    ~Ref()
    {
        if (m_Cell)
            m_Cell->Drop();
    }

    T* Get() const { return m_Cell && m_Cell->m_Object ? m_Target : nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return Get() != nullptr; }
    int32_t Id() const { return m_Cell ? m_Cell->m_Id : 0; } // stays valid after the end: the key for maps

    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

private:
    // A template, so that T needs to be complete only where a Ref is made from a pointer.
    template <class U>
    static ObjectCell* CellOf(U* object)
    {
        return object ? static_cast<const Object*>(object)->m_Cell : nullptr;
    }
    void Take()
    {
        if (m_Cell)
            m_Cell->Take();
    }

    ObjectCell* m_Cell = nullptr;
    T* m_Target = nullptr;
};

// The copies of a tree that is being cloned, by the ids of their sources.
using CopyMap = std::unordered_map<int32_t, Object*>;

// Ends objects. Memory is freed when no callback is on the stack, so `this` stays good inside one.
class Graveyard {
public:
    static void Destroy(Object* object);
    static void DestroyNow(Object* object);
    static void EndOfFrame();
};

// Takes effect at the end of the frame; until then the object is fully present. None, dead or doomed: no effect.
void Destroy(Object* object);

// Last callbacks run inside the call; from then on every reference is none. An asset of an open bundle is refused
// with an error entry unless `assetToo`.
void DestroyNow(Object* object, bool assetToo = false);

} // namespace tessel
