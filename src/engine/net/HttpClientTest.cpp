#include "engine/net/HttpClient.h"

#include <gtest/gtest.h>

#include <set>
#include <thread>

#include "server/LocalServer.h"

namespace {

std::string Reply(const std::string& status, const std::string& body, const std::string& headers = {}) {
    return fmt::format("HTTP/1.1 {}\r\nConnection: close\r\nContent-Length: {}\r\n{}\r\n{}", status, body.size(),
                       headers, body);
}

std::shared_ptr<HttpExchange> Exchange(HttpRequest request) {
    auto exchange = HttpClient::Send(std::move(request));
    while (!exchange->IsDone()) HttpClient::AwaitAnswers();
    return exchange;
}

}  // namespace

TEST(HttpClient, SendsWhatItIsToldTo) {
    std::string heard;
    const LocalServer server([&](const std::string& request) { return heard = request, Reply("200 OK", "fine"); });

    auto exchange = Exchange({.url = server.Url("/a?b=c"), .headers = {{"X-Sign", "me"}, {"X-Empty", ""}}});
    EXPECT_EQ(exchange->Error(), "");
    EXPECT_EQ(exchange->Body(), "fine");
    EXPECT_EQ(exchange->Progress(), 1);
    EXPECT_TRUE(heard.starts_with("GET /a?b=c HTTP/1.1\r\n"));
    EXPECT_NE(heard.find("X-Sign: me\r\nX-Empty:\r\n"), std::string::npos) << heard;

    Exchange({.url = server.Url(), .headers = {{"Content-Type", "application/json"}}, .text = "{\"ä\":1}"});
    EXPECT_TRUE(heard.starts_with("POST ") && heard.ends_with("\r\n\r\n{\"ä\":1}")) << heard;
    Exchange({.url = server.Url(), .text = ""});
    EXPECT_TRUE(heard.starts_with("POST ")) << heard;
    Exchange({.url = server.Url(), .form = {{"a b", "1&2"}, {"c", ""}}});
    EXPECT_TRUE(heard.ends_with("\r\n\r\na%20b=1%262&c=")) << heard;

    Exchange({.url = server.Url(),
              .form = {{"id", "7"}},
              .file = HttpRequest::File{"picture", "cat.png", "image/png", std::string("\0\1", 2)}});
    const auto id = heard.find("name=\"id\"\r\n\r\n7\r\n"),
               picture = heard.find("name=\"picture\"; filename=\"cat.png\"\r\nContent-Type: image/png\r\n\r\n" +
                                    std::string("\0\1", 2));
    EXPECT_TRUE(id < picture && picture != std::string::npos) << heard;
}

TEST(HttpClient, KeepsTheAnswerOfAnErrorReadable) {
    const LocalServer server([](const std::string& request) {
        if (request.starts_with("GET /moved")) return Reply("302 Found", "", "Location: /there\r\nX-Old: 1\r\n");
        return Reply("401 Unauthorized", "why", "WWW-Authenticate: token\r\n");
    });
    const auto exchange = Exchange({.url = server.Url("/moved")});
    EXPECT_EQ(exchange->Error(), "HTTP status 401");
    EXPECT_EQ(exchange->Status(), 401);
    EXPECT_EQ(exchange->Body(), "why");
    EXPECT_EQ(exchange->Header("WWW-AUTHENTICATE"), "token");
    EXPECT_FALSE(exchange->Header("X-Old"));
}

TEST(HttpClient, AsksTheSameWhereAServiceHasMoved) {
    std::string heard, status, place;
    const LocalServer next([&](const std::string& request) { return heard = request, Reply("200 OK", "fine"); });
    const LocalIdentity identity;
    const auto file = std::filesystem::path(testing::TempDir()) / "authority.pem";
    identity.Save(file);
    HttpClient::TrustAlso(file);
    const auto lead = [&](const std::string&) { return Reply(status, "<html>", "Location: " + place + "\r\n"); };
    const LocalServer plain(lead), encrypted(lead, &identity);
    for (const char* code : {"301 Moved", "302 Found", "307 Moved", "308 Moved"}) {
        status = code, place = next.Url("/there");
        const auto exchange = Exchange({.url = plain.Url(), .headers = {{"X-Sign", "me"}}, .text = "content"});
        EXPECT_EQ(exchange->Body(), "fine") << code;
        EXPECT_TRUE(heard.starts_with("POST /there") && heard.contains("X-Sign: me") && heard.ends_with("content"))
            << code << " " << heard;

        heard.clear();
        EXPECT_NE(Exchange({.url = encrypted.Url(), .text = "secret"})->Error(), "") << code;
        EXPECT_EQ(heard, "") << "it would have been sent in the clear";
        place = plain.Url("/round");
        EXPECT_NE(Exchange({.url = plain.Url(), .text = "content"})->Error(), "") << "without an end";
    }
    HttpClient::TrustAlso("");
}

TEST(HttpClient, TellsHowLongAnAnswerHasWaitedWhateverTheDate) {
    const LocalServer server([](const std::string&) { return Reply("200 OK", "now"); });
    const auto exchange = Exchange({.url = server.Url()});
    SystemClock::Set(std::chrono::days(7));
    SystemClock::LetPass(std::chrono::minutes(5));
    EXPECT_NEAR(static_cast<double>(exchange->Waited().count()), 300, 5);
}

// Routers forget connections that are silent for long: nothing comes back on them, not even an error.
TEST(HttpClient, TakesNewConnectionsOnceTheComputerHasSlept) {
    HttpClient::SetPatience(15, 1);
    std::set<std::thread::id> connections;
    const LocalServer server([&](const std::string&) {
        return connections.insert(std::this_thread::get_id()).second
                   ? std::string("HTTP/1.1 200 OK\r\nConnection: keep-alive\r\nContent-Length: 0\r\n\r\n")
                   : std::string();
    });
    EXPECT_EQ(Exchange({.url = server.Url()})->Error(), "");
    SystemClock::LetPass(std::chrono::hours(8));
    EXPECT_EQ(Exchange({.url = server.Url()})->Error(), "");
    HttpClient::SetPatience(15, 30);
}

TEST(HttpClient, EndsWhatCannotEndWell) {
    HttpClient::SetPatience(15, 1);
    const LocalServer silent([](const std::string&) { return std::string(); });
    const LocalServer cut(
        [](const std::string&) { return std::string("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf"); });
    const LocalServer large([](const std::string&) { return Reply("200 OK", std::string(1000, 'x')); });
    const HttpRequest bad[] = {{.url = silent.Url()},
                               {.url = cut.Url()},
                               {.url = large.Url(), .largestAnswer = 999},
                               {.url = "http://127.0.0.1:1/"},
                               {.url = "file:///etc/passwd"},
                               {.url = "nonsense://"},
                               {.url = large.Url(), .headers = {{"X-Name", "a\r\nX-Admin: 1"}}}};
    for (const HttpRequest& request : bad) EXPECT_NE(Exchange(request)->Error(), "") << request.url;
    HttpClient::SetPatience(15, 30);
}

TEST(HttpClient, TrustsOnlyWhomItKnows) {
    const LocalIdentity identity;
    const auto file = std::filesystem::path(testing::TempDir()) / "authority.pem";
    identity.Save(file);
    const LocalServer server([](const std::string&) { return Reply("200 OK", "secret"); }, &identity);
    const auto refused = Exchange({.url = server.Url()});
    EXPECT_NE(refused->Error(), "");
    EXPECT_EQ(refused->Body(), "");
    HttpClient::TrustAlso(file);
    EXPECT_EQ(Exchange({.url = server.Url()})->Body(), "secret");
    HttpClient::TrustAlso("");
}
