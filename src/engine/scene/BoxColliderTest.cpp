#include "engine/scene/BoxCollider.h"

#include <gtest/gtest.h>

#include "engine/scene/Scene.h"

namespace {

struct PhysicsTest : testing::Test {
    BoxCollider& Make(std::string name, vec3 position, vec3 size, SceneObject* parent = nullptr) {
        SceneObject& object = SceneObject::Create(std::move(name), parent);
        object.SetPosition(position);
        auto& box = object.Add<BoxCollider>();
        box.size = size;
        return box;
    }
    // What lies under a point of the screen, from the nearest on.
    static std::string Under(vec2 point, std::uint64_t mask = ~std::uint64_t{0}, float length = 600) {
        std::string names;
        for (const auto& hit : Physics::RaycastAll({point, -300}, {0, 0, 1}, length, mask))
            names += hit.collider->Owner().Name() + fmt::format("@{:.4g} ", hit.distance);
        return names;
    }
    Scene scene;
};

}  // namespace

TEST_F(PhysicsTest, FindsTurnedAndScaledBoxesFromNearToFar) {
    auto& far = Make("Far", {0, 0, 10}, {100, 100, 0});
    auto& near = Make("Near", {0, 0, -10}, {40, 20, 2});
    EXPECT_EQ(Under({0, 0}), "Near@289 Far@310 ");
    EXPECT_EQ(Under({15, 0}), "Near@289 Far@310 ");
    EXPECT_EQ(Under({15, 15}), "Far@310 ");
    near.Owner().SetLocalAngle(90);
    EXPECT_EQ(Under({15, 0}), "Far@310 ");
    EXPECT_EQ(Under({0, 15}), "Near@289 Far@310 ");
    near.Owner().SetLocalScale({1, 2, 1});
    EXPECT_EQ(Under({15, 0}), "Near@289 Far@310 ");
    near.center = {0, 50, 0};
    EXPECT_EQ(Under({-100, 0}), "Near@289 ");
    near.Owner().SetLocalScale(0);  // shrunk to nothing, as while a view appears
    EXPECT_EQ(Under({-100, 0}), "");
    EXPECT_EQ(Under({0, 0}, ~std::uint64_t{0}, 305), "");
    far.SetEnabled(false);
    EXPECT_FALSE(Physics::Raycast({0, 0, -300}, {0, 0, 1}, 600));
}

TEST_F(PhysicsTest, SeesOnlyItsLayersAndWhatLiesOnTopFirst) {
    auto& panel = Make("Panel", {0, 0, 0}, {100, 100, 1});
    Make("Icon", {0, 0, 0}, {50, 50, 1}, &panel.Owner());
    auto& hidden = Make("Hidden", {0, 0, 0}, {50, 50, 1}, &panel.Owner());
    Make("Over", {0, 0, 0}, {50, 50, 1});
    hidden.Owner().SetLayer(40);
    EXPECT_EQ(Under({0, 0}, 1), "Over@299.5 Icon@299.5 Panel@299.5 ");
    EXPECT_EQ(Under({0, 0}, std::uint64_t{1} << 40), "Hidden@299.5 ");
    EXPECT_EQ(&Physics::Raycast({0, 0, -300}, {0, 0, 1}, 600, 1)->collider->Owner(), scene.Find("Over"));
}

// As on the map, where the way turns.
TEST_F(PhysicsTest, BetweenTwoButtonsTheNearerOneIsMeantAlsoWhenItHasGivenWay) {
    auto &lower = Make("Lower", {0, 0, 0}, {110, 110, 10}), &upper = Make("Upper", {70, 70, 0}, {110, 110, 10});
    lower.restScale = upper.restScale = vec3(1);
    for (const float scale : {1.0f, 0.9f}) {
        lower.Owner().SetLocalScale(scale);
        EXPECT_TRUE(Under({30, 30}).starts_with("Lower")) << scale;
        EXPECT_TRUE(Under({40, 40}).starts_with("Upper")) << scale;
    }
}
