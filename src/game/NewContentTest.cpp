// What the backend sends while the game runs: levels, texts, and features by its schedule.
#include "base/Log.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "content/BundleFile.h"
#include "game/OnlineTest.h"
#include "levels/IMainProgression.h"
#include "levels/LevelDatabase.h"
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

    int released = 0;  // so many levels players may reach
};

int Levels() { return LevelDatabaseCollection::Instance().GetLevelDatabase("Main")->NumberOfAvailableLevels(); }

}  // namespace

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
        {"id": "may", "type": "level-release", "startsIn": -60, "meta": {"maxAvailableHumanNumber": 3}, "metaVersion": 3},
        {"id": "odd", "type": "moon-landing", "startsIn": -60, "endsIn": -90}])");
    Play([&] { return Levels() == 4 && released == 3; });
    peer->SetClockOffset(-3600);
    Play([&] { return Levels() == 4 && released == 3; });
    Play([&] { return released > 4; }, false);  // those that are built in
}
