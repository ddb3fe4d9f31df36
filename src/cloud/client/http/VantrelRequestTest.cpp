#include "cloud/client/VantrelRequest.h"

#include <gtest/gtest.h>

#include "analytics/Analytics.h"
#include "base/Errors.h"
#include "cloud/client/ScriptedWeb.h"
#include "cloud/client/VantrelRequestDiagnosticsSystemBuilder.h"
#include "cloud/client/WebClient.h"
#include "engine/app/Time.h"
#include "engine/scene/Scene.h"
#include "runtime/SettableClock.h"

namespace {

using enum RequestPriority;

struct VantrelRequestTest : testing::Test {
    struct Call {
        EnumeratorResult<std::shared_ptr<IWebRequest>> answer;
        std::shared_ptr<Fiber> fiber;
        bool HasEnded() const { return fiber->IsTerminated(); }
    };

    Scene scene;
    bool isPaused = false;
    std::shared_ptr<ScriptedWeb> web = std::make_shared<ScriptedWeb>();
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    std::shared_ptr<VantrelRequest> requests = std::make_shared<VantrelRequest>(
        web, VantrelRequestConfiguration{.pauseRequests = [this] { return isPaused; }});

    Call Start(std::string url, RequestPriority priority = Default) {
        Call call;
        call.fiber = Fiber::Run(requests->Run({.url = std::move(url)}, priority, call.answer));
        return call;
    }
    void Pass(float seconds = 0.02f) {
        Time::NextFrame(seconds);
        clock->Move(static_cast<double>(seconds));
        scene.Frame();
    }
    std::string Sent() const {
        std::string urls;
        for (const auto& request : web->requests) urls += request->Url();
        return urls;
    }
};

}  // namespace

TEST_F(VantrelRequestTest, LetsTwoGoAtOnceAndMoreWhenThePlayerWaits) {
    const Call a = Start("a"), b = Start("b"), c = Start("c"), d = Start("d"), i = Start("i", Interactive);
    Pass();
    EXPECT_EQ(Sent(), "abi");
    web->requests[0]->Answer("A");
    Pass();
    Pass();
    EXPECT_EQ(Sent(), "abic");
    ASSERT_TRUE(a.answer.value);
    EXPECT_EQ(a.answer.value->Text(), "A");
    b.fiber->Terminate();
    Pass();
    EXPECT_EQ(Sent(), "abicd");
    EXPECT_FALSE(c.HasEnded() || d.HasEnded() || i.HasEnded());
}

TEST_F(VantrelRequestTest, HoldsEverythingBackWhileItIsPaused) {
    const Call a = Start("a");
    isPaused = true;
    const Call b = Start("b");
    web->requests[0]->Answer("A");
    for (int i = 0; i < 10; ++i) Pass(20);
    EXPECT_EQ(Sent(), "a");
    EXPECT_FALSE(a.HasEnded());
    isPaused = false;
    Pass();
    EXPECT_EQ(Sent(), "ab");
    ASSERT_TRUE(a.answer.value);
}

TEST_F(VantrelRequestTest, GivesUpWaitingForASilentServer) {
    const Call a = Start("a"), b = Start("b");
    Pass(29);
    EXPECT_FALSE(a.HasEnded());
    isPaused = true;
    Pass(2);
    Pass();
    web->requests[1]->Answer("late");
    isPaused = false;
    Pass();
    EXPECT_TRUE(a.HasEnded());
    EXPECT_EQ(a.answer.value, nullptr);
    ASSERT_TRUE(b.answer.value) << "it came while nobody could take it";
    EXPECT_THROW(VantrelRequest(web, {.maxRequests = 0}), Error);
}

TEST_F(VantrelRequestTest, ReportsHowLongRequestsTake) {
    struct Getters final : IConfigurationGetterFactory {
        std::shared_ptr<IConfigurationManager> manager = std::make_shared<ConfigurationRepository>(
            R"({"VantrelRequestDiagnosticsConfig":{"EnabledForEveryNthDevice":1}})");
        std::shared_ptr<IConfigurationManager> Manager() const override { return manager; }
    };
    Event<> resumed;
    const auto lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    const auto analytics = std::make_shared<AnalyticsMemory>();
    VantrelRequestDiagnosticsSystemBuilder({requests, analytics, std::make_shared<Getters>(), lifeCycle}).Build(clock);
    lifeCycle->BootWasCompleted();

    const Call a = Start("https://x/a?token=1"), b = Start("b"), c = Start("c");
    Pass(1);
    web->requests[0]->Answer("12345", {{"requestId", "r7"}, {"responseTime", "12.5"}});
    web->requests[1]->Answer("", {{"responseTime", "soon"}});
    Pass(1);
    Pass(1);
    resumed.Raise();
    web->requests[2]->Answer("");
    Pass(1);
    Pass(1);
    ASSERT_EQ(analytics->events.size(), 2);
    const Json& event = analytics->events[0].parameters;
    EXPECT_EQ(event["Endpoint"].ToText(), "https://x/a");
    EXPECT_EQ(event["RequestId"].ToText(), "r7");
    EXPECT_EQ(event["ResponseSize"].AsNumber(), 5);
    EXPECT_EQ(event["ServerExecutionTime"].AsNumber(), 12.5);
    EXPECT_EQ(event["QueueTime"].AsNumber(), 0);
    EXPECT_EQ(event["RoundTripTime"].AsNumber(), 2000);
    EXPECT_EQ(analytics->events[1].parameters["ServerExecutionTime"].AsNumber(), -1);
    EXPECT_EQ(analytics->events[1].parameters["RequestId"].ToText(), "Unknown");
}

TEST_F(VantrelRequestTest, TheSmallClientTellsRefusalsFromBrokenConnections) {
    WebClient client(web);
    std::vector<HttpResponse> responses;
    const auto send = [&](const char* url) {
        client.Send({.url = url}, [&](const HttpResponse& response) { responses.push_back(response); });
    };
    const auto end = [&] { Pass(), Pass(); };
    send("a");
    send("dropped");
    EXPECT_EQ(Sent(), "a");
    web->requests.back()->Answer("fine");
    end();
    send("b");
    web->requests.back()->Break("HTTP status 500", 500);
    end();
    send("c");
    web->requests.back()->Break("cut in the middle", 200);
    end();
    ASSERT_EQ(responses.size(), 3);
    EXPECT_TRUE(responses[0].WasSuccessful() && responses[0].body == "fine");
    EXPECT_TRUE(responses[1].HasFailed() && !responses[1].wasNetworkError);
    EXPECT_TRUE(responses[2].wasNetworkError && !responses[2].WasSuccessful() && !responses[2].HasFailed());
}
