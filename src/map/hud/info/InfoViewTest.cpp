#include "map/InfoView.h"

#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "map/MapTypes.h"
#include "platform/L.h"
#include "ui/UIViewManager.h"

TEST(InfoViewTest, EachVisitToAPageShowsItAnew) {
    RegisterMapTypes();
    Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    L::SetRuntime(std::make_shared<LocalizationRuntime>());
    Scene scene;
    UIViewManager& views = UIViewManager::CreateInstance();
    auto& view = SceneObject::Clone(*Resources::LoadTemplate("Gallery/Info")).Need<InfoView>();
    views.ShowViewInstance(view);
    const auto seconds = [&](float time) {
        for (int i = 0; i < static_cast<int>(time * 32); ++i) scene.Frame(1.0f / 32);
    };
    const auto tap = [&](std::string_view button) {
        UIEvent event;
        view.Owner().Send(button, event);
    };
    const auto find = [&](const char* path) { return view.Owner().Find(path); };
    const auto alpha = [&](const char* path) { return find(path)->Get<UIWidget>()->GetColor().a; };

    seconds(0.4f);
    EXPECT_EQ(alpha("Page1/Cat"), 0);
    seconds(0.5f);
    EXPECT_EQ(alpha("Page1/Cat"), 1);
    EXPECT_EQ(alpha("Page1/Ball"), 0);
    const vec3 ball = find("Page1/Ball")->LocalPosition();
    seconds(0.7f);
    EXPECT_NEAR(find("Page1/Ball")->Position().x, find("Page1/There")->Position().x, 0.01f);

    EXPECT_FALSE(find("Back")->IsActive());
    tap("PreviousButtonClicked");  // there is none
    tap("NextButtonClicked");
    EXPECT_FALSE(find("Page1")->IsActive());
    EXPECT_TRUE(find("Page2")->IsActive());
    EXPECT_FALSE(find("Next")->IsActive());
    tap("PreviousButtonClicked");
    EXPECT_EQ(alpha("Page1/Cat"), 0);
    EXPECT_EQ(find("Page1/Ball")->LocalPosition(), ball);
}
