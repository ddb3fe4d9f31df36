// A whole evening with the game, whose services fail now and then.
#include <gtest/gtest.h>
#include <unistd.h>

#include <numeric>
#include <set>

#include "analytics/Analytics.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "boot/Constants.h"
#include "engine/app/Application.h"
#include "engine/app/Script.h"
#include "engine/assets/Resources.h"
#include "engine/device/NativeAlert.h"
#include "game/GameTypes.h"
#include "game/TestBoots.h"
#include "game/boot/Boot.h"
#include "peer/Peer.h"
#include "platform/ActivityManager.h"
#include "runtime/Files.h"

namespace {

struct NumberedEvent {
    int number = 0;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"numbered"}).Parameter("Number", &NumberedEvent::number);
    }
};

// One start of the game.
struct Game {
    Application application;
    std::shared_ptr<Boot> boot;

    Game(const std::filesystem::path& folder, const std::filesystem::path& constants)
        : application({.title = "evening", .width = 64, .height = 96, .isHeadless = true, .dataFolder = folder}),
          boot(std::make_shared<Boot>(application, constants)) {
        boot->Start();
        while (!boot->HasBooted() && !boot->HasFailed()) application.Frame();
    }
};

struct Evening : testing::Test {
    Evening() {
        RegisterGameTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        peer = std::make_unique<Peer>(folder / "peer", ReadConstants());
        presenter = NativeAlert::SetPresenter([](NativeAlert) {});
    }
    ~Evening() override {
        NativeAlert::SetPresenter(presenter);
        peer.reset();
        Files::Delete(folder);
    }

    void Log(Game& game) { game.boot->GetBuildResults().Get<IAnalytics>()->LogEvent(NumberedEvent{++number}); }
    // The player taps everywhere, and goes away once.
    void Play(Game& game) {
        constexpr int steps = 16;
        for (int i = 0; i < steps; ++i) {
            Log(game);
            if (i == steps / 2) ActivityManager::Resume();
            if (i % 5 == 3) FailOnce("/collect/v4/dabbleroo", i / 5 + number / steps);
            if (i == 3) FailOnce("/count/v2/dabbleroo", number / steps);  // the game sends counts about once a second
            Files::Write(folder / "script", fmt::format("press {} {}\nframes 3\nrelease\nframes {}\n",
                                                        (number * 73) % 600 - 300, i * 131 % 800 - 400, 5 + i % 7));
            Script(folder / "script").Run(game.application);
        }
    }
    // Makes the next request to this path fail, before the server has handled it or after that.
    void FailOnce(std::string path, int kind) {
        const Trouble troubles[] = {{.isServed = false, .ending = Trouble::Ending::Cut},
                                    {.ending = Trouble::Ending::Cut},
                                    {.isServed = false, .status = 500},
                                    {.status = 500},
                                    {.isServed = false, .changes = JsonTable{{"rc", -1001}}},
                                    {.body = "<html>"}};
        Trouble trouble = troubles[static_cast<std::size_t>(kind) % std::size(troubles)];
        trouble.path = std::move(path);
        peer->Provoke(trouble);
    }

    std::string Kept(std::string_view what) {
        std::string text;
        peer->Edit([&](Json& kept) { text = kept["reports"][what].Write(); });
        return text;
    }
    bool HasAllArrived() {
        return Files::List(folder / "data/VantrelAnalytics/production/PersistedEvents").empty() &&
               Files::List(folder / "data/crashlogs").empty() && Kept("received") == Kept("counted");
    }
    // The numbers of the test's own events, in the order in which they came. A message that came twice counts once.
    std::vector<int> ReceivedNumbers() const {
        std::vector<int> numbers;
        std::set<std::string> known;
        for (const Json& request : peer->Requests()) {
            const Json::List* events = request["body"]["eventList"].AsList();
            if (!events || !known.insert(request["body"].Write()).second) continue;
            for (const Json& event : *events) {
                if (event["eventName"] == Json("numbered"))
                    numbers.push_back(static_cast<int>(event["i_param1"].AsInteger().value()));
            }
        }
        return numbers;
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / fmt::format("dabbleroo-evening-{}", getpid());
    std::unique_ptr<Peer> peer;
    NativeAlert::Presenter presenter;
    int number = 0;
};

}  // namespace

TEST_F(Evening, WhatWasCountedIsWhatArrived) {
    const Log::Capture log;
    for (int i = 0; i < 4; ++i) {
        Game game(folder / "data", peer->Constants());
        Play(game);
        if (i != 2) continue;
        peer->Provoke({.path = "/logs", .isServed = false, .status = 500});
        SceneObject::Create("Broken").Add<Broken>();
        while (game.application.Frame()) continue;
    }
    Game last(folder / "data", peer->Constants());
    bool hasArrived = false;
    for (int i = 0; i < 6000 && !(hasArrived = HasAllArrived()); ++i) {
        if (i % 100 == 50) Log(last);  // the game sends what waits whenever an event is logged
        last.application.Frame();
    }
    EXPECT_TRUE(hasArrived) << Kept("received") << "\n" << Kept("counted");
    EXPECT_EQ(Kept("crashes"), R"({"all":1})");
    std::vector<int> expected(static_cast<std::size_t>(number));
    std::iota(expected.begin(), expected.end(), 1);
    EXPECT_EQ(ReceivedNumbers(), expected);
}
