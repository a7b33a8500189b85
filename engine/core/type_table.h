// What is known of a described class at run time: its members, how it is made and copied, which class it comes from.
// Include type.h, which brings this.
#pragma once
#include "engine/core/value.h"

#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <unordered_map>
#include <utility>
#include <vector>

namespace tessel {

struct Form;

// A member pointer, function pointer or lambda without captures, kept as bytes.
class StoredFunction {
public:
    StoredFunction() = default;
    template <class F>
    explicit StoredFunction(const F& function)
    {
        static_assert(std::is_trivially_copyable_v<F> && sizeof(F) <= sizeof(m_Bytes));
        std::memcpy(m_Bytes, &function, sizeof(F));
    }
    template <class F>
    const F& As() const
    {
        return *reinterpret_cast<const F*>(m_Bytes);
    }

private:
    alignas(void*) unsigned char m_Bytes[16] = {};
};

// Set by a downloaded patch: runs in place of a member, and answers as Procedure::Call does, or kUnfit.
using Replacement = std::shared_ptr<const std::function<int(Stack&, void* self)>>;

// An operation with all its overloads in order of description.
struct Procedure {
    // In place of a number of results: nothing was called; the one result is the record that it was called on.
    static constexpr int kUnfit = -1, kItself = -2;
    static constexpr int kAnyNumber = 1 << 20;
    struct Overload {
        int (*m_Run)(const Overload&, Stack&, void* self); // results pushed
        StoredFunction m_Do;
        int m_Least, m_Most;        // arguments
        List m_Defaults;            // of those after the least
        const Form* const* m_Forms; // the result, then the arguments; none when it reads any number itself

        std::string Text() const; // "(text, bool = true) -> integer"
    };

    std::string m_Name;
    const Type* m_Type = nullptr; // the class that describes it: `self` points to this one
    bool m_Static = false;
    std::vector<Overload> m_Overloads;

    void Add(decltype(Overload::m_Run) run, StoredFunction function, int arguments, const List& defaults,
             const Form* const* forms);

    // The first that fits by count and types; then again without trailing nones; then with the machine's conversions.
    // Throws when none fits. Not `patched`: as it was before a patch took its place.
    int Call(Stack& stack, void* self, bool patched = true) const;

    Replacement m_Replacement; // of every overload
};

struct Field {
    std::string m_Name;
    const Type* m_Type = nullptr; // `self` points to this class
    void (*m_Get)(const Field&, Stack&, void* self) = nullptr;
    bool (*m_Set)(const Field&, Stack&, int i, void* self) = nullptr;             // none: read-only
    void (*m_Copy)(const Field&, void* to, void* from, const CopyMap*) = nullptr; // only stored Data has one
    StoredFunction m_Getter, m_Setter;
    const Form* m_Form = nullptr;
    bool m_Static = false;
    Replacement m_GetReplacement, m_SetReplacement; // for scripts only: templates fill and read fields as they are

    Value Get(void* self) const;
    bool Set(void* self, const Value& value) const; // false: does not fit, or read-only
};

class Type {
public:
    static const Type* Find(std::string_view name); // the full name or its last part: "QOVA.QOVAAPI", "QOVAAPI"
    static const Type* Of(const Object& object);    // the class it really is, or none when that is not described
    static const Type* Of(const std::type_info& cpp);
    static const std::vector<Type*>& All(); // in order of description

    const std::string& Name() const { return m_Name; }
    std::string_view ShortName() const;
    const Type* Base() const { return m_Base; }
    bool IsA(const Type* other) const;
    bool IsObject() const { return m_IsObject; }
    bool Matches(const Object* object) const { return object && m_Matches && m_Matches(object); } // also interfaces

    // Own members first, then inherited ones; none when absent.
    const Procedure* FindProcedure(std::string_view name) const;
    const Field* FindField(std::string_view name) const;
    // Every stored field, base class first.
    void EachData(const std::function<void(const Field&)>& visit) const;

    Object* Make() const { return m_Make ? m_Make() : nullptr; }                          // engine objects
    Record MakeRecord() const { return {this, m_MakeRecord ? m_MakeRecord() : nullptr}; } // others
    std::shared_ptr<void> CopyRecord(const void* data) const { return m_CopyRecord ? m_CopyRecord(data) : nullptr; }
    // A pointer to a record of this class as one to its base class `to`; none when it is no such class.
    void* Cast(void* data, const Type* to) const;

    std::string m_Name;
    size_t m_Index = 0; // in All()
    Type* m_Base = nullptr;
    std::vector<std::unique_ptr<Procedure>> m_Procedures;
    std::vector<std::unique_ptr<Field>> m_Fields;
    std::vector<std::pair<std::string, Value>> m_Constants;
    std::unique_ptr<Procedure> m_New;
    bool m_IsObject = false, m_IsEnum = false;
    int64_t m_LeastValue = INT64_MIN, m_MostValue = INT64_MAX; // of an enumeration, once it has constants
    unsigned m_Callbacks = 0;                                  // frame callbacks that a component class overrides
    size_t m_PlainSize = 0; // of a class that may be copied as bytes, else 0: scripts have such values in themselves
    Object* (*m_Make)() = nullptr;
    std::shared_ptr<void> (*m_MakeRecord)() = nullptr;
    std::shared_ptr<void> (*m_CopyRecord)(const void*) = nullptr;
    void* (*m_ToBase)(void*) = nullptr;
    bool (*m_Matches)(const Object*) = nullptr;

    // For Describe: a new description replaces an older one of the same C++ class.
    static Type* Enlist(const std::type_info& cpp, std::string name, Type*& slot);
    Procedure& AddProcedure(std::string name, bool isStatic);
    void AddValue(std::string name, int64_t value); // of an enumeration
};

template <class T>
struct TypeSlot {
    inline static Type* s_Type = nullptr;
};
template <class T>
const Type* TypeOf() // none until T is described
{
    return TypeSlot<std::remove_cv_t<T>>::s_Type;
}

template <class T>
concept EngineObject = std::is_base_of_v<Object, std::remove_cv_t<T>>;

std::string ClassName(const std::type_info& cpp); // "BaseUtil.TimeHelper"

std::string NameOfArguments(Stack& stack); // "Vec2, nil, text", for error messages

// Calls a described operation of an engine object by its name; throws when there is none or the arguments do not fit.
List CallByName(Object& object, std::string_view name, List arguments = {});

} // namespace tessel
