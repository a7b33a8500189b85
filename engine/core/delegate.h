// Delegate, a callback that can be compared, and Event, an ordered list of them.
//
// Use them wherever a callback is stored; std::function only for arguments used before the call returns and for hooks
// with one owner.
#pragma once
#include "engine/core/object.h"

#include <concepts>
#include <memory>
#include <optional>
#include <typeinfo>
#include <utility>
#include <vector>

namespace tessel {

template <class Signature>
class Delegate;

// Equal when function, or object and method, or script function are equal, also when made anew. A closure equals only
// its own copies. One whose engine object is destroyed, or whose script machine is closed, reads as false.
template <class R, class... A>
class Delegate<R(A...)> {
public:
    struct Target {
        virtual ~Target() = default;
        virtual R Call(A... args) const = 0;
        virtual bool Same(const Target& other) const = 0; // called with the same class only
        virtual bool Alive() const { return true; }
    };

    Delegate() = default;
    Delegate(std::nullptr_t) {}
    Delegate(R (*function)(A...))
    {
        if (function)
            m_Target = std::make_shared<Function>(function);
    }
    template <class T, class M, class C>
    Delegate(T* object, M C::*method)
    {
        // By the class that has the method: the same call equals itself from wherever in a family it was made.
        using Self = std::conditional_t<std::is_const_v<T>, const C, C>;
        auto target = std::make_shared<Method<Self, M C::*>>(object, method);
        if constexpr (std::is_base_of_v<Object, T>)
            target->m_Owner.emplace(object);
        m_Target = std::move(target);
    }
    template <class F>
    requires(std::invocable<F&, A...> && !std::is_same_v<std::decay_t<F>, Delegate>) Delegate(F closure)
    {
        if constexpr (std::is_convertible_v<F, R (*)(A...)>) // without captures: as good as a function
            m_Target = std::make_shared<Function>(closure);
        else
            m_Target = std::make_shared<Closure<F>>(std::move(closure));
    }
    explicit Delegate(std::shared_ptr<const Target> target) : m_Target(std::move(target)) {}

    // The target is kept for the length of the call: a callback may replace itself while it runs.
    R operator()(A... args) const
    {
        auto keep = m_Target;
        return keep->Call(std::forward<A>(args)...);
    }
    explicit operator bool() const { return m_Target && m_Target->Alive(); }
    const std::shared_ptr<const Target>& GetTarget() const { return m_Target; }

    friend bool operator==(const Delegate& a, const Delegate& b)
    {
        const Target *x = a.m_Target.get(), *y = b.m_Target.get();
        return x == y || (x && y && typeid(*x) == typeid(*y) && x->Same(*y));
    }

private:
    struct Function : Target {
        explicit Function(R (*function)(A...)) : m_Function(function) {}
        R Call(A... args) const override { return m_Function(std::forward<A>(args)...); }
        bool Same(const Target& other) const override
        {
            return m_Function == static_cast<const Function&>(other).m_Function;
        }
        R (*m_Function)(A...);
    };
    template <class T, class M>
    struct Method : Target {
        Method(T* object, M method) : m_Object(object), m_Method(method) {}
        R Call(A... args) const override { return (m_Object->*m_Method)(std::forward<A>(args)...); }
        bool Same(const Target& other) const override
        {
            auto& same = static_cast<const Method&>(other);
            return m_Object == same.m_Object && m_Method == same.m_Method && OwnerId() == same.OwnerId();
        }
        bool Alive() const override { return !m_Owner || *m_Owner; }
        int32_t OwnerId() const { return m_Owner ? m_Owner->Id() : 0; }
        T* m_Object;
        M m_Method;
        std::optional<Ref<const Object>> m_Owner; // of an engine object; any other removes its handlers before it dies
    };
    template <class F>
    struct Closure : Target {
        explicit Closure(F closure) : m_Closure(std::move(closure)) {}
        R Call(A... args) const override { return static_cast<R>(m_Closure(std::forward<A>(args)...)); }
        bool Same(const Target&) const override { return false; }
        mutable F m_Closure;
    };

    std::shared_ptr<const Target> m_Target;
};

// A call runs over the list as it was when the call began, without those removed meanwhile; handlers may add, remove,
// clear or assign. An exception leaves the call at once. A copy has a list of its own.
template <class... A>
class Event {
public:
    using Handler = Delegate<void(A...)>;

    Event() = default;
    Event(const Event& other)
    {
        other.Each([&](const Handler& handler) { Add(handler); });
    }
    Event& operator=(const Event& other)
    {
        Event copy(other);
        Clear();
        m_List = std::move(copy.m_List);
        return *this;
    }

    void Add(Handler handler) { Edit().push_back(std::make_shared<Entry>(std::move(handler))); }
    void AddFront(Handler handler)
    {
        auto& list = Edit();
        list.insert(list.begin(), std::make_shared<Entry>(std::move(handler)));
    }
    bool Remove(const Handler& handler) // the latest equal one
    {
        for (size_t i = Count(); i-- > 0;)
            if ((*m_List)[i]->m_Do == handler)
                return Erase(i);
        return false;
    }
    bool RemoveFirst(const Handler& handler)
    {
        for (size_t i = 0; i < Count(); ++i)
            if ((*m_List)[i]->m_Do == handler)
                return Erase(i);
        return false;
    }
    bool Has(const Handler& handler) const
    {
        for (size_t i = 0; i < Count(); ++i)
            if ((*m_List)[i]->m_Do == handler)
                return true;
        return false;
    }
    void Clear()
    {
        if (!m_List)
            return;
        for (auto& entry : *m_List)
            entry->m_Gone = true;
        m_List.reset();
    }
    Event& operator=(Handler handler) // replaces all
    {
        Clear();
        if (handler)
            Add(std::move(handler));
        return *this;
    }

    void operator()(A... args) const
    {
        Each([&](const Handler& handler) { handler(args...); });
    }
    // For callers that put a guard around every handler.
    template <class F>
    void Each(F call) const
    {
        if (auto list = m_List)
            for (auto& entry : *list)
                if (!entry->m_Gone && entry->m_Do)
                    call(entry->m_Do);
    }
    bool Empty() const { return !m_List || m_List->empty(); }
    size_t Count() const { return m_List ? m_List->size() : 0; }

private:
    struct Entry {
        explicit Entry(Handler handler) : m_Do(std::move(handler)) {}
        Handler m_Do;
        bool m_Gone = false;
    };
    using Slots = std::vector<std::shared_ptr<Entry>>;

    bool Erase(size_t i)
    {
        (*m_List)[i]->m_Gone = true;
        auto& list = Edit();
        list.erase(list.begin() + i);
        return true;
    }
    Slots& Edit() // copy on write: a call that is running keeps its list
    {
        if (!m_List)
            m_List = std::make_shared<Slots>();
        else if (m_List.use_count() > 1)
            m_List = std::make_shared<Slots>(*m_List);
        return *m_List;
    }

    std::shared_ptr<Slots> m_List;
};

} // namespace tessel
