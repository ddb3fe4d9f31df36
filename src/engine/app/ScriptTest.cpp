#include "engine/app/Script.h"

#include <gtest/gtest.h>

#include <fstream>

#include "base/Log.h"
#include "engine/app/Application.h"
#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/SourceLine.h"

namespace {

std::string heard;

// Writes down what the player does.
struct Witness : Component {
    static void Describe(auto& type) { type.template Extends<Component>(); }
    void Update() override {
        const auto place = [] {
            return fmt::format("{:.0f},{:.0f} ", Input::PointerPosition().x, Input::PointerPosition().y);
        };
        if (Input::WentDown(0)) heard += "down " + place();
        if (Input::WentUp(0)) heard += "up " + place();
        if (Input::WentDown(Key::Escape)) heard += "back ";
        heard += Input::TypedText();
    }
    void ApplicationPaused(bool isPaused) override { heard += isPaused ? " leaves" : " returns"; }
};

struct ScriptTest : testing::Test {
    std::filesystem::path folder = testing::TempDir();
    // Lower than a phone: the design view fills its height.
    Application application{{.title = "test", .width = 640, .height = 480, .isHeadless = true, .dataFolder = folder}};

    ScriptTest() {
        heard.clear();
        SceneObject::Create("Witness").Add<Witness>();
        SceneObject::Create("Camera").Add<Camera>().orthographicSize = 480;
    }
    bool Run(const std::string& text) {
        std::ofstream(folder / "script.txt") << text;
        return Script(folder / "script.txt").Run(application);
    }
};

}  // namespace

TEST_F(ScriptTest, PlaysLikeAPerson) {
    SceneObject& row = SceneObject::Create("Button", &SceneObject::Create("Row", &SceneObject::Create("View")));
    row.SetLocalPosition({-200, 100, 0});
    EXPECT_TRUE(
        Run("tap 0 0          # the middle\n"
            "  press -320 -480\n\nmove 320 480\nrelease\n"
            "tap Row/Button\nkey back\ntype good day\naway\nexpect View/Row\nquit\nnonsense\n"));
    EXPECT_EQ(heard,
              "down 320,240 up 320,240 down 160,0 up 480,480 down 220,290 up 220,290 back good day leaves returns");
}

TEST_F(ScriptTest, RunsInFixedFrames) {
    const int before = Time::FrameCount();
    const double time = Time::RealTime();
    EXPECT_TRUE(Run("frames 3\nseconds 0.5\n"));
    EXPECT_EQ(Time::FrameCount() - before, 33);
    EXPECT_NEAR(Time::RealTime() - time, 0.55, 1e-6);
}

TEST_F(ScriptTest, SaysWhatWentWrong) {
    SceneObject::Create("Off").SetActive(false);
    for (const std::string line :
         {"expect Off", "tap Nowhere", "key F99", "frames many", "shot /dev/null/a.png", "dance"}) {
        Log::Capture log;
        EXPECT_FALSE(Run("frames 1\n" + line));
        EXPECT_NE(log.Text().find("script.txt:2: '" + line), std::string::npos) << log.Text();
    }

    SceneObject& view = SceneObject::Create("View", &SceneObject::Create("Layer"));
    SetSourceLine(view, {"View.xml", 1});
    SceneObject::Create("Save", &view);
    SceneObject::Create("Cancel", &view);
    Log::Capture log;
    EXPECT_FALSE(Run("tap View/Sav/Sign"));
    EXPECT_NE(log.Text().find("in View there is only Save Cancel"), std::string::npos) << log.Text();
    EXPECT_FALSE(Run("tap Viev"));
    EXPECT_NE(log.Text().find("on the screen there is only View\n"), std::string::npos) << log.Text();
}
