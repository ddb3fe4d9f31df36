// A whole evening with the game, whose services fail now and then.
#include <numeric>
#include <set>

#include "analytics/Analytics.h"
#include "base/Log.h"
#include "game/OnlineTest.h"

namespace {

struct NumberedEvent {
    int number = 0;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"numbered"}).Parameter("Number", &NumberedEvent::number);
    }
};

using Game = OnlineGame<Boot>;

struct Evening : OnlineTest {
    Evening() {
        NativeAlert::SetPresenter([](const NativeAlert&) {});  // nobody answers
    }

    void Log(const Game& game) { game.Get<IAnalytics>()->LogEvent(NumberedEvent{++number}); }
    // The player taps everywhere, and goes away once.
    void Play(Game& game) {
        constexpr int steps = 16;
        for (int i = 0; i < steps; ++i) {
            Log(game);
            if (i == steps / 2) ActivityManager::Resume();
            if (i % 5 == 3) FailOnce("/collect/v4/dabbleroo", i / 5 + number / steps);
            if (i == 3) FailOnce("/count/v2/dabbleroo", number / steps);  // the game sends counts about once a second
            game.Play(fmt::format("press {} {}\nframes 3\nrelease\nframes {}\n", (number * 73) % 600 - 300,
                                  i * 131 % 800 - 400, 5 + i % 7));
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
        while (Application::Current().Frame()) continue;
    }
    Game last(folder / "data", peer->Constants());
    bool hasArrived = false;
    for (int i = 0; i < 6000 && !(hasArrived = HasAllArrived()); ++i) {
        if (i % 100 == 50) Log(last);  // the game sends what waits whenever an event is logged
        last.Frames(1);
    }
    EXPECT_TRUE(hasArrived) << Kept("received") << "\n" << Kept("counted");
    EXPECT_EQ(Kept("crashes"), R"({"all":1})");
    std::vector<int> expected(static_cast<std::size_t>(number));
    std::iota(expected.begin(), expected.end(), 1);
    EXPECT_EQ(ReceivedNumbers(), expected);
}
