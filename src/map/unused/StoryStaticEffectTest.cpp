#include "map/unused/StoryStaticEffect.h"

#include <gtest/gtest.h>

#include "engine/scene/Scene.h"

TEST(StoryStaticEffect, LetsThePictureJumpNowAndThen) {
    Scene scene;
    SceneObject& picture = SceneObject::Create("Picture");
    const auto material = std::make_shared<Material>();
    picture.Add<MeshRenderer>().materials = {material};
    picture.Add<StoryStaticEffect>();
    int jumps = 0;
    for (int frame = 0; frame < 100; ++frame) {
        const vec2 before = material->textureOffset;
        scene.Frame(0.01f);
        jumps += material->textureOffset != before;
    }
    EXPECT_NEAR(jumps, 10, 1);
}
