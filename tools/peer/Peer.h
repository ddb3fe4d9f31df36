#pragma once

#include <condition_variable>
#include <filesystem>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "boot/ConstantsProvider.h"
#include "peer/Services.h"
#include "server/LocalServer.h"

// What becomes of the next requests to a path, in place of what should. `trouble.json` in the peer's folder may hold a
// list of these too; the peer takes it when the next request arrives.
struct Trouble {
    enum class Ending { Answered, Held, Cut, Silent };

    std::string path;
    int times = 1;  // -1: for ever
    // False: the peer checks the request but doesn't carry it out, and only the members below make up the answer.
    bool isServed = true;
    Json changes;  // of the answer, by paths such as "userSettings.version"; null takes the member out
    std::optional<std::string> body;  // a text in place of the answer
    int status = 200;
    std::string withoutHeader;
    std::map<std::string, std::string> headers;  // besides those of the answer
    float delay = 0;                             // in seconds
    Ending ending = Ending::Answered;            // `Held`: until Peer::Release()

    static void Describe(auto& type) {
        type.Json("path", &Trouble::path).Json("times", &Trouble::times).Json("isServed", &Trouble::isServed);
        type.Json("changes", &Trouble::changes).Json("body", &Trouble::body).Json("status", &Trouble::status);
        type.Json("withoutHeader", &Trouble::withoutHeader).Json("headers", &Trouble::headers);
        type.Json("delay", &Trouble::delay);
        type.Json("ending", &Trouble::ending);
    }
    static Trouble Refusal(std::string path, int returnCode, std::string errorInfo = "as told", int times = 1) {
        return {.path = std::move(path),
                .times = times,
                .isServed = false,
                .changes = JsonTable{{"returnCode", returnCode}, {"errorInfo", std::move(errorInfo)}}};
    }
};

// Plays all services that the game speaks with, on this computer: with real encryption, and as strict as they are.
//
// Its folder holds `constants.txt`, with which the game finds it; `kept.json`, all that the services remember; and
// `requests.jsonl`, a line for each request that was heard. It holds personal data.
class Peer {
public:
    // The game's constants hold the secrets that the game and its services share.
    Peer(std::filesystem::path folder, const ConstantsProvider::Constants& constants);
    ~Peer();

    std::string Url(const std::string& path = "/") const { return server->Url(path); }
    const std::filesystem::path& Folder() const { return folder; }
    std::filesystem::path Constants() const { return folder / "constants.txt"; }
    std::filesystem::path Certificate() const { return folder / "certificate.pem"; }

    void Provoke(Trouble trouble);
    void Release();  // the answers that are held

    // Returns the requests in the order in which they were served. Each has "path", "headers", "body" and "returnCode",
    // as in the file.
    std::vector<Json> Requests() const;
    std::vector<std::string> Paths() const;
    void ForgetRequests();
    // Changes the kept data, as another device would.
    void Edit(const std::function<void(Json& kept)>& change);
    void SetClockOffset(std::int64_t seconds);  // by how much the backend's clock is ahead of this computer's

private:
    std::string Answer(const std::string& text);
    std::string Finish(PeerAnswer answer, const Trouble& trouble, std::unique_lock<std::mutex>& lock);
    Trouble TakeTrouble(const std::string& path);
    void Record(const PeerRequest& request, const PeerAnswer& answer) const;
    void Save();

    const std::filesystem::path folder;
    PeerServices services;
    mutable std::mutex mutex;  // the peer serves one request at a time; only the delays of answers overlap
    std::condition_variable released;
    int releases = 0;
    bool isEnding = false;
    Json kept;
    std::string saved;
    std::vector<Trouble> troubles;
    std::unique_ptr<LocalServer> server;
};
