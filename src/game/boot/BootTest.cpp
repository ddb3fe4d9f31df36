#include "game/boot/Boot.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>

#include <gtest/gtest.h>

#include "analytics/VantrelAnalytics.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "boot/RequestSwitch.h"
#include "cloud/sync/GameStats.h"
#include "cloud/sync/UserSettings.h"
#include "engine/app/Application.h"
#include "engine/assets/Resources.h"
#include "engine/device/NativeAlert.h"
#include "game/TestBoots.h"
#include "inventory/IInventoryManager.h"
#include "platform/BuildProperties.h"
#include "runtime/Files.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

// One run of the program, up to the frame in which everything is there.
struct Play {
    Application application;
    std::shared_ptr<Boot> boot;
    int frames = 0;

    explicit Play(const std::filesystem::path& folder, const std::filesystem::path& constants = {})
        : application({.title = "test", .width = 64, .height = 96, .isHeadless = true, .dataFolder = folder}),
          boot(std::make_shared<Boot>(application, constants)) {
        boot->Start();
        while (!boot->HasBooted() && frames < 10) {
            application.Frame();
            ++frames;
        }
    }
};

// A game in which a module can't be built.
struct BrokenBoot final : Boot {
    using Boot::Boot;
    std::vector<BuilderInfo> GetTypesToBoot() const override { Fail("no modules"); }
};

struct BootTest : testing::Test {
    BootTest() { Resources::SetFolders({"assets/Resources", "build/baked/Resources"}); }

    const std::filesystem::path folder = testing::TempDir() + "data";
};

}  // namespace

TEST_F(BootTest, BuildsEverythingAndKeepsThePlayersState) {
    std::vector<std::pair<std::string_view, std::weak_ptr<void>>> services;
    {
        Play run(folder);
        EXPECT_EQ(run.frames, 4);
        for (const auto& entry : run.boot->GetBuildResults().All())
            services.emplace_back(entry.type->name, entry.object);
        EXPECT_EQ(run.boot->GetBuildResults().Get<IUserSettings>()->GetSettings<GameStatsState>().numFreebieUsed, 0);
        EXPECT_EQ(run.boot->GetBuildResults().Get<IInventoryManager>()->Lives(), 5);  // a new player's
        EXPECT_TRUE(ManagerRepository::Has<IAnalytics>());
        EXPECT_GT(run.boot->GetBuildResults().Get<ISystemInfo>()->GetVersionName(), "0.0.0");
        EXPECT_EQ(run.boot->GetBuildResults().Get<IBuildProperties>()->GetBuildId(), -1);
        EXPECT_FALSE(RequestSwitch::AreRequestsBlocked());
        EXPECT_FALSE(run.boot->GetBuildResults().Get<ICrashReporter>()->DidCrashInLastSession());
        EXPECT_TRUE(Files::Read(folder / "running"));
        EXPECT_EQ(std::filesystem::status(folder).permissions(), std::filesystem::perms::owner_all);
        const auto settings = run.boot->GetBuildResults().Get<IUserSettings>();
        settings->GetSettings<GameStatsState>().numFreebieUsed = 3;
        settings->SaveLocalSettings();
        VantrelPlayerPrefs::DeleteKey("DirectorLastMinimise");
        run.application.quitting.SubscribeForever([] { VantrelPlayerPrefs::SetInt("storedAtTheEnd", 7); });
    }
    for (const auto& [name, service] : services) {
        const bool staysForTheNextGame =
            name == "ILocalizationRuntime" || name == "ICrashReporter" || name == "LevelDifficultyModifiersRegistry";
        EXPECT_TRUE(service.expired() || staysForTheNextGame) << name << ": services keep each other alive";
    }
    {
        const Application application({.width = 64, .height = 96, .isHeadless = true, .dataFolder = folder});
        VantrelPlayerPrefs::Open(folder / "preferences");
        EXPECT_EQ(VantrelPlayerPrefs::GetInt("storedAtTheEnd"), 7);
        EXPECT_TRUE(VantrelPlayerPrefs::HasKey("DirectorLastMinimise")) << "the sessions have gone before the end";
    }
    EXPECT_FALSE(Files::Read(folder / "running"));
    Files::Write(folder / "running", "");
    Files::Write(folder / "constants.txt", "# of another server\nBUILD_ID 77\n");
    {
        Play run(folder, folder / "constants.txt");
        EXPECT_EQ(run.boot->GetBuildResults().Get<IBuildProperties>()->GetBuildId(), 77);
        EXPECT_EQ(run.boot->GetBuildResults().Get<IUserSettings>()->GetSettings<GameStatsState>().numFreebieUsed, 3);
        EXPECT_TRUE(run.boot->GetBuildResults().Get<ICrashReporter>()->DidCrashInLastSession());
    }
}

TEST_F(BootTest, MayEndInAnyFrame) {
    for (int frames = 0; frames < 5; ++frames) {
        Application application({.title = "test", .width = 64, .height = 96, .isHeadless = true, .dataFolder = folder});
        const auto boot = std::make_shared<Boot>(application);
        boot->Start();
        for (int i = 0; i < frames; ++i) application.Frame();
        EXPECT_FALSE(boot->HasFailed());
    }
}

TEST_F(BootTest, TellsThePlayerOnceThatNothingIsSaved) {
    Files::Write(folder / "preferences/below", "a folder in the place of the file");
    Log::Capture log;
    {
        Play run(folder);
        for (int i = 0; i < 90; ++i) run.application.Frame();
        const auto count = [] {
            return std::ranges::count(UIViewManager::Instance().GetViewNameStack(), "MessageBoxView");
        };
        EXPECT_EQ(count(), 1);
        EXPECT_EQ(UIViewManager::Instance().GetViewNameStack().back(), "MessageBoxView") << "it is covered";
        VantrelPlayerPrefs::SetInt("level", 2);
        for (int i = 0; i < 90; ++i) run.application.Frame();
        EXPECT_EQ(count(), 1);
    }
    EXPECT_TRUE(Files::Exists(folder / "preferences/below"));
}

// Who opens the game twice plays on in the first one, and loses nothing when he closes the second.
TEST_F(BootTest, EndsASecondCopyBeforeItTouchesTheData) {
    Files::Write(folder / "running", "");
    const int first = open((folder / "running").c_str(), O_RDWR | O_CLOEXEC);
    ASSERT_EQ(flock(first, LOCK_EX), 0);
    const Log::Capture log;
    const auto presenter = NativeAlert::SetPresenter([](const NativeAlert& alert) { alert.answered(0); });
    {
        Application application({.title = "test", .width = 64, .height = 96, .isHeadless = true, .dataFolder = folder});
        const auto boot = std::make_shared<Boot>(application);
        boot->Start();
        EXPECT_FALSE(application.Frame());
    }
    NativeAlert::SetPresenter(presenter);
    close(first);
    EXPECT_FALSE(Files::Exists(folder / "preferences"));
    EXPECT_TRUE(Files::Exists(folder / "running"));
}

TEST_F(BootTest, PlaysWithoutAFolderForItsData) {
    const Log::Capture log;
    Play run("/dev/null/data");
    for (int i = 0; i < 90; ++i) run.application.Frame();
    EXPECT_FALSE(run.boot->HasFailed());
    EXPECT_EQ(UIViewManager::Instance().GetViewNameStack().back(), "MessageBoxView");
}

TEST_F(BootTest, EndsTheProgramWhenAModuleCannotBeBuilt) {
    Log::Capture log;
    {
        Application application({.title = "test", .width = 64, .height = 96, .isHeadless = true, .dataFolder = folder});
        const auto boot = std::make_shared<BrokenBoot>(application);
        boot->Start();
        int frames = 0;
        while (application.Frame() && frames < 10) ++frames;
        EXPECT_TRUE(boot->HasFailed());
        EXPECT_LT(frames, 10);
    }
    EXPECT_NE(log.Text().find("the game can't start: no modules"), std::string::npos);
}

TEST_F(BootTest, EndsTheGameAfterAnErrorThatNobodyHandled) {
    std::string told;
    const auto presenter = NativeAlert::SetPresenter([&](NativeAlert alert) {
        told += alert.title + "; ";
        EXPECT_EQ(Files::List(folder / "crashlogs").size(), 1u) << "it must be written down first";
        EXPECT_TRUE(UICamera::InputDisabled());
    });
    const Log::Capture log;
    {
        Play run(folder);
        SceneObject::Create("Broken").Add<Broken>();
        int frames = 0;
        while (run.application.Frame() && frames < 10) ++frames;
        EXPECT_LT(frames, 10);
        EXPECT_TRUE(run.boot->HasFailed());
    }
    EXPECT_EQ(told, "Unexpected Error; ");
    const auto crashLogs = Files::List(folder / "crashlogs");
    ASSERT_EQ(crashLogs.size(), 1u);
    EXPECT_NE(Files::Read(crashLogs[0])->find("\"message\": \"broken\""), std::string::npos);
    NativeAlert::SetPresenter(presenter);
}
