#include "peer/Services.h"

#include <fmt/format.h>

#include "base/DateTime.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "base/Text.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"
#include "runtime/Random.h"

namespace {

enum ReturnCode : int {
    InvalidDevice = -3,
    InvalidUser = -4,
    MissingDevice = -5,
    MissingUser = -6,
    InvalidBody = -7,
    AuthenticationFailed = -10,
    InvalidNonce = -11
};

// Requests may overlap, so the last few nonces of a device are good. Each takes a request once.
class Nonces {
public:
    Nonces(Json& kept, const std::string& deviceUid) : session(IdOf("session", deviceUid)) {
        Json& all = TableIn(kept, "nonces");
        if (!all[deviceUid].AsList()) all.Set(deviceUid, Json::List());
        latest = all[deviceUid].AsList();
    }

    bool Take(const Json& body) {
        if (body["nonceSession"] != Json(session) || !body["cnonce"].AsNumber()) return false;
        for (const Json& nonce : *latest) {
            if (nonce["value"] != body["nonceValue"]) continue;
            Json::List& taken = *nonce["taken"].AsList();
            const auto isThis = [&](const Json& cnonce) { return cnonce.AsNumber() == body["cnonce"].AsNumber(); };
            if (std::ranges::any_of(taken, isThis)) return false;
            taken.push_back(body["cnonce"]);
            return true;
        }
        return false;
    }
    Json Next() {
        const std::string value = MakeGuid();
        latest->push_back(JsonTable{{"value", value}, {"taken", Json::List()}});
        if (latest->size() > mostValid) latest->erase(latest->begin());
        return JsonTable{{"session", session}, {"value", value}};
    }

private:
    static constexpr std::size_t mostValid = 4;

    std::string session;
    Json::List* latest;
};

// The key holds halves of two secrets around the nonce.
std::string Sign(std::string_view secret, std::string_view gameSecret, std::string_view nonce, std::string_view text) {
    const auto half = [](std::string_view whole) { return whole.substr(0, whole.size() / 2); };
    const auto rest = [](std::string_view whole) { return whole.substr(whole.size() / 2); };
    const std::string key =
        fmt::format("{}{}{}{}{}", half(secret), half(gameSecret), nonce, rest(secret), rest(gameSecret));
    return Codecs::ToHex(Codecs::HmacSha256(key, text));
}

}  // namespace

Json ReadWritten(const std::filesystem::path& file) {
    const auto text = Files::Exists(file) ? Files::Read(file) : std::nullopt;
    const Json json = text ? Json::Parse(*text) : Json();
    if (text && json.IsNull()) Log::Error("{} can't be read", file.string());
    return json;
}

Json PeerServices::Schedule() const {
    const std::filesystem::path file = folder / "features.json";
    const Json written = Files::Exists(file) ? ReadWritten(file) : Json(Json::List());
    if (written.AsList())
        lastSchedule = written;
    else if (written.AsTable())
        Log::Error("{} holds no list: put [ ] around it", file.string());
    return lastSchedule;
}

std::string IdOf(std::string_view kind, std::string_view name) {
    return Codecs::ToHex(Codecs::Sha256(fmt::format("{} {}", kind, name))).substr(0, 24);
}

Json Refuse(int returnCode, std::string_view errorInfo) {
    return JsonTable{{"returnCode", returnCode}, {"errorInfo", errorInfo}};
}

Json& TableIn(Json& table, std::string_view member) {
    if (!table[member].AsTable()) table.Set(member, JsonTable());
    return (*table.AsTable())[member];
}

void SetAt(Json& table, std::string_view path, Json value) {
    const auto dot = path.find('.');
    if (dot == std::string_view::npos) {
        table.Set(path, std::move(value));
        return;
    }
    SetAt(TableIn(table, path.substr(0, dot)), path.substr(dot + 1), std::move(value));
}

void EraseAt(Json& table, std::string_view path) {
    const auto dot = path.find('.');
    if (!table.AsTable() || !table.AsTable()->Contains(path.substr(0, dot))) return;
    if (dot == std::string_view::npos)
        table.AsTable()->Erase(path);
    else
        EraseAt((*table.AsTable())[path.substr(0, dot)], path.substr(dot + 1));
}

Json Copy(const Json& value) {
    if (const Json::List* list = value.AsList()) {
        Json::List copy;
        for (const Json& element : *list) copy.push_back(Copy(element));
        return copy;
    }
    const JsonTable* table = value.AsTable();
    if (!table) return value;
    JsonTable copy;
    for (const auto& [key, member] : *table) copy[key] = Copy(member);
    return copy;
}

// The parts of a form by their names.
std::map<std::string, std::string> ReadForm(const PeerRequest& request) {
    std::map<std::string, std::string> parts;
    const std::string type = request.Header("content-type");
    const auto mark = type.find("boundary=");
    if (mark == std::string::npos) return parts;
    const std::string boundary = "--" + type.substr(mark + 9);
    for (auto begin = request.body.find(boundary); begin != std::string::npos;) {
        begin += boundary.size();
        const auto end = request.body.find("\r\n" + boundary, begin);
        if (end == std::string::npos) break;
        const std::string part = request.body.substr(begin, end - begin);
        const auto content = part.find("\r\n\r\n"), name = part.find(" name=\"");
        if (content != std::string::npos && name < content)
            parts[part.substr(name + 7, part.find('"', name + 7) - name - 7)] = part.substr(content + 4);
        begin = end + 2;
    }
    return parts;
}

std::string PeerServices::SecretOf(const std::string& userId) const {
    return Codecs::ToHex(Codecs::HmacSha256(game.at("SHARED_GAME_SECRET"), "user " + userId));
}

void PeerServices::On(const std::string& path, Handler handler) {
    if (!handlers.emplace(path, std::move(handler)).second) Fail("two services answer {}", path);
}

void PeerServices::OnCloud(const std::string& path, Signer signer, CloudHandler handler) {
    const auto answer = [this, signer, handler = std::move(handler)](const PeerRequest& request, Json& kept,
                                                                     std::map<std::string, std::string>& headers) {
        const Json body = Json::Parse(request.body);
        if (!body.AsTable()) return Refuse(InvalidBody, "The body is no JSON object");
        const std::string deviceUid = body["context"]["deviceUid"].ToText();
        if (!body["context"]["deviceUid"].AsText() || deviceUid.empty())
            return Refuse(MissingDevice, "There is no deviceUid in the context");

        // A device may name a user without his signature only while he is signed in on it.
        const Json& claimed = body["context"]["userId"];
        const Json& signedIn = kept["devices"][deviceUid]["userId"];
        const bool isSignedIn = claimed.AsText() && claimed == signedIn && !kept["users"][claimed.ToText()].IsNull();
        if (signer == Signer::User && !claimed.AsText())
            return Refuse(MissingUser, "There is no userId in the context");
        if (signer == Signer::User && !isSignedIn)
            return Refuse(InvalidUser, "This user isn't signed in on the device");
        const std::string userId = isSignedIn ? claimed.ToText() : "";

        const std::string secret = signer == Signer::User ? SecretOf(userId) : deviceUid;
        const std::string signature =
            Sign(secret, game.at("SHARED_GAME_SECRET"), body["nonceValue"].ToText(), request.path + request.body);
        if (!Codecs::AreEqual(signature, request.Header("x-cloud-signature")))
            return Refuse(AuthenticationFailed, "The signature is wrong");

        const bool isKnown =
            request.path == "/devices/v1/create-or-update" || kept["devices"][deviceUid]["uid"] == Json(deviceUid);
        Nonces nonces(kept, deviceUid);
        Json result(JsonTable{});
        if (!nonces.Take(body)) {
            result = Refuse(InvalidNonce, "The nonce is unknown, or was used before");
        } else if (!isKnown) {
            result = Refuse(InvalidDevice, "This device isn't registered");
        } else if (request.isServed) {
            CloudCall call{body, kept, deviceUid, userId, folder, request.Header("host"), Now(), {}};
            result = handler(call);
            headers = std::move(call.headers);
        }
        result.Set("nonce", nonces.Next());
        return result;
    };
    On(path, [this, answer](const PeerRequest& request, Json& kept) {
        PeerAnswer whole;
        whole.body = answer(request, kept, whole.headers);
        const JsonTable envelope{{"returnCode", 0},
                                 {"errorInfo", Json()},
                                 {"time", Now()},
                                 {"metaData", JsonTable{{"abTests", Json::List()}}},
                                 {"server", "eu-1"}};  // the game doesn't know everything that it is told
        for (const auto& [name, value] : envelope) {
            if (!whole.body.AsTable()->Contains(name)) whole.body.Set(name, value);
        }
        return whole;
    });
}

std::int64_t PeerServices::Now() const {
    return static_cast<std::int64_t>(DateTime::UtcNow().ToUnixSeconds()) + clockOffset;
}

PeerAnswer PeerServices::Answer(const PeerRequest& request, Json& kept) const {
    auto found = handlers.find(request.path);
    for (std::size_t end = request.path.rfind('/'); found == handlers.end() && end != std::string::npos && end > 0;
         end = request.path.rfind('/', end - 1))
        found = handlers.find(request.path.substr(0, end + 1));
    if (found == handlers.end()) return {.status = 404};
    return found->second(request, kept);
}
