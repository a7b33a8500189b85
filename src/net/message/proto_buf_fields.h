// The table of the fields that a record sends, written inside the record: each number on the wire with its member.
//
//   struct BulletinInfo {
//       int32_t id = 0;
//       std::string name;
//       using T = BulletinInfo;
//       using Fields = BaseUtil::ProtoBufLevel<void, 1, &T::id, 2, &T::name>;
//   };
//
// A derived class names its base class in place of void when that has a table too. The servers know the numbers.
#pragma once
#include <cstddef>
#include <tuple>
#include <utility>

namespace BaseUtil {

template <class B, auto... NumbersAndMembers>
struct ProtoBufLevel {
    using Base = B;
    using Slots = std::make_index_sequence<sizeof...(NumbersAndMembers) / 2>;

    static constexpr std::tuple kTable{NumbersAndMembers...};
    template <size_t I>
    static constexpr int Index = std::get<2 * I>(kTable);
    template <size_t I>
    static constexpr auto Member = std::get<2 * I + 1>(kTable);

    // Fields travel in ascending order, each number once, in 13 bits.
    static constexpr bool kInOrder = []<size_t... I>(std::index_sequence<I...>)
    {
        int last = -1;
        return ((std::exchange(last, Index<I>) < Index<I>)&&...) && last < 8192;
    }
    (Slots());
};

} // namespace BaseUtil
