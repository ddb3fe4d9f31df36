#include "privacy/PersonalData.h"

#include <gtest/gtest.h>

#include "accounts/PretendFriends.h"
#include "platform/Configuration.h"
#include "platform/PretendDevice.h"
#include "privacy/PersonalDataSystemBuilder.h"
#include "privacy/tracking/AppTracking.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

using enum TrackingAuthorizationStatus;

struct Authorization final : ITrackingAuthorization {
    void Request(std::function<void()> whenCompleted) override { completed = std::move(whenCompleted); }
    TrackingAuthorizationStatus GetStatus() const override { return status; }
    std::function<void()> completed;
    TrackingAuthorizationStatus status = NotDetermined;
};

struct PersonalDataTest : testing::Test {
    std::shared_ptr<AppTracking> MakeTracking(const char* device, const char* version) {
        return std::make_shared<AppTracking>(authorization, device, VersionName(version), configuration, analytics);
    }
    std::shared_ptr<Authorization> authorization = std::make_shared<Authorization>();
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<ConfigurationRepository> configuration =
        std::make_shared<ConfigurationRepository>(R"({"AppTracking": {"EnableFromIOSVersion": "14.5.0"}})");
};

struct CrashService final : ICrashReporterPlugin {
    std::string GetInstallId() const override { return ""; }
};

}  // namespace

TEST_F(PersonalDataTest, TrackingIsAskedOnceWhereTheSystemKnowsTheQuestion) {
    EXPECT_FALSE(MakeTracking("Android", "15.0")->ShouldShow());
    EXPECT_FALSE(MakeTracking("iOS", "14.4.9")->ShouldShow());
    const auto tracking = MakeTracking("iOS", "14.5");
    ASSERT_TRUE(tracking->ShouldShow());
    std::string heard;
    const auto changes =
        tracking->onStatusChanged.Subscribe([&](TrackingAuthorizationStatus status) { heard += NameOf(status); });
    for (const auto& [status, isSettled] : {std::pair(NotDetermined, false), std::pair(Denied, true)}) {
        tracking->Show().Advance();
        authorization->status = status;
        authorization->completed();
        EXPECT_EQ(tracking->ShouldShow(), !isSettled);
    }
    EXPECT_EQ(heard, "Denied");
    ASSERT_EQ(analytics->events.size(), 1u);
    EXPECT_EQ(analytics->events[0].parameters["TrackingAuthorizationStatus"].ToText(), "Denied");
    EXPECT_FALSE(MakeTracking("iOS", "14.5")->ShouldShow()) << "asked again after a restart";
    configuration->Set(Json::Parse("{}"));
    VantrelPlayerPrefs::DeleteAll();
    EXPECT_FALSE(MakeTracking("iOS", "14.5")->ShouldShow());
}

TEST_F(PersonalDataTest, IsReportedWhenItHasChanged) {
    const auto account = std::make_shared<PretendAccount>();
    account->isLoggedIn = false;
    const auto profile = std::make_shared<PretendProfile>();
    profile->user = {};
    DeviceFacts facts;
    facts.deviceId = "me";
    Event<> resumed;
    const auto start = [&] {
        const auto lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
        auto data = PersonalDataSystemBuilder({account, std::make_shared<PretendDevice>(facts), profile,
                                               std::make_shared<CrashService>(), MakeTracking("Android", "1"),
                                               analytics, lifeCycle})
                        .Build();
        lifeCycle->BootWasCompleted();
        resumed.Raise();
        resumed.Raise();
        return std::pair(data, lifeCycle);
    };
    auto game = start();
    ASSERT_EQ(analytics->events.size(), 1u);
    EXPECT_EQ(analytics->events[0].name, "personalData");
    EXPECT_EQ(analytics->events[0].parameters["DeviceId"].ToText(), "me");
    EXPECT_EQ(PlayerPrefsSignedString("personal-data", "personal-properties").Load(),
              "125617E4A066391E4E4B7BDDB11772D5");
    game = {};
    game = start();
    EXPECT_EQ(analytics->events.size(), 1u) << "a restart changes nothing";
    account->isLoggedIn = true;
    account->loggedIn.Raise();
    ASSERT_EQ(analytics->events.size(), 2u);
    EXPECT_EQ(analytics->events[1].parameters["DisplayName"].ToText(), "Kim Lee");
}
