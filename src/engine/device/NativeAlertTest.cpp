#include "engine/device/NativeAlert.h"

#include <gtest/gtest.h>

#include "engine/app/Application.h"
#include "engine/assets/Resources.h"
#include "engine/input/Input.h"
#include "engine/render/Renderer.h"

namespace {

struct NativeAlertTest : testing::Test {
    Application application{
        {.title = "test", .width = 640, .height = 960, .isHeadless = true, .dataFolder = testing::TempDir()}};
    std::string answers;

    NativeAlertTest() { Resources::SetFolders({"assets/Resources"}); }

    void Show(std::string title, std::vector<std::string> buttons) {
        NativeAlert::Show({title, "A message that asks for two lines of text, since one alone would be too long",
                           buttons, [this, title](std::optional<std::size_t> pressed) {
                               answers += title + (pressed ? std::to_string(*pressed) : " back") + " ";
                           }});
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) application.Frame();
    }
    void Tap(vec2 place) {
        Input::MovePointer(place);
        Input::Press(0);
        Input::Release(0);
        Frames(3);
    }
};

}  // namespace

TEST_F(NativeAlertTest, ShowsOneAfterAnotherAndTellsEachAnswer) {
    Show("A", {"No", "Yes"});
    Show("B", {});
    Frames(2);
    const auto picture = Renderer::Current()->ReadWindow();
    const auto count = [&](int low, int high) {  // brown pixels, which are letters, between two rows
        int found = 0;
        for (auto i = static_cast<std::size_t>(4 * 640 * low); i < static_cast<std::size_t>(4 * 640 * high); i += 4) {
            const auto* pixel = &picture->Pixels()[i];
            found += pixel[0] > 90 && pixel[0] < 125 && pixel[1] < 80 && pixel[2] < 50;
        }
        return found;
    };
    EXPECT_GT(count(400, 580), 500);
    EXPECT_EQ(count(705, 960), 0);

    Tap({320, 600});  // beside the buttons
    EXPECT_EQ(answers, "");
    Input::MovePointer({450, 360});
    Input::Press(0);
    Frames(2);
    Input::ForgetButtons();  // the player has gone to another window
    Frames(2);
    EXPECT_EQ(answers, "");
    Tap({450, 360});
    EXPECT_EQ(answers, "A1 ");
    EXPECT_TRUE(NativeAlert::IsShown());
    Input::Press(Key::Escape);
    Frames(2);
    EXPECT_EQ(answers, "A1 B back ");
    EXPECT_FALSE(NativeAlert::IsShown());
    Input::Release(Key::Escape);
    Frames(1);

    Show("C", {"OK"});
    Frames(1);
    Tap({320, 360});
    EXPECT_EQ(answers, "A1 B back C0 ");

    Input::Press(0);  // in the game, where the button of the next alert will be
    Frames(1);
    Show("D", {"OK"});
    Frames(1);
    Input::Release(0);
    Frames(2);
    EXPECT_EQ(answers, "A1 B back C0 ");
    Tap({320, 360});
    EXPECT_EQ(answers, "A1 B back C0 D0 ");
}
