#include <gtest/gtest.h>

#include "engine/scene/Scene.h"
#include "ui/UIProgressBar.h"
#include "ui/layout/UIFollowers.h"

namespace {

// Draws itself twice as large as its element.
class Large final : public UIWidget {
public:
    static void Describe(auto& type) { type.template Extends<UIWidget>(); }
    std::shared_ptr<Material> GetMaterial(std::size_t) override { return nullptr; }

protected:
    void OnFill(MeshData& data) override { data.AddQuad(-Size() / 2.0f, Size() * 1.5f, {}, {}, Color::white); }
};

}  // namespace

TEST(FollowersTest, OthersTakeTheSizeAndPlaceOfAWidget) {
    Scene scene;
    SceneObject::Create("Camera").Add<Camera>();
    SceneObject& object = SceneObject::Create("Widget");
    object.SetLocalPosition({160, 0, 3});
    object.Add<UIElement>().SetSize({60, 15});
    object.Add<Large>();

    auto& frame = SceneObject::Create("Frame").Add<UIElement>();
    auto& sizing = object.Add<UISizeModifier>();
    sizing.targetToScale = &frame;
    sizing.sizeModifier = {20, 10};
    auto& inner = SceneObject::Create("Inner").Add<Camera>();
    inner.cullingMask = 0;
    object.Add<UICameraWidgetFollower>().targetCamera = &inner;
    SceneObject& shadow = SceneObject::Create("Shadow");
    shadow.SetLocalPosition({0, 0, 7});
    object.Add<UIElementTransformFollower>().target = &shadow;
    scene.Frame();

    EXPECT_EQ(frame.Size(), vec2(140, 40));
    EXPECT_NEAR(inner.viewport.x, 0.75f - 0.09375f, 1e-5f);
    EXPECT_NEAR(inner.viewport.width, 0.1875f, 1e-5f);
    EXPECT_NEAR(inner.viewport.Center().y, 0.5f, 1e-5f);
    EXPECT_EQ(shadow.Position(), vec3(160, 0, 7));
}

TEST(ProgressBarTest, FillsAPartOfItsSprite) {
    Scene scene;
    SceneObject& object = SceneObject::Create("Bar");
    object.Add<UIElement>().SetSize({100, 10});
    auto& sprite = object.Add<UIFilledSprite>();
    auto& bar = object.Add<UIProgressBar>();
    bar.SetSprite(sprite);
    for (const auto& [progress, stored, fill] :
         {std::tuple(-0.5f, 0.0f, 0.1f), {0.4f, 0.4f, 0.4f}, {2.0f, 1.0f, 0.85f}, {NAN, 0.0f, 0.1f}}) {
        bar.SetProgress(progress);
        EXPECT_FLOAT_EQ(bar.Progress(), stored);
        EXPECT_FLOAT_EQ(sprite.FillAmount(), fill);
    }
}
