#include "engine/net/HttpClient.h"

#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <thread>

namespace {

using Answer = std::function<std::string(const std::string& request)>;

// A certificate for this computer, signed by itself.
struct Identity {
    std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key{EVP_EC_gen("P-256"), &EVP_PKEY_free};
    std::unique_ptr<X509, decltype(&X509_free)> certificate{X509_new(), &X509_free};

    Identity() {
        X509* const x509 = certificate.get();
        X509_set_version(x509, 2);
        ASN1_INTEGER_set(X509_get_serialNumber(x509), 1);
        X509_gmtime_adj(X509_getm_notBefore(x509), -3600);
        X509_gmtime_adj(X509_getm_notAfter(x509), 3600);
        X509_set_pubkey(x509, key.get());
        X509_NAME_add_entry_by_txt(X509_get_subject_name(x509), "CN", MBSTRING_ASC,
                                   reinterpret_cast<const unsigned char*>("test"), -1, -1, 0);
        X509_set_issuer_name(x509, X509_get_subject_name(x509));
        X509_EXTENSION* address = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1");
        X509_add_ext(x509, address, -1);
        X509_EXTENSION_free(address);
        X509_sign(x509, key.get(), EVP_sha256());
    }
    void Save(const std::filesystem::path& file) const {
        std::unique_ptr<FILE, decltype(&std::fclose)> stream(std::fopen(file.c_str(), "w"), &std::fclose);
        PEM_write_X509(stream.get(), certificate.get());
    }
};

// Takes one request after another and answers each as the test says; an empty answer keeps the client waiting.
class Server {
public:
    explicit Server(Answer answer, const Identity* identity = nullptr) : answer(std::move(answer)) {
        if (identity) {
            tls.reset(SSL_CTX_new(TLS_server_method()));
            SSL_CTX_use_certificate(tls.get(), identity->certificate.get());
            SSL_CTX_use_PrivateKey(tls.get(), identity->key.get());
        }
        sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t size = sizeof address;
        bind(listener, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener, 5);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        thread = std::jthread([this] {
            for (int client; (client = accept(listener, nullptr, nullptr)) >= 0; close(client)) Serve(client);
        });
    }
    ~Server() {
        shutdown(listener, SHUT_RDWR);
        thread.join();
        close(listener);
    }
    std::string Url(const std::string& path = "/") const {
        return fmt::format("{}://127.0.0.1:{}{}", tls ? "https" : "http", port, path);
    }

private:
    void Serve(int client) {
        std::unique_ptr<SSL, decltype(&SSL_free)> ssl(tls ? SSL_new(tls.get()) : nullptr, &SSL_free);
        if (ssl) {
            SSL_set_fd(ssl.get(), client);
            if (SSL_accept(ssl.get()) != 1) return;
        }
        std::string request;
        char bytes[4096];
        while (!IsWhole(request)) {
            const auto count =
                ssl ? SSL_read(ssl.get(), bytes, sizeof bytes) : static_cast<int>(recv(client, bytes, sizeof bytes, 0));
            if (count <= 0) return;
            request.append(bytes, static_cast<std::size_t>(count));
        }
        const std::string text = answer(request);
        if (text.empty())
            recv(client, bytes, 1, 0);
        else if (ssl)
            SSL_write(ssl.get(), text.data(), static_cast<int>(text.size()));
        else
            send(client, text.data(), text.size(), MSG_NOSIGNAL);
    }
    static bool IsWhole(const std::string& request) {
        const auto end = request.find("\r\n\r\n");
        if (end == std::string::npos) return false;
        const auto length = request.find("Content-Length: ");
        return length == std::string::npos || request.size() >= end + 4 + std::stoul(request.substr(length + 16));
    }

    Answer answer;
    std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> tls{nullptr, &SSL_CTX_free};
    int listener = socket(AF_INET, SOCK_STREAM, 0);
    int port = 0;
    std::jthread thread;
};

std::string Reply(const std::string& status, const std::string& body, const std::string& headers = {}) {
    return fmt::format("HTTP/1.1 {}\r\nConnection: close\r\nContent-Length: {}\r\n{}\r\n{}", status, body.size(),
                       headers, body);
}

std::shared_ptr<HttpExchange> Exchange(HttpRequest request) {
    auto exchange = HttpClient::Send(std::move(request));
    for (int i = 0; i < 2000 && !exchange->IsDone(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_TRUE(exchange->IsDone());
    return exchange;
}

}  // namespace

TEST(HttpClient, SendsWhatItIsToldTo) {
    std::string heard;
    const Server server([&](const std::string& request) { return heard = request, Reply("200 OK", "fine"); });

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
    const Server server([](const std::string& request) {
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

TEST(HttpClient, EndsWhatCannotEndWell) {
    HttpClient::SetPatience(15, 1);
    const Server silent([](const std::string&) { return std::string(); });
    const Server cut(
        [](const std::string&) { return std::string("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf"); });
    const Server large([](const std::string&) { return Reply("200 OK", std::string(1000, 'x')); });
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
    const Identity identity;
    const auto file = std::filesystem::path(testing::TempDir()) / "authority.pem";
    identity.Save(file);
    const Server server([](const std::string&) { return Reply("200 OK", "secret"); }, &identity);
    const auto refused = Exchange({.url = server.Url()});
    EXPECT_NE(refused->Error(), "");
    EXPECT_EQ(refused->Body(), "");
    HttpClient::TrustAlso(file);
    EXPECT_EQ(Exchange({.url = server.Url()})->Body(), "secret");
    HttpClient::TrustAlso("");
}
