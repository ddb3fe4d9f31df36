/*
 * Tests when copies of the settings are sent and what a sent copy looks like. A fake web client
 * records requests and answers them at once, within Send, so no test waits for a network. The
 * first test wires the real builder to a settable clock and counts requests after each step; the
 * second uses BackupService alone.
 */
#include <gtest/gtest.h>

#include "base/Log.h"
#include "cloud/backup/UserSettingsBackup.h"
#include "cloud/backup/UserSettingsBackupSystemBuilder.h"
#include "cloud/backup/upload/BackupService.h"
#include "cloud/client/TimeTrackingSystemBuilder.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/scene/Scene.h"
#include "levels/PretendProgression.h"
#include "platform/PretendDevice.h"
#include "runtime/Codecs.h"
#include "runtime/SettableClock.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct Service final : IWebClient {
    std::vector<HttpRequest> heard;
    HttpResponse answer{.statusCode = 200, .body = R"({"returnCode":0})"};
    void Send(HttpRequest request, std::function<void(const HttpResponse&)> onResponse) override {
        heard.push_back(std::move(request));
        onResponse(answer);
    }
};
struct Configuration final : IConfigurationGetterFactory {
    // A copy at most every 600 seconds, a retry after 900, and from level 6 on.
    std::shared_ptr<ConfigurationRepository> repository = std::make_shared<ConfigurationRepository>(
        R"({"BackupConfiguration":{"Enabled":true,"BackupInterval":600,"RetryInterval":900,"LevelRequired":6}})");
    // The test keeps hold of the repository, so it can change the settings while the backup runs.
    std::shared_ptr<IConfigurationManager> Manager() const override { return repository; }
};

const ConstantsProvider::Constants constants{{"USER_SETTINGS_BACKUP_URL", "https://backup"},
                                             {"GAME_ID", "dabbleroo"},
                                             {"HMAC_SIGNATURE_SECRET", "00000000-0000-0000-0000-000000000000"}};
const auto device = std::make_shared<PretendDevice>(DeviceFacts{.deviceId = "dev"});

}  // namespace

TEST(UserSettingsBackup, SendsACopyWhenItIsTime) {
    Scene scene;
    Event<> resumed;
    const auto clock = std::make_shared<SettableClock>();
    const auto service = std::make_shared<Service>();
    const auto levels = std::make_shared<PretendProgression>();
    const auto lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    const auto provider = std::make_shared<ConstantsProvider>(constants);
    const auto configuration = std::make_shared<Configuration>();
    UserSettingsBackupSystemBuilder({provider, device, std::make_shared<UserSettingsManager>(0, nullptr, nullptr),
                                     configuration, levels,
                                     TimeTrackingSystemBuilder({lifeCycle}).Build(clock).timeTracker, lifeCycle})
        .Build(service, clock);
    // Moves the clock on, with the player in the game or away from it, and gives how many copies were sent.
    const auto copiesAfter = [&](int seconds, bool wasAway) {
        clock->Move(seconds);
        if (wasAway) resumed.Raise();
        // Each frame is longer than the second between two checks, so the regular check gets its
        // turn even when the player wasn't away.
        scene.Frame(1.1f);
        scene.Frame(1.1f);
        return std::exchange(service->heard, {}).size();
    };
    levels->level = 5;
    lifeCycle->BootWasCompleted();
    // Level 5 is one short of the required 6.
    EXPECT_EQ(copiesAfter(10, true), 0u);
    levels->level = 6;
    const Log::Capture log;
    service->answer = {.wasNetworkError = true};
    EXPECT_EQ(copiesAfter(10, true), 1u);
    // 700 seconds are past the interval of 600, but the retry timer of 900 still runs.
    EXPECT_EQ(copiesAfter(700, true), 0u);  // after a failure it waits a little longer
    service->answer = {.statusCode = 200, .body = R"({"returnCode":0})"};
    // 901 seconds after the failure the timer is over. The failed copy is still wanted, so the
    // regular check sends it without a return to the game.
    EXPECT_EQ(copiesAfter(201, false), 1u);
    // After a success nothing is wanted, however much time passes, until the player comes back.
    EXPECT_EQ(copiesAfter(1000, false), 0u);
    EXPECT_EQ(copiesAfter(0, true), 1u);
    // One second short of the interval, so this return to the game is not even remembered.
    EXPECT_EQ(copiesAfter(599, true), 0u);

    // The intervals and the level that are left out now count as 0.
    configuration->repository->Set(Json::Parse(R"({"BackupConfiguration":{"Enabled":true}})"));
    service->answer = {.wasNetworkError = true};
    // The failure starts a timer of 60 seconds, the shortest pause, so the second frame sends
    // nothing more.
    EXPECT_EQ(copiesAfter(1, true), 1u) << "without any pause it would be sent each second";
    EXPECT_EQ(copiesAfter(61, false), 1u);
}

TEST(UserSettingsBackup, SignsExactlyWhatItSends) {
    const auto service = std::make_shared<Service>();
    // A temporary provider will do, as the constructor copies the strings it needs.
    BackupService backup(ConstantsProvider(constants), device, service);
    EXPECT_EQ(backup.Sign("\x1f\x8b"), "892ad6759e4b1a1ec8ebd9ff46201763e799a54f343b1f7c24008fee17b1ee9d");
    const std::tuple<HttpResponse, const char*> answers[] = {
        {{.statusCode = 200, .body = R"({"returnCode":0})"}, ""},
        {{.statusCode = 200, .body = R"({"returnCode":10})"}, R"({"returnCode":10})"},
        {{.statusCode = 200, .body = ""}, "Invalid response body with status code 200"},
        {{.statusCode = 500, .body = "why"}, "status 500: why"}};
    for (const auto& [answer, expected] : answers) {
        service->answer = answer;
        // The service answers within the call, so expected can be captured by reference.
        backup.Backup("{}", [&](const std::string& problem) { EXPECT_EQ(problem, expected); });
    }
    const HttpRequest& request = service->heard.at(0);
    EXPECT_EQ(request.url, "https://backup/save");
    // Signed again from the very bytes in the request, which shows that the signature belongs to
    // the file sent.
    EXPECT_EQ(request.headers[0].second, backup.Sign(request.file->content));
    EXPECT_EQ(Codecs::Gunzip(request.file->content), "{}");
}
