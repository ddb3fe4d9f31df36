#include "cloud/sync/CloudSynchronizationHandler.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "base/SystemClock.h"
#include "cloud/sync/CloudConfigurationSystemBuilder.h"
#include "cloud/sync/CloudSynchronizableSystemBuilder.h"
#include "cloud/sync/CloudSynchronizationHandlerSystemBuilder.h"
#include "cloud/sync/DeviceSynchronizationSystemBuilder.h"
#include "cloud/sync/devices/DeviceRegistrator.h"
#include "engine/scene/Scene.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr const char* lost = R"({"returnCode":-10000})";

// Answers each endpoint as it is told, and remembers who was asked.
struct EndpointBackend final : ICloudRequestRunner {
    std::shared_ptr<CloudResponseEvents> events = std::make_shared<CloudResponseEvents>();
    std::map<std::string, std::string> answers;
    std::vector<std::string> heard;
    bool isHeldBack = false;  // as while a level is played

    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        while (isHeldBack) co_yield NextFrame{};
        heard.push_back(request->endpoint + request->parameters.Write());
        request->Answer(answers[request->endpoint]);
        if (answers[request->endpoint] == lost) events->noAnswerCame.Raise();
    }
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }
};

struct Push final : NoPushNotification {
    std::string playerId;
    bool isFailing = false;
    std::string GetPlayerId() const override { return isFailing ? throw std::runtime_error("no push") : playerId; }
};

struct Gate final : IDeviceRegistratorPropertyInjector {
    std::weak_ptr<IDeviceRegistrator> registrator;
    void SetDeviceRegistrator(std::weak_ptr<IDeviceRegistrator> set) override { registrator = std::move(set); }
};

struct Configuration final : IConfigurationUpdateController {
    std::shared_ptr<ConfigurationRepository> repository = std::make_shared<ConfigurationRepository>(R"({"Version":1})");
    void UpdateRepository(const Json& document) override { repository->Set(document); }
};

// One run of the game, as far as it talks with the backend.
struct Game {
    Event<> resumed;
    std::shared_ptr<ApplicationLifeCycleEvents> lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    std::shared_ptr<AuthenticationProviderRepository> authentication =
        std::make_shared<AuthenticationProviderRepository>();
    std::shared_ptr<TargetingParametersHandler> targeting = std::make_shared<TargetingParametersHandler>();
    std::shared_ptr<Configuration> configuration = std::make_shared<Configuration>();
    CloudSynchronizableSystem synchronization = CloudSynchronizableSystemBuilder({authentication}).Build();
    DeviceSynchronizationSystem device;
    std::shared_ptr<ICloudSynchronizationHandler> handler;

    Game(std::shared_ptr<EndpointBackend> backend, std::shared_ptr<Push> push) {
        const auto factory = std::make_shared<RequestFactory>(backend);
        CloudConfigurationSystemBuilder(
            {synchronization.cloudSynchronizer, factory, targeting, configuration->repository, configuration})
            .Build();
        device =
            DeviceSynchronizationSystemBuilder({factory, push, authentication, synchronization.cloudSynchronizer,
                                                targeting, std::make_shared<SystemInfo>(), std::make_shared<Gate>()})
                .Build();
        handler = CloudSynchronizationHandlerSystemBuilder({synchronization.cloudSynchronizer, lifeCycle,
                                                            device.deviceRegistrator, backend->events,
                                                            synchronization.synchronizationEvents})
                      .Build()
                      .cloudSynchronizationHandler;
    }
};

constexpr const char* configurationPath = "/game/v3/configuration/get";
constexpr const char* devicePath = "/devices/v1/create-or-update";

struct CloudSynchronizationHandlerTest : testing::Test {
    Scene scene;
    std::shared_ptr<EndpointBackend> backend = std::make_shared<EndpointBackend>();
    std::shared_ptr<Push> push = std::make_shared<Push>();

    CloudSynchronizationHandlerTest() {
        DeviceFacts facts;
        facts.deviceId = "uid";
        facts.locale = "zh_TW", facts.countryCode = "TW";
        SystemInfoHelper::SetFacts(facts);
        backend->answers = {
            {devicePath, R"({"returnCode":0,"device":{"_id":"d1","pushEnabled":true,"countryCode":"AT"}})"},
            {configurationPath, R"({"returnCode":1})"}};
    }
    ~CloudSynchronizationHandlerTest() override { SystemInfoHelper::SetFacts({}); }

    void Pass() {
        for (int i = 0; i < 5; ++i) scene.Frame();
    }
};

using List = std::vector<std::string>;

const std::string registration = std::string(devicePath) +
                                 R"({"device":{"gameThriveId":"","pushEnabled":true,"store":"google",)"
                                 R"("systemLanguage":"ChineseTraditional","type":"Android","uid":"uid"}})";

}  // namespace

TEST_F(CloudSynchronizationHandlerTest, MakesTheDeviceKnownOnceAndThenAsksForNews) {
    {
        Game game(backend, push);
        game.lifeCycle->BootWasCompleted();
        Pass();
        EXPECT_EQ(backend->Heard(),
                  (List{registration, std::string(configurationPath) +
                                          R"({"targetingParameters":{"countryCode":"AT"},"version":1})"}));
        game.resumed.Raise();
        Pass();
        EXPECT_EQ(backend->Heard().size(), 1);
        game.handler->SynchronizeCloud();
        Pass();
        EXPECT_EQ(backend->Heard().size(), 1);
    }
    Game game(backend, push);
    game.lifeCycle->BootWasCompleted();
    Pass();
    EXPECT_EQ(backend->Heard().size(), 1) << "nothing is new about the device";
    push->playerId = "p1";
    game.resumed.Raise();
    Pass();
    EXPECT_EQ(backend->Heard().size(), 2);
    game.device.deviceState->ResetDevice();
    EXPECT_FALSE(game.authentication->CanAuthenticate(AuthenticationMode::Device));
    EXPECT_EQ(game.targeting->GetTargetingParameters().Write(), "{}");
}

TEST_F(CloudSynchronizationHandlerTest, AReturnToTheGameDoesNotReplaceTheFirstRun) {
    Game game(backend, push);
    backend->isHeldBack = true;
    game.lifeCycle->BootWasCompleted();
    game.resumed.Raise();
    Pass();
    backend->isHeldBack = false;
    Pass();
    const List heard = backend->Heard();
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_TRUE(heard[1].starts_with(configurationPath));
}

TEST_F(CloudSynchronizationHandlerTest, TriesTheRegistrationAgainUntilItSucceeds) {
    for (const char* failure :
         {R"({"returnCode":-1,"device":{"_id":"d1"}})", R"({"returnCode":0})", R"({"returnCode":0,"device":{}})"}) {
        backend->answers[devicePath] = failure;
        Game game(backend, push);
        game.lifeCycle->BootWasCompleted();
        Pass();
        EXPECT_EQ(backend->Heard(), (List{registration, registration})) << failure;
        EXPECT_FALSE(game.device.deviceCache->HasValidDevice()) << failure;
    }
    EXPECT_EQ(BuildDeviceHash({"a", "b", "c", "English", true, ""}), "77febfbd89f6f062483bdd1137f36254dd1d957b");
}

TEST_F(CloudSynchronizationHandlerTest, WhoStartsWithoutAConnectionHearsTheNewsAsSoonAsHeHasOne) {
    for (const char* path : {devicePath, configurationPath}) {
        for (const bool returns : {true, false}) {
            SCOPED_TRACE(fmt::format("{} {}", path, returns ? "returns" : "stays"));
            VantrelPlayerPrefs::DeleteAll();
            const std::string answer = std::exchange(backend->answers[path], lost);
            Game game(backend, push);
            int news = 0;
            const Subscription late =
                game.synchronization.synchronizationEvents->missingAnswersCame.Subscribe([&] { ++news; });
            game.lifeCycle->BootWasCompleted();
            Pass();
            backend->Heard();
            backend->answers[path] = answer;
            if (returns) game.resumed.Raise();
            for (int i = 0; i < 2; ++i) {
                if (!returns || i > 0) SystemClock::LetPass(std::chrono::minutes(1));
                Pass();
            }
            const List heard = backend->Heard();
            ASSERT_EQ(heard.size(), path == devicePath ? 2u : 1u) << "once";
            EXPECT_TRUE(heard.back().starts_with(configurationPath));
            EXPECT_EQ(news, 1) << "the map hears of it";
        }
    }
}

// As who looks after his network when the game has been without one for long. It may come between two questions.
TEST_F(CloudSynchronizationHandlerTest, WhoReturnsBeforeHisNetworkIsThereHearsTheNewsSoon) {
    for (const bool comesBetweenQuestions : {false, true}) {
        backend->answers[configurationPath] = lost;
        Game game(backend, push);
        game.lifeCycle->BootWasCompleted();
        for (int minute = 0; minute < 60; ++minute) {
            SystemClock::LetPass(std::chrono::minutes(1));
            Pass();
        }
        const Subscription otherAnswer =
            game.synchronization.synchronizationEvents->synchronizationStarted.Subscribe([&] {
                if (comesBetweenQuestions) backend->events->serverTimeUpdated.Raise(1);
            });
        game.resumed.Raise();
        Pass();
        backend->Heard();
        backend->answers[configurationPath] = R"({"returnCode":1})";
        SystemClock::LetPass(std::chrono::minutes(1));
        Pass();
        EXPECT_EQ(backend->Heard().size(), 1u) << comesBetweenQuestions;
    }
}

// A backend that answers only in part isn't asked much more often than one that answers all.
TEST_F(CloudSynchronizationHandlerTest, AsksABrokenBackendRarely) {
    backend->answers[configurationPath] = lost;
    Game game(backend, push);
    const Subscription otherAnswers = game.synchronization.synchronizationEvents->synchronizationStarted.Subscribe(
        [&] { backend->events->serverTimeUpdated.Raise(1); });
    game.lifeCycle->BootWasCompleted();
    for (int minute = 0; minute < 240; ++minute) {  // an evening, with a return to the game every ten minutes
        SystemClock::LetPass(std::chrono::minutes(1));
        if (minute % 10 == 9) game.resumed.Raise();
        Pass();
    }
    EXPECT_LT(backend->Heard().size(), 40u);
}

TEST_F(CloudSynchronizationHandlerTest, GoesOnAfterAnErrorInTheFirstRegistration) {
    Game game(backend, push);
    push->isFailing = true;
    EXPECT_THROW(game.lifeCycle->BootWasCompleted(), std::runtime_error);
    push->isFailing = false;
    game.resumed.Raise();
    Pass();
    const List heard = backend->Heard();
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_EQ(heard[0], registration);
}

TEST_F(CloudSynchronizationHandlerTest, UsesANewConfigurationFromTheNextDeliveryOn) {
    const Log::Capture log;
    Game game(backend, push);
    int updates = 0;
    game.configuration->repository->configurationUpdated.SubscribeForever([&] { ++updates; });
    game.lifeCycle->BootWasCompleted();
    Pass();
    backend->answers[configurationPath] = R"({"returnCode":0,"configuration":{"Version":2}})";
    game.handler->SynchronizeCloud();
    Pass();
    EXPECT_EQ(updates, 0);
    for (int i = 0; i < 2; ++i) game.synchronization.cloudSynchronizableDataDistributor->Deliver();
    EXPECT_EQ(updates, 1);
    for (const char* nothing :
         {R"({"returnCode":0})", R"({"returnCode":1})", R"({"returnCode":-1,"configuration":{"Version":3}})"}) {
        backend->answers[configurationPath] = nothing;
        game.handler->SynchronizeCloud();
        Pass();
        game.synchronization.cloudSynchronizableDataDistributor->Deliver();
    }
    EXPECT_EQ(game.configuration->repository->GetVersion(), 2);
    EXPECT_EQ(updates, 1);
    EXPECT_NE(backend->Heard().back().find("\"version\":2"), std::string::npos);
}
