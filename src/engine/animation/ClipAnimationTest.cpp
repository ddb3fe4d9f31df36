#include "engine/animation/ClipAnimation.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/assets/XmlReader.h"
#include "engine/scene/Scene.h"

TEST(ClipAnimation, MovesItsObjectsAroundTheirPlaces) {
    Scene scene;
    Log::Capture log;
    XmlReader reader("Test.xml", R"(<Object><ClipAnimation>
        <clips name="Appear"><tracks target="@Title" channel="Y" curve="0 -80; 1 0"/><tracks target="@Title" channel="Scale" curve="0 0; 0.5 1"/>
          <tracks target="@Button" channel="Active" curve="0 0; 0.5 0; 0.51 1"/></clips>
        <clips name="Turn" loop="true"><tracks target="@Title" channel="Angle" curve="0 0; 1 90"/></clips></ClipAnimation>
        <Object name="Title" position="0 100"/><Object name="Button"/></Object>)");
    const auto tree = reader.ReadTree();
    reader.ReadTreeFields();
    SceneObject& view = SceneObject::Clone(*tree);
    auto& animation = view.Need<ClipAnimation>();
    SceneObject& title = *view.Find("Title");
    EXPECT_EQ(animation.Length(), 1);
    animation.Sample(0);
    EXPECT_EQ(title.LocalPosition().y, 20);
    EXPECT_FALSE(view.Find("Button")->IsActive());
    EXPECT_FALSE(animation.IsPlaying());

    animation.Play("Appear");
    scene.Frame(0.5f);
    EXPECT_EQ(title.LocalPosition().y, 60);
    EXPECT_EQ(title.LocalScale().x, 1);
    title.SetLocalPosition({0, 160, 0});  // the layout has moved it
    scene.Frame(0.75f);
    EXPECT_EQ(title.LocalPosition().y, 200);
    EXPECT_TRUE(view.Find("Button")->IsActive());
    EXPECT_FALSE(animation.IsPlaying());

    animation.Play("Turn");
    scene.Frame(1.5f);
    EXPECT_NEAR(title.LocalAngle(), 45, 1e-3f);
    EXPECT_EQ(log.Text(), "");
    animation.Play("Dance");
    EXPECT_FALSE(animation.IsPlaying());
    EXPECT_NE(log.Text(), "");
}
