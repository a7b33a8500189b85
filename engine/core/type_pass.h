// How each C++ type goes onto a Stack and comes off it, and so between C++ and scripts, templates and JSON texts.
// Include type.h, which brings this.
#pragma once
#include "engine/core/delegate.h"
#include "engine/core/form.h"
#include "engine/core/type_table.h"

#include <map>
#include <optional>
#include <tuple>

namespace tessel {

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

namespace detail {
// What the author of a script is told, in unknown_fields.cpp.
void TellBits(int64_t written, int64_t arrives);
void TellAnswer(ScriptRef& function, std::string_view method, Stack& answer, const Form& wanted); // that does not fit
[[noreturn]] void RefuseEnded(); // a call of a function whose object is destroyed
} // namespace detail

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
            return sizeof(T) == 8 || static_cast<int64_t>(to) == whole || (s.m_Loose && TakesBits(whole, to));
        } else {
            double number = 0;
            if (!s.m_Do->ToNumber(s, i, number))
                return false;
            to = static_cast<T>(number);
            return true;
        }
    }
    // Bits that scripts keep in numbers: 0xffffffff is -1, and -1 all bits of a mask.
    static bool TakesBits(int64_t whole, T to)
    {
        if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>) {
            using Other = std::conditional_t<std::is_signed_v<T>, std::make_unsigned_t<T>, std::make_signed_t<T>>;
            if (static_cast<int64_t>(static_cast<Other>(to)) == whole)
                return detail::TellBits(whole, static_cast<int64_t>(to)), true;
        }
        return false;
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
        if (const Type* type = TypeOf<T>(); type && (whole < type->m_LeastValue || whole > type->m_MostValue))
            s.m_IsOdd = true;
        to = static_cast<T>(whole);
        return true;
    }
    static void Write(Stack& s, T value) { s.m_Do->PushInteger(s, static_cast<int64_t>(value)); }
};

template <class T>
requires(std::is_same_v<T, std::string> || std::is_same_v<T, std::string_view>) struct Pass<T> {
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
    static bool Read(Stack& s, int i, Map& to); // also a table or a shared map; keys that are no texts are left out
    static void Write(Stack& s, const Map& value) { s.m_Do->PushValue(s, value); }
};
template <class T>
requires(std::is_same_v<T, Callable> || std::is_same_v<T, Pointer> || std::is_same_v<T, Record>) struct Pass<T> {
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

// Pointers: to engine objects (by reference), to interfaces that they implement, and to described records. A record
// that knows its shared_ptr (enable_shared_from_this) is held by whoever gets it; another one must outlive the script
// machine.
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

namespace detail {
// The argument when it is a record of just this class.
template <class T>
T* RecordAt(Stack& s, int i)
{
    const Type* type = nullptr;
    void* data = s.m_Do->ToData(s, i, type);
    return type == TypeOf<T>() ? static_cast<T*>(data) : nullptr;
}

// A shared list or map: the one that is given, or a new one from a table or none.
template <class Shared, class Plain>
struct PassShared {
    static bool Read(Stack& s, int i, Shared& to)
    {
        const Shared* given = RecordAt<Shared>(s, i);
        to = given ? *given : Shared();
        return given || Pass<Plain>::Read(s, i, to.Items());
    }
    static void Write(Stack& s, const Shared& value) { s.m_Do->PushRecord(s, TypeOf<Shared>(), &value, nullptr); }
};
} // namespace detail

template <class T>
struct Pass<SharedList<T>> : detail::PassShared<SharedList<T>, std::vector<T>> {
};
template <class K, class V>
struct Pass<SharedMap<K, V>> : detail::PassShared<SharedMap<K, V>, std::map<K, V>> {
};
template <class T>
struct Pass<SharedRecord<T>> {
    static bool Read(Stack& s, int i, SharedRecord<T>& to)
    {
        std::shared_ptr<T> given;
        Pass<std::shared_ptr<T>>::Read(s, i, given);
        to = given ? SharedRecord<T>(given) : SharedRecord<T>();
        return given || Pass<T>::Read(s, i, *to);
    }
    static void Write(Stack& s, const SharedRecord<T>& value) { Pass<std::shared_ptr<T>>::Write(s, value.Share()); }
};

template <class T>
struct Pass<std::vector<T>> {
    static bool Read(Stack& s, int i, std::vector<T>& to)
    {
        to.clear();
        ValueKind kind = s.m_Do->Kind(s, i);
        if (kind != ValueKind::Table) {
            const auto* shared = detail::RecordAt<SharedList<T>>(s, i);
            if (shared)
                to = shared->Items();
            return shared || kind == ValueKind::None;
        }
        int count = s.m_Do->Length(s, i);
        s.m_IsOdd |= count == 0 && s.m_Do->CountAll(s, i) > 0;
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

namespace detail {
// The keys of maps. Scripts see whole numbers as those very numbers; JSON, whose keys are texts, has them in decimal.
bool ReadKey(const Value& key, std::string& to);
bool ReadKey(const Value& key, int32_t& to);
void SetEntry(Stack& s, const std::string& key); // of the table below the top value, which it takes
void SetEntry(Stack& s, int32_t key);
} // namespace detail

template <class K, class T>
struct Pass<std::map<K, T>> {
    static bool Read(Stack& s, int i, std::map<K, T>& to)
    {
        if (const auto* shared = detail::RecordAt<SharedMap<K, T>>(s, i)) {
            to = shared->Items();
            return true;
        }
        to.clear();
        Value value = s.m_Do->ToValue(s, i);
        bool fits = true;
        auto take = [&](const Value& given, const Value& item) {
            K key{};
            T data{};
            ListStack one({item});
            if (detail::ReadKey(given, key) && Pass<T>::Read(one, 0, data))
                to[key] = std::move(data);
            else
                fits = false;
            s.m_IsOdd |= one.m_IsOdd;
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
    static void Write(Stack& s, const std::map<K, T>& value)
    {
        s.m_Do->NewTable(s, -1);
        for (auto& [key, item] : value) {
            Pass<T>::Write(s, item);
            detail::SetEntry(s, key);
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
    static void Write(Stack& s, const Event<A...>& value)
    {
        s.m_Do->PushRecord(s, TypeOf<Event<A...>>(), &value, nullptr);
    }
};

// Described classes by value: a copy; or a table whose unknown keys are ignored and absent ones keep their start value;
// or a list of all fields in order, [1, 1] for a vector.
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
        int item = 0, absent = 0;
        bool fits = true;
        wanted->EachData([&](const Field& field) {
            int at = length ? s.m_Do->PushItem(s, i, item) : s.m_Do->PushField(s, i, field.m_Name);
            if (s.m_Do->Kind(s, at) != ValueKind::None)
                fits = field.m_Set(field, s, at, wanted->Cast(&to, field.m_Type)) && fits;
            else
                ++absent;
            ++item;
            s.m_Do->Pop(s, 1);
        });
        // Of a misspelt field the right one is absent: only then it is worth counting.
        s.m_IsOdd |= length == 0 && absent > 0 && s.m_Do->CountAll(s, i) > item - absent;
        return fits && (length == 0 || length == item);
    }
    static void Write(Stack& s, const T& value) { s.m_Do->PushRecord(s, TypeOf<T>(), &value, nullptr); }
};

namespace detail {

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
    return [&]<size_t... I>(std::index_sequence<I...>)
    {
        std::tuple<std::remove_cvref_t<A>...> args{};
        if (!((int(I) >= s.m_Count || Pass<std::remove_cvref_t<A>>::Read(s, I, std::get<I>(args))) && ...))
            return Procedure::kUnfit;
        if constexpr (std::is_void_v<R>)
            call(static_cast<A&&>(std::get<I>(args))...);
        else
            PushResult<std::remove_cvref_t<R>>(s, call(static_cast<A&&>(std::get<I>(args))...));
        (GiveBack<A>(s, std::get<I>(args)), ...);
        return s.m_Results;
    }
    (std::index_sequence_for<A...>{});
}

} // namespace detail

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
R InvokeWith(F run, ScriptRef& function, std::string_view method, const A&... arguments)
{
    auto push = [&](Stack& s) { (Pass<A>::Write(s, arguments), ...); };
    if constexpr (std::is_void_v<R>) {
        run(push, [](Stack&) {});
    } else {
        std::remove_cvref_t<R> result{};
        run(push, [&](Stack& s) {
            s.m_Loose = true;
            if (s.m_Count > 0 && !Pass<std::remove_cvref_t<R>>::Read(s, 0, result))
                TellAnswer(function, method, s, kForm<std::remove_cvref_t<R>>);
        });
        return result;
    }
}
} // namespace detail

template <class R, class... A>
R ScriptRef::Invoke(const A&... arguments)
{
    return detail::InvokeWith<R>([&](StackStep push, StackStep read) { Run(push, read); }, *this, {}, arguments...);
}
template <class R, class... A>
R ScriptRef::InvokeMethod(std::string_view name, const A&... arguments)
{
    return detail::InvokeWith<R>([&](StackStep push, StackStep read) { RunMethod(name, push, read); }, *this, name,
                                 arguments...);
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
    s.m_Do->PushValue(s, Callable(std::make_shared<const std::function<int(Stack&)>>([value](Stack& call) {
                          if (!value)
                              detail::RefuseEnded();
                          return detail::RunWith<R, A...>(call, value);
                      })));
}

} // namespace tessel
