#include "accounts/SocialGraph.h"

#include <algorithm>
#include <array>

#include "accounts/FacebookSystemBuilder.h"
#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "platform/ActivityManager.h"
#include "runtime/UrlHelper.h"

namespace {

constexpr std::string_view version = "v2.8";
constexpr std::string_view permissionsAddress = "me/permissions";
constexpr std::string_view userAddress = "me?fields=id,name,first_name,last_name,gender,email";
constexpr std::string_view friendsAddress = "me/friends?fields=id,name,first_name,last_name,gender,installed,email";

// What the game must do after an answer. When several answers differ, the last one in this list wins.
enum class Consequence { None, RefreshPermissions, Logout };

struct Reply {
    std::string error;
    Json body;  // an object, when there is no error
    Consequence consequence = Consequence::None;
    std::optional<std::int64_t> errorCode = {};
};

constexpr int nothingThere = 100;

Consequence ConsequenceOf(const Json& error) {
    const auto code = error["code"].AsInteger();
    if (code == 102 || code == 190) return Consequence::Logout;
    if (code == 10 || (code >= 200 && code < 300)) return Consequence::RefreshPermissions;
    return Consequence::None;
}

Reply JudgeBody(Json body) {
    if (!body.AsTable()) return {.error = "The answer can't be read"};
    const Json& error = body["error"];
    if (error.IsNull()) return {.body = std::move(body)};
    const std::string* message = error["message"].AsText();
    return {.error = message && !message->empty() ? *message : "No error message specified",
            .consequence = ConsequenceOf(error),
            .errorCode = error["code"].AsInteger()};
}

// Gives one reply for each question of a batch.
std::vector<Reply> Judge(const IWebRequest* exchange, std::size_t questions, bool isBatch) {
    const auto forAll = [&](Reply reply) { return std::vector<Reply>(questions, std::move(reply)); };
    if (!exchange) return forAll({.error = "Request Timed Out"});
    if (!exchange->Error().empty()) {
        const std::string reason = Text::ToLower(exchange->Header("WWW-Authenticate").value_or(""));
        return forAll({.error = exchange->Error(),
                       .consequence = reason.contains("invalid_token") ? Consequence::Logout : Consequence::None,
                       .errorCode = Json::Parse(exchange->Text())["error"]["code"].AsInteger()});
    }
    const Json body = Json::Parse(exchange->Text());
    const Json::List* entries = body.AsList();
    if (!isBatch || !entries) return forAll(JudgeBody(body));
    if (entries->size() != questions) return forAll({.error = "Incorrect number of responses"});
    std::vector<Reply> replies;
    for (const Json& entry : *entries) {
        const std::string* text = entry["body"].AsText();
        replies.push_back(JudgeBody(text ? Json::Parse(*text) : Json()));
    }
    return replies;
}

std::vector<std::string> ParsePermissions(const Json& body) {
    std::vector<std::string> granted;
    const Json::List* entries = body["data"].AsList();
    for (const Json& entry : entries ? *entries : Json::List()) {
        const std::string* permission = entry["permission"].AsText();
        if (permission && entry["status"] == Json("granted")) granted.push_back(*permission);
    }
    return granted;
}

std::vector<FacebookUser> ParseFriends(const Json& body) {
    std::vector<FacebookUser> friends;
    const Json::List* entries = body["data"].AsList();
    for (const Json& entry : entries ? *entries : Json::List()) {
        if (auto user = JsonSerializer::HashtableToObject<FacebookUser>(entry); user && !user->Id.empty())
            friends.push_back(std::move(*user));
    }
    return friends;
}

class SocialGraph final : public ISocialGraph, public std::enable_shared_from_this<SocialGraph> {
public:
    SocialGraph(std::shared_ptr<IVantrelRequest> requests, std::shared_ptr<ISocialNetwork> network,
                const std::string& host)
        : requests(std::move(requests)), network(std::move(network)), root(fmt::format("{}/{}/", host, version)) {}

    bool IsSessionValid() const override { return !network->AccessToken().empty(); }

    Routine GetAll(EnumeratorResult<SocialProfileAnswer> answer) override {
        EnumeratorResult<std::vector<Reply>> replies;
        co_yield AskAtOnce({permissionsAddress, userAddress, friendsAddress}, replies);
        const auto failed =
            std::ranges::find_if(replies.value, [](const Reply& reply) { return !reply.error.empty(); });
        if (failed != replies.value.end()) {
            answer.value.error = failed->error;
            co_return;
        }
        answer.value.user = JsonSerializer::HashtableToObject<FacebookUser>(replies.value[1].body);
        answer.value.permissions = ParsePermissions(replies.value[0].body);
        answer.value.friends = ParseFriends(replies.value[2].body);
        if (!answer.value.user || answer.value.user->Id.empty()) answer.value.error = "The answer names nobody";
    }
    Routine GetUserId(EnumeratorResult<UserIdAnswer> answer) override {
        EnumeratorResult<Reply> reply;
        co_yield Ask("me?fields=id", reply);
        answer.value.error = reply.value.error;
        if (const std::string* id = reply.value.body["id"].AsText()) answer.value.id = *id;
        if (answer.value.error.empty() && answer.value.id.empty())
            answer.value.error = "Facebook user ID was not available";
    }
    Routine GetFriends(EnumeratorResult<SocialProfileAnswer> answer) override {
        EnumeratorResult<Reply> reply;
        co_yield Ask(std::string(friendsAddress), reply);
        answer.value.error = reply.value.error;
        if (reply.value.error.empty()) answer.value.friends = ParseFriends(reply.value.body);
    }
    Routine GetPermissions(EnumeratorResult<SocialProfileAnswer> answer) override {
        EnumeratorResult<Reply> reply;
        co_yield Ask(std::string(permissionsAddress), reply);
        answer.value.error = reply.value.error;
        if (reply.value.error.empty()) answer.value.permissions = ParsePermissions(reply.value.body);
    }
    Routine DeletePermissions(EnumeratorResult<SocialAnswer> answer) override {
        EnumeratorResult<Reply> reply;
        co_yield Ask(fmt::format("{}?method=DELETE", permissionsAddress), reply);
        answer.value.error = reply.value.error;
    }

    Routine LoadPortraitData(std::string facebookId, EnumeratorResult<PortraitAnswer> answer) override {
        EnumeratorResult<Reply> reply;
        co_yield Ask(URLHelper::UrlEncode(facebookId) + "/picture?redirect=false&width=128&height=128", reply);
        answer.value.error = reply.value.error;
        answer.value.isMissing = reply.value.errorCode == nothingThere;
        if (!answer.value.error.empty()) co_return;
        const Json& data = reply.value.body["data"];
        if (const std::string* url = data["url"].AsText()) answer.value.url = *url;
        if (const bool* isSilhouette = data["is_silhouette"].AsBool()) answer.value.isSilhouette = *isSilhouette;
        if (answer.value.url.empty()) answer.value.error = "Could not parse portrait data response";
    }

    Routine SendAppRequest(AppRequestPayload request, EnumeratorResult<SendRequestAnswer> answer) override {
        if (!IsSessionValid()) {
            answer.value.error = notLoggedIn;
            co_return;
        }
        // The game ignores the resume event that follows when the network's dialog closes.
        co_yield OnExit{ActivityManager::PopIgnoreNextOnResumeEventIfNoNewIntent};
        ActivityManager::PushIgnoreNextOnResumeEventIfNoNewIntent();
        const EnumeratorResult<bool> isAnswered;
        network->SendRequest(std::move(request), [answer, isAnswered](ISocialNetwork::RequestAnswer given) {
            answer.value = {{given.error, given.isCancelled}, std::move(given.id), std::move(given.to)};
            isAnswered.value = true;
        });
        while (!isAnswered.value) co_yield NextFrame{};
    }
    Routine FetchAppRequests(EnumeratorResult<AppRequestsAnswer> answer) override {
        EnumeratorResult<Reply> reply;
        co_yield Ask("me/apprequests", reply);
        answer.value = {{reply.value.error}, reply.value.body};
    }
    Routine ConsumeAppRequest(std::string id, EnumeratorResult<SocialAnswer> answer) override {
        EnumeratorResult<Reply> reply;
        co_yield Ask(URLHelper::UrlEncode(id) + "?method=DELETE", reply);
        answer.value = {.error = reply.value.error, .isMissing = reply.value.errorCode == nothingThere};
    }

private:
    static constexpr const char* notLoggedIn = "Not logged in";

    Routine Ask(std::string address, EnumeratorResult<Reply> reply) {
        const char separator = address.contains('?') ? '&' : '?';
        EnumeratorResult<std::vector<Reply>> replies;
        co_yield Send({.url = fmt::format("{}{}{}access_token={}", root, address, separator,
                                          URLHelper::UrlEncode(network->AccessToken()))},
                      1, replies);
        reply.value = std::move(replies.value.front());
    }

    Routine AskAtOnce(std::vector<std::string_view> addresses, EnumeratorResult<std::vector<Reply>> replies) {
        Json::List batch;
        for (const std::string_view address : addresses)
            batch.push_back(JsonTable{{"method", "GET"}, {"relative_url", fmt::format("{}/{}", version, address)}});
        return Send({.url = root, .form = {{"batch", Json(batch).Write()}, {"access_token", network->AccessToken()}}},
                    addresses.size(), replies);
    }

    // All requests pass here. Without a session nothing is asked, since a missing token has the same effect as one that
    // has ended.
    Routine Send(HttpRequest request, std::size_t questions, EnumeratorResult<std::vector<Reply>> replies) {
        replies.value.assign(questions, {.error = notLoggedIn});
        const std::string token = network->AccessToken();
        if (token.empty()) co_return;
        const bool isBatch = !request.form.empty();
        EnumeratorResult<std::shared_ptr<IWebRequest>> exchange;
        co_yield requests->Run(std::move(request), RequestPriority::Default, exchange);
        if (network->AccessToken() != token) co_return;  // the answer is about a player who has signed out
        replies.value = Judge(exchange.value.get(), questions, isBatch);

        // Listeners of these events may end the fiber that runs this routine.
        const Consequence consequence = std::ranges::max(replies.value, {}, &Reply::consequence).consequence;
        if (consequence == Consequence::Logout) OnLogout.Raise();
        if (consequence == Consequence::RefreshPermissions) OnUpdateCachedPermissions.Raise();
    }

    std::shared_ptr<IVantrelRequest> requests;
    std::shared_ptr<ISocialNetwork> network;
    const std::string root;
};

}  // namespace

FacebookSystem FacebookSystemBuilder::Build() {
    const auto& [requests, network, constants] = needed;
    return {std::make_shared<SocialGraph>(requests, network, constants->GetConstantValue("SOCIAL_URL"))};
}
template BuilderInfo BuilderOf<FacebookSystemBuilder>();
