#include "peer/Peer.h"

#include <gtest/gtest.h>

#include <chrono>

#include "engine/net/HttpClient.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"
#include "runtime/JsonSerializer.h"

namespace {

const ConstantsProvider::Constants constants{{"SHARED_GAME_SECRET", "00000000-0000-0000-0000-000000000000"},
                                             {"HMAC_SIGNATURE_SECRET", "00000000-0000-0000-0000-000000000000"},
                                             {"GAME_ID", "dabbleroo"}};

std::shared_ptr<HttpExchange> Await(std::shared_ptr<HttpExchange> exchange) {
    for (int i = 0; i < 4000 && !exchange->IsDone(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(5));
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
    // With the second attempt that a new nonce calls for.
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
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("dabbleroo-peer-" + std::to_string(getpid()));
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
    ~PeerTest() override {
        peer.reset();
        HttpClient::TrustAlso("");
        Files::Delete(folder);
    }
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

    // One answer is held, and others overtake it.
    Files::Write(folder / "trouble.json", R"([{"path":"/game/v3/configuration/get","ending":"Held"}])");
    const auto held = device.Send(*peer, path, {});
    while (peer->Requests().size() < 8) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_EQ(Json::Parse(ask()->Body())["configuration"]["A"]["x"], Json(1.0));
    EXPECT_FALSE(held->IsDone());
    peer->Release();
    EXPECT_EQ(Await(held)->Error(), "");
    peer->Provoke({.path = path, .ending = Trouble::Ending::Silent});
    const auto silent = device.Send(*peer, path, {});
    while (peer->Requests().size() < 10) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    peer.reset();  // ends whatever still waits
    EXPECT_NE(Await(silent)->Error(), "");
}
