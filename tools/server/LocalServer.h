// A server on this computer that answers as its owner says: for tests, and for the peer that plays the game's backend.
#pragma once

#include <arpa/inet.h>
#include <fmt/format.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

// A certificate for this computer, signed by itself.
class LocalIdentity {
public:
    LocalIdentity() { Make(); }
    // Loads the identity that the folder holds, or makes a new one there. Clients can trust its certificate.pem.
    explicit LocalIdentity(const std::filesystem::path& folder) {
        using File = std::unique_ptr<FILE, int (*)(FILE*)>;
        if (const File file(std::fopen((folder / "key.pem").c_str(), "r"), &std::fclose); file)
            key.reset(PEM_read_PrivateKey(file.get(), nullptr, nullptr, nullptr));
        if (const File file(std::fopen((folder / "certificate.pem").c_str(), "r"), &std::fclose); file)
            certificate.reset(PEM_read_X509(file.get(), nullptr, nullptr, nullptr));
        if (key && certificate && X509_check_private_key(certificate.get(), key.get()) == 1 &&
            X509_cmp_current_time(X509_get0_notBefore(certificate.get())) < 0 &&  // made while a clock was ahead
            X509_cmp_current_time(X509_get0_notAfter(certificate.get())) > 0)
            return;
        Make();
        if (const File file(std::fopen((folder / "key.pem").c_str(), "w"), &std::fclose); file)
            PEM_write_PrivateKey(file.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr);
        Save(folder / "certificate.pem");
    }

    void Save(const std::filesystem::path& file) const {
        const std::unique_ptr<FILE, int (*)(FILE*)> stream(std::fopen(file.c_str(), "w"), &std::fclose);
        if (stream) PEM_write_X509(stream.get(), certificate.get());
    }

    std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key{nullptr, &EVP_PKEY_free};
    std::unique_ptr<X509, decltype(&X509_free)> certificate{nullptr, &X509_free};

private:
    void Make() {
        constexpr long yearInSeconds = 365 * 24 * 3600;
        key.reset(EVP_EC_gen("P-256"));
        certificate.reset(X509_new());
        X509* const x509 = certificate.get();
        X509_set_version(x509, 2);
        ASN1_INTEGER_set(X509_get_serialNumber(x509), 1);
        X509_gmtime_adj(X509_getm_notBefore(x509), -3600);
        X509_gmtime_adj(X509_getm_notAfter(x509), yearInSeconds);
        X509_set_pubkey(x509, key.get());
        X509_NAME_add_entry_by_txt(X509_get_subject_name(x509), "CN", MBSTRING_ASC,
                                   reinterpret_cast<const unsigned char*>("this computer"), -1, -1, 0);
        X509_set_issuer_name(x509, X509_get_subject_name(x509));
        X509_EXTENSION* const names =
            X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1,DNS:localhost");
        X509_add_ext(x509, names, -1);
        X509_EXTENSION_free(names);
        X509_sign(x509, key.get(), EVP_sha256());
    }
};

// Each connection has a thread of its own, so answers may overlap.
class LocalServer {
public:
    // Gets a request as it came, and returns the answer as it goes out. The connection stays open after an answer with
    // the header "Connection: keep-alive". An empty answer keeps the client waiting until it gives up.
    using Answer = std::function<std::string(const std::string& request)>;

    // Without an identity the server speaks plain HTTP. With port 0, or one that is taken, it uses any free port.
    explicit LocalServer(Answer answer, const LocalIdentity* identity = nullptr, int wantedPort = 0)
        : answer(std::move(answer)) {
        std::signal(SIGPIPE, SIG_IGN);  // a client may leave while the server writes to it
        if (identity) {
            tls.reset(SSL_CTX_new(TLS_server_method()));
            SSL_CTX_use_certificate(tls.get(), identity->certificate.get());
            SSL_CTX_use_PrivateKey(tls.get(), identity->key.get());
        }
        const int yes = 1;
        setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        if (!Bind(wantedPort)) Bind(0);
        listen(listener, 64);
        sockaddr_in address{};
        socklen_t size = sizeof address;
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        thread = std::jthread([this] {
            for (int client; (client = accept(listener, nullptr, nullptr)) >= 0;) Take(client);
        });
    }
    ~LocalServer() {
        isEnding = true;
        shutdown(listener, SHUT_RDWR);
        thread.join();
        close(listener);
        {
            const std::lock_guard lock(mutex);
            for (const Connection& connection : connections) {
                if (connection.socket >= 0) shutdown(connection.socket, SHUT_RDWR);
            }
        }
        connections.clear();  // this waits for the threads of the connections
    }
    LocalServer(const LocalServer&) = delete;
    LocalServer& operator=(const LocalServer&) = delete;

    int Port() const { return port; }
    std::string Url(const std::string& path = "/") const {
        return fmt::format("{}://127.0.0.1:{}{}", tls ? "https" : "http", port, path);
    }

private:
    using Tls = std::unique_ptr<SSL, decltype(&SSL_free)>;
    struct Connection {
        int socket = -1;  // -1 once it has ended
        std::jthread thread;
    };
    static constexpr std::size_t longestRequest = 64 << 20;

    bool Bind(int wanted) {
        const sockaddr_in address{.sin_family = AF_INET,
                                  .sin_port = htons(static_cast<std::uint16_t>(wanted)),
                                  .sin_addr = {htonl(INADDR_LOOPBACK)},
                                  .sin_zero = {}};
        return bind(listener, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
    }

    void Take(int client) {
        const std::lock_guard lock(mutex);
        std::erase_if(connections, [](const Connection& connection) { return connection.socket < 0; });
        Connection& connection = connections.emplace_back(client);
        connection.thread = std::jthread([this, client, &connection] {
            Serve(client);
            const std::lock_guard ending(mutex);
            close(client);
            connection.socket = -1;
        });
    }

    void Serve(int client) {
        const Tls ssl(tls ? SSL_new(tls.get()) : nullptr, &SSL_free);
        if (ssl) {
            SSL_set_fd(ssl.get(), client);
            if (SSL_accept(ssl.get()) != 1) return;
        }
        std::string received;
        while (true) {
            const std::string request = TakeRequest(client, ssl, received);
            // A client whose connection has just ended tries again on another one, which ends in a moment too.
            if (request.empty() || isEnding) return;
            const std::string text = answer(request);
            if (text.empty()) {
                char byte;
                Read(client, ssl, &byte, 1);
                return;
            }
            Write(client, ssl, text);
            if (text.substr(0, text.find("\r\n\r\n")).find("\r\nConnection: keep-alive") == std::string::npos) return;
        }
    }

    // Returns an empty text when the client has gone, or sends something that is no request.
    static std::string TakeRequest(int client, const Tls& ssl, std::string& received) {
        bool wasEncouraged = false;
        while (true) {
            const auto end = received.find("\r\n\r\n");
            if (end != std::string::npos) {
                const std::string_view head = std::string_view(received).substr(0, end);
                const auto length = head.find("\r\nContent-Length: ");
                const std::size_t size =
                    end + 4 +
                    (length == std::string::npos ? 0 : std::strtoul(received.c_str() + length + 18, nullptr, 10));
                if (size > longestRequest) return {};
                if (received.size() >= size) {
                    std::string request = received.substr(0, size);
                    received.erase(0, size);
                    return request;
                }
                // Clients that want to send much ask first whether they may.
                if (!wasEncouraged && head.find("\r\nExpect: 100-continue") != std::string::npos)
                    Write(client, ssl, "HTTP/1.1 100 Continue\r\n\r\n");
                wasEncouraged = true;
            } else if (received.size() > longestRequest) {
                return {};
            }
            char bytes[16384];
            const int count = Read(client, ssl, bytes, sizeof bytes);
            if (count <= 0) return {};
            received.append(bytes, static_cast<std::size_t>(count));
        }
    }

    static int Read(int client, const Tls& ssl, char* bytes, int size) {
        return ssl ? SSL_read(ssl.get(), bytes, size)
                   : static_cast<int>(recv(client, bytes, static_cast<std::size_t>(size), 0));
    }
    static void Write(int client, const Tls& ssl, std::string_view text) {
        while (!text.empty()) {
            const auto count = ssl ? SSL_write(ssl.get(), text.data(), static_cast<int>(text.size()))
                                   : send(client, text.data(), text.size(), 0);
            if (count <= 0) return;
            text.remove_prefix(static_cast<std::size_t>(count));
        }
    }

    Answer answer;
    std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> tls{nullptr, &SSL_CTX_free};
    int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int port = 0;
    std::atomic<bool> isEnding = false;
    std::mutex mutex;
    std::list<Connection> connections;
    std::jthread thread;
};
