#include "lobby/InfoView.h"

#include "lobby/LobbyTest.h"

using InfoViewTest = LobbyTest;

TEST_F(InfoViewTest, EachVisitToAPageShowsItAnew) {
    auto& view = Resources::Clone("Gallery/Info").Need<InfoView>();
    views.ShowViewInstance(view);
    const auto tap = [&](std::string_view button) { view.Owner().Send(button); };
    const auto find = [&](const char* path) { return view.Owner().Find(path); };
    const auto alpha = [&](const char* path) { return find(path)->Get<UIWidget>()->GetColor().a; };

    Seconds(0.4f);
    EXPECT_EQ(alpha("Page1/Cat"), 0);
    EXPECT_EQ(find("Page1/Cat")->LocalScale().x, 0) << "what lies on it waits, too";
    Seconds(0.5f);
    EXPECT_EQ(alpha("Page1/Cat"), 1);
    EXPECT_EQ(alpha("Page1/Ball"), 0);
    const vec3 ball = find("Page1/Ball")->LocalPosition();
    Seconds(0.7f);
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
