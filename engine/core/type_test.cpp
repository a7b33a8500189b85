/*
 * Describes an enumeration and three small classes, then reaches them through their descriptions.
 * The fixture describes everything anew for each test and makes one Shop, which the tests call by
 * name, fill through its fields or copy. Values go in as plain Lists and Maps and are checked as
 * C++ members or as results, so conversion is covered in both directions. What is refused matters
 * as much as what fits: a failed call throws, while a failed write answers false.
 */
#include "engine/core/geometry.h"
#include "engine/core/type.h"

#include <gtest/gtest.h>

namespace tessel {
namespace {

enum class Mood { Calm = 1, Angry = 2 };

struct Item {
    std::string m_Name = "none";
    int m_Count = 7;
};
struct Base : Object {
    virtual std::string Who() const { return "base"; }
    int m_Inherited = 1;
};
struct Shop : Base {
    std::string Who() const override { return "shop"; }
    // The answer of each overload begins or ends with its own word, which shows the one that ran.
    std::string Pick(int n) { return "int " + std::to_string(n); }
    std::string Pick(const std::string& text) { return "text " + text; }
    std::string Pick(const std::vector<std::string>& texts) { return std::to_string(texts.size()) + " texts"; }
    bool Validate(std::string& text, int& pos, int by)
    {
        text += "!";
        pos += by;
        return true;
    }
    // Each argument has its own decimal place, so the sum shows which value arrived where.
    int Sum(int a, int b, int c) { return a + 10 * b + 100 * c; }
    float GetPrice() const { return m_Price; }
    void SetPrice(float price) { m_Price = price; }
    static int Count() { return 3; }

    float m_Price = 0;
    Mood m_Mood = Mood::Calm;
    Ref<Base> m_Friend;
    std::vector<Item> m_Items;
    Item m_Sign{"lamp", 1}; // other start values than its class has
    SharedRecord<Item> m_Shelf = Item{"bread", 2};
};

void DescribeAll()
{
    DescribeGeometry();
    Describe<Item>("Item").Data("name", &Item::m_Name).Data("count", &Item::m_Count);
    Describe<Base>("Base").Data("inherited", &Base::m_Inherited).Method("Who", &Base::Who);
    // The template arguments of Method choose one Pick, as &Shop::Pick alone is ambiguous.
    // Defaults(2, 3) stand for b and c of Sum, so a single argument is enough.
    Describe<Shop, Base>("Town.Shop")
        .Data("mood", &Shop::m_Mood)
        .Data("friend", &Shop::m_Friend)
        .Data("items", &Shop::m_Items)
        .Data("sign", &Shop::m_Sign)
        .Data("shelf", &Shop::m_Shelf)
        .Property("Price", &Shop::GetPrice, &Shop::SetPrice)
        .Method<std::string, Shop, int>("Pick", &Shop::Pick)
        .Method<std::string, Shop, const std::string&>("Pick", &Shop::Pick)
        .Method<std::string, Shop, const std::vector<std::string>&>("Pick", &Shop::Pick)
        .Method("Validate", &Shop::Validate)
        .Method("Sum", &Shop::Sum, Defaults(2, 3))
        .Static("Count", &Shop::Count)
        .Constant("Most", 30);
}

class Types : public testing::Test {
protected:
    Types() { DescribeAll(); }
    ~Types() override
    {
        DestroyNow(m_Shop);
        Graveyard::EndOfFrame();
    }
    Shop* m_Shop = new Shop;
};

TEST_F(Types, CallsByNameChooseTheOverloadThatFits)
{
    struct Case {
        List arguments;
        const char* answer;
    };
    // 5.0 fits the int at once because nothing is lost. 5.5 fits no overload until the round with
    // conversions, where the int comes first in order of description and cuts it to 5.
    for (auto& [arguments, answer] : std::vector<Case>{{{5}, "int 5"},
                                                       {{5.0}, "int 5"},
                                                       {{"5"}, "text 5"},
                                                       {{Value(List{"a", "b"})}, "2 texts"},
                                                       {{5, nullptr}, "int 5"}, // trailing none
                                                       {{5.5}, "int 5"}})       // only with conversions
        EXPECT_EQ(*CallByName(*m_Shop, "Pick", arguments)[0].As<std::string>(), answer);
    EXPECT_EQ(CallByName(*m_Shop, "Who")[0].To<std::string>(), "shop");
    // 1 + 10 * 2 + 100 * 3 with both defaults; with 5 for b it is 1 + 50 + 300. A none for c does
    // not fit an int, so it is dropped and the default takes its place.
    EXPECT_EQ(CallByName(*m_Shop, "Sum", {1})[0].To<int>(), 321);
    EXPECT_EQ(CallByName(*m_Shop, "Sum", {1, 5})[0].To<int>(), 351);
    EXPECT_EQ(CallByName(*m_Shop, "Sum", {1, 5, nullptr})[0].To<int>(), 351);
    EXPECT_THROW(CallByName(*m_Shop, "Sum", {}), std::runtime_error);
    // An object is no number, text or list, even with conversions.
    EXPECT_THROW(CallByName(*m_Shop, "Pick", {m_Shop}), std::runtime_error);
    EXPECT_THROW(CallByName(*m_Shop, "Nothing"), std::runtime_error);
}

TEST_F(Types, ArgumentsByReferenceComeBackAsResults)
{
    // The returned bool comes first, then the arguments taken by reference in their order. `by` is
    // passed by value and has no result, which leaves three.
    List results = CallByName(*m_Shop, "Validate", {"hi", 4, 2});
    ASSERT_EQ(results.size(), 3u);
    EXPECT_TRUE(results[0].To<bool>());
    EXPECT_EQ(results[1].To<std::string>(), "hi!");
    EXPECT_EQ(results[2].To<int>(), 6);
}

TEST_F(Types, FieldsAreSetFromPlainValues)
{
    const Type* type = Type::Find("Shop");
    ASSERT_EQ(type, Type::Find("Town.Shop"));
    Map item;
    item["count"] = 2;
    item["unknown"] = 1;
    // The key that Item does not store is passed over, and the empty Map gives an Item with the
    // start values of its class.
    EXPECT_TRUE(type->FindField("items")->Set(m_Shop, List{item, Map()}));
    ASSERT_EQ(m_Shop->m_Items.size(), 2u);
    EXPECT_EQ(m_Shop->m_Items[0].m_Count, 2);
    EXPECT_EQ(m_Shop->m_Items[1].m_Name, "none");
    EXPECT_TRUE(type->FindField("mood")->Set(m_Shop, 2));
    EXPECT_EQ(m_Shop->m_Mood, Mood::Angry);
    EXPECT_TRUE(type->FindField("inherited")->Set(m_Shop, 9));
    EXPECT_EQ(m_Shop->m_Inherited, 9);
    item["count"] = "many";
    // One bad item is enough to refuse the whole list.
    EXPECT_FALSE(type->FindField("items")->Set(m_Shop, List{item}));
    EXPECT_FALSE(type->FindField("inherited")->Set(m_Shop, "text"));
    EXPECT_FLOAT_EQ(Value(List{1, 2.5}).To<Vec2>().y, 2.5f);
    EXPECT_FLOAT_EQ(Value(List{1, 2, 3}).To<Vec2>().x, 0);
}

TEST_F(Types, ARecordThatIsWrittenInPartKeepsTheRestAsItsOwnerHasIt)
{
    Map part;
    part["count"] = 9;
    for (const char* field : {"sign", "shelf"})
        EXPECT_TRUE(TypeOf<Shop>()->FindField(field)->Set(m_Shop, part)) << field;
    // The names would both be "none" if the write began with a new Item instead of the one that is
    // there.
    EXPECT_EQ(m_Shop->m_Sign.m_Name + m_Shop->m_Shelf->m_Name, "lampbread");
    EXPECT_EQ(m_Shop->m_Sign.m_Count + m_Shop->m_Shelf->m_Count, 18);
    part["count"] = "many";
    EXPECT_FALSE(TypeOf<Shop>()->FindField("sign")->Set(m_Shop, part));
    // The refused write has left the 9 from the loop above.
    EXPECT_EQ(m_Shop->m_Sign.m_Count, 9);
}

TEST_F(Types, AWholeNumberIsANumberOnlyWhenNothingIsLost)
{
    // As doubles the first becomes 2^63 and the second 2^53, so both would change. INT64_MIN is
    // exactly -2^63 and survives.
    ListStack stack({INT64_MAX, (int64_t(1) << 53) + 1, INT64_MIN});
    double number = 0;
    EXPECT_FALSE(Pass<double>::Read(stack, 0, number));
    EXPECT_FALSE(Pass<double>::Read(stack, 1, number));
    EXPECT_TRUE(Pass<double>::Read(stack, 2, number));
}

TEST_F(Types, ClonesTurnReferencesToTheCopies)
{
    auto* copy = new Shop;
    m_Shop->m_Friend = m_Shop;
    m_Shop->m_Items.resize(3);
    // The Shop is its own friend; with this entry from its Id to the copy, the copy must become
    // its own friend too, and not point back to the original.
    CopyMap copies{{m_Shop->Id(), copy}};
    Type::Of(*m_Shop)->EachData([&](const Field& field) {
        field.m_Copy(field, static_cast<Object*>(copy), static_cast<Object*>(m_Shop), &copies);
    });
    EXPECT_EQ(copy->m_Friend.Get(), copy);
    EXPECT_EQ(copy->m_Items.size(), 3u);
    DestroyNow(copy);
}

TEST_F(Types, DeadObjectsReadAsNone)
{
    Value value(m_Shop);
    EXPECT_EQ(value.To<Base*>(), m_Shop);
    auto* other = new Shop;
    // The Value does not keep the object alive: once that is destroyed, the same Value reads as
    // none.
    Value gone(other);
    DestroyNow(other);
    EXPECT_TRUE(gone.IsNone());
    EXPECT_EQ(gone.To<Shop*>(), nullptr);
}

} // namespace
} // namespace tessel
