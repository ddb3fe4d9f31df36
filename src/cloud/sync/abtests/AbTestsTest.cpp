#include "cloud/sync/AbTests.h"

#include <gtest/gtest.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "cloud/sync/AbTestSystemBuilder.h"
#include "cloud/sync/CloudSynchronizableSystemBuilder.h"
#include "cloud/sync/abtests/AbTestStore.h"
#include "engine/scene/Scene.h"
#include "runtime/FiberCtrl.h"
#include "runtime/RunToEnd.h"

namespace {

struct NoMetaData {
    static void Describe(auto&) {}
};
struct InterstitialsAbTestMetaData {
    bool areInterstitialsEnabled = true;
    std::string androidAdUnitId, iosAdUnitId, kindleAdUnitId;
    static void Describe(auto& type) {
        type.Json("AreInterstitialsEnabled", &InterstitialsAbTestMetaData::areInterstitialsEnabled)
            .Json("AndroidAdUnitID", &InterstitialsAbTestMetaData::androidAdUnitId);
        type.Json("IosAdUnitID", &InterstitialsAbTestMetaData::iosAdUnitId)
            .Json("KindleAdUnitID", &InterstitialsAbTestMetaData::kindleAdUnitId);
    }
};

const AbTestDefinition definition =
    AbTestDefinition::Of<InterstitialsAbTestMetaData>("InterstitialsAbTest", 1, "watched one");

struct Listener final : AbTestListener {
    bool isWilling = true;
    std::string diary;

    using AbTestListener::AbTestListener;
    void TestReceived(const AbTest& test) override {
        diary += "received ";
        if (isWilling) Model().ActivateTest(test);
    }
    void TestEnded(const AbTest& test) override {
        diary += "ended ";
        Model().DeactivateTest(test);
    }
    void TestChanged(const AbTest& previous, const AbTest& current) override {
        diary += previous.group.id + ">" + current.group.id + " ";
    }
};

struct AbTestBackend final : ICloudRequestRunner {
    std::string answer;
    Json heard;
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        heard = request->parameters;
        request->Answer(answer);
        co_return;
    }
};

struct Settings final : IUserSettings {
    ActiveTestsPersistableState tests;
    const std::string nobody;
    const std::string& Owner() const override { return nobody; }
    const std::string& FormerOwners() const override { return nobody; }
    void SaveLocalSettings() override {}
    void SyncUserSettings() override {}
    Routine SyncUserSettingsAndWaitForFinish() override { return {}; }
    Json GetPrivateSettings() const override { return {}; }
    Json GetPublicSettings() const override { return {}; }
    bool Restore(const Json&) override { return false; }
    void* GetState(const TypeInfo&) override { return &tests; }
    Json GetFriendState(const TypeInfo&, const CloudUser&) const override { return {}; }
};

struct AbTestsTest : testing::Test {
    Scene scene;
    std::shared_ptr<AbTestBackend> backend = std::make_shared<AbTestBackend>();
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<Settings> settings = std::make_shared<Settings>();
    std::shared_ptr<CloudResponseEvents> responses;
    std::shared_ptr<RequestMetaDataDecoratorRegistry> metaData;
    std::shared_ptr<IAbTestModel> model;
    std::shared_ptr<Listener> listener;

    AbTestsTest() { Start(definition); }
    // The game from its beginning.
    void Start(AbTestDefinition known) {
        responses = std::make_shared<CloudResponseEvents>();
        metaData = std::make_shared<RequestMetaDataDecoratorRegistry>();
        const auto authentication = std::make_shared<AuthenticationProviderRepository>();
        model = AbTestSystemBuilder({analytics, std::make_shared<TargetingParametersHandler>(), responses, metaData,
                                     std::make_shared<UserSettingsGetterFactory>(settings),
                                     std::make_shared<RequestFactory>(backend),
                                     CloudSynchronizableSystemBuilder({authentication}).Build().cloudSynchronizer})
                    .Build()
                    .abTestModel;
        listener = std::make_shared<Listener>(model, std::move(known));
        model->RegisterAbTestResponder(listener);
    }

    static std::string Test(std::string id, std::string group, bool isControl = false,
                            std::string hash = definition.typeId) {
        return fmt::format(R"({{"_id":"{}","publishId":"p","definitionVersion":1,"definitionHash":"{}",)"
                           R"("group":{{"_id":"{}","control":{},"config":{{"IosAdUnitID":"{}"}}}}}})",
                           id, hash, group, isControl, group);
    }
    // What the listener heard, and what was reported.
    std::string Refresh(std::string tests) {
        backend->answer = R"({"returnCode":0,"tests":[)" + tests + "]}";
        RunToEnd(model->RefreshAbTests());
        return std::exchange(listener->diary, {}) + "|" + Reported();
    }
    std::string Reported() {
        std::string names;
        for (const auto& [name, parameters] : std::exchange(analytics->events, {}))
            names += " " + (name == "clientError" ? parameters["errorName"].ToText() : name);
        return names;
    }
    std::string Active() const {
        std::string tests;
        for (const auto& [test, group] : settings->tests.activeTests) tests += test + ":" + group + " ";
        return tests;
    }
    std::string SentTo(const std::string& endpoint) const {
        JsonTable body;
        metaData->Decorate(body, endpoint);
        return body["abTests"].Write();
    }
};

}  // namespace

TEST_F(AbTestsTest, KnowsATestByTheFieldsOfItsRecord) {
    EXPECT_EQ(AbTestDefinition::Of<NoMetaData>("ShopBundles", 2, "").typeId,
              "0b674e27e4950752b93028fe1e77157eb0c94991b257a2e09c35e02cede7be48");
    EXPECT_EQ(definition.typeId, "80e8f38060e7e7e06c3383d45019821be34570035803700c71ca6d01c4857b4c");
    EXPECT_THROW(model->RegisterAbTestResponder(std::make_shared<Listener>(model, definition)), Error);
}

TEST_F(AbTestsTest, LeadsAPlayerThroughATest) {
    listener->isWilling = false;
    EXPECT_EQ(Refresh(Test("t1", "a")), "received | abTestReceived");
    EXPECT_EQ(listener->GetMetaData<InterstitialsAbTestMetaData>(), std::nullopt);
    listener->isWilling = true;
    EXPECT_EQ(Refresh(Test("t1", "a")), "received | abTestActivated");
    EXPECT_EQ(listener->GetMetaData<InterstitialsAbTestMetaData>()->iosAdUnitId, "a");
    listener->ReportTestConversionEvent();
    EXPECT_EQ(Reported(), " abTestConversion");
    EXPECT_EQ(Refresh(Test("t1", "b")), "a>b | abTestGroupChanged");
    EXPECT_EQ(backend->heard["running"].Write(), R"(["t1"])");
    EXPECT_EQ(Active(), "t1:b ");
    EXPECT_EQ(Refresh(""), "ended | abTestDeactivated");
    EXPECT_EQ(Active(), "");
    EXPECT_THROW(listener->ReportTestConversionEvent(), Error);
}

TEST_F(AbTestsTest, BeginsAndEndsTestsOfControlGroupsByItself) {
    EXPECT_EQ(Refresh(Test("t1", "c", true)), "| abTestReceived abTestActivated");
    backend->answer = R"({"returnCode":0})";
    RunToEnd(model->RefreshAbTests());
    EXPECT_EQ(Active(), "t1:c ") << "an answer without a list ends nothing";
    EXPECT_EQ(Refresh(""), "| abTestDeactivated");
}

TEST_F(AbTestsTest, EndsTestsThatTheGameNoLongerKnows) {
    Refresh(Test("t1", "a"));
    AbTestDefinition newer = definition;
    newer.version = 2;
    Start(newer);
    EXPECT_EQ(Refresh(""), "| abTestDeactivated");
    EXPECT_EQ(backend->heard["running"].Write(), "[]");
}

TEST_F(AbTestsTest, ReportsWhatMakesNoSense) {
    EXPECT_EQ(Refresh(Test("t1", "a") + "," + Test("t1", "b") + R"(,{"_id":"t2"})"),
              "received | ReceivedDuplicateAbTestFromServer ReceivedAbTestWithoutGroup abTestReceived abTestActivated");
    EXPECT_EQ(Refresh(Test("t1", "a") + "," + Test("t3", "a", false, "unknown")),
              "| abTestReceived TestReceivedForNonSupportedResponder");
    EXPECT_EQ(Active(), "t1:a ");
}

TEST_F(AbTestsTest, TellsTheBackendWhichOfItsOwnTestsThePlayerIsIn) {
    const Log::Capture log;
    const std::string configuration = "/game/v3/configuration/get", bundles = "/game/v1/asset-bundles/get";
    const auto answer = [&](const std::string& endpoint, const char* text) {
        responses->metaDataReceived.Raise(Json::Parse(text), endpoint);
        return Reported();
    };
    EXPECT_EQ(SentTo(configuration), "[]");
    EXPECT_EQ(answer(configuration, R"({"abTests":[{"testId":"s1","groupId":"a","publishId":"p","config":"c1"}]})"),
              " abTestReceived");
    EXPECT_EQ(answer(bundles, R"({"abTests":[{"testId":"s1","groupId":"a"},{"testId":"s2","groupId":"a"}]})"),
              " abTestReceived");
    EXPECT_EQ(
        SentTo(configuration),
        R"([{"assetbundle":null,"config":"c1","groupId":"a","publishId":"p","scheduledFeature":null,"testId":"s1"}])");
    Refresh(Test("t1", "x"));
    EXPECT_EQ(Active(), "t1:x s1:a s2:a ");
    EXPECT_EQ(Json::Parse(SentTo("/game/v1/user-support-conversations/submit")).AsList()->size(), 3);

    EXPECT_EQ(answer(configuration, R"({"abTests":"none"})"), "");
    EXPECT_EQ(Active(), "t1:x s1:a s2:a ");
    EXPECT_EQ(answer(configuration, R"({"abTests":[]})"), "");
    EXPECT_EQ(Active(), "t1:x s2:a ");
    EXPECT_EQ(answer(bundles, R"({"abTests":[{"testId":"s2","groupId":"b"}]})"), " abTestGroupChanged");
    EXPECT_EQ(answer(bundles, R"({"other":1})"), "");
    EXPECT_EQ(Active(), "t1:x ");
}
