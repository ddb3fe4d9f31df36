#include <gtest/gtest.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/TypeRegistry.h"
#include "boot/ConstantsProvider.h"
#include "boot/RequestSwitch.h"
#include "boot/RuntimeConsole.h"
#include "boot/TimeChecking.h"
#include "boot/VantrelProfiler.h"

namespace {

int greetings = 0;
struct Greeter {
    void Greet() { ++greetings; }
    static void Describe(auto& type) { type.Message("Greet", &Greeter::Greet); }
};

struct Clock final : IVantrelDateTime {
    double seconds = 0;
    DateTime UtcNow() const override { return DateTime::FromUnixSeconds(1000) + TimeSpan::FromSeconds(seconds); }
};

}  // namespace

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
    const ConsoleCommand command = ExecuteMethodCommand();
    command.run(std::vector<std::string>{"Greeter", "Greet"});
    EXPECT_EQ(greetings, 1);
    EXPECT_THROW(command.run(std::vector<std::string>{"Greeter", "Leave"}), Error);
    EXPECT_THROW(command.run(std::vector<std::string>{"Nobody", "Greet"}), Error);
}

TEST(TimeChecker, TellsWhenTheClockIsWrongAndWhenNoMore) {
    const auto clock = std::make_shared<Clock>();
    TimeChecker checker(clock);
    std::string heard;
    checker.offsetDetected.SubscribeForever([&](int offset) { heard += FormatClockOffset(offset) + " "; });
    checker.offsetStopped.SubscribeForever([&] { heard += "fine "; });
    for (const double seconds : {59.0, 61.0, -3700.0, -59.0, 0.0}) {
        clock->seconds = seconds;
        checker.ServerTimeReceived(1000);
    }
    EXPECT_EQ(heard, "1 m -1 h fine ");
    EXPECT_EQ(FormatClockOffset(999), "999 ms");
    EXPECT_EQ(FormatClockOffset(0), "0 ms");
}

TEST(VantrelProfiler, TimesNestedSamples) {
    Log::Capture log;
    VantrelProfiler profiler;
    profiler.Begin("a");
    profiler.Begin("b");
    profiler.Begin("a");
    profiler.End();
    EXPECT_NE(profiler.ConstructProfileData().find("a - -1ms\nb - "), std::string::npos);
    profiler.End();
    profiler.End();
    EXPECT_NE(log.Text().find("warning: there is no sample to end"), std::string::npos);
}

TEST(ConstantsProvider, KnowsEachNameOnce) {
    ConstantsProvider constants;
    EXPECT_THROW(constants.GetConstantValue("GAME_ID"), Error);
    constants.AddConstants({{"GAME_ID", ""}});
    EXPECT_EQ(constants.GetConstantValue("GAME_ID"), "");
    EXPECT_THROW(constants.GetConstantValue("CLOUD_URL"), Error);
    EXPECT_THROW(constants.AddConstants({{"GAME_ID", "other"}}), Error);
}
