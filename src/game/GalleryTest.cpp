#include <gtest/gtest.h>

#include "engine/app/Application.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "engine/render/PictureTesting.h"
#include "engine/render/Renderer.h"
#include "ui/ShowTemplate.h"
#include "ui/UILabel.h"

namespace {

// The gallery of all widgets in a window of some shape.
struct Gallery {
    Application application;

    Gallery(int width, int height)
        : application({.title = "gallery",
                       .width = width,
                       .height = height,
                       .isHeadless = true,
                       .dataFolder = testing::TempDir() + "data"}) {
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        EXPECT_TRUE(ShowTemplate("UI/Gallery"));
        for (int i = 0; i < 3; ++i) application.Frame();
        Time::SetScale(0);
    }
    ~Gallery() { Time::SetScale(1); }
    std::shared_ptr<Texture> Picture() {
        application.Frame();
        return Renderer::Current()->ReadWindow();
    }
};

}  // namespace

TEST(Gallery, LooksAsItShouldInEveryWindow) {
    for (const auto& [name, width, height] :
         {std::tuple("Phone", 360, 640), {"Tablet", 480, 640}, {"Desk", 854, 640}}) {
        SCOPED_TRACE(name);
        ExpectPicture(*Gallery(width, height).Picture(), fmt::format("src/game/pictures/Gallery{}.png", name));
    }
}

TEST(Gallery, SmallChangesAreSeen) {
    Gallery gallery(360, 640);
    const auto before = gallery.Picture();
    EXPECT_EQ(CountDifferences(*before, *gallery.Picture()), 0);
    SceneObject* caption = gallery.application.GetScene().Find("Gallery/Cards/5 Letters/Cells/plain/Caption");
    ASSERT_TRUE(caption);
    caption->Need<UILabel>().SetText("plane");
    EXPECT_GT(CountDifferences(*before, *gallery.Picture()), 20);  // a letter, 8 pixels high
}
