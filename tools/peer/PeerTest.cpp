#include "peer/Peer.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/assets/Resources.h"
#include "engine/net/HttpClient.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"
#include "runtime/JsonSerializer.h"

namespace {

const ConstantsProvider::Constants constants{{"SHARED_GAME_SECRET", "00000000-0000-0000-0000-000000000000"},
                                             {"HMAC_SIGNATURE_SECRET", "00000000-0000-0000-0000-000000000000"},
                                             {"GAME_ID", "dabbleroo"}};

std::shared_ptr<HttpExchange> Await(std::shared_ptr<HttpExchange> exchange) {
    while (!exchange->IsDone()) HttpClient::AwaitAnswers();
    return exchange;
}

// A device that knows the rules, and nothing of the game's code.
struct Device {
    std::string uid;
    std::string userId, userSecret;
    Json nonce;
    int cnonce = 0;

    std::shared_ptr<HttpExchange> Send(const Peer& peer, const std::string& path, JsonTable body,
                                       bool isUsers = false) {
        JsonTable context{{"deviceUid", uid}};
        if (!userId.empty()) context["userId"] = userId;
        body["context"] = std::move(context);
        const std::string value = nonce.IsNull() ? "" : nonce["value"].ToText();
        if (!nonce.IsNull()) body["nonceSession"] = nonce["session"];
        body["nonceValue"] = value;
        body["cnonce"] = ++cnonce;
        const std::string secret = isUsers ? userSecret : uid, game = constants.at("SHARED_GAME_SECRET");
        const std::string key = secret.substr(0, secret.size() / 2) + game.substr(0, game.size() / 2) + value +
                                secret.substr(secret.size() / 2) + game.substr(game.size() / 2);
        const std::string text = Json(std::move(body)).Write();
        return HttpClient::Send(
            {.url = peer.Url(path),
             .headers = {{"x-cloud-signature", Codecs::ToHex(Codecs::HmacSha256(key, path + text))}},
             .text = text});
    }
    // Sends a request, and sends it again when the peer answers with a new nonce.
    Json Ask(const Peer& peer, const std::string& path, const JsonTable& body = {}, bool isUsers = false) {
        Json answer;
        for (int attempt = 0; attempt < 2; ++attempt) {
            answer = Json::Parse(Await(Send(peer, path, body, isUsers))->Body());
            if (answer["nonce"].AsTable()) nonce = answer["nonce"];
            if (answer["returnCode"].AsInteger() != -11) break;
        }
        return answer;
    }
    Json Register(const Peer& peer) {
        return Ask(peer, "/devices/v1/create-or-update", {{"device", JsonTable{{"uid", uid}, {"pushEnabled", true}}}});
    }
};

int CodeOf(const Json& answer) { return static_cast<int>(answer["returnCode"].AsInteger().value_or(-99999)); }

struct PeerTest : testing::Test {
    const std::filesystem::path folder = testing::TempDir() + "peer";
    std::unique_ptr<Peer> peer = Start();

    std::unique_ptr<Peer> Start() {
        auto made = std::make_unique<Peer>(folder, constants);
        HttpClient::TrustAlso(made->Certificate());
        return made;
    }
    void Restart() {
        peer.reset();
        peer = Start();
    }
    ~PeerTest() override { HttpClient::TrustAlso(""); }
};

}  // namespace

TEST_F(PeerTest, ChecksWhoAsks) {
    const std::string path = "/game/v3/configuration/get";
    const std::string body =
        R"({"abTests":[],"cnonce":9,"context":{"buildId":-1,"deviceUid":"11111111-2222-3333-4444-555555555555",)"
        R"("installId":"install-1","packageName":"com.vantrelgames.dabbleroo","versionCode":1,"versionName":"1.0.0"},)"
        R"("nonceSession":"s1","nonceValue":"n2","targetingParameters":{},"version":0})";
    const std::string signature = "06d57129083819bb836765ffc3982be756b6abfdce0ccbc9633e3041a92f9ddf";
    const std::tuple<std::string, std::string, int> cases[] = {
        {body, signature, -11},  // all is right but the nonce, which this peer didn't give
        {body + " ", signature, -10},
        {body, "", -10},
        {"[1]", signature, -7},
        {"", signature, -7},
        {R"({"context":{}})", signature, -5}};
    for (const auto& [text, signedWith, returnCode] : cases) {
        const auto exchange = Await(
            HttpClient::Send({.url = peer->Url(path), .headers = {{"x-cloud-signature", signedWith}}, .text = text}));
        EXPECT_EQ(CodeOf(Json::Parse(exchange->Body())), returnCode) << text;
        EXPECT_EQ(exchange->Status(), 200);
        EXPECT_TRUE(exchange->Header("requestId") && exchange->Header("responseTime"));
    }
    EXPECT_EQ(Await(HttpClient::Send({.url = peer->Url("/nobody"), .text = "{}"}))->Status(), 404);
}

TEST_F(PeerTest, TakesANonceForAFewRequestsThatOverlap) {
    Device device{.uid = "one"};
    EXPECT_EQ(CodeOf(device.Register(*peer)), 0);
    EXPECT_EQ(peer->Requests().size(), 2u) << "the first request has no nonce yet";
    Restart();
    const Json first = device.nonce;
    const auto ask = [&](const Json& nonce, int cnonce) {
        device.nonce = nonce, device.cnonce = cnonce;
        return Json::Parse(Await(device.Send(*peer, "/game/v3/configuration/get", {}))->Body());
    };
    const Json second = ask(first, 100)["nonce"];
    EXPECT_EQ(CodeOf(ask(first, 101)), 1);
    EXPECT_EQ(CodeOf(ask(first, 101)), -11) << "twice the same";
    EXPECT_EQ(CodeOf(ask(second, 100)), 1);
    EXPECT_EQ(CodeOf(ask(first, 102)), -11) << "too old";
    device.uid = "two";
    EXPECT_EQ(CodeOf(ask(second, 103)), -11) << "of another device";
}

TEST_F(PeerTest, FailsAsItIsTold) {
    Device device{.uid = "one"};
    device.Register(*peer);
    const std::string path = "/game/v3/configuration/get";
    Files::Write(folder / "configuration.json", R"({"Version":7,"A":{"x":1}})");
    const auto ask = [&] {
        auto exchange = Await(device.Send(*peer, path, {{"version", 3}}));
        if (const Json nonce = Json::Parse(exchange->Body())["nonce"]; nonce.AsTable()) device.nonce = nonce;
        return exchange;
    };

    peer->Provoke(Trouble::Refusal(path, -20));
    peer->Provoke({.path = path, .changes = JsonTable{{"configuration.A", Json()}, {"time", 0}}});
    peer->Provoke({.path = path, .body = "hello"});
    peer->Provoke({.path = path, .status = 500});
    peer->Provoke({.path = path, .ending = Trouble::Ending::Cut});
    EXPECT_EQ(Json::Parse(ask()->Body())["returnCode"], Json(-20.0));
    const Json changed = Json::Parse(ask()->Body());
    EXPECT_EQ(changed["configuration"].Write(), R"({"Version":7})");
    EXPECT_EQ(changed["time"], Json(0.0));
    EXPECT_EQ(ask()->Body(), "hello");
    EXPECT_EQ(ask()->Status(), 500);
    EXPECT_NE(ask()->Error(), "");

    // The peer holds back one answer, and others overtake it.
    Files::Write(folder / "trouble.json", R"([{"path":"/game/v3/configuration/get","ending":"Held"}])");
    const auto held = device.Send(*peer, path, {});
    while (peer->Requests().size() < 8) continue;
    EXPECT_EQ(Json::Parse(ask()->Body())["configuration"]["A"]["x"], Json(1.0));
    EXPECT_FALSE(held->IsDone());
    peer->Release();
    EXPECT_EQ(Await(held)->Error(), "");
    peer->Provoke({.path = path, .ending = Trouble::Ending::Silent});
    const auto silent = device.Send(*peer, path, {});
    while (peer->Requests().size() < 10) continue;
    peer.reset();  // destroying the peer ends the requests that still wait
    EXPECT_NE(Await(silent)->Error(), "");
}

TEST_F(PeerTest, KeepsAPlayersSettingsOnAllHisDevices) {
    Device phone{.uid = "phone"}, tablet{.uid = "tablet"};
    const auto signIn = [&](Device& device, std::string token = "token") {
        const Json answer = device.Ask(*peer, "/users/v4/create-or-update",
                                       {{"user", JsonTable{{"accessToken", token},
                                                           {"accountType", "apple"},
                                                           {"externalId", "ann"},
                                                           {"displayName", "Ann"},
                                                           {"friendIds", Json::List{"bob", "nobody"}}}}});
        if (answer["user"].AsTable())
            device.userId = answer["user"]["_id"].ToText(), device.userSecret = answer["user"]["authSecret"].ToText();
        return CodeOf(answer);
    };
    const std::string get = "/game/v1/user-settings/get", create = "/game/v1/user-settings/create",
                      patch = "/game/v2/user-settings/patch";
    for (Device* device : {&phone, &tablet}) {
        EXPECT_EQ(CodeOf(device->Register(*peer)), 0);
        EXPECT_EQ(signIn(*device, "expired"), -13);
        EXPECT_EQ(signIn(*device), 0);
    }
    EXPECT_EQ(phone.userSecret, tablet.userSecret);
    EXPECT_TRUE(phone.Ask(*peer, get, {}, true)["userSettings"].IsNull());

    // The peer must return these values unchanged, or the game would take them for a change. Only the empty table is
    // left out.
    const Json odd = Json::Parse(R"({"b":[],"c":null,"d":0.1,"e":9007199254740993,"f":-0.5,"g":"ä","h":1e300})");
    Json told = Copy(odd);
    told.Set("a", JsonTable());
    const JsonTable document{
        {"userSettings",
         JsonTable{{"privateSettings", JsonTable{{"in", told}}}, {"publicSettings", JsonTable()}, {"version", 0}}}};
    EXPECT_EQ(phone.Ask(*peer, create, document, true)["userSettings"]["version"], Json(1.0));
    EXPECT_EQ(CodeOf(tablet.Ask(*peer, create, document, true)), -18);
    Restart();
    EXPECT_EQ(tablet.Ask(*peer, get, {}, true)["userSettings"]["privateSettings"]["in"].Write(), odd.Write());

    const auto change = [&](Device& device, int version, JsonTable set, JsonTable unset = {}) {
        return device.Ask(*peer, patch, {{"version", version}, {"set", std::move(set)}, {"unset", std::move(unset)}},
                          true);
    };
    EXPECT_EQ(CodeOf(change(phone, 1, {{"privateSettings.in", 1}, {"privateSettings.in.coins", 40}})), -2);
    const Json changed = change(phone, 1, {{"privateSettings.in.coins", 40}, {"publicSettings.le.level", 3}},
                                {{"privateSettings.in.a", true}})["userSettings"];
    EXPECT_EQ(changed["privateSettings"]["in"]["coins"], Json(40.0));
    EXPECT_FALSE(changed["privateSettings"]["in"].AsTable()->Contains("a"));
    EXPECT_EQ(changed["version"], Json(2.0));
    const Json refused = change(tablet, 1, {{"privateSettings.in.coins", 70}});
    EXPECT_EQ(CodeOf(refused), -8);
    EXPECT_EQ(refused["userSettings"].Write(), changed.Write());
    EXPECT_EQ(CodeOf(change(tablet, 2, {{"userId", "eve"}})), -9);

    // The answer gets lost, but the peer keeps the change.
    peer->Provoke({.path = patch, .ending = Trouble::Ending::Cut});
    change(phone, 2, {{"privateSettings.in.coins", 10}});
    EXPECT_EQ(CodeOf(change(phone, 2, {{"privateSettings.in.coins", 10}})), -8);

    // A second player, who is a friend of the first one.
    Device other{.uid = "other"};
    other.Register(*peer);
    const Json bob = other.Ask(*peer, "/users/v4/create-or-update",
                               {{"user", JsonTable{{"accessToken", "t"},
                                                   {"accountType", "apple"},
                                                   {"externalId", "bob"},
                                                   {"friendIds", Json::List{"ann"}}}}})["user"];
    other.userId = bob["_id"].ToText(), other.userSecret = bob["authSecret"].ToText();
    const Json friends = other.Ask(*peer, "/game/v1/user-settings/get-friends", {}, true);
    EXPECT_EQ(friends["friends"].AsList()->at(0)["_id"], Json(phone.userId));
    EXPECT_TRUE(friends["friends"].AsList()->at(0)["authSecret"].IsNull());
    EXPECT_EQ(friends["settings"].AsList()->at(0)["publicSettings"]["le"]["level"], Json(3.0));
    EXPECT_TRUE(friends["settings"].AsList()->at(0)["privateSettings"].IsNull());

    const auto submit = [&](Device& device, int score) {
        return device.Ask(*peer, "/game/v1/leaderboards/submit",
                          {{"score", JsonTable{{"leaderboard", 7}, {"score", score}}}}, true)["score"]["score"];
    };
    submit(phone, 400), submit(other, 600);
    EXPECT_EQ(submit(phone, 300), Json(400.0));
    const Json scores = tablet.Ask(*peer, "/game/v1/leaderboards/get", {{"leaderboard", 7}}, true)["scores"]["7"];
    ASSERT_EQ(scores.AsList()->size(), 2u);
    EXPECT_EQ(scores.AsList()->at(0)["userId"], Json(other.userId));

    // Another device can't sign requests for the user, nor can this one once he has signed out. But this one may still
    // delete him.
    const JsonTable him{{"userId", phone.userId}};
    EXPECT_EQ(CodeOf(other.Ask(*peer, "/users/v2/delete", him)), -12);
    EXPECT_EQ(CodeOf(phone.Ask(*peer, "/users/v1/logout-from-device", {}, true)), 0);
    EXPECT_EQ(CodeOf(phone.Ask(*peer, get, {}, true)), -4);
    EXPECT_EQ(CodeOf(tablet.Ask(*peer, get, {}, true)), 0);
    EXPECT_EQ(CodeOf(phone.Ask(*peer, "/users/v2/delete", him)), 0);
    EXPECT_EQ(CodeOf(tablet.Ask(*peer, get, {}, true)), -4);
    const std::string all = Files::Read(folder / "kept.json").value_or("");
    EXPECT_EQ(all.find(phone.userId), std::string::npos) << "something of him is still there";
    const std::string former = phone.userId;
    EXPECT_EQ(signIn(phone), 0);
    EXPECT_NE(phone.userId, former) << "who is registered anew is another user";
    EXPECT_EQ(Files::Read(folder / "requests.jsonl")->find("\"expired\""), std::string::npos) << "tokens are hidden";
}

TEST_F(PeerTest, KeepsProfilesConfigurationAndTests) {
    Device device{.uid = "one"};
    device.Register(*peer);
    EXPECT_TRUE(device.Ask(*peer, "/profile/v1/get")["profile"].IsNull());
    EXPECT_EQ(CodeOf(device.Ask(*peer, "/profile/v1/update", {{"userName", "Bo"}})), -404);
    device.Ask(*peer, "/profile/v1/create", {{"userName", "Ann"}, {"avatar", JsonTable{{"value", "cat"}}}});
    device.Ask(*peer, "/profile/v1/update", {{"userName", "Bo"}});
    const Json profile = device.Ask(*peer, "/profile/v1/get")["profile"];
    EXPECT_EQ(profile["userName"], Json("Bo"));
    EXPECT_EQ(profile["avatar"]["value"], Json("cat"));

    Files::Write(folder / "configuration.json", R"({"Version":2,"A":1})");
    const auto configuration = [&](int version) {
        return device.Ask(*peer, "/game/v3/configuration/get", {{"version", version}});
    };
    EXPECT_EQ(configuration(1)["configuration"].Write(), R"({"A":1,"Version":2})");
    EXPECT_EQ(CodeOf(configuration(2)), 1);
    EXPECT_TRUE(configuration(2)["configuration"].IsNull());

    Files::Write(folder / "ab-tests.json", R"([{"_id":"a","definitionHash":"x"},{"_id":"b","definitionHash":"y"}])");
    const Json tests = device.Ask(*peer, "/game/v1/ab-tests/get", {{"supportedHashes", Json::List{"y", "z"}}})["tests"];
    EXPECT_EQ(tests.Write(), R"([{"_id":"b","definitionHash":"y"}])");
    EXPECT_EQ(CodeOf(device.Ask(*peer, "/team/v1/join/get")), 0) << "nobody has built this service yet";
}

TEST_F(PeerTest, KeepsABackupThatIsSigned) {
    const auto send = [&](const std::string& game, const std::string& packed) {
        const Json isSigned(
            JsonTable{{"deviceUid", "dev"}, {"game", "dabbleroo"}, {"userSettings", Codecs::ToBase64(packed)}});
        const std::string signature =
            Codecs::ToHex(Codecs::HmacSha256(constants.at("HMAC_SIGNATURE_SECRET"), isSigned.Write()));
        const auto exchange = Await(HttpClient::Send(
            {.url = peer->Url("/backup/save"),
             .headers = {{"x-vantrel-backup-signature", signature}},
             .form = {{"deviceUid", "dev"}, {"game", game}},
             .file = HttpRequest::File{"userSettings", "userSettings.gzip", "application/gzip", packed}}));
        return CodeOf(Json::Parse(exchange->Body()));
    };
    EXPECT_EQ(send("dabbleroo", Codecs::Gzip(R"({"a":1})")), 0);
    EXPECT_EQ(send("dabbleroo", "\x1f\x8b"), 10) << "signed rightly, but nothing in it";
    EXPECT_EQ(send("other", Codecs::Gzip("{}")), 10);
    peer->Edit([](Json& kept) { EXPECT_EQ(kept["backups"]["dev"].Write(), R"({"a":1})"); });
}

namespace {

std::map<std::string, std::int64_t> SumsOf(const Json& answer) {
    std::map<std::string, std::int64_t> sums;
    for (const Json& entry : *answer["entries"].AsList()) {
        std::int64_t& sum = sums[entry["userId"].ToText() + entry["deviceId"].ToText()];
        for (const auto& [level, score] : *entry["scores"].AsTable()) sum += *score.AsInteger();
    }
    return sums;
}

}  // namespace

TEST_F(PeerTest, SeatsPlayersAmongOthersWhoPlayOn) {
    Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    Files::Write(folder / "tournament.json", R"({"closesIn": 600, "endsIn": 1000})");
    const std::string path = "/game/v1/tournament/";
    Device phone{.uid = "phone"}, tablet{.uid = "tablet"};
    phone.Register(*peer), tablet.Register(*peer);
    const Json nobody = phone.Ask(*peer, path + "status");
    EXPECT_EQ(nobody["tournamentId"].AsInteger(), 0);
    EXPECT_EQ(nobody["closes"].AsInteger(), 600);

    const Json joined = phone.Ask(*peer, path + "join", {{"tournamentType", 2}});
    const auto id = *joined["tournamentId"].AsInteger(), period = *joined["periodId"].AsInteger();
    EXPECT_EQ(id / 10'000'000, 2);
    EXPECT_EQ(joined["entries"].AsList()->size(), 50u);
    EXPECT_EQ(SumsOf(joined).size(), 50u) << "all are different ones";
    EXPECT_EQ(phone.Ask(*peer, path + "join", {{"tournamentType", 1}})["tournamentId"].AsInteger(), id);
    const JsonTable reference{{"periodId", period}, {"tournamentId", id}};
    const auto submit = [&](int level, int score) {
        JsonTable body = reference;
        body["score"] = JsonTable{{"leaderboard", level}, {"score", score}};
        return phone.Ask(*peer, path + "submit", body);
    };
    const std::string own = *(*joined["entries"].AsList())[0]["deviceId"].AsText();
    submit(0, 500), submit(1, 300);
    EXPECT_EQ(SumsOf(submit(0, 400))[own], 800) << "the best score of each level";
    EXPECT_EQ(CodeOf(tablet.Ask(*peer, path + "get", reference)), -404);
    EXPECT_EQ(phone.Ask(*peer, path + "present", reference)["presentResult"].AsInteger(), 0);

    const auto before = SumsOf(phone.Ask(*peer, path + "get", reference));
    peer->SetClockOffset(700);
    const auto after = SumsOf(phone.Ask(*peer, path + "get", reference));
    EXPECT_NE(before, after);
    EXPECT_EQ(CodeOf(tablet.Ask(*peer, path + "join", {{"tournamentType", 1}})), -18);

    peer->SetClockOffset(1100);
    EXPECT_EQ(SumsOf(submit(0, 9000))[own], 800) << "too late";
    EXPECT_EQ(tablet.Ask(*peer, path + "status")["periodId"].AsInteger(), period + 1);
    EXPECT_EQ(phone.Ask(*peer, path + "status")["tournamentId"].AsInteger(), id) << "until he has seen how it ended";
    EXPECT_EQ(phone.Ask(*peer, path + "present", reference)["presentResult"].AsInteger(), 1);
    EXPECT_EQ(phone.Ask(*peer, path + "present", reference)["presentResult"].AsInteger(), 2);
    EXPECT_EQ(tablet.Ask(*peer, path + "present", reference)["presentResult"].AsInteger(), -1);
    EXPECT_EQ(phone.Ask(*peer, path + "status")["tournamentId"].AsInteger(), 0);
}

// A game goes on with an event that stands in any of the lists.
TEST_F(PeerTest, SaysNothingOfAnEventThatIsTakenBack) {
    Files::Write(folder / "features.json", R"([{"id": "a", "type": "race"},
        {"id": "b", "type": "race", "isWithdrawn": true}])");
    Device device{.uid = "one"};
    device.Register(*peer);
    const Json answer = device.Ask(*peer, "/game/v1/features/get", {{"acceptedVersions", JsonTable{{"race", 0}}}});
    EXPECT_EQ(answer["available"].AsList()->size(), 1u);
    EXPECT_TRUE(answer["unavailable"].AsList()->empty());
}

// A game ends what is in no list, and never begins it again.
TEST_F(PeerTest, HidesNoEventForAMissingComma) {
    Device device{.uid = "one"};
    device.Register(*peer);
    const auto plan = [&](std::string_view schedule) {
        Files::Write(folder / "features.json", schedule);
        return device.Ask(*peer, "/game/v1/features/get", {{"acceptedVersions", JsonTable{{"race", 0}}}});
    };
    const Log::Capture log;
    EXPECT_EQ(plan(R"([{"id": "a", "type": "race"} {"id": "b", "type": "race"}])")["available"], Json());
    EXPECT_EQ(plan(R"([{"id": "a", "type": "race", "endIn": 60, "endsIn": "soon"}])")["available"].AsList()->size(),
              1u);
    EXPECT_EQ(plan(R"([{"id": "a" "type": "race"}])")["available"].AsList()->size(), 1u);
    EXPECT_TRUE(plan("[]")["available"].AsList()->empty());
    for (const char* told : {"features.json can't be read", "did you mean 'endsIn'?", "seconds as 'endsIn'"})
        EXPECT_NE(log.Text().find(told), std::string::npos) << told << " isn't in " << log.Text();
}

TEST_F(PeerTest, KeepsScoresOfScheduledTournaments) {
    Files::Write(folder / "features.json",
                 R"([{"id": "stars-1", "type": "star-tournament", "startsIn": -60, "endsIn": 1000}])");
    const std::string path = "/game/v1/generic-tournament/";
    const JsonTable stars{{"featureId", "stars-1"}};
    Device device{.uid = "one"};
    device.Register(*peer);
    EXPECT_EQ(CodeOf(device.Ask(*peer, path + "join", {{"featureId", "nothing"}})), -404);
    JsonTable body = stars;
    body["score"] = JsonTable{{"stars", 0}, {"maxLevel", 37}};
    EXPECT_EQ(CodeOf(device.Ask(*peer, path + "join", body)), 0);
    for (const int level : {38, 36}) {
        body["score"] = JsonTable{{"stars", 2}, {"maxLevel", level}};
        device.Ask(*peer, path + "submit", body);
    }
    const Json status = device.Ask(*peer, path + "status", stars);
    EXPECT_EQ(status["entry"]["score"].Write(), R"({"maxLevel":38,"stars":4})");
    EXPECT_EQ((*status["competitors"]["entries"].AsList())[0].Write(), status["entry"].Write());
    EXPECT_EQ(CodeOf(device.Ask(*peer, path + "get-past-unclaimed", {{"kind", "star-tournament"}})), 1);

    peer->SetClockOffset(1100);
    EXPECT_EQ(device.Ask(*peer, path + "get-past-unclaimed", {{"kind", "star-tournament"}})["featureId"].ToText(),
              "stars-1");
    EXPECT_EQ(device.Ask(*peer, path + "present", stars)["presentResult"].AsInteger(), 1);
    EXPECT_EQ(CodeOf(device.Ask(*peer, path + "get-past-unclaimed", {{"kind", "star-tournament"}})), 1);
}
