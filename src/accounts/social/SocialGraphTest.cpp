#include "accounts/SocialGraph.h"

#include <gtest/gtest.h>

#include "accounts/FacebookSystemBuilder.h"
#include "accounts/social/ScriptedNetwork.h"
#include "accounts/unused/CoinSpendReporter.h"
#include "accounts/unused/StandaloneLogin.h"
#include "base/Log.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/scene/Scene.h"
#include "inventory/InventoryManager.h"
#include "runtime/Fiber.h"

namespace {

struct SocialGraphTest : testing::Test {
    SocialGraphTest() {
        network->token = "a&b";
        subscriptions.push_back(graph->OnLogout.Subscribe([this] { heard += "logout "; }));
        subscriptions.push_back(graph->OnUpdateCachedPermissions.Subscribe([this] { heard += "permissions "; }));
    }

    template <class Answer>
    Answer Ask(Routine (ISocialGraph::*question)(EnumeratorResult<Answer>)) {
        EnumeratorResult<Answer> answer;
        Fiber::Run((graph.get()->*question)(answer));
        for (int i = 0; i < 5; ++i) scene.Frame();
        return answer.value;
    }
    static std::string Error(int code) {
        return Json(JsonTable{{"error", JsonTable{{"code", code}, {"message", std::to_string(code)}}}}).Write();
    }
    // The answers to three questions that were asked at once.
    static std::string Batch(const std::vector<std::string>& bodies) {
        Json::List list;
        for (const std::string& body : bodies) list.push_back(JsonTable{{"code", 200}, {"body", body}});
        return Json(list).Write();
    }

    Scene scene;
    const Log::Capture log;
    std::shared_ptr<ScriptedWeb> web = std::make_shared<ScriptedWeb>();
    std::shared_ptr<ScriptedNetwork> network = std::make_shared<ScriptedNetwork>();
    std::shared_ptr<ISocialGraph> graph =
        FacebookSystemBuilder(
            {std::make_shared<VantrelRequest>(web, VantrelRequestConfiguration{}), network,
             std::make_shared<ConstantsProvider>(ConstantsProvider::Constants{{"SOCIAL_URL", "https://host"}})})
            .Build()
            .socialGraph;
    std::vector<Subscription> subscriptions;
    std::string heard;
};

}  // namespace

TEST_F(SocialGraphTest, ReadsPlayerFriendsAndPermissionsAtOnce) {
    web->respond = [](ScriptedWebRequest& request) {
        request.Answer(Batch({R"({"data": [{"permission": "email", "status": "granted"},
                                           {"permission": "user_friends", "status": "declined"}, 7]})",
                              R"({"id": "mia", "name": "Mia Berg", "email": "mia@example"})",
                              R"({"data": [{"id": "ben", "installed": true}, {"name": "without an id"}]})"}));
    };
    const SocialProfileAnswer answer = Ask(&ISocialGraph::GetAll);
    ASSERT_TRUE(answer.DidCompleteWithoutError()) << answer.error;
    EXPECT_EQ(answer.user->Name, "Mia Berg");
    EXPECT_EQ(answer.permissions, std::vector<std::string>{"email"});
    ASSERT_EQ(answer.friends->size(), 1u);
    EXPECT_TRUE(answer.friends->front().Installed);

    const HttpRequest& sent = web->requests.at(0)->request;
    EXPECT_EQ(sent.url, "https://host/v2.8/");
    EXPECT_EQ(
        sent.form,
        (HttpRequest::Fields{
            {"batch", R"([{"method":"GET","relative_url":"v2.8/me/permissions"},)"
                      R"({"method":"GET","relative_url":"v2.8/me?fields=id,name,first_name,last_name,gender,email"},)"
                      R"({"method":"GET","relative_url":"v2.8/me/friends?fields=id,name,first_name,last_name,gender,)"
                      R"(installed,email"}])"},
            {"access_token", "a&b"}}));
}

// Each event is raised once, however many answers of a batch ask for it. A session that has ended matters more than a
// permission that is gone.
TEST_F(SocialGraphTest, TellsOnceWhatAnErrorMeans) {
    const struct {
        std::vector<int> codes;
        std::string heard;
    } cases[] = {{{190, 200, 190}, "logout "},     {{1, 102, 1}, "logout "},   {{199, 300, 0}, ""},
                 {{10, 200, 299}, "permissions "}, {{200, 190, 1}, "logout "}, {{1, 1, 299}, "permissions "}};
    for (const auto& [codes, expected] : cases) {
        web->respond = [&](ScriptedWebRequest& request) {
            request.Answer(Batch({Error(codes[0]), Error(codes[1]), Error(codes[2])}));
        };
        heard.clear();
        EXPECT_EQ(Ask(&ISocialGraph::GetAll).error, std::to_string(codes[0]));
        EXPECT_EQ(heard, expected) << codes[0] << " " << codes[1] << " " << codes[2];
    }
    heard.clear();
    web->respond = [](ScriptedWebRequest& request) { request.Break("HTTP 400", 400); };
    EXPECT_EQ(Ask(&ISocialGraph::GetFriends).error, "HTTP 400");
    EXPECT_EQ(heard, "");
    web->respond = [](ScriptedWebRequest& request) {
        request.Answer("", {{"WWW-Authenticate", "OAuth \"Post\" \"INVALID_TOKEN\""}});
        request.Break("HTTP 400", 400);
    };
    EXPECT_EQ(Ask(&ISocialGraph::GetFriends).error, "HTTP 400");
    EXPECT_EQ(heard, "logout ");
}

TEST_F(SocialGraphTest, TakesNothingForAnAnswerThatIsNone) {
    const std::string good = R"({"data": []})";
    for (const std::string& text :
         {std::string(), std::string("<html>Please pay for this network</html>"), std::string("{}"), std::string("[]"),
          Batch({good, R"({"id": "mia"})"}), Batch({good, good, good}), Batch({good, "[]", good}),
          Batch({good, R"({"id": "mia"})", "null"}), std::string("[1, 2, 3]"),
          std::string(R"([{"body": {}}, {}, {}])")}) {
        web->respond = [&](ScriptedWebRequest& request) { request.Answer(text); };
        EXPECT_FALSE(Ask(&ISocialGraph::GetAll).DidCompleteWithoutError()) << text;
    }
    web->respond = [&](ScriptedWebRequest& request) { request.Answer("[]"); };
    EXPECT_FALSE(Ask(&ISocialGraph::DeletePermissions).DidCompleteWithoutError());
    EXPECT_EQ(heard, "");
}

TEST_F(SocialGraphTest, AsksOnlyForWhoIsSignedIn) {
    // The answer arrives after another player has signed in, so it must not sign him out.
    EnumeratorResult<SocialProfileAnswer> answer;
    Fiber::Run(graph->GetFriends(answer));
    network->token = "of another";
    web->requests.at(0)->Answer(Error(190));
    scene.Frame();
    EXPECT_FALSE(answer.value.DidCompleteWithoutError());
    EXPECT_EQ(heard, "");

    network->token.clear();
    EXPECT_FALSE(Ask(&ISocialGraph::GetAll).DidCompleteWithoutError());
    EXPECT_FALSE(Ask(&ISocialGraph::FetchAppRequests).DidCompleteWithoutError());
    EXPECT_EQ(web->requests.size(), 1u);
}

// Ids come from other players.
TEST_F(SocialGraphTest, LetsNoIdChangeWhatIsAsked) {
    web->respond = [](ScriptedWebRequest& request) {
        request.Answer(R"({"data": {"url": "https://faces/1.png", "is_silhouette": true}})");
    };
    EnumeratorResult<PortraitAnswer> answer;
    Fiber::Run(graph->LoadPortraitData("me/permissions?method=DELETE&x=", answer));
    scene.Frame();
    EXPECT_EQ(web->requests.at(0)->request.url,
              "https://host/v2.8/me%2Fpermissions%3Fmethod%3DDELETE%26x%3D/picture"
              "?redirect=false&width=128&height=128&access_token=a%26b");
    EXPECT_TRUE(answer.value.DidCompleteWithoutError() && answer.value.isSilhouette);
    Fiber::Run(graph->ConsumeAppRequest("12_me", {}));
    EXPECT_EQ(web->requests.at(1)->request.url, "https://host/v2.8/12_me?method=DELETE&access_token=a%26b");
}

TEST_F(SocialGraphTest, ALogInWithoutAnAccountAsksOnlyWhoIsSignedOut) {
    web->respond = [](ScriptedWebRequest& request) { request.Answer(R"({"id": "mia"})"); };
    const auto logIn = [this] {
        const EnumeratorResult<StandaloneLoginResult> result;
        Fiber::Run(LogInStandalone(network, graph, result));
        for (int i = 0; i < 5; ++i) scene.Frame();
        return result.value;
    };
    network->token.clear();
    network->signIn = {{.isCancelled = true}};
    EXPECT_FALSE(logIn().isLoggedIn);
    for (int i = 0; i < 2; ++i) {
        const StandaloneLoginResult result = logIn();
        EXPECT_TRUE(result.isLoggedIn);
        EXPECT_EQ(result.userId, "mia") << result.error;
    }
    EXPECT_EQ(network->asked.size(), 2u);
}

TEST(CoinSpendReporter, TellsTheNetworkWhatCoinsAreSpentOn) {
    struct Network final : NoSocialNetwork {
        std::string heard;
        void LogEvent(std::string name, Json parameters) override {
            heard += name + " ";
            if (const std::string* cause = parameters["fb_content_id"].AsText()) heard += *cause + " ";
        }
    };
    const auto inventory =
        std::make_shared<InventoryManager>(std::make_shared<UserSettingsManager>(0, nullptr, nullptr));
    const auto network = std::make_shared<Network>();
    const CoinSpendReporter reporter(inventory, network);
    inventory->AddCoins(60, "present");
    inventory->Consume(InventoryItem::Coin, 5, "hat");
    inventory->Consume(InventoryItem::Coin, 30, "boat");
    EXPECT_EQ(network->heard,
              "fb_mobile_spent_credits hat fb_mobile_spent_credits boat fb_major_coin_spend "
              "fb_major_coin_spend_nsf_remaining ");
}
