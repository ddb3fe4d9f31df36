// What the backend sends while the game runs: levels, texts, and features by its schedule.
#include "base/Log.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "content/BundleFile.h"
#include "game/OnlineTest.h"
#include "levels/IMainProgression.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/features/IFeatureSyncPoints.h"
#include "platform/L.h"
#include "platform/TranslationStore.h"

namespace {

struct NewContent : OnlineTest {
    void Offer(const std::string& name, const std::map<std::string, std::string>& files) const {
        const auto source = folder / "source";
        Files::Delete(source);
        for (const auto& [path, text] : files) Files::Write(source / path, text);
        Files::Write(folder / "peer/files" / (name + "-1.assetbundle"), BundleFile::Pack(source));
    }
    // One start of the game, which lasts until this is so.
    void Play(const std::function<bool()>& until, bool isOnline = true) {
        QuietGame game(folder / "data", isOnline ? peer->Constants() : "");
        EXPECT_TRUE(game.Await([&] {
            released = game.Get<IMainProgression>()->MaxAvailableLevelHumanNumber();
            if (until()) return true;
            // As if the player went from the map into a level and back all the time.
            game.Get<ICloudSynchronizableDataDistributor>()->Deliver();
            game.Get<IFeatureSyncPoints>()->SafeForFeaturesToSync.Raise();
            LevelDatabaseCollection::Instance().UpdateLevelDatabasesIfAvailable();
            return false;
        }));
    }

    // He has won all levels, looks for more on the map, and closes the game.
    void Look() {
        QuietGame game(folder / "data", peer->Constants());
        game.Get<IFeatureSyncPoints>()->SafeForFeaturesToSync.Raise();
        LevelDatabaseCollection::Instance().UpdateLevelDatabasesIfAvailable();
        released = game.Get<IMainProgression>()->MaxAvailableLevelHumanNumber();
        game.AskForEvents();
    }

    int released = 0;  // so many levels players may reach
};

int Levels() { return LevelDatabaseCollection::Instance().GetLevelDatabase("Main")->NumberOfAvailableLevels(); }

}  // namespace

TEST_F(NewContent, ReachesWhoPlaysOn) {
    const Log::Capture log;
    Offer("Main", {{"LevelDatabases/Main.xml", R"(
        <MainLevelDatabase weekOneMaxAvailableHumanLevel="2" maxSupportedHumanLevel="3">
            <level asset="Levels/Heart"/><level asset="Levels/Anchor"/><level asset="Levels/Kite"/>
        </MainLevelDatabase>)"}});
    // The connection breaks in the middle of the levels. They come after his next pause.
    peer->Provoke({.path = "/files/Main-1.assetbundle", .ending = Trouble::Ending::Cut});
    Play([&, frames = 0]() mutable {
        if (++frames % 1000 == 0) ActivityManager::Resume();
        return Levels() == 3 && released == 2;
    });

    // The computer finds its network only after the game has asked for events, and one begins while he plays.
    Files::Write(folder / "peer/features.json", R"([
        {"id": "may", "type": "level-release", "startsIn": 90, "meta": {"maxAvailableHumanNumber": 3}, "metaVersion": 3}])");
    peer->Provoke({.path = "/game/v1/features/get", .ending = Trouble::Ending::Cut});
    Play([&, frames = 0]() mutable {
        if (++frames % 1000 == 0) SystemClock::LetPass(std::chrono::minutes(1));
        return released == 3;
    });
}

TEST_F(NewContent, ComesIntoTheRunningGame) {
    const Log::Capture log;
    Offer("LocalizedTranslations", {{"Localization/Keys.json", "[\"" + GenerateTranslationKey("Play") + "\"]"},
                                    {"Localization/EN.json", R"(["Off we go"])"}});
    const auto levels = [](int released) {
        return fmt::format(R"(<MainLevelDatabase weekOneMaxAvailableHumanLevel="{}" maxSupportedHumanLevel="4">
            <level asset="Levels/FirstCatch"/><level asset="Levels/Heart"/><level asset="Levels/Anchor"/>
            <level asset="Levels/Kite"/></MainLevelDatabase>)",
                           released);
    };
    Offer("Main", {{"LevelDatabases/Main.xml", levels(2)}});
    Play([&] { return L::Get("Play") == "Off we go" && Levels() == 4 && released == 2; });

    // Levels are opened by the schedule, whose other entries the game doesn't know.
    Files::Write(folder / "peer/features.json", R"([
        {"id": "may", "type": "level-release", "startsIn": -60, "endsIn": 900, "meta": {"maxAvailableHumanNumber": 3}, "metaVersion": 3},
        {"id": "june", "type": "level-release", "startsIn": 900, "meta": {"maxAvailableHumanNumber": 4}, "metaVersion": 3},
        {"id": "odd", "type": "moon-landing", "startsIn": -60, "endsIn": -90}])");
    Look();
    EXPECT_EQ(released, 2);
    Look();
    EXPECT_EQ(released, 3);
    SystemClock::LetPass(std::chrono::seconds(1000));
    for (int look = 0; look < 2; ++look) Look();
    EXPECT_EQ(released, 4);
    SystemClock::LetPass(-std::chrono::seconds(1000));
    peer->SetClockOffset(-3600);
    Play([&] { return Levels() == 4 && released == 4; });
    Play([&] { return released > 4; }, false);  // those that are built in
}
