// The services to which the game reports: collectors of events and of their counts, the crash service, and the links of
// advertisements.
#include "base/DateTime.h"
#include "base/Text.h"
#include "peer/Services.h"
#include "runtime/Codecs.h"

namespace {

enum Code {
    Accepted = 0,
    MissingBody = -1,
    InvalidAppId = -2,
    MissingHeaders = -3,
    InvalidSecretId = -4,
    InvalidSignature = -5
};

// Returns whether the message is new. The game may end after the peer took a message and before the game knows, and
// then sends the same one again.
bool IsNew(Json& kept, const std::string& id) {
    Json& known = TableIn(TableIn(kept, "reports"), "known");
    if (known.AsTable()->Contains(id)) return false;
    known.Set(id, true);
    return true;
}

// Adds up what the peer received, and what the game says it has sent. Both sums are equal once the game has nothing
// left to send.
void Add(Json& kept, std::string_view list, const std::string& kind, int count) {
    Json& sums = TableIn(TableIn(kept, "reports"), list);
    sums.Set(kind, static_cast<int>(sums[kind].AsInteger().value_or(0)) + count);
}

int CheckSignature(const PeerRequest& request, const ConstantsProvider::Constants& game) {
    if (request.body.empty()) return MissingBody;
    if (!request.path.ends_with("/" + game.at("VANTREL_ANALYTICS_APP_ID"))) return InvalidAppId;
    for (const char* name : {"content-type", "x-vantrel-install-id", "x-vantrel-analytics-secret-id",
                             "x-vantrel-analytics-signature", "x-vantrel-analytics-bundle-identifier",
                             "x-vantrel-analytics-app-version-name", "x-vantrel-analytics-app-version-code"}) {
        if (request.Header(name).empty()) return MissingHeaders;
    }
    if (request.Header("x-vantrel-analytics-secret-id") != "vantrel") return InvalidSecretId;
    const std::string signature = Codecs::ToHex(Codecs::HmacSha256(game.at("ANALYTICS_SECRET"), request.body));
    return request.Header("x-vantrel-analytics-signature") == signature ? Accepted : InvalidSignature;
}

int TakeEvents(const PeerRequest& request, Json& kept, const std::string& storeKey) {
    const Json body = Json::Parse(request.body);
    const Json::List* events = body["eventList"].AsList();
    if (!events) return MissingBody;
    if (!request.isServed || !IsNew(kept, Codecs::ToHex(Codecs::Sha1(request.body)))) return Accepted;
    for (const Json& event : *events) {
        const DateTime time = DateTime::FromUnixSeconds(event["eventTimestamp"].AsNumber().value_or(0));
        Add(kept, "received",
            fmt::format("{}|{}|{}|{}|{}", event["eventSchemaHash"].ToText(), event["eventName"].ToText(),
                        event["versionCode"].ToText(), event["versionName"].ToText(), time.Format("yyyy-MM-dd")),
            1);
        if (event["eventName"].ToText() == "unvalidatedTransaction") CheckTransaction(event, storeKey, kept);
    }
    return Accepted;
}

int TakeCounts(const PeerRequest& request, Json& kept) {
    const Json package = Json::Parse(request.body);
    const Json::List* counts = package["eventCounts"].AsList();
    if (!counts) return MissingBody;
    if (!request.isServed || !IsNew(kept, package["packageId"].ToText())) return Accepted;
    for (const Json& count : *counts) {
        Add(kept, "counted",
            fmt::format("{}|{}|{}|{}|{}", count["eventSchemaHash"].ToText(), count["eventName"].ToText(),
                        package["versionCode"].ToText(), package["versionName"].ToText(),
                        package["eventDate"].ToText()),
            static_cast<int>(count["eventCount"].AsInteger().value_or(0)));
    }
    return Accepted;
}

// The two parts of a crash log belong together.
int TakeCrashLog(const PeerRequest& request, Json& kept) {
    if (request.Header("app-secret").empty() || request.Header("install-id").empty()) return 401;
    const Json crashLog = Json::Parse(request.body);
    const Json::List* logs = crashLog["logs"].AsList();
    if (!logs || logs->size() != 2 || (*logs)[1]["errorId"] != (*logs)[0]["id"]) return 400;
    if (request.isServed && IsNew(kept, (*logs)[0]["id"].ToText())) Add(kept, "crashes", "all", 1);
    return 200;
}

// "/click/APP/LINK?_smtype=3&...", each parameter once.
int TakeLink(const PeerRequest& request) {
    std::map<std::string_view, int> names;
    for (const std::string_view parameter : Text::Split(request.query, '&')) {
        if (++names[parameter.substr(0, parameter.find('='))] > 1) return 400;
    }
    return Text::Split(request.path, '/').size() == 4 && names.contains("_smtype") ? 200 : 404;
}

}  // namespace

void AddReports(PeerServices& services) {
    services.addresses["ANALYTICS_HOSTS"] = "https://127.0.0.1:PORT https://localhost:PORT";
    services.addresses["CRASH_SERVICE_URL"] = "https://127.0.0.1:PORT";
    services.addresses["ATTRIBUTION_CLICK_HOST"] = "https://127.0.0.1:PORT/click";
    services.addresses["ATTRIBUTION_IMPRESSION_HOST"] = "https://127.0.0.1:PORT/impression";

    const auto takeSigned = [game = services.game](std::function<int(const PeerRequest&, Json&)> take) {
        return [game, take = std::move(take)](const PeerRequest& request, Json& kept) -> PeerAnswer {
            const int problem = CheckSignature(request, game);
            return {.body = JsonTable{{"rc", problem ? problem : take(request, kept)}}};
        };
    };
    services.On("/collect/v4/",
                takeSigned([key = services.game["ANDROID_PUBLIC_KEY"]](const PeerRequest& request, Json& kept) {
                    return TakeEvents(request, kept, key);
                }));
    services.On("/count/v2/", takeSigned(&TakeCounts));
    services.On("/logs", [](const PeerRequest& request, Json& kept) -> PeerAnswer {
        return {.status = TakeCrashLog(request, kept)};
    });
    // Such a link leads on to the store's own program, which only phones have.
    for (const char* path : {"/click/", "/impression/"})
        services.On(path, [](const PeerRequest& request, Json&) -> PeerAnswer {
            const int status = TakeLink(request);
            if (status != 200) return {.status = status};
            return {.status = 302, .headers = {{"Location", "store://game?referrer=a%26b"}}};
        });
}
