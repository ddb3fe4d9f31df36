#include "base/Description.h"

#include <gtest/gtest.h>

#include "base/TypeRegistry.h"

namespace Sample {

enum class Mood { Calm, Happy = 3, Wild = 1 << 10 };

struct Marker {
    int value;
};

class Shape {
public:
    virtual ~Shape() = default;
    static void Describe(auto& type) {
        type.Json("n", &Shape::name)
            .Field("mName", &Shape::name)
            .Message("Paint", &Shape::Paint)
            .Message("Clear", &Shape::Clear)
            .With(Marker{7});
    }
    std::string name = "shape";
    std::string log;

private:
    void Paint(float depth) { log += fmt::format("paint{} ", depth); }
    void Clear() { log += "clear "; }
};

struct Interface {
    virtual ~Interface() = default;
    int padding = 0;
};

class Circle : public Interface, public Shape {
public:
    static void Describe(auto& type) {
        type.template Extends<Shape>()
            .Json("r", &Circle::radius)
            .Json("m", &Circle::mood)
            .Message("Paint", &Circle::PaintRound)
            .Property("Radius", &Circle::SetRadius, &Circle::radius, 2.5f);
    }
    void SetRadius(float value) { radius = value; }
    void PaintRound() { log += "round "; }
    float radius = 1;
    Mood mood = Mood::Happy;
};

}  // namespace Sample

using namespace Sample;

TEST(Description, FindsMembersOfBasesWhereverTheyLieInTheObject) {
    Circle circle;
    std::string seen;
    TypeOf<Circle>().ForEach(&TypeInfo::json, &circle, [&](const Member& member, void* object) {
        seen += member.name;
        if (member.name == "n") static_cast<std::string*>(member.In(object))->append("!");
    });
    EXPECT_EQ(seen, "nrm");
    EXPECT_EQ(circle.name, "shape!");

    void* holder = &circle;
    const Member* name = TypeOf<Circle>().FindMember(&TypeInfo::fields, "mName", holder);
    ASSERT_TRUE(name);
    EXPECT_EQ(name->In(holder), &circle.name);
    EXPECT_EQ(TypeOf<Circle>().Find<Marker>()->value, 7);
    EXPECT_FALSE(TypeOf<Circle>().FindOwn<Marker>());
}

TEST(Description, SendsMessagesToTheMostDerivedHandlerWithOrWithoutTheArgument) {
    Circle circle;
    const TypeInfo& type = TypeOf<Circle>();
    EXPECT_TRUE(type.Send(&circle, "Paint", 1.5f));
    EXPECT_TRUE(type.Send(&circle, "Clear", 1.5f));
    EXPECT_FALSE(type.Send(&circle, "Unknown"));
    EXPECT_TRUE(TypeOf<Shape>().Send(static_cast<Shape*>(&circle), "Paint", 1.5f));
    EXPECT_EQ(circle.log, "round clear paint1.5 ");
}

TEST(Description, SetsPropertiesThroughTheirFunctions) {
    Circle circle;
    const Property& radius = TypeOf<Circle>().properties.at(0);
    const float value = 4;
    radius.set(&circle, &value);
    float read = 0;
    radius.get(&circle, &read);
    EXPECT_EQ(read, 4);
    EXPECT_EQ(std::any_cast<float>(radius.defaultValue), 2.5f);
}

TEST(Enumeration, KnowsItsMembersByName) {
    EXPECT_EQ(NameOf(Mood::Happy), "Happy");
    EXPECT_EQ(NameOf(Mood::Wild), "Wild");
    EXPECT_EQ(NameOf(static_cast<Mood>(1)), "");
    std::int64_t value = 0;
    auto& type = static_cast<const EnumerationType&>(ValueTypeOf<Mood>());
    EXPECT_TRUE(type.Find("Wild", value));
    EXPECT_EQ(value, 1024);
    EXPECT_FALSE(type.Find("wild", value));
}

TEST(TypeRegistry, FindsClassesByNameAndAttributeAndSharedObjectsByWhatTheyAre) {
    TypeRegistry::Add(MakeTypeModule<Shape, Circle>("sample"));
    EXPECT_EQ(TypeRegistry::Find("Circle"), &TypeOf<Circle>());
    EXPECT_EQ(TypeRegistry::Find("Sample.Circle"), &TypeOf<Circle>());
    EXPECT_EQ(TypeRegistry::Find("Square"), nullptr);
    EXPECT_EQ(TypeRegistry::With<Marker>(), std::vector{&TypeOf<Shape>()});
    EXPECT_EQ(TypeRegistry::DerivedFrom(TypeOf<Shape>()), std::vector{&TypeOf<Circle>()});

    std::shared_ptr<Shape> shape = std::make_shared<Circle>();
    auto& type = static_cast<const SharedType&>(ValueTypeOf<std::shared_ptr<Shape>>());
    const TypeInfo* actual = nullptr;
    EXPECT_EQ(type.Get(&shape, actual), static_cast<void*>(static_cast<Circle*>(shape.get())));
    EXPECT_EQ(actual, &TypeOf<Circle>());

    static_cast<Circle*>(type.Make(&shape, TypeOf<Circle>()))->radius = 9;
    EXPECT_EQ(dynamic_cast<Circle&>(*shape).radius, 9);
}
