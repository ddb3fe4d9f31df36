// Runs the tests of a room. Whatever logs an error has failed; a test that expects one reads it with Log::Capture.
#include <gmock/gmock.h>
#include <unistd.h>

#include <cstdlib>
#include <ctime>
#include <filesystem>

#include "base/Log.h"
#include "base/SystemClock.h"
#include "boot/RequestSwitch.h"

// Weak: null in the tests of rooms that lie below these.
namespace Time {
[[gnu::weak]] void Reset();
[[gnu::weak]] void UseFixedFrames();
}  // namespace Time
namespace Resources {
[[gnu::weak]] void SetFolders(std::vector<std::filesystem::path> folders);
}
namespace GlobalRandom {
[[gnu::weak]] void Seed(std::uint64_t seed);
}
namespace VantrelPlayerPrefs {
[[gnu::weak]] void Open(const std::filesystem::path& file);
}
namespace LevelDatabases {
[[gnu::weak]] void Forget();
}
namespace Input {
[[gnu::weak]] void Reset();
}
namespace Screen {
[[gnu::weak]] void SetSize(int width, int height, float dotsPerInch, int margin);
}
namespace ActivityManager {
[[gnu::weak]] void Resume();
}
namespace UICamera {  // a class, of which these tests know no more
[[gnu::weak]] void ResetState();
}

[[gnu::weak]] void RegisterGameTypes(), RegisterMapTypes(), RegisterLobbyTypes(), RegisterSupportTypes(),
    RegisterShopTypes(), RegisterLevelPlayTypes(), RegisterAccountTypes(), RegisterInventoryTypes(),
    RegisterPresentationTypes(), RegisterUiTypes(), RegisterEngineTypes(), RegisterLevelTypes(), RegisterAdsTypes(),
    RegisterSurveyTypes(), RegisterContentTypes(), RegisterFeatureTypes(), RegisterOfferTypes(),
    RegisterTournamentTypes(), RegisterStarTournamentTypes(), RegisterLevelDashTypes(), RegisterEndlessChallengeTypes(),
    RegisterMapEventTypes(), RegisterEventMapTypes(), RegisterSeasonPassTypes(), RegisterPrivacyTypes(),
    RegisterNotificationsTypes();

namespace {

// All described classes are known from the start, so a new room joins this list. Those of cloud/sync aren't there: its
// tests have settings of their own. Tests of the whole game know what the game knows, so they notice what it forgets.
void RegisterTypes() {
    if (RegisterGameTypes) return RegisterGameTypes();
    // clang-format off
    const auto rooms = {
        RegisterMapTypes, RegisterLobbyTypes, RegisterSupportTypes, RegisterShopTypes,
        RegisterLevelPlayTypes, RegisterAccountTypes, RegisterInventoryTypes, RegisterPresentationTypes,
        RegisterUiTypes, RegisterEngineTypes, RegisterLevelTypes, RegisterAdsTypes, RegisterSurveyTypes,
        RegisterContentTypes, RegisterFeatureTypes, RegisterOfferTypes, RegisterTournamentTypes,
        RegisterStarTournamentTypes, RegisterLevelDashTypes, RegisterEndlessChallengeTypes, RegisterMapEventTypes,
        RegisterEventMapTypes, RegisterSeasonPassTypes, RegisterPrivacyTypes, RegisterNotificationsTypes};
    // clang-format on
    for (const auto add : rooms) {
        if (add) add();
    }
}

// What lasts as long as the program begins anew with each test: it passes alone, in any order, and beside itself.
class FreshStart final : public testing::EmptyTestEventListener {
public:
    // All temporary files of the tests go here.
    FreshStart() {
        setenv("TEST_TMPDIR", folder.c_str(), true);
        setenv("TMPDIR", folder.c_str(), true);
    }

private:
    void OnTestStart(const testing::TestInfo&) override {
        DeleteFolder();
        std::filesystem::create_directories(folder);
        SystemClock::Reset();
        setenv("TZ", zone.c_str(), true), tzset();
        if (Time::Reset) Time::Reset(), Time::UseFixedFrames();
        if (Resources::SetFolders) Resources::SetFolders({});
        if (GlobalRandom::Seed) GlobalRandom::Seed(1);
        if (LevelDatabases::Forget) LevelDatabases::Forget();
        if (Input::Reset) Input::Reset();
        if (Screen::SetSize) Screen::SetSize(640, 960, 160, 0);
        if (ActivityManager::Resume) ActivityManager::Resume();  // a game that was closed may have let one be ignored
        RequestSwitch::Reset();
        if (UICamera::ResetState) UICamera::ResetState();
    }
    void OnTestProgramEnd(const testing::UnitTest&) override { DeleteFolder(); }

    void DeleteFolder() const {
        if (VantrelPlayerPrefs::Open) VantrelPlayerPrefs::Open({});  // which ends writing there
        std::filesystem::remove_all(folder);
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("dabbleroo-test-" + std::to_string(getpid()));
    const std::string zone = std::getenv("TZ") ? std::getenv("TZ") : ":/etc/localtime";
};

}  // namespace

// Memory that was freed is watched until this much has followed. The usual 256 MB cost a third of the time, for the
// program gets new memory from the system all along.
extern "C" const char* __asan_default_options() { return "quarantine_size_mb=16"; }

int main(int count, char** arguments) {
    testing::InitGoogleMock(&count, arguments);
    RegisterTypes();
    testing::UnitTest::GetInstance()->listeners().Append(new FreshStart);
    Log::SetListener([](Log::Level level, std::string_view text) {
        if (level == Log::Level::Error) ADD_FAILURE() << "logged as an error: " << text;
    });
    return RUN_ALL_TESTS();
}
