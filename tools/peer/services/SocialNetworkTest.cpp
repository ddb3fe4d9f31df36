#include <gtest/gtest.h>

#include "peer/Services.h"
#include "peer/services/People.h"
#include "runtime/Files.h"

namespace {

struct SocialNetworkTest : testing::Test {
    SocialNetworkTest() {
        services.folder = testing::TempDir();
        AddSocialNetwork(services);
    }

    Json Ask(const std::string& path, JsonTable body) {
        return services
            .Answer({.method = "POST", .path = "/social/" + path, .body = Json(std::move(body)).Write()}, kept)
            .body;
    }
    std::string SignIn(const std::string& name, Json::List permissions = {"public_profile", "email", "user_friends"}) {
        return Ask("sign-in", {{"person", name}, {"permissions", std::move(permissions)}})["token"].ToText();
    }
    PeerAnswer Get(const std::string& path, const std::string& token, const std::string& query = "") {
        return services.Answer({.method = "GET", .path = "/v2.8/" + path, .query = query + "access_token=" + token},
                               kept);
    }
    Json Letters(const std::string& token) { return Get("me/apprequests", token).body["data"]; }

    PeerServices services;
    Json kept{JsonTable()};
};

}  // namespace

TEST_F(SocialNetworkTest, GivesEachDeviceAPersonOfItsOwn) {
    const Json first = Ask("who", {{"device", "a"}});
    EXPECT_EQ(first["name"], Json("Mia Berg"));
    EXPECT_EQ(Ask("who", {{"device", "b"}})["name"], Json("Ben Carter"));
    EXPECT_EQ(Ask("who", {{"device", "a"}})["id"], first["id"]);
    EXPECT_EQ(Ask("who", {{"device", "a"}, {"person", "Ole Petersen"}})["name"], Json("Ole Petersen"));
    EXPECT_FALSE(Ask("who", {{"device", "a"}, {"person", "Nobody"}})["error"].IsNull());
    for (int i = 0; i < 20; ++i) EXPECT_NE(FindPerson(Ask("who", {{"device", i}})["id"].ToText()), nullptr);
}

TEST_F(SocialNetworkTest, TellsWhatWasAllowed) {
    const std::string token = SignIn("Mia Berg");
    EXPECT_EQ(Get("me", token, "fields=id,first_name,email&").body.Write(),
              R"({"email":"7300100001@example.com","first_name":"Mia","id":"7300100001"})");
    const std::size_t friends = Get("me/friends", token).body["data"].AsList()->size();
    EXPECT_GT(friends, 3u);

    Files::Write(services.folder / "social.json", R"({"declined": ["user_friends"]})");
    const std::string careful = SignIn("Mia Berg", {"public_profile", "user_friends"});
    EXPECT_EQ(Get("me/friends", careful).body.Write(), R"({"data":[]})");
    EXPECT_EQ(Get("me/permissions", careful).body["data"].AsList()->at(2).Write(),
              R"({"permission":"user_friends","status":"declined"})");
    SignIn("Mia Berg", {"user_friends"});
    EXPECT_EQ(Get("me/friends", careful).body["data"].AsList()->size(), friends);

    const std::string batch = "access_token=" + token +
                              "&batch=%5B%7B%22relative_url%22%3A%22v2.8%2Fme%22%7D%2C"
                              "%7B%22relative_url%22%3A%22v2.8%2Fnowhere%22%7D%5D";
    const Json answers = services.Answer({.method = "POST", .path = "/v2.8/", .body = batch}, kept).body;
    ASSERT_EQ(answers.AsList()->size(), 2u);
    EXPECT_EQ(Json::Parse(*answers.AsList()->at(0)["body"].AsText())["name"], Json("Mia Berg"));
    EXPECT_EQ(Json::Parse(*answers.AsList()->at(1)["body"].AsText())["error"]["code"], Json(100.0));
}

TEST_F(SocialNetworkTest, EndsAllSessionsOfWhoLeaves) {
    const std::string phone = SignIn("Mia Berg"), tablet = SignIn("Mia Berg"), other = SignIn("Ben Carter");
    // An id that tries to be an address is only an unknown id.
    EXPECT_EQ(Get("me%2Fpermissions%3Fmethod%3DDELETE%26x%3D/picture", phone).body["error"]["code"], Json(100));
    EXPECT_TRUE(IsSessionOf(kept, "7300100001", tablet, services.Now()));
    EXPECT_EQ(Get("me/permissions", phone, "method=DELETE&").body["success"], Json(true));
    const PeerAnswer refused = Get("me", tablet);
    EXPECT_EQ(refused.status, 400);
    EXPECT_EQ(refused.body["error"]["code"], Json(190));
    EXPECT_NE(refused.headers.at("WWW-Authenticate").find("invalid_token"), std::string::npos);
    EXPECT_FALSE(IsSessionOf(kept, "7300100001", tablet, services.Now()));
    EXPECT_TRUE(IsSessionOf(kept, "7300100002", other, services.Now()));
    EXPECT_FALSE(IsSessionOf(kept, "7300100001", other, services.Now())) << "of somebody else";
}

TEST_F(SocialNetworkTest, CarriesLettersOnce) {
    const std::string mia = SignIn("Mia Berg"), ben = SignIn("Ben Carter");
    const JsonTable letter{{"token", mia},
                           {"to", Json::List{"7300100002", "7300100004"}},
                           {"message", "Hello"},
                           {"data", R"({"t":"life"})"}};
    JsonTable question = letter;
    question["isQuestion"] = true;
    EXPECT_EQ(Ask("requests", question)["names"].Write(), R"(["Ben Carter","Theo Lang"])");
    EXPECT_TRUE(Letters(ben).AsList()->empty());

    const std::string request = Ask("requests", letter)["request"].ToText();
    const Json received = Letters(ben).AsList()->at(0);
    EXPECT_EQ(received["id"], Json(request + "_7300100002"));
    EXPECT_EQ(received["from"].Write(), R"({"id":"7300100001","name":"Mia Berg"})");
    EXPECT_EQ(received["data"], Json(R"({"t":"life"})"));
    const auto remove = [&](const std::string& token) {
        return Get(received["id"].ToText(), token, "method=DELETE&").body;
    };
    EXPECT_FALSE(remove(mia)["error"].IsNull()) << "it isn't hers";
    EXPECT_EQ(remove(ben)["success"], Json(true));
    EXPECT_FALSE(remove(ben)["error"].IsNull());
    EXPECT_TRUE(Letters(ben).AsList()->empty());
}

TEST_F(SocialNetworkTest, LetsFriendsAnswer) {
    const std::string mia = SignIn("Mia Berg"), rosa = SignIn("Rosa Marino");
    // Rosa is played by somebody, and Sam doesn't play.
    const Json sent = Ask("requests", {{"token", mia},
                                       {"to", Json::List{"Rosa Marino", "Sam Osei", "Ole Petersen"}},
                                       {"data", R"({"t":"askforkey"})"}});
    EXPECT_EQ(sent["to"].AsList()->size(), 3u);
    EXPECT_TRUE(Letters(mia).AsList()->empty());
    services.clockOffset = 6;
    ASSERT_EQ(Letters(mia).AsList()->size(), 1u);
    const Json gift = Letters(mia).AsList()->at(0);
    EXPECT_EQ(gift["from"]["name"], Json("Ole Petersen"));
    const Json data = Json::Parse(*gift["data"].AsText());
    EXPECT_EQ(data["t"], Json("key"));
    EXPECT_FALSE(kept["users"][data["c"].ToText()].IsNull());

    Files::Write(services.folder / "social.json",
                 R"({"letters": [{"from": "Finn O'Reilly", "to": ["Mia Berg"], "type": "life"}]})");
    EXPECT_EQ(Letters(mia).AsList()->size(), 2u);
    const Json invited =
        Ask("requests", {{"token", mia}, {"filter", Json::List{"app_non_users"}}, {"isQuestion", true}});
    EXPECT_EQ(invited["names"].Write(), R"(["Ben Carter","Ida Holm","Theo Lang","Sam Osei"])");
}
