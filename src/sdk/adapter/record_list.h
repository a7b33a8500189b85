// A list inside a record of the SDK.
#pragma once
#include "engine/core/type.h"

#include <optional>
#include <vector>

namespace QOVA {

// None until an answer or a script fills it; scripts get the list itself.
template <class T>
struct RecordList {
    explicit operator bool() const { return m_List.has_value(); }
    std::vector<T>& operator*() const { return m_List->Items(); }
    std::vector<T>* operator->() const { return &**this; }

    std::optional<tessel::SharedList<T>> m_List;
};

} // namespace QOVA

template <class T>
inline constexpr tessel::Form tessel::kForm<QOVA::RecordList<T>> = kForm<std::optional<SharedList<T>>>;
template <class T>
struct tessel::Pass<QOVA::RecordList<T>> {
    using Inner = Pass<std::optional<SharedList<T>>>;
    static bool Read(Stack& s, int i, QOVA::RecordList<T>& to) { return Inner::Read(s, i, to.m_List); }
    static void Write(Stack& s, const QOVA::RecordList<T>& value) { Inner::Write(s, value.m_List); }
};
