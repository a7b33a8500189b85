// Class tables: one description per class, written beside the class, for templates and clones, JSON records, calls by
// name and both script machines.
//
//   Describe<Lamp, Component>("Lamp")                  // class, base class, name in templates and scripts
//       .Data("m_Bulbs", &Lamp::m_Bulbs)               // filled from templates, copied by clones, seen by scripts
//       .Property("On", &Lamp::GetOn, &Lamp::SetOn)    // for scripts; read-only without the setter
//       .Method("Dim", &Lamp::Dim, Defaults(0.5f, true)) // what the last arguments are when left out, as in C++
//       .Static("Count", &Lamp::Count)
//       .Constant("MaxBulbs", 30);
//
// What scripts may change is handed out as a SharedList, SharedMap or SharedRecord (shared.h); what may be none, as a
// pointer or std::optional.
//
// Each subsystem has one Register…() that calls its Describe…() functions, base classes first; never from static
// constructors, which static libraries lose.
#pragma once
#include "engine/core/type_pass.h"

namespace tessel {

// Where references inside a cloned tree are turned to the copies.
template <class T>
struct Remap {
    // Values that are no class, or whose class is not described, stay as they are; they have no
    // fields to walk through.
    static void Do(T& value, const CopyMap& copies)
    {
        if constexpr (std::is_class_v<T>)
            if (const Type* type = TypeOf<T>())
                type->EachData([&](const Field& field) {
                    // Fields of a base class expect a pointer to the base part. Passing the same
                    // address as target and source makes m_Copy skip the assignment and only turn
                    // the references.
                    void* self = type->Cast(&value, field.m_Type);
                    field.m_Copy(field, self, self, &copies);
                });
    }
};
template <class T>
struct Remap<Ref<T>> {
    static void Do(Ref<T>& value, const CopyMap& copies)
    {
        // The map leads from the id of an original to its copy. A reference to something outside
        // the cloned tree is not in it and keeps its target.
        if (auto copy = copies.find(value.Id()); copy != copies.end())
            value = dynamic_cast<T*>(copy->second);
    }
};
template <class T>
struct Remap<std::vector<T>> {
    static void Do(std::vector<T>& value, const CopyMap& copies)
    {
        // The items of vector<bool> are proxies that cannot bind to a T&, and a bool holds no
        // reference anyway.
        if constexpr (!std::is_same_v<T, bool>)
            for (T& item : value)
                Remap<T>::Do(item, copies);
    }
};
template <class K, class V>
struct Remap<std::map<K, V>> {
    static void Do(std::map<K, V>& value, const CopyMap& copies)
    {
        // Only the values are turned; the keys of a std::map are const and stay.
        for (auto& entry : value)
            Remap<V>::Do(entry.second, copies);
    }
};
template <class T>
struct Remap<std::optional<T>> {
    static void Do(std::optional<T>& value, const CopyMap& copies)
    {
        // An empty optional stays empty.
        if (value)
            Remap<T>::Do(*value, copies);
    }
};
// What is shared with scripts is not shared with clones.
template <class T>
struct Remap<SharedList<T>> {
    static void Do(SharedList<T>& value, const CopyMap& copies)
    {
        // The clone's field is still a handle to the original's list here, so it must get its own
        // list before the items are turned. The other way round, the original would end up with
        // references into the clone. Items that are handles themselves are separated in the same
        // way by the next line.
        value = SharedList<T>(value.Items());
        Remap<std::vector<T>>::Do(value.Items(), copies);
    }
};
template <class K, class V>
struct Remap<SharedMap<K, V>> {
    static void Do(SharedMap<K, V>& value, const CopyMap& copies)
    {
        // The map is copied first for the same reason: turning the values through the old handle
        // would change the original.
        value = SharedMap<K, V>(value.Items());
        Remap<std::map<K, V>>::Do(value.Items(), copies);
    }
};
template <class T>
struct Remap<SharedRecord<T>> {
    static void Do(SharedRecord<T>& value, const CopyMap& copies)
    {
        // A new record made from a copy of the old one, before anything in it is turned. T must be
        // copyable for this.
        value = SharedRecord<T>(*value);
        Remap<T>::Do(*value, copies);
    }
};

namespace detail {

// `self` is an Object* for engine objects, else a pointer to the class that describes the member.
template <class C>
C* SelfAs(void* self)
{
    // A void* may only be cast back to the type it was made from. For engine objects that is
    // Object*, from which the second cast finds C even if the Object part does not lie at its
    // start.
    if constexpr (EngineObject<C>)
        return static_cast<C*>(static_cast<Object*>(self));
    else
        return static_cast<C*>(self);
}

} // namespace detail

// The values of the last arguments of an operation, for callers who leave them out. nullptr is none, and so the empty
// value of whatever is no number.
struct Defaults {
    Defaults() = default;
    template <class... D>
    explicit Defaults(const D&... values)
    {
        (m_Values.push_back(Of(values)), ...);
    }
    // In the order of the arguments, the last value belonging to the last argument. Procedure::Add
    // derives the smallest number of arguments from how many there are.
    List m_Values;

private:
    template <class D>
    static Value Of(const D& value)
    {
        // An unscoped enum converts to a number by itself and would take the first branch; the
        // second test sends every enum through From instead.
        if constexpr (std::is_constructible_v<Value, const D&> && !std::is_enum_v<D>)
            return Value(value);
        else
            return Value::From(value);
    }
};

// Fills one Type through chained calls, each of which returns the description. It stores small
// functions without captures, and these get the Field or Overload handed in at the call, from
// which they take the member pointer again. As<> must therefore name exactly the type that was
// stored.
template <class T>
class Description {
public:
    explicit Description(Type& type) : m_Type(type) {}

    // A stored field: templates fill it, clones copy it, scripts see it.
    template <class F, class C>
    Description& Data(const char* name, F C::*member)
    {
        // The member may belong to a base class of T; `self` is still cast to T, the class under
        // description.
        Field& field = AddField(name, member, kForm<F>);
        field.m_Get = [](const Field& f, Stack& s, void* self) {
            Pass<F>::Write(s, detail::SelfAs<T>(self)->*f.m_Getter.As<F C::*>());
        };
        field.m_Set = [](const Field& f, Stack& s, int i, void* self) {
            // Reads into a value of its own first, so the field keeps its old content when the
            // argument does not fit. F must be default constructible for this.
            F value{};
            if (!Pass<F>::Read(s, i, value))
                return false;
            detail::SelfAs<T>(self)->*f.m_Getter.As<F C::*>() = std::move(value);
            return true;
        };
        field.m_Copy = [](const Field& f, void* to, void* from, const CopyMap* copies) {
            // `to` and `from` are the same when Remap only wants the references turned. Without
            // `copies` this is a plain copy, and references keep pointing to the originals.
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
        // The explicit template arguments choose the general Data above; a plain call would come
        // back to this overload. back() is then the field just added, which EachData passes over
        // once it has no m_Copy.
        Data<Event<A...>, C>(name, member);
        m_Type.m_Fields.back()->m_Copy = nullptr;
        return *this;
    }
    template <class C, class R, class... A>
    requires EngineObject<C> Description& Data(const char* name, Delegate<R(A...)> C::*member)
    {
        // Holds for engine objects only. A delegate in a plain record takes the general Data and
        // is copied along with the record.
        Data<Delegate<R(A...)>, C>(name, member);
        m_Type.m_Fields.back()->m_Copy = nullptr;
        return *this;
    }

    // Seen by scripts and settable by templates, but not copied by clones on its own.
    template <class R, class C, class S = std::nullptr_t>
    Description& Property(const char* name, R (C::*getter)() const, S setter = nullptr)
    {
        // The form and the transfer use the bare type, so a getter that returns const std::string&
        // is handled as std::string. m_Copy stays empty, which keeps the property out of EachData.
        Field& field = AddField(name, getter, kForm<std::remove_cvref_t<R>>);
        field.m_Get = [](const Field& f, Stack& s, void* self) {
            Pass<std::remove_cvref_t<R>>::Write(s, (detail::SelfAs<T>(self)->*f.m_Getter.As<R (C::*)() const>())());
        };
        SetSetter(field, setter);
        return *this;
    }
    template <class R, class C, class S = std::nullptr_t>
    Description& Property(const char* name, R (C::*getter)(), S setter = nullptr)
    {
        // The same for getters that are not const; the member pointer has another type, so As<>
        // must name that one.
        Field& field = AddField(name, getter, kForm<std::remove_cvref_t<R>>);
        field.m_Get = [](const Field& f, Stack& s, void* self) {
            Pass<std::remove_cvref_t<R>>::Write(s, (detail::SelfAs<T>(self)->*f.m_Getter.As<R (C::*)()>())());
        };
        SetSetter(field, setter);
        return *this;
    }
    // Functions that take the object first: what scripts need and C++ callers do not.
    template <class R, class C, class S = std::nullptr_t>
    Description& Property(const char* name, R (*getter)(C&), S setter = nullptr)
    {
        // The getter is a plain function here and gets the object as a reference instead of being
        // called on it.
        Field& field = AddField(name, getter, kForm<std::remove_cvref_t<R>>);
        field.m_Get = [](const Field& f, Stack& s, void* self) {
            Pass<std::remove_cvref_t<R>>::Write(s, f.m_Getter.As<R (*)(C&)>()(*detail::SelfAs<T>(self)));
        };
        SetSetter(field, setter);
        return *this;
    }
    // A stored property (PROPERTY, REFERENCE): templates fill it through its setter, clones copy it the same way.
    template <class R, class C, class S>
    Description& Stored(const char* name, R (C::*getter)() const, S setter)
    {
        // Property sets up reading and writing, and the field it added is then at the back, ready
        // to get its m_Copy.
        Property(name, getter, setter);
        m_Type.m_Fields.back()->m_Copy = [](const Field& f, void* to, void* from, const CopyMap* copies) {
            using F = std::conditional_t<std::is_pointer_v<R>, Ref<std::remove_pointer_t<R>>, std::remove_cvref_t<R>>;
            // A pointer to something that is no engine object is not copied at all: the setter of
            // the clone is not called for it.
            if constexpr (!std::is_pointer_v<R> || EngineObject<std::remove_pointer_t<R>>) {
                // A pointer is held as a Ref meanwhile, because Remap knows how to turn a Ref to
                // the copy but leaves a bare pointer alone. The value always goes in through the
                // setter, so whatever the setter does beyond storing happens for the clone as
                // well.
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

    // Describing the same name again adds an overload. They are tried in the order of these calls,
    // so the narrower one should come first where two could take the same arguments.
    template <class R, class C, class... A>
    Description& Method(const char* name, R (C::*method)(A...), const Defaults& defaults = {})
    {
        return AddMethod<R, A...>(name, method, defaults);
    }
    template <class R, class C, class... A>
    Description& Method(const char* name, R (C::*method)(A...) const, const Defaults& defaults = {})
    {
        return AddMethod<R, A...>(name, method, defaults);
    }
    // A function that takes the object first: what scripts need and C++ callers do not.
    template <class R, class C, class... A>
    Description& Method(const char* name, R (*function)(C&, A...), const Defaults& defaults = {})
    {
        using F = R (*)(C&, A...);
        // The object comes in as `self` and is not counted: sizeof...(A) covers only what the
        // caller writes between the brackets.
        Add(m_Type.AddProcedure(name, false), function, sizeof...(A), defaults, kForms<R, A...>,
            [](const Procedure::Overload& o, Stack& s, void* self) {
                return detail::RunWith<R, A...>(s, [&](auto&&... args) -> R {
                    return o.m_Do.As<F>()(*detail::SelfAs<T>(self), std::forward<decltype(args)>(args)...);
                });
            });
        return *this;
    }

    // Called without an object; `self` is ignored and may be null.
    template <class R, class... A>
    Description& Static(const char* name, R (*function)(A...), const Defaults& defaults = {})
    {
        using F = R (*)(A...);
        Add(m_Type.AddProcedure(name, true), function, sizeof...(A), defaults, kForms<R, A...>,
            [](const Procedure::Overload& o, Stack& s, void*) { return detail::RunWith<R, A...>(s, o.m_Do.As<F>()); });
        return *this;
    }
    // Functions that read any number of arguments themselves and answer as a Callable does.
    Description& Raw(const char* name, int (*function)(Stack&))
    {
        // kAnyNumber lifts the check of the argument count, and there are no forms to describe the
        // arguments. What the function returns is passed on unchanged as the outcome of the call.
        Add(m_Type.AddProcedure(name, true), function, Procedure::kAnyNumber, {}, nullptr,
            [](const Procedure::Overload& o, Stack& s, void*) { return o.m_Do.As<int (*)(Stack&)>()(s); });
        return *this;
    }
    Description& Raw(const char* name, int (*function)(T&, Stack&))
    {
        // The same with an object: not static, and the function gets it as its first parameter.
        Add(m_Type.AddProcedure(name, false), function, Procedure::kAnyNumber, {}, nullptr,
            [](const Procedure::Overload& o, Stack& s, void* self) {
                return o.m_Do.As<int (*)(T&, Stack&)>()(*detail::SelfAs<T>(self), s);
            });
        return *this;
    }
    // A static field, shared by everybody.
    template <class F>
    Description& StaticData(const char* name, F* variable)
    {
        // Keeps the address of the variable, which must live as long as the description.
        Field& field = AddField(name, variable, kForm<F>);
        field.m_Static = true;
        field.m_Get = [](const Field& f, Stack& s, void*) { Pass<F>::Write(s, *f.m_Getter.As<F*>()); };
        // A const variable gets no m_Set, and Field::Set then answers false.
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
        // Both functions are called without an object. Without a setter, m_Set stays empty and the
        // property can only be read.
        Field& field = AddField(name, getter, kForm<std::remove_cvref_t<R>>);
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
        // Enum values go through AddValue, which also keeps the least and the most of them. Other
        // constants are only listed.
        if constexpr (std::is_enum_v<V>)
            m_Type.AddValue(name, static_cast<int64_t>(value));
        else
            m_Type.m_Constants.emplace_back(name, value);
        return *this;
    }

    // A constructor for scripts.
    template <class... A>
    Description& New(const Defaults& defaults = {})
    {
        // All constructors of a class share one procedure, made by the first call; further calls
        // add overloads to it.
        if (!m_Type.m_New)
            m_Type.m_New.reset(new Procedure{"New", &m_Type, true, {}, nullptr});
        // There is no function to store, since the address of a constructor cannot be taken; the
        // types in A say which one to run.
        Add(*m_Type.m_New, nullptr, sizeof...(A), defaults, kForms<T*, A...>,
            [](const Procedure::Overload&, Stack& s, void*) {
                // The kind of class decides what a script gets: a pointer to a new engine object,
                // the value itself if it can be copied byte by byte, or else a shared_ptr that
                // owns the record.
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
    // Fields are held by unique_ptr, so the returned reference stays good when the list grows.
    // Only the address of the form is kept, which must therefore have static lifetime.
    template <class F>
    Field& AddField(const char* name, F getter, const Form& form)
    {
        auto field = std::make_unique<Field>();
        field->m_Name = name;
        field->m_Type = &m_Type;
        field->m_Form = &form;
        field->m_Getter = StoredFunction(getter);
        m_Type.m_Fields.push_back(std::move(field));
        return *m_Type.m_Fields.back();
    }
    // Picks AsSetter by the kind of the pointer, member or plain function. With the default
    // nullptr neither m_Setter nor m_Set is filled, which makes the property read-only.
    template <class S>
    static void SetSetter(Field& field, S setter)
    {
        if constexpr (!std::is_null_pointer_v<S>) {
            field.m_Setter = StoredFunction(setter);
            AsSetter(field, setter);
        }
    }
    // The unnamed parameter serves only to deduce R, C and V; the setter itself is taken from
    // m_Setter at the call. Its result is dropped.
    template <class R, class C, class V>
    static void AsSetter(Field& field, R (C::*)(V))
    {
        field.m_Set = [](const Field& f, Stack& s, int i, void* self) {
            // A variable needs the bare type, as a parameter such as const std::string& could not
            // be filled by Read. The cast to V&& restores the kind of the parameter: a reference
            // gets the variable itself, a parameter by value may move from it.
            std::remove_cvref_t<V> value{};
            if (!Pass<std::remove_cvref_t<V>>::Read(s, i, value))
                return false;
            (detail::SelfAs<T>(self)->*f.m_Setter.As<R (C::*)(V)>())(static_cast<V&&>(value));
            return true;
        };
    }
    // For setters that take the object as their first parameter; the conversion of the value is
    // the same.
    template <class R, class C, class V>
    static void AsSetter(Field& field, R (*)(C&, V))
    {
        field.m_Set = [](const Field& f, Stack& s, int i, void* self) {
            std::remove_cvref_t<V> value{};
            if (!Pass<std::remove_cvref_t<V>>::Read(s, i, value))
                return false;
            f.m_Setter.As<R (*)(C&, V)>()(*detail::SelfAs<T>(self), static_cast<V&&>(value));
            return true;
        };
    }
    template <class R, class V>
    static void SetStaticSetter(Field& field, R (*setter)(V))
    {
        // Static setters get only the value. `self` is unnamed because there is no object to cast.
        field.m_Setter = StoredFunction(setter);
        field.m_Set = [](const Field& f, Stack& s, int i, void*) {
            std::remove_cvref_t<V> value{};
            if (!Pass<std::remove_cvref_t<V>>::Read(s, i, value))
                return false;
            f.m_Setter.As<R (*)(V)>()(static_cast<V&&>(value));
            return true;
        };
    }
    // M is the full type of the member pointer, const or not, so a single body serves both forms
    // of Method.
    template <class R, class... A, class M>
    Description& AddMethod(const char* name, M method, const Defaults& defaults)
    {
        Add(m_Type.AddProcedure(name, false), method, sizeof...(A), defaults, kForms<R, A...>,
            [](const Procedure::Overload& o, Stack& s, void* self) {
                auto call = [&](auto&&... args) -> R {
                    return (detail::SelfAs<T>(self)->*o.m_Do.As<M>())(std::forward<decltype(args)>(args)...);
                };
                // Applies only when the result is exactly T&. The method then runs as if it
                // returned nothing, and kItself tells the caller to hand back the object it
                // already has; kUnfit must still come through, or no further overload would be
                // tried.
                if constexpr (std::is_same_v<R, T&>) // `return *this`: a copy would lose what the next call changes
                    return detail::RunWith<void, A...>(s, call) == Procedure::kUnfit ? Procedure::kUnfit
                                                                                     : Procedure::kItself;
                else
                    return detail::RunWith<R, A...>(s, call);
            });
        return *this;
    }
    // Wraps the function without its type, so `run` has to be the function made for this very F.
    template <class F>
    static void Add(Procedure& procedure, F function, int most, const Defaults& defaults, const Form* const* forms,
                    int (*run)(const Procedure::Overload&, Stack&, void*))
    {
        procedure.Add(run, StoredFunction(function), most, defaults.m_Values, forms);
    }

    Type& m_Type;
};

// Enters T in the registry, or empties its earlier description, and notes what the compiler knows
// about it: how to make, copy and recognise one. Fields and methods follow through the returned
// Description.
template <class T, class Base = void>
Description<T> Describe(const char* name)
{
    Type& type = *Type::Enlist(typeid(T), name, TypeSlot<T>::s_Type);
    if constexpr (!std::is_void_v<Base>) {
        // Read at this moment, so Base must have been described before T. Otherwise this is null,
        // and fields and procedures of the base are not found through T.
        type.m_Base = TypeSlot<Base>::s_Type;
        // With several base classes the Base part may lie at another address, which the cast
        // accounts for. Engine objects need no such step because their `self` is an Object* at
        // each level.
        if constexpr (!EngineObject<T>)
            type.m_ToBase = [](void* data) -> void* { return static_cast<Base*>(static_cast<T*>(data)); };
    }
    type.m_IsEnum = std::is_enum_v<T>;
    type.m_IsObject = EngineObject<T>;
    // True for objects of derived classes too, described or not, and false for nullptr.
    if constexpr (std::is_polymorphic_v<T>)
        type.m_Matches = [](const Object* object) { return dynamic_cast<const T*>(object) != nullptr; };
    if constexpr (EngineObject<T>) {
        // An abstract class does not count as default constructible, so its m_Make stays empty.
        if constexpr (std::is_default_constructible_v<T>)
            type.m_Make = []() -> Object* { return new T; };
        if constexpr (requires { T::template CallbacksOf<T>(); })
            type.m_Callbacks = T::template CallbacksOf<T>();
    } else if constexpr (std::is_class_v<T>) {
        // The shared_ptr<void> remembers how to destroy a T, so the record is cleaned up properly
        // although its type is no longer visible. Without a default constructor m_MakeRecord stays
        // empty, as m_CopyRecord does without a copy constructor.
        if constexpr (std::is_default_constructible_v<T>)
            type.m_MakeRecord = []() -> std::shared_ptr<void> { return std::make_shared<T>(); };
        if constexpr (std::is_copy_constructible_v<T>)
            type.m_CopyRecord = [](const void* data) -> std::shared_ptr<void> {
                return std::make_shared<T>(*static_cast<const T*>(data));
            };
        // Set only for records that may be copied as bytes. Three floats give 12; a record aligned
        // to 16 is left out whatever its size.
        if constexpr (std::is_trivially_copyable_v<T> && alignof(T) <= 8) // as script machines align
            type.m_PlainSize = sizeof(T);
    }
    return Description<T>(type);
}

// "__get" and "__set" are what scripts write as list[0] and map.key, for every key that names no member.
template <class T>
void DescribeSharedList(const char* name)
{
    using L = SharedList<T>;
    // The list type itself is described here, but not T; a class used as an item needs its own
    // description.
    auto description = Describe<L>(name);
    description.template New<>()
        .Property("Count", &L::Count)
        .Method("Get", &L::Get)
        .Method("Set", &L::Set)
        .Method("Add", &L::Add)
        .Method("Insert", &L::Insert)
        .Method("RemoveAt", &L::RemoveAt)
        .Method("Clear", &L::Clear)
        .Method("ToTable", &L::Items) // a copy, for ipairs
        .Method("__get", &L::Get)
        .Method("__set", &L::Set)
        .Method("__len", &L::Count)
        .Method("__eq", &L::operator==);
    // Taking the address of IndexOf compiles its body, which compares items. For a T without ==
    // these three are left out, or the whole description would not compile.
    if constexpr (requires(const T& item) { item == item; })
        description.Method("IndexOf", &L::IndexOf).Method("Contains", &L::Contains).Method("Remove", &L::Remove);
}

template <class K, class V>
void DescribeSharedMap(const char* name)
{
    using M = SharedMap<K, V>;
    // The plus turns the lambda into a function pointer, from which Method can deduce the result
    // and the arguments. A missing key gives none, unlike a list, which throws for an index out of
    // range.
    auto get = +[](M& map, K key) {
        const auto found = map.Items().find(key);
        return found == map.end() ? std::nullopt : std::optional<V>(found->second);
    };
    // The value is optional so that a script can pass none; a given one replaces the old entry or
    // makes a new one.
    auto set = +[](M& map, K key, std::optional<V> value) { // none takes the entry out, as in a table
        value ? map.Set(std::move(key), std::move(*value)) : void(map.Remove(std::move(key)));
    };
    // Add is the plain SharedMap::Set: it takes no none, and replaces the entry if the key exists.
    Describe<M>(name)
        .template New<>()
        .Property("Count", &M::Count)
        .Method("Get", get)
        .Method("Set", set)
        .Method("Add", &M::Set)
        .Method("ContainsKey", &M::ContainsKey)
        .Method("Remove", &M::Remove)
        .Method("Clear", &M::Clear)
        .Method("ToTable", &M::Items) // a copy, for pairs
        .Method("__get", get)
        .Method("__set", set)
        .Method("__eq", &M::operator==);
}

template <class... A>
void DescribeEvent(const char* name)
{
    using E = Event<A...>;
    // Adding and subtracting leave the event as it is and return a changed copy, so a script must
    // assign the result back to the field for it to count.
    Describe<E>(name)
        .Method(
            "__add",
            +[](E& self, Delegate<void(A...)> handler) {
                // Works on a copy; the handlers in `self` are not touched.
                E sum(self);
                sum.Add(std::move(handler));
                return sum;
            })
        .Method(
            "__sub",
            +[](E& self, Delegate<void(A...)> handler) {
                // Also a copy, from which the given handler is taken out.
                E rest(self);
                rest.Remove(handler);
                return rest;
            })
        .Method(
            "__call", +[](E& self, A... args) { self(args...); });
}

} // namespace tessel
