#include <fstream>

#include <gtest/gtest.h>

#include "analytics/ClientErrorEvent.h"
#include "analytics/ExternalAnalytics.h"
#include "analytics/ExternalAnalyticsSystemBuilder.h"
#include "analytics/GameAnalytics.h"
#include "analytics/Tooltips.h"
#include "analytics/TooltipsSystemBuilder.h"
#include "analytics/VantrelAnalytics.h"
#include "analytics/events/ClientDeviceEvent.h"
#include "analytics/events/SessionEvents.h"
#include "analytics/pipeline/CollectorLoadBalancer.h"
#include "analytics/pipeline/EventsStore.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "engine/scene/Scene.h"
#include "platform/PretendDevice.h"
#include "runtime/Codecs.h"
#include "runtime/Fiber.h"
#include "runtime/Files.h"
#include "runtime/SettableClock.h"

namespace {

struct Sorted {
    std::string zeta = "z";
    int alpha = 1;
    std::optional<int> beta;
    DateTime date = DateTime::Of(1970, 1, 2);
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"sorted"}).Parameter("Zeta", &Sorted::zeta).Parameter("alpha", &Sorted::alpha);
        type.Parameter("Beta", &Sorted::beta).Parameter("Date", &Sorted::date);
    }
};
struct GiftOpened : BasicEvent {
    std::string gift;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"giftOpened"}).Parameter("Gift", &GiftOpened::gift);
    }
};
struct Nameless {
    static void Describe(auto&) {}
};

struct Crashes final : ICrashReporter {
    bool didCrash = false;
    bool DidCrashInLastSession() const override { return didCrash; }
};

struct AnalyticsTest : testing::Test {
    std::unique_ptr<VantrelAnalytics> Start() {
        return std::make_unique<VantrelAnalytics>(folder, device, crashes, clock,
                                                  ConfigGetter<VantrelAnalyticsConfiguration>(configuration),
                                                  std::make_shared<InstallId>(), AnalyticsAccess());
    }
    // All events on disk, and none of them afterwards.
    Json::List Take(const std::string& environment = "production") {
        Json::List events;
        for (const auto& file : Files::List(folder / environment / "PersistedEvents")) {
            for (const Json& event : *Json::Parse(EventsStore::ConvertToJsonList(Files::Read(file).value())).AsList())
                events.push_back(event);
            Files::Delete(file);
        }
        return events;
    }
    std::string NamesOf(const Json::List& events) {
        std::string names;
        for (const Json& event : events) names += event["eventName"].ToText() + " ";
        return names;
    }

    Scene scene;
    const std::filesystem::path folder = testing::TempDir() + "analytics";
    std::shared_ptr<PretendDevice> device =
        std::make_shared<PretendDevice>(DeviceFacts{.deviceId = "me", .versionName = "1.2.3", .versionCode = 45});
    std::shared_ptr<Crashes> crashes = std::make_shared<Crashes>();
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>(DateTime::FromUnixSeconds(1000));
    std::shared_ptr<ConfigurationRepository> configuration = std::make_shared<ConfigurationRepository>();
};

}  // namespace

TEST_F(AnalyticsTest, EventsHaveNumberedColumnsAndASchema) {
    const EventDefinition& definition = EventDefinition::Of(TypeOf<Sorted>());
    std::string columns;
    for (const auto& parameter : definition.parameters)
        columns += fmt::format("{}={} ", parameter.member->name, parameter.column);
    EXPECT_EQ(columns, "alpha=i_param1 Beta=i_param2 Date=ts_param1 Zeta=s_param1 ");
    EXPECT_EQ(EventDefinition::Of(TypeOf<GameEndedEvent>()).schemaHash,
              Codecs::ToHex(Codecs::Md5(
                  "gameEnded,eventName,eventTimestamp,userId,sessionId,platform,versionName,versionCode,v3")));
    EXPECT_THROW(EventDefinition::Of(TypeOf<Nameless>()), Error);
}

TEST_F(AnalyticsTest, EachSessionBeginsWithItsEvents) {
    VantrelPlayerPrefs::SetSignedString("VantrelAnalyticsEvents", R"([{"eventName":"older"},7])");
    auto analytics = Start();
    Json::List first = Take();
    EXPECT_EQ(first[0]["eventName"].ToText(), "older");  // from a version that kept them elsewhere
    EXPECT_FALSE(VantrelPlayerPrefs::HasKey("VantrelAnalyticsEvents"));
    first.erase(first.begin());
    EXPECT_EQ(NamesOf(first), "newPlayer gameStarted clientDevice ");
    EXPECT_EQ(first[1]["b_param2"], Json(true));  // IsFirstSession, after ColdBooted
    EXPECT_EQ(first[0]["eventTimestamp"].AsNumber(), 1000);
    EXPECT_EQ(first[0]["versionCode"].AsInteger(), 45);
    const std::string session = analytics->SessionId();

    clock->Move(50);
    analytics->Pause();
    clock->Move(500);
    analytics->Resume();
    const Json::List second = Take();
    EXPECT_EQ(NamesOf(second), "gameEnded gameStarted clientDevice ");
    EXPECT_EQ(second[0]["eventTimestamp"].AsNumber(), 1050);
    EXPECT_EQ(second[0]["sessionId"].ToText(), session);
    EXPECT_NE(second[1]["sessionId"].ToText(), session);

    device->facts.deviceId = "somebody else";
    crashes->didCrash = true;
    analytics = Start();
    EXPECT_EQ(NamesOf(Take()), "gameEnded gameCrashedLastSession newPlayer userIdChanged gameStarted clientDevice ");
}

TEST_F(AnalyticsTest, DecoratorsCompleteEventsAndMissingParametersAreReported) {
    const auto analytics = Start();
    Take();
    analytics->RegisterDecorator<BasicEvent>([](BasicEvent& event) { event.userLives = 4; });
    int heard = 0;
    analytics->eventLogged.SubscribeForever([&](const EventDefinition&, const Json&) { ++heard; });
    GiftOpened event;
    event.gift = "chest";
    analytics->LogEvent(event);
    analytics->LogEvent(Sorted{});
    const Json::List events = Take();
    EXPECT_EQ(NamesOf(events), "requiredParamMissing giftOpened sorted ");
    EXPECT_EQ(events[0]["s_param3"].ToText(), "ConfigVersion");
    EXPECT_EQ(events[2]["ts_param1"].AsNumber(), 86400);
    EXPECT_TRUE(events[2]["i_param2"].IsNull());
    EXPECT_EQ(heard, 3);
}

TEST_F(AnalyticsTest, ASampleOfThePlayersAlsoTriesOutThePipeline) {
    const auto analytics = Start();
    EXPECT_TRUE(Take("staging").empty());
    configuration->Set(Json::Parse(R"({"AnalyticsConfig":{"SendToStagingModulo":1}})"));
    analytics->LogEvent(Sorted{});
    EXPECT_EQ(NamesOf(Take("staging")), "sorted ");
    EXPECT_TRUE(NamesOf(Take()).ends_with("sorted "));
}

TEST_F(AnalyticsTest, KnowsWhereThePlayerIs) {
    struct MapFlow final : IFlow {
        Routine Run() override {
            for (;;) co_yield NextFrame{};
        }
    };
    FlowStack stack;
    EXPECT_EQ(MakeFlowStackAsPath(stack), "");
    stack.Push(std::make_shared<MapFlow>());
    stack.Push(std::make_shared<MapFlow>());
    EXPECT_EQ(MakeFlowStackAsPath(stack), "MapFlow/MapFlow");

    struct DailyQuestMapFlow final : IFlow {
        Routine Run() override { co_yield NextFrame{}; }
    };
    AnalyticsContext context;
    context.Follow(stack);
    EXPECT_EQ(context.CreateContextString(), "main");
    stack.changed.Raise(std::make_shared<DailyQuestMapFlow>(), nullptr);
    stack.changed.Raise(std::make_shared<MapFlow>(), nullptr);  // a level, or whatever else belongs to it
    EXPECT_EQ(context.CreateContextString(), "daily");
    context.AddSubContext("Pregame");
    context.AddSubContext("Shop");
    EXPECT_EQ(context.GetSubContextStackAsString(), "Pregame:Shop");
    context.RemoveSubContext("Pregame");
    context.RemoveSubContext("Pregame");
    EXPECT_EQ(context.GetSubContextStackAsString(), "Shop");
}

TEST_F(AnalyticsTest, RemembersTheFirstInstall) {
    PlayerPrefsSignedString("", "AdProviderManagerFirstInstallTime").Save("1970-01-01 00:10:00");
    EXPECT_EQ(InstallTime(clock).GetSecondsSinceFirstInstall(), 400);
    clock->Move(99.9);
    EXPECT_EQ(InstallTime(clock).GetSecondsSinceFirstInstall(), 499);

    InstallId id;
    EXPECT_FALSE(id.IsSet());
    id.Set("abc");
    EXPECT_EQ(InstallId().Get(), "abc");
    id.Delete();
    EXPECT_FALSE(InstallId().IsSet());
}

TEST_F(AnalyticsTest, DescribesTheDeviceInFixedWords) {
    EXPECT_EQ(ClientDeviceEventUtils::GetOperatingSystem("Android OS 11 / API-30", "Pixel"), "ANDROID");
    EXPECT_EQ(ClientDeviceEventUtils::GetOperatingSystem("Android OS 11", "Amazon KF"), "FIREOS");
    EXPECT_EQ(ClientDeviceEventUtils::GetOperatingSystem("Linux android", ""), "LINUX");
    EXPECT_EQ(ClientDeviceEventUtils::GetTimezoneOffset(19800), "+05");
    EXPECT_EQ(ClientDeviceEventUtils::GetTimezoneOffset(-12600), "-03");
    EXPECT_EQ(ClientDeviceEventUtils::GetTimezoneOffset(0), "+00");
    const std::tuple<const char*, const char*, const char*> languages[] = {{"nb", "NO", "nn"}, {"zh", "CN", "zh"},
                                                                           {"zh", "TW", "en"}, {"cy", "GB", "en"},
                                                                           {"de", "", "de"},   {"", "", "en"}};
    for (const auto& [language, country, code] : languages)
        EXPECT_EQ(ClientDeviceEventUtils::GetDeviceLanguageCode(language, country), code) << language << country;
}

TEST(TooltipsTest, ReportsWhatIsKnown) {
    const auto analytics = std::make_shared<AnalyticsMemory>();
    TooltipShown tooltip;
    tooltip.featureType = "season-pass";
    tooltip.rewardId = 3;
    tooltip.rewardQuantity = 30;
    TooltipsSystemBuilder({analytics}).Build().tooltipListener->TooltipWasShown(tooltip);
    ASSERT_EQ(analytics->events.size(), 1u);
    EXPECT_EQ(analytics->events[0].name, "Tooltip");
    EXPECT_EQ(analytics->events[0].parameters["RewardID"].AsInteger(), 3);
    EXPECT_TRUE(analytics->events[0].parameters["SubFeatureName"].IsNull());
}

TEST(ExternalAnalyticsTest, TellsEachServiceOnceInOrder) {
    struct Service final : IExternalAnalyticsListener {
        Service(std::string name, std::string& heard) : name(std::move(name)), heard(heard) {}
        void Track(std::string_view eventName, AnyReference value) override {
            heard += fmt::format("{} {} {}; ", name, eventName, value.As<int>() ? *value.As<int>() : -1);
        }
        std::string name;
        std::string& heard;
    };
    const auto external = ExternalAnalyticsSystemBuilder().Build().externalAnalytics;
    external->Track("gate_unlocked");
    std::string heard;
    const auto first = std::make_shared<Service>("a", heard);
    external->RegisterListener(first);
    external->RegisterListener(std::make_shared<Service>("b", heard));
    external->RegisterListener(first);
    external->Track("coins_used", 5);
    external->Track("gate_unlocked");
    EXPECT_EQ(heard, "a coins_used 5; b coins_used 5; a gate_unlocked -1; b gate_unlocked -1; ");
}
