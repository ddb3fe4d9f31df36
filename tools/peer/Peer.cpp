#include "peer/Peer.h"

#include <chrono>
#include <fstream>

#include "base/Text.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"
#include "runtime/JsonSerializer.h"
#include "runtime/Random.h"

namespace {

constexpr std::size_t longestBody = 4000;  // the record of requests keeps so much of a body that is no JSON

PeerRequest Parse(const std::string& text) {
    PeerRequest request;
    const auto end = text.find("\r\n\r\n");
    request.body = text.substr(end + 4);
    for (const std::string_view line : Text::Split(std::string_view(text).substr(0, end), '\n')) {
        if (request.method.empty()) {
            const auto words = Text::Split(line, ' ');
            if (words.size() != 3) break;
            request.method = words[0];
            const auto question = std::min(words[1].find('?'), words[1].size());
            request.path = words[1].substr(0, question);
            request.query = words[1].substr(std::min(question + 1, words[1].size()));
        } else if (const auto colon = line.find(':'); colon != std::string_view::npos) {
            request.headers[Text::ToLower(line.substr(0, colon))] = Text::Trim(line.substr(colon + 1));
        }
    }
    return request;
}

// Removes the tokens, so that whoever reads the recording can't sign in with them.
std::string WithoutTokens(std::string line) {
    for (const std::string_view name : {"access_token=", R"("accessToken":")", R"("token":")"}) {
        for (auto found = line.find(name); found != std::string::npos; found = line.find(name, found + name.size())) {
            const auto begin = found + name.size();
            line.replace(begin, std::min(line.find_first_of("&\"\\", begin), line.size()) - begin, "(hidden)");
        }
    }
    return line;
}

std::string InPieces(std::string_view body) {
    constexpr std::size_t longest = 1000;
    std::string pieces;
    for (; !body.empty(); body.remove_prefix(std::min(longest, body.size()))) {
        const std::string_view piece = body.substr(0, longest);
        pieces += fmt::format("{:x}\r\n{}\r\n", piece.size(), piece);
    }
    return pieces + "0\r\n\r\n";
}

}  // namespace

Peer::Peer(std::filesystem::path where, const ConstantsProvider::Constants& constants)
    : folder(std::filesystem::absolute(where)), kept(JsonTable()) {
    std::filesystem::create_directories(folder);
    if (const auto text = Files::Read(folder / "kept.json")) kept = Json::Parse(*text);
    if (!kept.AsTable()) kept = JsonTable();
    services.folder = folder;
    services.game = constants;
    for (const auto add : allServices) add(services);

    const LocalIdentity identity(folder);
    // The peer takes the same port again, so that games that run on while it is started anew find it.
    const int port = static_cast<int>(kept["port"].AsInteger().value_or(0));
    server = std::make_unique<LocalServer>([this](const std::string& text) { return Answer(text); }, &identity, port);
    std::string text =
        fmt::format("# The services that the peer plays.\nTRUSTED_AUTHORITIES {}\n", Certificate().string());
    for (const auto& [name, value] : services.addresses)
        text += fmt::format("{} {}\n", name, Text::Replace(value, "PORT", std::to_string(server->Port())));
    Files::Write(Constants(), text);
    Edit([&](Json& all) { all.Set("port", server->Port()); });
}

Peer::~Peer() {
    {
        const std::lock_guard lock(mutex);
        isEnding = true;
    }
    released.notify_all();
    server.reset();
}

void Peer::Provoke(Trouble trouble) {
    const std::lock_guard lock(mutex);
    troubles.push_back(std::move(trouble));
}

void Peer::Release() {
    {
        const std::lock_guard lock(mutex);
        ++releases;
    }
    released.notify_all();
}

std::vector<Json> Peer::Requests() const {
    const std::lock_guard lock(mutex);
    std::vector<Json> requests;
    for (const std::string_view line : Text::Split(Files::Read(folder / "requests.jsonl").value_or(""), '\n')) {
        if (!line.empty()) requests.push_back(Json::Parse(line));
    }
    return requests;
}

std::vector<std::string> Peer::Paths() const {
    std::vector<std::string> paths;
    for (const Json& request : Requests()) paths.push_back(request["path"].ToText());
    return paths;
}

void Peer::ForgetRequests() {
    const std::lock_guard lock(mutex);
    Files::Delete(folder / "requests.jsonl");
}

void Peer::Edit(const std::function<void(Json& kept)>& change) {
    const std::lock_guard lock(mutex);
    change(kept);
    Save();
}

void Peer::SetClockOffset(std::int64_t seconds) {
    const std::lock_guard lock(mutex);
    services.clockOffset = seconds;
}

void Peer::Save() {
    if (std::string text = kept.Write(true); text != saved) Files::Write(folder / "kept.json", saved = std::move(text));
}

Trouble Peer::TakeTrouble(const std::string& path) {
    const auto file = folder / "trouble.json";
    if (Files::Exists(file)) {
        const Json list = ReadWritten(file);
        for (const Json& entry : list.AsList() ? *list.AsList() : Json::List{list}) {
            if (auto trouble = JsonSerializer::HashtableToObject<Trouble>(entry))
                troubles.push_back(std::move(*trouble));
        }
        Files::Delete(file);
    }
    const auto found = std::ranges::find(troubles, path, &Trouble::path);
    if (found == troubles.end()) return {};
    Trouble trouble = *found;
    if (found->times > 0 && --found->times == 0) troubles.erase(found);
    return trouble;
}

std::string Peer::Answer(const std::string& text) {
    const auto begin = std::chrono::steady_clock::now();
    PeerRequest request = Parse(text);
    std::unique_lock lock(mutex);
    const Trouble trouble = TakeTrouble(request.path);
    request.isServed = trouble.isServed;
    PeerAnswer answer = services.Answer(request, kept);
    answer.body = Copy(answer.body);  // other requests change the kept data while this one waits
    if (const JsonTable* changes = trouble.changes.AsTable()) {
        for (const auto& [path, value] : *changes) {
            if (value.IsNull())
                EraseAt(answer.body, path);
            else
                SetAt(answer.body, path, value);
        }
    }
    Save();
    Record(request, answer);
    const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - begin;
    answer.headers["requestId"] = MakeGuid();
    answer.headers["responseTime"] = std::to_string(std::lround(taken.count()));
    return Finish(std::move(answer), trouble, lock);
}

std::string Peer::Finish(PeerAnswer answer, const Trouble& trouble, std::unique_lock<std::mutex>& lock) {
    if (trouble.delay > 0)
        released.wait_for(lock, std::chrono::duration<float>(trouble.delay), [this] { return isEnding; });
    if (trouble.ending == Trouble::Ending::Held)
        released.wait(lock, [this, before = releases] { return isEnding || releases != before; });
    if (trouble.ending == Trouble::Ending::Silent) return {};
    if (trouble.ending == Trouble::Ending::Cut)
        return "HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\n{\"returnCode\":0";

    // Documents go out packed and in pieces, files as they are.
    const bool isPacked = !answer.file && !trouble.body && !answer.body.IsNull();
    if (!answer.file) answer.file = answer.body.IsNull() ? "" : answer.body.Write();
    std::string body = trouble.body.value_or(std::move(*answer.file));
    if (isPacked) body = InPieces(Codecs::Gzip(body));
    std::string text = fmt::format("HTTP/1.1 {} As told\r\nConnection: keep-alive\r\n{}\r\n",
                                   trouble.status == 200 ? answer.status : trouble.status,
                                   isPacked ? "Content-Encoding: gzip\r\nTransfer-Encoding: chunked"
                                            : fmt::format("Content-Length: {}", body.size()));
    answer.headers.insert(trouble.headers.begin(), trouble.headers.end());
    for (const auto& [name, value] : answer.headers) {
        if (name != trouble.withoutHeader) text += fmt::format("{}: {}\r\n", name, value);
    }
    return text + "\r\n" + body;
}

void Peer::Record(const PeerRequest& request, const PeerAnswer& answer) const {
    JsonTable headers;
    for (const auto& [name, value] : request.headers) headers[name] = value;
    const Json body = Json::Parse(request.body.starts_with('{') ? request.body : "");
    const Json line(JsonTable{{"method", request.method},
                              {"path", request.path},
                              {"query", request.query},
                              {"headers", std::move(headers)},
                              {"body", body.IsNull() ? Json(Text::Mend(request.body.substr(0, longestBody))) : body},
                              {"status", answer.status},
                              {"returnCode", answer.body["returnCode"]}});
    std::ofstream(folder / "requests.jsonl", std::ios::app) << WithoutTokens(line.Write()) << '\n';
}
