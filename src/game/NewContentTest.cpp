// What the backend sends while the game runs: levels, texts, and features by its schedule.
#include <gtest/gtest.h>
#include <unistd.h>

#include "base/Log.h"
#include "boot/Constants.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "content/BundleFile.h"
#include "engine/app/Application.h"
#include "engine/assets/Resources.h"
#include "game/GameTypes.h"
#include "game/QuietBoot.h"
#include "levels/IMainProgression.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/features/IFeatureSyncPoints.h"
#include "peer/Peer.h"
#include "platform/L.h"
#include "runtime/Files.h"

namespace {

struct NewContent : testing::Test {
    NewContent() {
        RegisterGameTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        peer = std::make_unique<Peer>(folder / "peer", ReadConstants());
    }
    ~NewContent() override {
        peer.reset();
        Files::Delete(folder);
    }

    void Offer(const std::string& name, const std::map<std::string, std::string>& files) const {
        const auto source = folder / "source";
        Files::Delete(source);
        for (const auto& [path, text] : files) Files::Write(source / path, text);
        Files::Write(folder / "peer/files" / (name + "-1.assetbundle"), BundleFile::Pack(source));
    }
    // One start of the game, which lasts until this is so.
    void Play(const std::function<bool()>& until, bool isOnline = true) {
        Application application(
            {.title = "", .width = 64, .height = 96, .isHeadless = true, .dataFolder = folder / "data"});
        const auto boot = std::make_shared<QuietBoot>(application, isOnline ? peer->Constants() : "");
        boot->Start();
        while (!boot->HasBooted()) application.Frame();
        const BuildResults& results = boot->GetBuildResults();
        const auto isSo = [&] {
            released = results.Get<IMainProgression>()->MaxAvailableLevelHumanNumber();
            return until();
        };
        for (int i = 0; i < 6000 && !isSo(); ++i) {
            application.Frame();
            usleep(1000);
            // As if the player went from the map into a level and back all the time.
            results.Get<ICloudSynchronizableDataDistributor>()->Deliver();
            results.Get<IFeatureSyncPoints>()->SafeForFeaturesToSync.Raise();
            LevelDatabaseCollection::Instance().UpdateLevelDatabasesIfAvailable();
        }
        EXPECT_TRUE(isSo());
    }

    int released = 0;  // so many levels players may reach
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / fmt::format("dabbleroo-content-{}", getpid());
    std::unique_ptr<Peer> peer;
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
    Play([&] { return released == 40; }, false);
}
