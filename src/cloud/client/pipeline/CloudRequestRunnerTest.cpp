#include "cloud/client/pipeline/CloudRequestRunner.h"

#include <gtest/gtest.h>

#include <thread>

#include "base/Errors.h"
#include "base/Log.h"
#include "cloud/client/ContentRecords.h"
#include "cloud/client/LeaderboardRecords.h"
#include "cloud/client/ScriptedWeb.h"
#include "cloud/client/UserRecords.h"
#include "cloud/client/VantrelCloudSystemBuilder.h"
#include "cloud/client/unused/CloudUrlGui.h"
#include "engine/scene/Scene.h"
#include "runtime/Fiber.h"
#include "runtime/SettableClock.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

using enum RequestPriority;

constexpr const char* gameSecret = "00000000-0000-0000-0000-000000000000";
constexpr const char* deviceUid = "11111111-2222-3333-4444-555555555555";
constexpr const char* path = "/game/v3/configuration/get";

struct Provider final : IAuthenticationProvider {
    AuthenticationMode mode;
    bool isAvailable;
    std::string secret = deviceUid;
    Provider(AuthenticationMode mode, bool isAvailable) : mode(mode), isAvailable(isAvailable) {}
    AuthenticationMode GetAuthorizationMode() const override { return mode; }
    bool IsAvailable() const override { return isAvailable; }
    std::string GetSecretPart() const override { return secret; }
};

struct InstalledAtOnce final : IInstallTime {
    int GetSecondsSinceFirstInstall() const override { return 60; }
};

struct CloudRequestRunnerTest : testing::Test {
    Scene scene;
    bool isPaused = false;
    std::shared_ptr<ScriptedWeb> web = std::make_shared<ScriptedWeb>();
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    std::shared_ptr<InstallId> installId;
    VantrelCloudSystem cloud;

    CloudRequestRunnerTest() {
        DeviceFacts facts;
        facts.deviceId = deviceUid;
        facts.versionName = "1.0.0";
        facts.versionCode = 1;
        facts.locale = "de_AT";
        SystemInfoHelper::SetFacts(facts);
        Start();
        installId->Set("install-1");
    }
    ~CloudRequestRunnerTest() override { SystemInfoHelper::SetFacts({}); }

    // The game from its beginning, with what was stored before.
    void Start() {
        installId = std::make_shared<InstallId>();
        cloud = VantrelCloudSystemBuilder(
                    {std::make_shared<VantrelRequest>(
                         web, VantrelRequestConfiguration{.pauseRequests = [this] { return isPaused; }}),
                     std::make_shared<InstalledAtOnce>(), std::make_shared<SystemInfo>(),
                     std::make_shared<ConstantsProvider>(ConstantsProvider::Constants{
                         {"CLOUD_URL", "https://host"}, {"SHARED_GAME_SECRET", gameSecret}}),
                     std::make_shared<BuildProperties>(-1), installId})
                    .Build(clock);
        cloud.authenticationProviderRepository->Register(std::make_shared<Provider>(AuthenticationMode::Device, true));
    }

    RequestFor<ConfigurationGetResult> Send(int version = 0, RequestPriority priority = Default) {
        auto request = cloud.requestFactory->Make(CreateConfigurationGetRequest, {.version = version}, priority);
        fibers.push_back(Fiber::Run(request->Execute()));
        return request;
    }
    // Frames until all requests have ended. Their answers are read by another thread, in its own time.
    void Finish() {
        while (std::ranges::any_of(fibers, [](const auto& fiber) { return !fiber->IsTerminated(); })) {
            scene.Frame();
            std::this_thread::yield();
        }
        fibers.clear();
    }
    int Ask() {
        const auto request = Send();
        Finish();
        return request->GetResponse().GetReturnCode();
    }
    // The versions that the requests contained, in the order in which they were sent.
    std::string SentVersions() const {
        std::string versions;
        for (const auto& request : web->requests) versions += request->Body()["version"].ToText();
        return versions;
    }
    const ScriptedWebRequest& Last() const { return *web->requests.back(); }

    std::vector<std::shared_ptr<Fiber>> fibers;
};

auto Answer(std::string body) {
    return [body = std::move(body)](ScriptedWebRequest& request) { request.Answer(body); };
}

}  // namespace

TEST_F(CloudRequestRunnerTest, SignsWhatItSends) {
    EXPECT_EQ(GenerateSharedSecret("abcde", "0123456789abcdef0123456789abcdef0123", "n1"),
              "ab0123456789abcdef01n1cde23456789abcdef0123");
    EXPECT_EQ(CalculateSignature("ab0123456789abcdef01n1cde23456789abcdef0123", "/p", "{}"),
              "4829fa092d7340bda03bba5b45ea3d0412244ddaa99833c4c7c180e33f9aa814");

    web->respond = Answer(R"({"returnCode":0,"configuration":{},"nonce":{"session":"s1","value":"n2"}})");
    Ask();
    EXPECT_EQ(Last().Body()["nonceValue"].ToText(), "");
    EXPECT_TRUE(Last().Body()["nonceSession"].IsNull());
    Start();  // what the last answer said is remembered
    Ask();
    EXPECT_EQ(Last().Url(), "https://host/game/v3/configuration/get");
    EXPECT_EQ(Last().SentHeader("Content-Type"), "application/json");
    std::string body = *Last().request.text;
    EXPECT_EQ(
        Last().SentHeader("x-cloud-signature"),
        CalculateSignature("11111111-2222-333300000000-0000-0000n2-4444-555555555555-0000-000000000000", path, body));
    const auto cnonce = body.find("\"cnonce\":") + 9;
    body.replace(cnonce, body.find(',', cnonce) - cnonce, "9");
    EXPECT_EQ(body, R"({"cnonce":9,"context":{"buildId":-1,"deviceUid":"11111111-2222-3333-4444-555555555555",)"
                    R"("installId":"install-1","packageName":"com.vantrelgames.dabbleroo","versionCode":1,)"
                    R"("versionName":"1.0.0"},"nonceSession":"s1","nonceValue":"n2","version":0})");
}

TEST_F(CloudRequestRunnerTest, AddsWhatOtherModulesRegister) {
    web->respond = Answer("{}");
    std::string userId;
    cloud.contextDecorator->Register("userId", [&] { return userId; });
    const auto metaData = [](const char* text) { return [text](const std::string&) { return Json(text); }; };
    const auto& registry = cloud.requestMetaDataDecoratorRegistry;
    registry->RegisterProvider("a", {"/asset-bundles/*", "/game/*/configuration/*"}, metaData("1"));
    registry->RegisterProvider("b", {"/game/*/configuration/*"}, metaData("2"));
    registry->RegisterProvider("c", {"/configuration/"}, metaData("the first pattern wins"));
    Ask();
    EXPECT_FALSE(Last().Body()["context"].AsTable()->Contains("userId"));
    userId = "u1";
    Ask();
    EXPECT_EQ(Last().Body()["context"]["userId"].ToText(), "u1");
    EXPECT_EQ(Last().Body()["a"].ToText() + Last().Body()["b"].ToText(), "12");
    EXPECT_TRUE(Last().Body()["c"].IsNull());

    cloud.targetingParametersHandler->RegisterTargetingParametersProvider([] { return JsonTable{{"levelId", 7}}; });
    EXPECT_EQ(cloud.targetingParametersHandler->GetTargetingParameters().Write(),
              R"({"currentLocale":"de_AT","deviceId":"11111111-2222-3333-4444-555555555555","deviceLanguage":"German",)"
              R"("levelId":7,"localeCountryCode":"","secondsSinceInstall":60})");
    cloud.targetingParametersHandler->RegisterTargetingParametersProvider([] { return JsonTable{{"levelId", 8}}; });
    EXPECT_THROW(cloud.targetingParametersHandler->GetTargetingParameters(), Error);
}

TEST_F(CloudRequestRunnerTest, TakesTurnsByPriority) {
    Send(1);
    Send(2);
    Send(3, Interactive);
    Send(4, Interactive);
    // Answers what was sent, and waits for the requests that follow.
    const auto answer = [&](std::size_t index, std::size_t count) {
        web->requests[index]->Answer("{}");
        while (web->requests.size() < count) scene.Frame();
    };
    scene.Frame();
    EXPECT_EQ(SentVersions(), "13");
    answer(1, 3);
    web->requests[0]->Answer("{}");
    for (int i = 0; i < 100; ++i) scene.Frame();
    EXPECT_EQ(SentVersions(), "134") << "a default request waits for interactive ones";
    answer(2, 4);
    EXPECT_EQ(SentVersions(), "1342");

    Send(5);
    Send(6);
    scene.Frame();
    fibers[4]->Terminate();
    answer(3, 5);
    EXPECT_EQ(SentVersions(), "13426");
    fibers[5]->Terminate();
    Finish();
}

TEST_F(CloudRequestRunnerTest, RepeatsARequestOnceWhenItsNonceWasRefused) {
    int refusals = 1, missing = 0;
    cloud.cloudResponseEvents->noAnswerCame.SubscribeForever([&] { ++missing; });
    web->respond = [&](ScriptedWebRequest& request) {
        const std::string nonce = "n" + std::to_string(web->requests.size());
        request.Answer(fmt::format(R"({{"returnCode":{},"nonce":{{"session":"s","value":"{}"}}}})",
                                   refusals-- > 0 ? -11 : 0, nonce));
    };
    const auto first = Send(1), second = Send(2);
    Finish();
    EXPECT_EQ(SentVersions(), "112");
    EXPECT_EQ(first->GetResponse().GetReturnCode(), 0);
    EXPECT_EQ(missing, 0);
    EXPECT_EQ(web->requests[1]->Body()["nonceValue"].ToText(), "n1");
    EXPECT_NE(web->requests[0]->Body()["cnonce"].AsNumber(), web->requests[1]->Body()["cnonce"].AsNumber());
    EXPECT_NE(web->requests[0]->SentHeader("x-cloud-signature"), web->requests[1]->SentHeader("x-cloud-signature"));

    refusals = 9;
    EXPECT_EQ(Ask(), -11);
    EXPECT_EQ(web->requests.size(), 5);
}

TEST_F(CloudRequestRunnerTest, TellsWhatWentWrong) {
    const Log::Capture log;
    int missing = 0;
    cloud.cloudResponseEvents->noAnswerCame.SubscribeForever([&] { ++missing; });
    struct Case {
        std::function<void(ScriptedWebRequest&)> respond;
        int returnCode;
        std::string errorInfo;
    };
    for (const auto& [respond, returnCode, errorInfo] : std::vector<Case>{
             {Answer(R"({"returnCode":-20,"errorInfo":"too old"})"), -20, "too old"},
             {Answer("{}"), -1, "errorInfo was not available in response data"},
             {Answer("hello"), -1, "No response data available - errorInfo not available"},
             {Answer(""), -1, "Unexpected error..."},
             {[](auto& request) { request.Break("HTTP status \"500\"", 500); }, -10000, "HTTP status \"500\""}}) {
        web->respond = respond;
        const std::size_t sent = web->requests.size();
        const auto request = Send();
        Finish();
        EXPECT_EQ(request->GetResponse().GetReturnCode(), returnCode) << errorInfo;
        EXPECT_EQ(request->GetResponse().GetErrorInfo(), errorInfo);
        EXPECT_EQ(web->requests.size(), sent + 1);
        EXPECT_EQ(std::exchange(missing, 0), returnCode == -20 ? 0 : 1) << "a refusal is an answer";
    }
    EXPECT_EQ(GetErrorMessage(-16, "{}"),
              "An unknown error return code (-16) was received - client/server logic error!\n{}");
    EXPECT_EQ(GetErrorMessage(-8, "{}"), "Not latest version error received from server:\n{}");
    EXPECT_EQ(GetErrorMessage(-12, "secret").find("secret"), std::string::npos);
}

TEST_F(CloudRequestRunnerTest, SendsNothingWithoutAuthentication) {
    cloud.authenticationProviderRepository->Register(
        std::make_shared<Provider>(AuthenticationMode::DeviceRegistration, false));
    EXPECT_THROW(
        cloud.authenticationProviderRepository->Register(std::make_shared<Provider>(AuthenticationMode::Device, true)),
        Error);
    const auto request = std::make_shared<CloudRequest<NullResult>>(
        std::make_shared<CloudRequestRunner>(
            nullptr, RequestBuilder{.authentication = cloud.authenticationProviderRepository}, nullptr, clock),
        "/x", AuthenticationMode::DeviceRegistration, Default, Json());
    fibers.push_back(Fiber::Run(request->Execute()));
    Finish();
    EXPECT_EQ(request->GetResponse().GetReturnCode(), ReturnCode::AuthenticationFailed);
    EXPECT_EQ(request->GetResponse().GetErrorInfo(), "Authentication unavailable, request aborted...");
}

TEST_F(CloudRequestRunnerTest, AsksNothingInTheNameOfWhoSignsInMeanwhile) {
    const Log::Capture log;
    std::string user = "ann";
    cloud.contextDecorator->Register("userId", [&] { return user; });
    cloud.authenticationProviderRepository->Register(std::make_shared<Provider>(AuthenticationMode::User, true));
    const auto ofDevice = Send();
    const auto run = [&](const auto& request) {
        fibers.push_back(Fiber::Run(request->Execute()));
        scene.Frame();
        return request;
    };
    const auto score = [&] { return cloud.requestFactory->Make(CreateLeaderboardsSubmitRequest, {}, Default); };

    const auto waiting = run(score());
    user = "bob";
    web->requests.at(0)->Answer(R"({"returnCode":0})");
    Finish();
    EXPECT_EQ(waiting->GetResponse().GetReturnCode(), ReturnCode::SenderHasLeft);
    EXPECT_EQ(ofDevice->GetResponse().GetReturnCode(), 0);

    const auto repeated = run(score());
    web->requests.at(1)->Answer(R"({"returnCode":-11})");
    user = "cleo";
    Finish();
    EXPECT_EQ(repeated->GetResponse().GetReturnCode(), ReturnCode::SenderHasLeft);

    // The device signs this request, whoever is signed in.
    const auto name = run(cloud.requestFactory->Make(CreateUpdateProfileRequest, {.userName = "Cleo"}, Default));
    web->requests.at(2)->Answer(R"({"returnCode":0,"profile":{"_id":"cleo's"}})");
    user.clear();
    Finish();
    EXPECT_FALSE(name->GetResponse().GetResult().profile);
    EXPECT_EQ(web->requests.size(), 3u);
}

TEST_F(CloudRequestRunnerTest, KeepsTheServersTimeWhileALevelHoldsAnswersBack) {
    std::vector<int> times;
    cloud.cloudResponseEvents->serverTimeUpdated.SubscribeForever([&](int time) { times.push_back(time); });
    std::string metaData;
    cloud.cloudResponseEvents->metaDataReceived.SubscribeForever(
        [&](const Json& table, const std::string& endpoint) { metaData += endpoint + table.Write(); });
    Send();
    isPaused = true;
    web->requests[0]->Answer(R"({"returnCode":1,"time":1000000,"metaData":{"abTests":[]}})");
    const int received = static_cast<int>(clock->now.ToUnixSeconds());
    for (int i = 0; i < 3; ++i) scene.Frame();
    clock->Move(300);
    web->requests[0]->secondsHeld = 300;
    isPaused = false;
    Finish();
    EXPECT_EQ(times, std::vector{1000300});
    EXPECT_EQ(cloud.serverInformation->GetServerTime(), 1000000);
    EXPECT_EQ(cloud.serverInformation->GetServerTimeReceived(), received);
    EXPECT_EQ(metaData, R"(/game/v3/configuration/get{"abTests":[]})");

    web->respond = Answer(R"({"returnCode":0,"time":0,"metaData":{},"nonce":{"session":"s","value":""}})");
    Ask();
    EXPECT_EQ(times.size(), 1);
    EXPECT_EQ(metaData, R"(/game/v3/configuration/get{"abTests":[]})");
    EXPECT_EQ(cloud.serverInformation->GetServerTime(), 1000000);
    EXPECT_EQ(cloud.serverInformation->GetNonceSession(), "");
}

TEST_F(CloudRequestRunnerTest, RegistersANewInstallationFirst) {
    struct Registrator final : IDeviceRegistrator {
        int count = 0;
        Routine CreateOrUpdateDevice() override {
            ++count;
            co_return;
        }
    };
    const auto registrator = std::make_shared<Registrator>();
    cloud.deviceRegistratorPropertyInjector->SetDeviceRegistrator(registrator);
    installId->Delete();
    web->respond = [](ScriptedWebRequest& request) { request.Answer("{}", {{"x-vantrel-install-id", "i7"}}); };
    Ask();
    EXPECT_FALSE(Last().Body()["context"].AsTable()->Contains("installId"));
    Ask();
    EXPECT_EQ(registrator->count, 1);
    EXPECT_EQ(Last().Body()["context"]["installId"].ToText(), "i7");
    web->respond = [](ScriptedWebRequest& request) { request.Answer("{}", {{"x-vantrel-install-id", "other"}}); };
    Ask();
    EXPECT_EQ(installId->Get(), "i7");
}

TEST_F(CloudRequestRunnerTest, AsksTheBackendThatADeveloperChose) {
    web->respond = Answer("{}");
    PersistableCloudUrl::Storage().Save({"https://other"});
    Start();
    Ask();
    EXPECT_EQ(Last().Url(), "https://other/game/v3/configuration/get");
    CloudUrlGui::Create();
    EXPECT_TRUE(scene.Find("CloudUrl"));
    PersistableCloudUrl::Storage().Save({""});
    Start();
    Ask();
    EXPECT_EQ(Last().Url(), "https://host/game/v3/configuration/get");
}
