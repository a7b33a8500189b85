/*
 * Checks the containers by their visible promises: the order and replacement of keys in
 * K4VDictionary, the lifetime of keys in MultiMap, and exact hashes in ArrayComparer.
 */
#include "src/for_native_callers/array_comparer.h"
#include "src/for_native_callers/k4v_dictionary.h"
#include "src/for_native_callers/multi_map.h"

#include <gtest/gtest.h>

namespace {

using Numbers = K4VDictionary<std::string, int>;

// Joins the keys, so that one string comparison checks both their order and their number.
std::string OrderOf(const IK4VDictionary& dictionary)
{
    std::string order;
    for (auto& key : dictionary.Keys())
        order += key.To<std::string>();
    return order;
}

TEST(K4VDictionary, KeepsTheOrderInWhichKeysCame)
{
    Numbers numbers;
    for (auto key : {"a", "b", "c"})
        EXPECT_TRUE(numbers.Add(key, 1));
    auto before = numbers.GetAllValue().begin();
    // Holds the pair of "b" from before the change. Set puts a new pair in its place, so this one
    // still says 1, and the sum below is 2 * 10 + 1 = 21.
    auto oldPair = *std::next(before);
    numbers.Set("b", 2);
    EXPECT_FALSE(numbers.Add("b", 3));
    EXPECT_EQ(OrderOf(numbers), "abc");
    EXPECT_EQ(numbers.Get("b") * 10 + oldPair->value, 21);
    EXPECT_EQ(numbers.Begin()->key, "a");
    EXPECT_TRUE(numbers.Remove("a"));
    EXPECT_FALSE(numbers.Remove("a"));
    // A removed key has lost its place and comes back at the end.
    numbers.Set("a", 4);
    EXPECT_EQ(OrderOf(numbers), "bca");
    EXPECT_TRUE(numbers.ContainsValue(4));
    // Starts at 7 to show that a failed look-up overwrites it.
    int value = 7;
    EXPECT_FALSE(numbers.TryGetValue("x", value));
    EXPECT_EQ(value, 0);
    EXPECT_THROW(numbers.Get("x"), std::out_of_range);
    numbers.Clear();
    EXPECT_EQ(numbers.Begin(), nullptr);
}

TEST(K4VDictionary, ServesCallersThatDoNotKnowItsTypes)
{
    Numbers numbers;
    IK4VDictionary& any = numbers;
    EXPECT_TRUE(any.AddItem("a", 1));
    any.SetItem("a", 2);
    EXPECT_EQ(any.GetItem("a").To<int>(), 2);
    EXPECT_THROW(any.SetItem("a", "text"), std::invalid_argument);
    EXPECT_THROW(any.AddItem(5, 5), std::invalid_argument);
    EXPECT_EQ(any.Count(), 1);
}

TEST(MultiMap, AKeyLivesAsLongAsItHasValues)
{
    BaseUtil::MultiMap<int, std::string> map;
    map.Add(5, "x");
    map.Add(5, "x");
    map.Add(2, "y");
    // The smallest key comes first, not the one added first.
    EXPECT_EQ(map.FirstKey(), 2);
    // Takes one of the two equal values; the key goes with the second.
    EXPECT_TRUE(map.Remove(5, "x"));
    EXPECT_TRUE(map.Contains(5, "x"));
    EXPECT_TRUE(map.Remove(5, "x"));
    EXPECT_FALSE(map.Remove(5, "x"));
    EXPECT_FALSE(map.ContainsKey(5));
    EXPECT_EQ(map.GetOne(5), "");
    EXPECT_TRUE(map.GetAll(5).empty());
    map.Add(7, "z"); // with the list that 5 had: it comes empty
    EXPECT_EQ(map.GetAll(7), std::vector<std::string>{"z"});
    map.Clear();
    EXPECT_THROW(map.First(), std::out_of_range);
}

TEST(ArrayComparer, EqualBytesAreOneKey)
{
    using Bytes = ArrayComparer<char>;
    // An empty array leaves the starting value of 17; a single byte of 1 gives 17 * 23 + 1 = 392.
    EXPECT_EQ(Bytes::GetHashCode({}), 17);
    EXPECT_EQ(Bytes::GetHashCode(std::string("\1")), 392);
    // The byte counts as 255 even where char is signed and would hold -1.
    EXPECT_EQ(Bytes::GetHashCode(std::string("\xFF")), 17 * 23 + 255);
    EXPECT_TRUE(Bytes::Equals(std::string("ab"), std::string("ab")));
    EXPECT_FALSE(Bytes::Equals(std::string("ab"), std::string("abc")));
}

} // namespace
