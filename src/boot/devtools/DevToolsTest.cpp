/*
 * Tests the small developer tools against real engine objects: a headless Application draws the
 * frames whose pixels are read back, a SettableClock stands in for the device's time, and a
 * Log::Capture collects what is logged. Some of the tools keep their state for the whole process,
 * such as RequestSwitch, the TypeRegistry and VantrelProfiler::Instance(), so what one test leaves
 * there is still there for a test that runs later in the same process.
 */
#include <gtest/gtest.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/TypeRegistry.h"
#include "boot/ConstantsProvider.h"
#include "boot/RequestSwitch.h"
#include "boot/RuntimeConsole.h"
#include "boot/TimeChecking.h"
#include "boot/devtools/Screenshotter.h"
#include "boot/devtools/VantrelProfiler.h"
#include "engine/app/Application.h"
#include "engine/assets/Resources.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "runtime/SettableClock.h"

namespace {

// Kept outside Greeter because the console is given names and no object, so the test has no
// Greeter whose state it could look at.
int greetings = 0;
struct Greeter {
    void Greet() { ++greetings; }
    static void Describe(auto& type) { type.Message("Greet", &Greeter::Greet); }
};

}  // namespace

// Blocks aren't counted, so the first Release undoes both. A Release with nothing to undo is
// remembered: it uses up the next Block, which is why requests are still open at the end.
TEST(RequestSwitch, TakesOneReleaseForAnyNumberOfBlocks) {
    using namespace RequestSwitch;
    EXPECT_FALSE(AreRequestsBlocked());
    Block();
    Block();
    EXPECT_TRUE(AreRequestsBlocked());
    Release();
    EXPECT_FALSE(AreRequestsBlocked());
    Release();
    Block();
    EXPECT_FALSE(AreRequestsBlocked());
}

TEST(RuntimeConsole, SendsMessagesByName) {
    TypeRegistry::Add(MakeTypeModule<Greeter>("DevToolsTest"));
    greetings = 0;
    const ConsoleCommand command = ExecuteMethodCommand();
    command.run(std::vector<std::string>{"Greeter", "Greet"});
    EXPECT_EQ(greetings, 1);
    // Greeter is registered but has no Leave, and Nobody isn't registered at all; both must end in
    // an Error rather than in silence.
    EXPECT_THROW(command.run(std::vector<std::string>{"Greeter", "Leave"}), Error);
    EXPECT_THROW(command.run(std::vector<std::string>{"Nobody", "Greet"}), Error);
}

TEST(TimeChecker, TellsWhenTheClockIsWrongAndWhenNoMore) {
    const auto clock = std::make_shared<SettableClock>(DateTime::FromUnixSeconds(1000));
    TimeChecker checker(clock);
    std::string heard;
    checker.offsetDetected.SubscribeForever([&](int offset) { heard += FormatClockOffset(offset) + " "; });
    checker.offsetStopped.SubscribeForever([&] { heard += "fine "; });
    // The server says 1000 each time and the device is off by these seconds. 59 is let pass, 61 is
    // told as 1 m and -3700 as -1 h. At -59 the end of the trouble is told once, so the last 0
    // adds nothing.
    for (const double seconds : {59.0, 61.0, -3700.0, -59.0, 0.0}) {
        clock->now = DateTime::FromUnixSeconds(1000) + TimeSpan::FromSeconds(seconds);
        checker.ServerTimeReceived(1000);
    }
    EXPECT_EQ(heard, "1 m -1 h fine ");
    // The offset is given in milliseconds, so anything below a second keeps that unit.
    EXPECT_EQ(FormatClockOffset(999), "999 ms");
    EXPECT_EQ(FormatClockOffset(0), "0 ms");
}

TEST(SimpleTimeTravelView, WarnsInRedWhileTheClockIsWrong) {
    Application application{
        {.title = "test", .width = 300, .height = 60, .isHeadless = true, .dataFolder = testing::TempDir()}};
    Resources::SetFolders({"assets/Resources"});
    const auto clock = std::make_shared<SettableClock>(DateTime::FromUnixSeconds(1000));
    TimeChecker checker(clock);
    SceneObject::Create("TimeTravelView").Add<SimpleTimeTravelView>().Follow(checker);

    const auto drawn = [&](double secondsAhead) {
        // The checker must hear the server's time before the frame, or the picture would still
        // show the previous offset.
        clock->now = DateTime::FromUnixSeconds(1000) + TimeSpan::FromSeconds(secondsAhead);
        checker.ServerTimeReceived(1000);
        application.Frame();
        return Renderer::Current()->ReadWindow()->Pixels();
    };
    const auto isRed = [](const std::vector<std::uint8_t>& pixels) {
        // A pixel is four bytes with red first and green second; one strongly red pixel is enough.
        for (std::size_t i = 0; i < pixels.size(); i += 4) {
            if (pixels[i] > 200 && pixels[i + 1] < 50) return true;
        }
        return false;
    };
    EXPECT_FALSE(isRed(drawn(0)));
    const auto warning = drawn(120);
    EXPECT_TRUE(isRed(warning));
    EXPECT_EQ(drawn(-7200), warning);  // it keeps telling what it noticed first
    EXPECT_FALSE(isRed(drawn(0)));
}

TEST(VantrelProfiler, TimesNestedSamples) {
    Log::Capture log;
    VantrelProfiler profiler;
    profiler.Begin("a");
    profiler.Begin("b");
    profiler.Begin("a");
    profiler.End();
    // The inner sample has ended, but the outer one of the same name is still open, so the line
    // for that name shows -1 and not the inner time.
    EXPECT_NE(profiler.ConstructProfileData().find("a - -1ms\nb - "), std::string::npos);
    profiler.End();
    profiler.End();
    EXPECT_NE(log.Text().find("warning: there is no sample to end"), std::string::npos);

    // Store is called on the shared instance directly, because StoreSample does nothing in builds
    // without profiling. The command reads that instance and not the local profiler.
    VantrelProfiler::Instance().Store("loading", 12.5);
    LogSamplesCommand().run({});
    EXPECT_NE(log.Text().find("loading - 12.5ms"), std::string::npos);
}

TEST(ConstantsProvider, KnowsEachNameOnce) {
    ConstantsProvider constants;
    EXPECT_THROW(constants.GetConstantValue("GAME_ID"), Error);
    constants.AddConstants({{"GAME_ID", ""}});
    EXPECT_EQ(constants.GetConstantValue("GAME_ID"), "");
    EXPECT_THROW(constants.GetConstantValue("CLOUD_URL"), Error);
    // A name that is already known is refused.
    EXPECT_THROW(constants.AddConstants({{"GAME_ID", "other"}}), Error);
}

TEST(Screenshotter, SeesAllCamerasOverAnotherColour) {
    Application application(
        {.title = "test", .width = 32, .height = 32, .isHeadless = true, .dataFolder = "build/test"});
    Camera& back = SceneObject::Create("Back").Add<Camera>();
    back.clear = Camera::Clear::Color;
    back.background = {0, 0, 1, 1};
    SceneObject::Create("Front").Add<Camera>().depth = 1;
    auto& screenshotter = SceneObject::Create("Screenshotter").Add<Screenshotter>();
    application.Frame();
    // Without a Trigger a frame takes no picture.
    EXPECT_EQ(screenshotter.LastCapture(), nullptr);

    const std::vector<std::uint8_t> magenta{255, 0, 255, 255}, blue{0, 0, 255, 255};
    const auto firstPixel = [](const Texture& picture) {
        return std::vector(picture.Pixels().begin(), picture.Pixels().begin() + 4);
    };
    screenshotter.Trigger({1, 0, 1, 1});
    application.Frame();
    ASSERT_TRUE(screenshotter.LastCapture());
    EXPECT_EQ(firstPixel(*screenshotter.LastCapture()), magenta);
    // The window keeps Back's blue, because the cameras get their own background and target back
    // after the capture.
    EXPECT_EQ(firstPixel(*Renderer::Current()->ReadWindow()), blue);
    EXPECT_EQ(back.target, nullptr);
}
