/*
 * Pins down the written form of JSON, what the reader accepts or refuses, how objects are mapped,
 * and which paths a comparison of two tables yields. Small classes stand for the cases of the
 * mapping: with and without a class id, with messages before and after, and one with members of
 * many kinds. The mapping tests share a fixture that registers the animals first. Many
 * expectations compare whole texts, so key order and number format are tested along with the
 * values.
 */
#include "runtime/Json.h"

#include <gtest/gtest.h>

#include "base/Color.h"
#include "base/DateTime.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "base/TypeRegistry.h"
#include "runtime/HashtableDifference.h"
#include "runtime/JsonSerializer.h"

namespace {

// 2 has no name, and Unknown is 0, so the tests can use an unnamed number and see what replaces
// it.
enum class Fruit : int { Unknown, Apple, Pear = 3 };

struct Animal {
    virtual ~Animal() = default;
    int legs = 4;
    static void Describe(auto& type) { type.Json("legs", &Animal::legs); }
};
struct Bird : Animal {
    bool canFly = true;
    static void Describe(auto& type) {
        type.template Extends<Animal>().Json("fly", &Bird::canFly).With(JsonType{"bird"});
    }
};
// Has neither a JsonType nor the attribute of Fish: as a single member it is written as an Animal,
// as a list element it is refused.
struct Snake : Animal {
    int length = 1;
    static void Describe(auto& type) { type.template Extends<Animal>().Json("length", &Snake::length); }
};

// The attribute lets it into lists without an id, so it comes back as a plain Animal.
struct Fish : Animal {
    static void Describe(auto& type) { type.template Extends<Animal>().With(JsonOmitValidatingPolymorphism{}); }
};

// Keeps a sum that it writes as single amounts.
struct Purse {
    int sum = 0;
    std::vector<int> coins;

    // 42 becomes 4 and 2, from which Count makes 4 * 10 + 2 again. Its at() throws when fewer than
    // two coins were read.
    void Break() { coins = {sum / 10, sum % 10}; }
    void Count() { sum = coins.at(0) * 10 + coins.at(1); }
    static void Describe(auto& type) {
        type.Json("coins", &Purse::coins)
            .Message("PreSerialize", &Purse::Break)
            .Message("PostDeserialize", &Purse::Count);
    }
};

// The defaults of whole, text and fruit are neither zero nor empty, so a test can see whether a
// bad value was skipped, replaced or set back.
struct Everything {
    int whole = 7;
    unsigned positive = 1;
    std::int64_t large = 0;
    float real = 0.5f;
    bool flag = false;
    std::string text = "old";
    Fruit fruit = Fruit::Apple;
    Color color;
    DateTime date;
    std::optional<int> maybe;
    std::optional<std::string> name;
    std::optional<std::vector<int>> list;
    std::map<std::string, float> prices;
    std::vector<std::shared_ptr<Animal>> animals;
    std::shared_ptr<Animal> pet;
    Json raw;

    static void Describe(auto& type) {
        type.Json("whole", &Everything::whole)
            .Json("positive", &Everything::positive)
            .Json("large", &Everything::large);
        type.Json("real", &Everything::real)
            .Json("flag", &Everything::flag)
            .Json("text", &Everything::text)
            .Json("fruit", &Everything::fruit);
        type.Json("color", &Everything::color)
            .Json("date", &Everything::date)
            .Json("maybe", &Everything::maybe)
            .Json("name", &Everything::name, NeverOmitNull);
        type.Json("list", &Everything::list)
            .Json("prices", &Everything::prices)
            .Json("animals", &Everything::animals)
            .Json("pet", &Everything::pet)
            .Json("raw", &Everything::raw);
    }
};

// value() throws when decoding gives nothing, so a text that can't be read as an object fails the
// test at once.
Everything Read(const std::string& text) { return JsonSerializer::Decode<Everything>(text).value(); }

struct JsonMapping : testing::Test {
    // Reading finds the class for "bird" in the registry, so the module must be added before a
    // test decodes one.
    JsonMapping() { TypeRegistry::Add(MakeTypeModule<Animal, Bird, Snake, Fish>("JsonTest")); }
};

}  // namespace

TEST(Json, WritesEverythingOutsideAsciiAsEscapes) {
    EXPECT_EQ(Json("é/\"\n\x7f😀").Write(), R"("\u00e9/\"\n\u007f\ud83d\ude00")");
    EXPECT_EQ(Json::Parse(Json("é/\"\n\x7f😀").Write()), Json("é/\"\n\x7f😀"));
    // A float is written with the digits of the double it widens to, not as 0.1.
    EXPECT_EQ(Json(0.1f).Write(), "0.10000000149011612");
    EXPECT_EQ(Json(JsonTable{{"b", 1.0}, {"a", Json::List{true, {}, "x"}}}).Write(), R"({"a":[true,null,"x"],"b":1})");
    EXPECT_EQ(Json(JsonTable{{"a", Json::List{1}}, {"b", Json::List{}}}).Write(true),
              "{\n  \"a\": [\n    1\n  ],\n  \"b\": []\n}");
    Log::Capture log;
    EXPECT_EQ(Json(Json::List{std::nan(""), 1}).Write(), "[0,1]");
    EXPECT_FALSE(log.Text().empty());
}

TEST(Json, ReadsOneValueAndRefusesDamage) {
    EXPECT_EQ(Json::Parse(R"({"b":0,"a":1,"a":2,"b":3,"a":4} and more)").Write(), R"({"a":4,"b":3})");
    // 2^53 + 1 is the first whole number a double can't hold, so it stays an integer.
    EXPECT_EQ(Json::Parse("9007199254740993"), Json(std::int64_t{9007199254740993}));
    EXPECT_EQ(Json::Parse("5"), Json(5.0));
    EXPECT_EQ(Json::Parse("-9223372036854775808"), Json(-0x1p63));
    EXPECT_EQ(Json::Parse("9223372036854775808"), Json(0x1p63));
    // 1e-999 is too small for a double and becomes 0, unlike 1e999 below, which is refused.
    EXPECT_EQ(Json::Parse("[-0,0e308,1e-999,0.1]").Write(), "[-0,0,0,0.1]");
    EXPECT_TRUE(Json::Parse(" ").IsNull());
    // The first string holds an escaped backslash followed by plain ud83d, which must survive, and
    // then a real half, which becomes U+FFFD.
    EXPECT_EQ(Json::Parse(R"(["\\ud83d\ud83d","\ud83d\ude00","\ude00",5])").Write(),
              R"(["\\ud83d\ufffd","\ud83d\ude00","\ufffd",5])")
        << "a cut emoji costs no more than itself";
    EXPECT_EQ(Json::Parse("{\"\xFF\":1}").Write(), R"({"\ufffd":1})");
    Log::Capture log;
    for (const std::string& damaged : {std::string("{\"a\":1"), std::string("[1,]"), std::string("nul"),
                                       std::string(10000, '['), std::string("\"\\ud83\""), std::string("1e999")}) {
        EXPECT_TRUE(Json::Parse(damaged).IsNull()) << damaged.substr(0, 20);
    }
    EXPECT_NE(log.Text().find("nested too deeply"), std::string::npos);
}

TEST_F(JsonMapping, KeepsWhatItWrote) {
    Everything original;
    original.large = 9007199254740993;
    original.real = 0.1f;
    // 0.5 is written as 80, which reads back as 128/255. The copy is therefore compared by its
    // text, which stays the same, not by its members.
    original.color = {1, 0.5f, 0, 1};
    original.date = DateTime::Of(2024, 2, 29, 13, 5, 9);
    original.list = {1, 2};
    original.prices = {{"pear", 1.5f}};
    // The Bird needs its id, the null must keep its place, and the Animal is of the declared class
    // and gets no id.
    original.animals = {std::make_shared<Bird>(), nullptr, std::make_shared<Animal>()};
    original.pet = std::make_shared<Snake>();
    original.raw = JsonTable{{"any", 1.0}};
    const std::string text = JsonSerializer::Encode(original);
    EXPECT_EQ(
        text,
        R"({"animals":[{"$type":"bird","fly":true,"legs":4},null,{"legs":4}],"color":"FF8000FF","date":"02/29/2024 13:05:09","flag":false,)"
        R"("fruit":1,"large":9007199254740993,"list":[1,2],"name":null,"pet":{"legs":4},"positive":1,"prices":{"pear":1.5},"raw":{"any":1},)"
        R"("real":0.10000000149011612,"text":"old","whole":7})");
    const Everything copy = Read(text);
    EXPECT_EQ(JsonSerializer::Encode(copy), text);
    EXPECT_TRUE(dynamic_cast<Bird*>(copy.animals[0].get()));
    EXPECT_NE(JsonSerializer::Encode(Everything()).find("\"list\":null"), std::string::npos);
    EXPECT_EQ(JsonSerializer::Encode(Bird()), R"({"$type":"bird","fly":true,"legs":4})");
    // The id comes from the object's real class even when the template argument names its base.
    EXPECT_EQ(JsonSerializer::Encode<Animal>(Bird()), JsonSerializer::Encode(Bird()));
    EXPECT_EQ(JsonSerializer::ObjectToHashtable(Bird()).Write(), R"({"fly":true,"legs":4})");

    original.animals = {std::make_shared<Snake>()};
    EXPECT_THROW(JsonSerializer::Encode(original), Error);
    original.animals = {std::make_shared<Fish>()};
    EXPECT_EQ(Read(JsonSerializer::Encode(original)).animals.at(0)->legs, 4);
}

TEST_F(JsonMapping, LetsObjectsPrepareThemselves) {
    const std::string text = JsonSerializer::Encode(Purse{42, {}});
    EXPECT_EQ(text, R"({"coins":[4,2]})");
    EXPECT_EQ(JsonSerializer::Decode<Purse>(text)->sum, 42);
}

TEST_F(JsonMapping, ReadsNumbersAndNamesAsTheyCome) {
    EXPECT_EQ(Read(R"({"whole":2.5})").whole, 2);
    EXPECT_EQ(Read(R"({"whole":3.5})").whole, 4);
    EXPECT_EQ(Read(R"({"whole":" 42 "})").whole, 42);
    // These give 0, not the default 7: "12abc" has letters left over, "+-5" has two signs, and
    // 99999999999 doesn't fit 32 bits. The doubled braces are fmt's way of writing one.
    for (const char* noNumber : {"abc", "12abc", "+-5", "99999999999", ""})
        EXPECT_EQ(Read(fmt::format(R"({{"whole":"{}"}})", noNumber)).whole, 0) << noNumber;
    {
        const Log::Capture log;
        Read(R"({"whole":"abc"})");
        EXPECT_EQ(log.Text(), "warning: JSON: 'whole' should be int, not \"abc\"\n");
    }
    EXPECT_EQ(Read(R"({"text":1200000000})").text, "1200000000");
    EXPECT_EQ(Read(R"({"fruit":"Pear"})").fruit, Fruit::Pear);
    EXPECT_EQ(Read(R"({"color":"#ff8000"})").color, (Color{1, 128 / 255.0f, 0, 1}));
    EXPECT_EQ(Read(R"({"color":"xyz"})").color, Color::clear);
    EXPECT_EQ(Read(R"({"date":"2024-02-29T13:05:09Z"})").date, DateTime::Of(2024, 2, 29, 13, 5, 9));
    EXPECT_EQ(Read(R"({"pet":{"$type":null,"legs":2}})").pet->legs, 2);
    const Everything emptied = Read(R"({"text":null,"large":null,"animals":null,"maybe":null})");
    EXPECT_EQ(emptied.text, "");
}

TEST_F(JsonMapping, KeepsTheSoundPartOfDamagedObjects) {
    Log::Capture log;
    const Everything object = Read(
        R"({"whole":2147483648,"positive":-1,"flag":1,"real":"a","date":"soon","animals":{},"prices":[],"pet":{"$type":"cat"},"fruit":2,"text":"new","else":1})");
    // Keys are sorted, so "whole":7 comes last; with the closing brace it takes 10 characters,
    // hence the offset. It shows that 2147483648 left the default alone.
    EXPECT_EQ(JsonSerializer::Encode(object).find("\"whole\":7"), JsonSerializer::Encode(object).size() - 10);
    EXPECT_EQ(object.text, "new");
    EXPECT_EQ(object.fruit, Fruit::Unknown);
    EXPECT_EQ(object.pet, nullptr);
    EXPECT_EQ(Read(R"({"fruit":"Kiwi"})").fruit, Fruit::Unknown);
    // The number is 2^32 + 1, whose low 32 bits are 1, the value of Apple.
    EXPECT_EQ(Read(R"({"fruit":4294967297})").fruit, Fruit::Unknown);  // not cut down to 1
    EXPECT_TRUE(Read(R"({"flag":null,"whole":null})").whole == 7);
    for (const char* key : {"whole", "positive", "flag", "real", "date", "animals", "prices", "pet", "fruit"}) {
        EXPECT_NE(log.Text().find(fmt::format("'{}'", key)), std::string::npos) << key;
    }
    EXPECT_EQ(JsonSerializer::Decode<Everything>("[1]").has_value(), false);
    EXPECT_EQ(JsonSerializer::Decode<Everything>("").has_value(), false);
}

TEST(HashtableDifference, GivesThePathsOfAPatch) {
    const auto changes = [](const char* current, const char* newer) {
        JsonTable set, unset;
        HashtableDifference::CollectDiffPaths(Json::Parse(current), Json::Parse(newer), "p.", set, unset);
        // The members to set and the paths to remove are put side by side, as two objects in one
        // text.
        return Json(std::move(set)).Write() + Json(std::move(unset)).Write();
    };
    // The b inside a is reached by its path, a null that is new is set as null, and c, gone from
    // the newer table, is listed for removal.
    EXPECT_EQ(changes(R"({"a":{"b":1},"c":3})", R"({"a":{"b":2},"d":null})"), R"({"p.a.b":2,"p.d":null}{"p.c":true})");
    // 1 and "1" count as equal here, while true and "true" below don't.
    EXPECT_EQ(changes(R"({"a":1,"l":[1,"x"],"t":{"x":1}})", R"({"a":"1","l":[1,"x"],"t":{"x":1}})"), "{}{}");
    EXPECT_EQ(changes(R"({"a":1,"l":[1],"f":true})", R"({"a":{"x":1},"l":[2],"f":"true"})"),
              R"({"p.a":{"x":1},"p.f":"true","p.l":[2]}{})");
    EXPECT_EQ(changes(R"({"l":[{"a":[1]},2]})", R"({"l":[{"a":[1]},2]})"), "{}{}");
    // A change deep inside a list gives the whole list, not a path into it.
    EXPECT_EQ(changes(R"({"l":[{"a":[1]}]})", R"({"l":[{"a":[1,2]}]})"), R"({"p.l":[{"a":[1,2]}]}{})");
    // The int, the float and the 64-bit number all come back from Parse as doubles, which must not
    // count as a change.
    const Json coins(JsonTable{{"coins", 100000}, {"seconds", 1.2e7f}, {"id", std::int64_t{1200000000}}});
    EXPECT_FALSE(HashtableDifference::AnyDifference(coins, Json::Parse(coins.Write()))) << coins.Write();
    EXPECT_FALSE(HashtableDifference::AnyDifference(Json(JsonTable{{"a", Json::List{5}}}),
                                                    Json(JsonTable{{"a", Json::List{5.0}}})));
}
