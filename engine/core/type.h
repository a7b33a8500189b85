// Class tables: one description per class, written beside the class, for templates and clones, JSON records, calls by
// name and both script machines.
//
//   Describe<UIView, Component>("UIView")                             // class, base class, name in templates and scripts
//       .Data("m_objectList", &UIView::m_objectList)                  // filled from templates, copied by clones, scripts
//       .Property("Visible", &UIView::GetVisible, &UIView::SetVisible) // scripts; read-only without the setter
//       .Method("SetShow", &UIView::SetShow, 1)                       // the last argument may be left out
//       .Static("Count", &UIView::Count).Constant("MaxDepth", 30);
//
// Each subsystem has one Register…() that calls its Describe…() functions, base classes first; never from static
// constructors, which static libraries lose.
#pragma once
#include "engine/core/delegate.h"
#include "engine/core/value.h"

#include <array>
#include <cstring>
#include <map>
#include <optional>
#include <tuple>
#include <type_traits>
#include <unordered_map>

namespace tessel {

// Old object id → its copy, while a tree is cloned.
using CopyMap = std::unordered_map<int32_t, Object*>;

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

// An operation with all its overloads in order of description.
struct Procedure {
    static constexpr int kUnfit = -1, kAnyNumber = 1 << 20;
    struct Overload {
        int (*m_Run)(const Overload&, Stack&, void* self); // results pushed; kUnfit: nothing was called
        StoredFunction m_Do;
        int m_Least, m_Most; // arguments
    };

    std::string m_Name;
    const Type* m_Type = nullptr; // the class that describes it: `self` points to this one
    bool m_Static = false;
    std::vector<Overload> m_Overloads;

    // The first that fits by count and types; then again without trailing nones; then with the machine's conversions.
    // Throws when none fits.
    int Call(Stack& stack, void* self) const;

    // Set by a downloaded patch: runs in place of every overload.
    std::shared_ptr<const std::function<int(Stack&, void* self)>> m_Replacement;
};

struct Field {
    std::string m_Name;
    const Type* m_Type = nullptr; // `self` points to this class
    void (*m_Get)(const Field&, Stack&, void* self) = nullptr;
    bool (*m_Set)(const Field&, Stack&, int i, void* self) = nullptr;             // none: read-only
    void (*m_Copy)(const Field&, void* to, void* from, const CopyMap*) = nullptr; // only stored Data has one
    StoredFunction m_Getter, m_Setter;
    bool m_Static = false;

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

    Object* Make() const { return m_Make ? m_Make() : nullptr; }                                 // engine objects
    Record MakeRecord() const { return {this, m_MakeRecord ? m_MakeRecord() : nullptr}; }        // others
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
    unsigned m_Callbacks = 0; // frame callbacks that a component class overrides
    size_t m_PlainSize = 0;   // of a class that may be copied as bytes, else 0: scripts have such values in themselves
    Object* (*m_Make)() = nullptr;
    std::shared_ptr<void> (*m_MakeRecord)() = nullptr;
    std::shared_ptr<void> (*m_CopyRecord)(const void*) = nullptr;
    void* (*m_ToBase)(void*) = nullptr;
    bool (*m_Matches)(const Object*) = nullptr;

    // For Describe: a new description replaces an older one of the same C++ class.
    static Type* Enlist(const std::type_info& cpp, std::string name, Type*& slot);
    Procedure& AddProcedure(std::string name, bool isStatic);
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

// One per C++ type: how it is taken from a Stack and put on it. Read answers false when the value does not fit; none
// fits everything but numbers and records, and gives T{}.
template <class T>
struct Pass;

template <class T>
void PushResult(Stack& stack, const T& value)
{
    Pass<T>::Write(stack, value);
    ++stack.m_Results;
}

template <class T>
    requires std::is_arithmetic_v<T>
struct Pass<T> {
    static bool Read(Stack& s, int i, T& to)
    {
        if constexpr (std::is_same_v<T, bool>) {
            ValueKind kind = s.m_Do->Kind(s, i);
            to = s.m_Do->ToBool(s, i);
            return kind == ValueKind::Bool || kind == ValueKind::None || s.m_Loose;
        } else if constexpr (std::is_integral_v<T>) {
            int64_t whole = 0;
            if (!s.m_Do->ToInteger(s, i, whole))
                return false;
            to = static_cast<T>(whole);
            return s.m_Loose || sizeof(T) == 8 || static_cast<int64_t>(to) == whole;
        } else {
            double number = 0;
            if (!s.m_Do->ToNumber(s, i, number))
                return false;
            to = static_cast<T>(number);
            return true;
        }
    }
    static void Write(Stack& s, T value)
    {
        if constexpr (std::is_same_v<T, bool>)
            s.m_Do->PushBool(s, value);
        else if constexpr (std::is_integral_v<T>)
            s.m_Do->PushInteger(s, static_cast<int64_t>(value));
        else
            s.m_Do->PushNumber(s, value);
    }
};

template <class T>
    requires std::is_enum_v<T>
struct Pass<T> {
    static bool Read(Stack& s, int i, T& to)
    {
        int64_t whole = 0;
        if (!s.m_Do->ToInteger(s, i, whole))
            return false;
        to = static_cast<T>(whole);
        return true;
    }
    static void Write(Stack& s, T value) { s.m_Do->PushInteger(s, static_cast<int64_t>(value)); }
};

template <class T>
    requires(std::is_same_v<T, std::string> || std::is_same_v<T, std::string_view>)
struct Pass<T> {
    static bool Read(Stack& s, int i, T& to)
    {
        std::string_view text;
        if (!s.m_Do->ToText(s, i, text) && s.m_Do->Kind(s, i) != ValueKind::None)
            return false;
        to = T(text);
        return true;
    }
    static void Write(Stack& s, const T& value) { s.m_Do->PushText(s, value); }
};

template <>
struct Pass<const char*> {
    static void Write(Stack& s, const char* value) { value ? s.m_Do->PushText(s, value) : s.m_Do->PushNone(s); }
};
template <size_t N>
struct Pass<char[N]> {
    static void Write(Stack& s, const char* value) { s.m_Do->PushText(s, value); }
};

template <>
struct Pass<Value> {
    static bool Read(Stack& s, int i, Value& to)
    {
        to = s.m_Do->ToValue(s, i);
        return true;
    }
    static void Write(Stack& s, const Value& value) { s.m_Do->PushValue(s, value); }
};
template <>
struct Pass<Map> {
    static bool Read(Stack& s, int i, Map& to); // also a script's table; keys that are no texts are left out
    static void Write(Stack& s, const Map& value) { s.m_Do->PushValue(s, value); }
};
template <class T>
    requires(std::is_same_v<T, Callable> || std::is_same_v<T, Pointer> || std::is_same_v<T, Record>)
struct Pass<T> {
    static bool Read(Stack& s, int i, T& to)
    {
        Value value = s.m_Do->ToValue(s, i);
        T* data = value.As<T>();
        if (data)
            to = std::move(*data);
        return data || value.IsNone();
    }
    static void Write(Stack& s, const T& value) { s.m_Do->PushValue(s, value); }
};

template <>
struct Pass<Script> {
    static bool Read(Stack& s, int i, Script& to)
    {
        to = s.m_Do->ToScript(s, i);
        return to || s.m_Do->Kind(s, i) == ValueKind::None;
    }
    static void Write(Stack& s, const Script& value) { s.m_Do->PushScript(s, value); }
};

namespace detail {
// Puts a record on the stack as the class it really is, when that is described. `owner` none: copied.
template <class T>
void PushRecordOf(Stack& s, const T* value, const std::shared_ptr<const void>& owner)
{
    const Type* type = TypeOf<T>();
    void* data = const_cast<std::remove_cv_t<T>*>(value);
    if constexpr (std::is_polymorphic_v<T>)
        if (const Type* real = Type::Of(typeid(*value))) {
            type = real;
            data = const_cast<void*>(dynamic_cast<const void*>(value));
        }
    s.m_Do->PushRecord(s, type, data, std::shared_ptr<void>(owner, data));
}
} // namespace detail

// Pointers: to engine objects (by reference), to interfaces that they implement, and to described records. A record that
// knows its shared_ptr (enable_shared_from_this) is held by whoever gets it; another one must outlive the script machine.
template <class T>
struct Pass<T*> {
    static bool Read(Stack& s, int i, T*& to)
    {
        to = nullptr;
        const Type *type = nullptr, *wanted = TypeOf<T>();
        if constexpr (std::is_polymorphic_v<T>)
            if (Object* object = s.m_Do->ToObject(s, i, type)) {
                if constexpr (EngineObject<T>)
                    if (type && type->IsA(wanted)) {
                        to = static_cast<T*>(object);
                        return true;
                    }
                to = dynamic_cast<T*>(object);
                return to;
            }
        if constexpr (!EngineObject<T>)
            if (void* data = s.m_Do->ToData(s, i, type)) {
                to = static_cast<T*>(type->Cast(data, wanted));
                return to;
            }
        return s.m_Do->Kind(s, i) == ValueKind::None;
    }
    static void Write(Stack& s, T* value)
    {
        if (!value)
            return s.m_Do->PushNone(s);
        if constexpr (EngineObject<T>) {
            s.m_Do->PushObject(s, const_cast<std::remove_cv_t<T>*>(value), TypeOf<T>());
        } else {
            std::shared_ptr<const void> owner;
            if constexpr (requires { value->weak_from_this(); })
                owner = value->weak_from_this().lock();
            detail::PushRecordOf(s, value, owner);
        }
    }
};
template <class T>
struct Pass<Ref<T>> {
    static bool Read(Stack& s, int i, Ref<T>& to)
    {
        T* object = nullptr;
        bool fits = Pass<T*>::Read(s, i, object);
        to = object;
        return fits;
    }
    static void Write(Stack& s, const Ref<T>& value) { Pass<T*>::Write(s, value.Get()); }
};

// Arrives as the class it really is when that is described.
template <class T>
struct Pass<std::shared_ptr<T>> {
    static bool Read(Stack& s, int i, std::shared_ptr<T>& to)
    {
        to = nullptr;
        Record record = s.m_Do->ToRecord(s, i);
        if (!record.m_Data)
            return s.m_Do->Kind(s, i) == ValueKind::None;
        void* data = record.m_Type->Cast(record.m_Data.get(), TypeOf<T>());
        if (data && record.m_Data.use_count() > 0)
            to = std::shared_ptr<T>(record.m_Data, static_cast<T*>(data));
        return to != nullptr;
    }
    static void Write(Stack& s, const std::shared_ptr<T>& value)
    {
        value ? detail::PushRecordOf(s, value.get(), value) : s.m_Do->PushNone(s);
    }
};

// A list that C++ and scripts fill together: copies are the same list. Counts from 0.
template <class T>
class SharedList {
public:
    std::vector<T>& Items() const { return *m_Items; }
    int Count() const { return static_cast<int>(m_Items->size()); }
    void Add(T item) const { m_Items->push_back(std::move(item)); }
    T Get(int i) const { return m_Items->at(i); }
    void RemoveAt(int i) const { m_Items->erase(m_Items->begin() + (m_Items->at(i), i)); }
    void Clear() const { m_Items->clear(); }

private:
    std::shared_ptr<std::vector<T>> m_Items = std::make_shared<std::vector<T>>();
};

template <class T>
struct Pass<std::vector<T>> {
    static bool Read(Stack& s, int i, std::vector<T>& to)
    {
        to.clear();
        ValueKind kind = s.m_Do->Kind(s, i);
        if (kind != ValueKind::Table) {
            const Type* type = nullptr;
            void* data = kind == ValueKind::Record ? s.m_Do->ToData(s, i, type) : nullptr;
            if (data && type == TypeOf<SharedList<T>>())
                to = static_cast<SharedList<T>*>(data)->Items();
            return kind == ValueKind::None || (data && type == TypeOf<SharedList<T>>());
        }
        int count = s.m_Do->Length(s, i);
        for (int item = 0; item < count; ++item) {
            T value{};
            bool fits = Pass<T>::Read(s, s.m_Do->PushItem(s, i, item), value);
            s.m_Do->Pop(s, 1);
            if (!fits)
                return false;
            to.push_back(std::move(value));
        }
        return true;
    }
    static void Write(Stack& s, const std::vector<T>& value)
    {
        s.m_Do->NewTable(s, static_cast<int>(value.size()));
        for (size_t item = 0; item < value.size(); ++item) {
            Pass<T>::Write(s, value[item]);
            s.m_Do->SetItem(s, static_cast<int>(item));
        }
    }
};

template <class T>
struct Pass<std::map<std::string, T>> {
    static bool Read(Stack& s, int i, std::map<std::string, T>& to)
    {
        to.clear();
        Value value = s.m_Do->ToValue(s, i);
        bool fits = true;
        auto take = [&](const Value& key, const Value& item) {
            const std::string* name = key.As<std::string>();
            T data{};
            ListStack one({item});
            if (name && Pass<T>::Read(one, 0, data))
                to[*name] = std::move(data);
            else
                fits = false;
        };
        if (const Map* map = value.As<Map>())
            for (auto& [name, item] : map->Entries())
                take(name, item);
        else if (const Script* script = value.As<Script>(); script && (*script)->Kind() == ScriptKind::Table)
            (*script)->Each(take);
        else
            return value.IsNone();
        return fits;
    }
    static void Write(Stack& s, const std::map<std::string, T>& value)
    {
        s.m_Do->NewTable(s, -1);
        for (auto& [name, item] : value) {
            Pass<T>::Write(s, item);
            s.m_Do->SetField(s, name);
        }
    }
};

template <class T>
struct Pass<std::optional<T>> {
    static bool Read(Stack& s, int i, std::optional<T>& to)
    {
        to.reset();
        return s.m_Do->Kind(s, i) == ValueKind::None || Pass<T>::Read(s, i, to.emplace());
    }
    static void Write(Stack& s, const std::optional<T>& value)
    {
        value ? Pass<T>::Write(s, *value) : s.m_Do->PushNone(s);
    }
};

// A script function as a callback: equal when the function is the same one, dead with its machine.
template <class R, class... A>
struct ScriptTarget : Delegate<R(A...)>::Target {
    explicit ScriptTarget(Script script) : m_Script(std::move(script)) {}
    R Call(A... args) const override { return m_Script->template Invoke<R>(args...); }
    bool Same(const typename Delegate<R(A...)>::Target& other) const override
    {
        return m_Script->Same(*static_cast<const ScriptTarget&>(other).m_Script);
    }
    bool Alive() const override { return m_Script->Alive(); }
    Script m_Script;
};

template <class R, class... A>
struct Pass<Delegate<R(A...)>> {
    static bool Read(Stack& s, int i, Delegate<R(A...)>& to);
    static void Write(Stack& s, const Delegate<R(A...)>& value);
};

// A list of handlers is a value for scripts: shop.onSale = f, or shop.onSale + f, or nil.
template <class... A>
struct Pass<Event<A...>> {
    static bool Read(Stack& s, int i, Event<A...>& to)
    {
        const Type* type = nullptr;
        if (void* data = s.m_Do->ToData(s, i, type)) {
            if (type == TypeOf<Event<A...>>())
                to = *static_cast<Event<A...>*>(data);
            return type == TypeOf<Event<A...>>();
        }
        Delegate<void(A...)> handler;
        const bool fits = Pass<Delegate<void(A...)>>::Read(s, i, handler);
        to = std::move(handler);
        return fits;
    }
    static void Write(Stack& s, const Event<A...>& value) { s.m_Do->PushRecord(s, TypeOf<Event<A...>>(), &value, nullptr); }
};

// Described classes by value: a copy; or a table whose unknown keys are ignored and absent ones keep their start value; or
// a list of all fields in order, [1, 1] for a vector.
template <class T>
struct Pass {
    static_assert(std::is_class_v<T> && !EngineObject<T>, "engine objects pass as T* or Ref<T>");
    static bool Read(Stack& s, int i, T& to)
    {
        const Type *wanted = TypeOf<T>(), *type = nullptr;
        if (void* record = s.m_Do->ToData(s, i, type)) {
            void* data = type->Cast(record, wanted);
            if (data)
                to = *static_cast<T*>(data);
            return data != nullptr;
        }
        if (!wanted || s.m_Do->Kind(s, i) != ValueKind::Table)
            return false;
        const int length = s.m_Do->Length(s, i);
        int item = 0;
        bool fits = true;
        wanted->EachData([&](const Field& field) {
            int at = length ? s.m_Do->PushItem(s, i, item++) : s.m_Do->PushField(s, i, field.m_Name);
            if (s.m_Do->Kind(s, at) != ValueKind::None)
                fits = field.m_Set(field, s, at, wanted->Cast(&to, field.m_Type)) && fits;
            s.m_Do->Pop(s, 1);
        });
        return fits && (length == 0 || length == item);
    }
    static void Write(Stack& s, const T& value) { s.m_Do->PushRecord(s, TypeOf<T>(), &value, nullptr); }
};

// Where references inside a cloned tree are turned to the copies.
template <class T>
struct Remap {
    static void Do(T& value, const CopyMap& copies)
    {
        if constexpr (std::is_class_v<T>)
            if (const Type* type = TypeOf<T>())
                type->EachData([&](const Field& field) {
                    void* self = type->Cast(&value, field.m_Type);
                    field.m_Copy(field, self, self, &copies);
                });
    }
};
template <class T>
struct Remap<Ref<T>> {
    static void Do(Ref<T>& value, const CopyMap& copies)
    {
        if (auto copy = copies.find(value.Id()); copy != copies.end())
            value = dynamic_cast<T*>(copy->second);
    }
};
template <class T>
struct Remap<std::vector<T>> {
    static void Do(std::vector<T>& value, const CopyMap& copies)
    {
        if constexpr (!std::is_same_v<T, bool>)
            for (T& item : value)
                Remap<T>::Do(item, copies);
    }
};

namespace detail {

// `self` is an Object* for engine objects, else a pointer to the class that describes the member.
template <class C>
C* SelfAs(void* self)
{
    if constexpr (EngineObject<C>)
        return static_cast<C*>(static_cast<Object*>(self));
    else
        return static_cast<C*>(self);
}

template <class A>
void GiveBack(Stack& s, const std::remove_cvref_t<A>& value)
{
    using T = std::remove_cvref_t<A>;
    // Only plain values come back as further results; records and containers are changed in place by no script.
    if constexpr (std::is_lvalue_reference_v<A> && !std::is_const_v<std::remove_reference_t<A>> &&
                  (std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, std::string>))
        PushResult(s, value);
}

template <class R, class... A, class Call>
int RunWith(Stack& s, Call call)
{
    return [&]<size_t... I>(std::index_sequence<I...>) {
        std::tuple<std::remove_cvref_t<A>...> args{};
        if (!((int(I) >= s.m_Count || Pass<std::remove_cvref_t<A>>::Read(s, I, std::get<I>(args))) && ...))
            return Procedure::kUnfit;
        if constexpr (std::is_void_v<R>)
            call(static_cast<A&&>(std::get<I>(args))...);
        else
            PushResult<std::remove_cvref_t<R>>(s, call(static_cast<A&&>(std::get<I>(args))...));
        (GiveBack<A>(s, std::get<I>(args)), ...);
        return s.m_Results;
    }(std::index_sequence_for<A...>{});
}

} // namespace detail

template <class T>
class Description {
public:
    explicit Description(Type& type) : m_Type(type) {}

    // A stored field: templates fill it, clones copy it, scripts see it.
    template <class F, class C>
    Description& Data(const char* name, F C::*member)
    {
        Field& field = AddField(name, member);
        field.m_Get = [](const Field& f, Stack& s, void* self) {
            Pass<F>::Write(s, detail::SelfAs<T>(self)->*f.m_Getter.As<F C::*>());
        };
        field.m_Set = [](const Field& f, Stack& s, int i, void* self) {
            F value{};
            if (!Pass<F>::Read(s, i, value))
                return false;
            detail::SelfAs<T>(self)->*f.m_Getter.As<F C::*>() = std::move(value);
            return true;
        };
        field.m_Copy = [](const Field& f, void* to, void* from, const CopyMap* copies) {
            F& target = detail::SelfAs<T>(to)->*f.m_Getter.As<F C::*>();
            if (to != from)
                target = detail::SelfAs<T>(from)->*f.m_Getter.As<F C::*>();
            if (copies)
                Remap<F>::Do(target, *copies);
        };
        return *this;
    }

    // Handlers stay with their object: clones begin without any.
    template <class C, class... A>
    Description& Data(const char* name, Event<A...> C::*member)
    {
        Data<Event<A...>, C>(name, member);
        m_Type.m_Fields.back()->m_Copy = nullptr;
        return *this;
    }

    // Seen by scripts and settable by templates, but not copied by clones on its own.
    template <class R, class C, class S = std::nullptr_t>
    Description& Property(const char* name, R (C::*getter)() const, S setter = nullptr)
    {
        Field& field = AddField(name, getter);
        field.m_Get = [](const Field& f, Stack& s, void* self) {
            Pass<std::remove_cvref_t<R>>::Write(s, (detail::SelfAs<T>(self)->*f.m_Getter.As<R (C::*)() const>())());
        };
        SetSetter(field, setter);
        return *this;
    }
    template <class R, class C, class S = std::nullptr_t>
    Description& Property(const char* name, R (C::*getter)(), S setter = nullptr)
    {
        Field& field = AddField(name, getter);
        field.m_Get = [](const Field& f, Stack& s, void* self) {
            Pass<std::remove_cvref_t<R>>::Write(s, (detail::SelfAs<T>(self)->*f.m_Getter.As<R (C::*)()>())());
        };
        SetSetter(field, setter);
        return *this;
    }
    // A stored property (PROPERTY, REFERENCE): templates fill it through its setter, clones copy it the same way.
    template <class R, class C, class S>
    Description& Stored(const char* name, R (C::*getter)() const, S setter)
    {
        Property(name, getter, setter);
        m_Type.m_Fields.back()->m_Copy = [](const Field& f, void* to, void* from, const CopyMap* copies) {
            using F = std::conditional_t<std::is_pointer_v<R>, Ref<std::remove_pointer_t<R>>, std::remove_cvref_t<R>>;
            if constexpr (!std::is_pointer_v<R> || EngineObject<std::remove_pointer_t<R>>) {
                F value = (detail::SelfAs<T>(from)->*f.m_Getter.As<R (C::*)() const>())();
                if (copies)
                    Remap<F>::Do(value, *copies);
                if constexpr (std::is_pointer_v<R>)
                    (detail::SelfAs<T>(to)->*f.m_Setter.As<S>())(value.Get());
                else
                    (detail::SelfAs<T>(to)->*f.m_Setter.As<S>())(std::move(value));
            }
        };
        return *this;
    }

    // `optional`: how many of the last arguments may be left out.
    template <class R, class C, class... A>
    Description& Method(const char* name, R (C::*method)(A...), int optional = 0)
    {
        return AddMethod<R, A...>(name, method, optional);
    }
    template <class R, class C, class... A>
    Description& Method(const char* name, R (C::*method)(A...) const, int optional = 0)
    {
        return AddMethod<R, A...>(name, method, optional);
    }
    // A function that takes the object first: what scripts need and C++ callers do not.
    template <class R, class C, class... A>
    Description& Method(const char* name, R (*function)(C&, A...), int optional = 0)
    {
        using F = R (*)(C&, A...);
        Add(m_Type.AddProcedure(name, false), function, sizeof...(A), optional,
            [](const Procedure::Overload& o, Stack& s, void* self) {
                return detail::RunWith<R, A...>(s, [&](auto&&... args) -> R {
                    return o.m_Do.As<F>()(*detail::SelfAs<T>(self), std::forward<decltype(args)>(args)...);
                });
            });
        return *this;
    }

    template <class R, class... A>
    Description& Static(const char* name, R (*function)(A...), int optional = 0)
    {
        using F = R (*)(A...);
        Add(m_Type.AddProcedure(name, true), function, sizeof...(A), optional,
            [](const Procedure::Overload& o, Stack& s, void*) { return detail::RunWith<R, A...>(s, o.m_Do.As<F>()); });
        return *this;
    }
    // Functions that read any number of arguments themselves and answer as a Callable does.
    Description& Raw(const char* name, int (*function)(Stack&))
    {
        Add(m_Type.AddProcedure(name, true), function, Procedure::kAnyNumber, Procedure::kAnyNumber,
            [](const Procedure::Overload& o, Stack& s, void*) { return o.m_Do.As<int (*)(Stack&)>()(s); });
        return *this;
    }
    Description& Raw(const char* name, int (*function)(T&, Stack&))
    {
        Add(m_Type.AddProcedure(name, false), function, Procedure::kAnyNumber, Procedure::kAnyNumber,
            [](const Procedure::Overload& o, Stack& s, void* self) {
                return o.m_Do.As<int (*)(T&, Stack&)>()(*detail::SelfAs<T>(self), s);
            });
        return *this;
    }
    // A static field, shared by everybody.
    template <class F>
    Description& StaticData(const char* name, F* variable)
    {
        Field& field = AddField(name, variable);
        field.m_Static = true;
        field.m_Get = [](const Field& f, Stack& s, void*) { Pass<F>::Write(s, *f.m_Getter.As<F*>()); };
        if constexpr (!std::is_const_v<F>)
            field.m_Set = [](const Field& f, Stack& s, int i, void*) {
                F value{};
                if (!Pass<F>::Read(s, i, value))
                    return false;
                *f.m_Getter.As<F*>() = std::move(value);
                return true;
            };
        return *this;
    }
    template <class R, class S = std::nullptr_t>
    Description& StaticProperty(const char* name, R (*getter)(), S setter = nullptr)
    {
        Field& field = AddField(name, getter);
        field.m_Static = true;
        field.m_Get = [](const Field& f, Stack& s, void*) {
            Pass<std::remove_cvref_t<R>>::Write(s, f.m_Getter.As<R (*)()>()());
        };
        if constexpr (!std::is_null_pointer_v<S>)
            SetStaticSetter(field, setter);
        return *this;
    }
    template <class V>
    Description& Constant(const char* name, V value)
    {
        if constexpr (std::is_enum_v<V>)
            m_Type.m_Constants.emplace_back(name, static_cast<int64_t>(value));
        else
            m_Type.m_Constants.emplace_back(name, value);
        return *this;
    }

    // A constructor for scripts.
    template <class... A>
    Description& New(int optional = 0)
    {
        if (!m_Type.m_New)
            m_Type.m_New.reset(new Procedure{"New", &m_Type, true, {}, nullptr});
        Add(*m_Type.m_New, nullptr, sizeof...(A), optional, [](const Procedure::Overload&, Stack& s, void*) {
            if constexpr (EngineObject<T>)
                return detail::RunWith<T*, A...>(
                    s, [](auto&&... args) { return new T(std::forward<decltype(args)>(args)...); });
            else if constexpr (std::is_trivially_copyable_v<T>) // lies inside the script's value
                return detail::RunWith<T, A...>(
                    s, [](auto&&... args) { return T(std::forward<decltype(args)>(args)...); });
            else
                return detail::RunWith<std::shared_ptr<T>, A...>(
                    s, [](auto&&... args) { return std::make_shared<T>(std::forward<decltype(args)>(args)...); });
        });
        return *this;
    }

private:
    template <class F>
    Field& AddField(const char* name, F getter)
    {
        auto field = std::make_unique<Field>();
        field->m_Name = name;
        field->m_Type = &m_Type;
        field->m_Getter = StoredFunction(getter);
        m_Type.m_Fields.push_back(std::move(field));
        return *m_Type.m_Fields.back();
    }
    template <class S>
    static void SetSetter(Field& field, S setter)
    {
        if constexpr (!std::is_null_pointer_v<S>) {
            field.m_Setter = StoredFunction(setter);
            AsSetter(field, setter);
        }
    }
    template <class R, class C, class V>
    static void AsSetter(Field& field, R (C::*)(V))
    {
        field.m_Set = [](const Field& f, Stack& s, int i, void* self) {
            std::remove_cvref_t<V> value{};
            if (!Pass<std::remove_cvref_t<V>>::Read(s, i, value))
                return false;
            (detail::SelfAs<T>(self)->*f.m_Setter.As<R (C::*)(V)>())(static_cast<V&&>(value));
            return true;
        };
    }
    template <class R, class V>
    static void SetStaticSetter(Field& field, R (*setter)(V))
    {
        field.m_Setter = StoredFunction(setter);
        field.m_Set = [](const Field& f, Stack& s, int i, void*) {
            std::remove_cvref_t<V> value{};
            if (!Pass<std::remove_cvref_t<V>>::Read(s, i, value))
                return false;
            f.m_Setter.As<R (*)(V)>()(static_cast<V&&>(value));
            return true;
        };
    }
    template <class R, class... A, class M>
    Description& AddMethod(const char* name, M method, int optional)
    {
        Add(m_Type.AddProcedure(name, false), method, sizeof...(A), optional,
            [](const Procedure::Overload& o, Stack& s, void* self) {
                return detail::RunWith<R, A...>(s, [&](auto&&... args) -> R {
                    return (detail::SelfAs<T>(self)->*o.m_Do.As<M>())(std::forward<decltype(args)>(args)...);
                });
            });
        return *this;
    }
    template <class F>
    static void Add(Procedure& procedure, F function, int most, int optional,
                    int (*run)(const Procedure::Overload&, Stack&, void*))
    {
        procedure.m_Overloads.push_back({run, StoredFunction(function), most - optional, most});
    }

    Type& m_Type;
};

template <class T, class Base = void>
Description<T> Describe(const char* name)
{
    Type& type = *Type::Enlist(typeid(T), name, TypeSlot<T>::s_Type);
    if constexpr (!std::is_void_v<Base>) {
        type.m_Base = TypeSlot<Base>::s_Type;
        if constexpr (!EngineObject<T>)
            type.m_ToBase = [](void* data) -> void* { return static_cast<Base*>(static_cast<T*>(data)); };
    }
    type.m_IsEnum = std::is_enum_v<T>;
    type.m_IsObject = EngineObject<T>;
    if constexpr (std::is_polymorphic_v<T>)
        type.m_Matches = [](const Object* object) { return dynamic_cast<const T*>(object) != nullptr; };
    if constexpr (EngineObject<T>) {
        if constexpr (std::is_default_constructible_v<T>)
            type.m_Make = []() -> Object* { return new T; };
        if constexpr (requires { T::template CallbacksOf<T>(); })
            type.m_Callbacks = T::template CallbacksOf<T>();
    } else if constexpr (std::is_class_v<T>) {
        if constexpr (std::is_default_constructible_v<T>)
            type.m_MakeRecord = []() -> std::shared_ptr<void> { return std::make_shared<T>(); };
        if constexpr (std::is_copy_constructible_v<T>)
            type.m_CopyRecord = [](const void* data) -> std::shared_ptr<void> {
                return std::make_shared<T>(*static_cast<const T*>(data));
            };
        if constexpr (std::is_trivially_copyable_v<T> && alignof(T) <= 8) // as script machines align
            type.m_PlainSize = sizeof(T);
    }
    return Description<T>(type);
}

template <class T>
void DescribeSharedList(const char* name)
{
    using L = SharedList<T>;
    Describe<L>(name).template New<>().Method("Add", &L::Add).Method("Get", &L::Get).Method("RemoveAt", &L::RemoveAt)
        .Method("Clear", &L::Clear).Property("Count", &L::Count);
}

template <class... A>
void DescribeEvent(const char* name)
{
    using E = Event<A...>;
    Describe<E>(name)
        .Method("__add", +[](E& self, Delegate<void(A...)> handler) {
            E sum(self);
            sum.Add(std::move(handler));
            return sum;
        })
        .Method("__sub", +[](E& self, Delegate<void(A...)> handler) {
            E rest(self);
            rest.Remove(handler);
            return rest;
        })
        .Method("__call", +[](E& self, A... args) { self(args...); });
}

std::string ClassName(const std::type_info& cpp); // "BaseUtil.TimeHelper"

// Calls a described operation of an engine object by its name; throws when there is none or the arguments do not fit.
List CallByName(Object& object, std::string_view name, List arguments = {});

template <class T>
T Value::To() const
{
    ListStack stack({*this});
    T value{};
    return Pass<T>::Read(stack, 0, value) ? value : T{};
}

template <class T>
Value Value::From(const T& value)
{
    ListStack stack;
    PushResult(stack, value);
    return stack.m_Values.back();
}

namespace detail {
// Lets `run` call a script with these arguments.
template <class R, class F, class... A>
R InvokeWith(F run, const A&... arguments)
{
    auto push = [&](Stack& s) { (Pass<A>::Write(s, arguments), ...); };
    if constexpr (std::is_void_v<R>) {
        run(push, [](Stack&) {});
    } else {
        std::remove_cvref_t<R> result{};
        run(push, [&](Stack& s) {
            s.m_Loose = true;
            if (s.m_Count > 0)
                Pass<std::remove_cvref_t<R>>::Read(s, 0, result);
        });
        return result;
    }
}
} // namespace detail

template <class R, class... A>
R ScriptRef::Invoke(const A&... arguments)
{
    return detail::InvokeWith<R>([&](StackStep push, StackStep read) { Run(push, read); }, arguments...);
}
template <class R, class... A>
R ScriptRef::InvokeMethod(std::string_view name, const A&... arguments)
{
    return detail::InvokeWith<R>([&](StackStep push, StackStep read) { RunMethod(name, push, read); }, arguments...);
}

template <class R, class... A>
bool Pass<Delegate<R(A...)>>::Read(Stack& s, int i, Delegate<R(A...)>& to)
{
    to = nullptr;
    if (s.m_Do->Kind(s, i) != ValueKind::Function)
        return s.m_Do->Kind(s, i) == ValueKind::None;
    if (Script script = s.m_Do->ToScript(s, i)) {
        to = Delegate<R(A...)>(std::make_shared<ScriptTarget<R, A...>>(std::move(script)));
        return true;
    }
    return false;
}

template <class R, class... A>
void Pass<Delegate<R(A...)>>::Write(Stack& s, const Delegate<R(A...)>& value)
{
    if (!value)
        return s.m_Do->PushNone(s);
    if (auto* script = dynamic_cast<const ScriptTarget<R, A...>*>(value.GetTarget().get()))
        return s.m_Do->PushScript(s, script->m_Script);
    s.m_Do->PushValue(s, Callable(std::make_shared<const std::function<int(Stack&)>>(
                             [value](Stack& call) { return detail::RunWith<R, A...>(call, value); })));
}

} // namespace tessel
