#include "Reports.h"

#include "base/DateTime.h"
#include "base/Text.h"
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

const char* const signedHeaders[] = {"content-type",
                                     "x-vantrel-install-id",
                                     "x-vantrel-analytics-secret-id",
                                     "x-vantrel-analytics-signature",
                                     "x-vantrel-analytics-bundle-identifier",
                                     "x-vantrel-analytics-app-version-name",
                                     "x-vantrel-analytics-app-version-code"};

std::string HeaderOf(const ReportServices::Request& request, const std::string& name) {
    const auto found = request.headers.find(name);
    return found == request.headers.end() ? std::string() : found->second;
}

// What is counted together.
std::string KindOf(const Json& event) {
    const auto day = DateTime::FromUnixSeconds(event["eventTimestamp"].AsNumber().value_or(0)).Format("yyyy-MM-dd");
    return fmt::format("{}|{}|{}|{}|{}", event["eventSchemaHash"].ToText(), event["eventName"].ToText(),
                       event["versionCode"].ToText(), event["versionName"].ToText(), day);
}

}  // namespace

std::optional<ReportServices::Answer> ReportServices::Take(const Request& request) {
    const bool isPost = request.method == "POST";
    const auto answerWith = [](int code) { return Answer{200, fmt::format(R"({{"rc":{}}})", code)}; };
    if (isPost && request.target.starts_with("/collect/v4/")) return answerWith(TakeEvents(request));
    if (isPost && request.target.starts_with("/count/v2/")) return answerWith(TakeCounts(request));
    if (isPost && request.target.starts_with("/logs?")) return Answer{TakeCrashLog(request), ""};
    if (!isPost && request.target.contains("?_smtype=3")) return Answer{TakeLink(request.target), ""};
    return std::nullopt;
}

int ReportServices::CheckSignature(const Request& request) const {
    if (request.body.empty()) return MissingBody;
    if (!request.target.ends_with("/dabbleroo")) return InvalidAppId;
    for (const char* name : signedHeaders) {
        if (HeaderOf(request, name).empty()) return MissingHeaders;
    }
    if (HeaderOf(request, "x-vantrel-analytics-secret-id") != "vantrel") return InvalidSecretId;
    const std::string signature = Codecs::ToHex(Codecs::HmacSha256(secret, request.body));
    return HeaderOf(request, "x-vantrel-analytics-signature") == signature ? Accepted : InvalidSignature;
}

int ReportServices::TakeEvents(const Request& request) {
    if (const int problem = CheckSignature(request)) return problem;
    const Json body = Json::Parse(request.body);
    const Json::List* list = body["eventList"].AsList();
    if (!list) return MissingBody;
    if (!known.insert(request.body).second) return Accepted;
    for (const Json& event : *list) {
        events.push_back(event);
        ++received[KindOf(event)];
    }
    return Accepted;
}

int ReportServices::TakeCounts(const Request& request) {
    if (const int problem = CheckSignature(request)) return problem;
    const Json package = Json::Parse(request.body);
    const Json::List* counts = package["eventCounts"].AsList();
    if (!counts) return MissingBody;
    if (!known.insert(package["packageId"].ToText()).second) return Accepted;
    for (const Json& count : *counts) {
        counted[fmt::format("{}|{}|{}|{}|{}", count["eventSchemaHash"].ToText(), count["eventName"].ToText(),
                            package["versionCode"].ToText(), package["versionName"].ToText(),
                            package["eventDate"].ToText())] +=
            static_cast<int>(count["eventCount"].AsInteger().value_or(0));
    }
    return Accepted;
}

// The two parts of a crash log belong together.
int ReportServices::TakeCrashLog(const Request& request) {
    if (HeaderOf(request, "app-secret").empty() || HeaderOf(request, "install-id").empty()) return 401;
    const Json crashLog = Json::Parse(request.body);
    const Json::List* logs = crashLog["logs"].AsList();
    if (!logs || logs->size() != 2 || (*logs)[1]["errorId"] != (*logs)[0]["id"]) return 400;
    if (known.insert((*logs)[0]["id"].ToText()).second) crashLogs.push_back(crashLog);
    return 200;
}

int ReportServices::TakeLink(const std::string& target) {
    const auto question = target.find('?');
    std::set<std::string_view> names;
    for (const std::string_view parameter : Text::Split(std::string_view(target).substr(question + 1), '&')) {
        if (!names.insert(parameter.substr(0, parameter.find('='))).second) return 400;
    }
    if (Text::Split(std::string_view(target).substr(0, question), '/').size() != 3) return 404;
    links.push_back(target);
    return 200;
}
