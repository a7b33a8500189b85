// Turns, for work that ends later than it begins: only the newest counts.
//
//   const Turn turn = m_Loads.Take();   // whoever had the turn before has lost it
//   co_await request;
//   if (!turn)
//       co_return;                      // replaced, given up, or the owner is gone: touch nothing of his
//
// Main thread only. A turn taken inside the work of an older one counts, whatever the older one does afterwards.
#pragma once
#include "engine/core/object.h"

#include <memory>

namespace tessel {

class Turn {
public:
    Turn() = default; // nobody's
    explicit operator bool() const
    {
        const auto mark = m_Mark.lock();
        return mark && (!mark->m_HasOwner || mark->m_Owner);
    }

private:
    friend class Turns;
    struct Mark {
        Ref<const Object> m_Owner;
        bool m_HasOwner;
    };
    explicit Turn(const std::shared_ptr<const Mark>& mark) : m_Mark(mark) {}

    std::weak_ptr<const Mark> m_Mark;
};

// A field of the owner, with which all turns end.
class Turns {
public:
    Turns() = default;
    explicit Turns(const Object* owner) : m_Owner(owner), m_HasOwner(true) {} // they end when it is destroyed, too
    Turns(const Turns&) = delete;
    Turns& operator=(const Turns&) = delete;

    [[nodiscard]] Turn Take()
    {
        m_Newest = std::make_shared<Turn::Mark>(m_Owner, m_HasOwner);
        return Turn(m_Newest);
    }
    void End() { m_Newest.reset(); }            // gives up what is under way
    bool IsTaken() const { return !!m_Newest; } // and nobody has ended it

private:
    const Ref<const Object> m_Owner;
    const bool m_HasOwner = false;
    std::shared_ptr<const Turn::Mark> m_Newest;
};

} // namespace tessel
