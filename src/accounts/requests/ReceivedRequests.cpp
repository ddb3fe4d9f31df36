#include "accounts/requests/ReceivedRequests.h"

#include <algorithm>
#include <set>

#include "accounts/requests/RequestEvents.h"
#include "base/Lists.h"

namespace {

std::string TextOf(const Json& json) { return json.AsText() ? *json.AsText() : std::string(); }

// Nothing when the request lacks its type or its sender.
std::optional<AppRequest> Parse(const Json& json) {
    const std::string data = TextOf(json["data"]);
    if (data.empty()) return {};
    auto payload = JsonSerializer::Decode<AppRequest::Payload>(data);
    AppRequest request{.Id = TextOf(json["id"]), .FromId = TextOf(json["from"]["id"])};
    if (!payload || payload->SenderCloudId.empty() || payload->Type.empty() || request.Id.empty() ||
        request.FromId.empty())
        return {};
    // The sender could write any name into the data. The network knows the real one.
    const std::string name = TextOf(json["from"]["name"]);
    payload->FromName = CloudUser{.displayName = name.empty() ? payload->FromName : name}.GetFirstName(20);
    request.Data = std::move(*payload);
    return request;
}

}  // namespace

ReceivedRequests::ReceivedRequests(std::shared_ptr<ISocialGraph> graph, std::shared_ptr<IFacebookCache> player,
                                   std::shared_ptr<IAnalytics> analytics, IApplicationLifeCycleEvents& lifeCycle,
                                   IAccount& account, std::unique_ptr<PresentClaims> claims)
    : graph(std::move(graph)), player(std::move(player)), analytics(std::move(analytics)), claims(std::move(claims)) {
    const auto synchronize = [this] { Synchronize(true); };
    subscriptions.push_back(lifeCycle.bootCompleted.Subscribe(synchronize));
    subscriptions.push_back(lifeCycle.applicationWillEnterForeground.Subscribe(synchronize));
    subscriptions.push_back(account.loggedIn.Subscribe(synchronize));
    subscriptions.push_back(account.userChanged.Subscribe([this](const auto&) {
        Clear();  // they were sent to the player before
        Synchronize(true);
    }));
}

bool ReceivedRequests::IsConsumed(const std::string& id) const {
    return Contains(consumed.Requests, id, &Consumed::Id);
}

bool ReceivedRequests::IsKept(const std::string& id) const {
    return std::ranges::any_of(consumed.Claims, [&](const Kept& kept) { return kept.Gift.Id == id; });
}

bool ReceivedRequests::StopKeeping(const std::string& id) {
    if (!std::erase_if(consumed.Claims, [&](const Kept& kept) { return kept.Gift.Id == id; })) return false;
    storage.Save(consumed);
    return true;
}

void ReceivedRequests::Clear() {
    fetching->Terminate();
    deleting->Terminate();
    requests.clear();
    state = State::Unreachable;
    AppRequestsUpdated.Raise();
}

void ReceivedRequests::Synchronize(bool isReturn) {
    if (!graph->IsSessionValid()) return;
    if (fetching->IsTerminated()) fetching->Start(Fetch(isReturn));
    if (!deleting->IsTerminated()) return;
    std::vector<std::string> ids;
    for (const Consumed& request : consumed.Requests) {
        if (!request.IsDeleted && request.To.Id == player->GetFacebookUser().Id) ids.push_back(request.Id);
    }
    if (!ids.empty()) deleting->Start(Delete(std::move(ids)));
}

// ---- From the network

Routine ReceivedRequests::Fetch(bool isReturn) {
    state = State::Asking;
    const EnumeratorResult<AppRequestsAnswer> answer;
    co_yield graph->FetchAppRequests(answer);
    const bool isComplete = answer.value.DidCompleteWithoutError() && answer.value.requests["data"].AsList();
    state = isComplete ? State::Complete : State::Unreachable;
    if (isComplete) Take(answer.value.requests, isReturn);
}

void ReceivedRequests::Take(const Json& answer, bool isReturn) {
    const Json::List* entries = answer["data"].AsList();
    std::set<std::string> listed;
    for (const Json& entry : *entries) listed.insert(TextOf(entry["id"]));
    bool hasChanged = false;
    if (answer["paging"]["next"].IsNull()) {
        // A request that isn't listed any more was deleted, from here or from another device on which the player has
        // taken it.
        const auto isGone = [&](const auto& request) { return !listed.contains(request.Id); };
        hasChanged = std::erase_if(requests, [&](const AppRequest& request) {
                         return isGone(request) && !IsKept(request.Id);
                     }) > 0;
        if (std::erase_if(consumed.Requests, [&](const Consumed& request) {
                return request.To.Id == player->GetFacebookUser().Id && isGone(request);
            }))
            storage.Save(consumed);
    }
    for (const Json& entry : *entries) {
        std::optional<AppRequest> request = Parse(entry);
        if (!request) continue;
        const bool isKnown = IsConsumed(request->Id) || Contains(requests, request->Id, &AppRequest::Id);
        if (isReturn || !isKnown) {
            FacebookAppRequestReceivedEvent event(player->GetFacebookUser(), request->Data.Type);
            event.requestId = request->Id;
            analytics->LogEvent(std::move(event));
        }
        if (isKnown) continue;
        requests.push_back(std::move(*request));
        hasChanged = true;
    }
    for (const auto& [gift, to] : consumed.Claims) {
        if (to.Id != player->GetFacebookUser().Id || Contains(requests, gift.Id, &AppRequest::Id)) continue;
        requests.push_back(gift);
        hasChanged = true;
    }
    if (hasChanged) AppRequestsUpdated.Raise();
}

// ---- Answered

Routine ReceivedRequests::ClaimGift(AppRequest gift, std::vector<ItemAmount> items,
                                    EnumeratorResult<ClaimOutcome> outcome) {
    outcome.value = ClaimOutcome::Open;
    if (!graph->IsSessionValid()) co_return;
    if (!IsKept(gift.Id)) {
        consumed.Claims.push_back({gift, {player->GetFacebookUser().Id}});
        storage.Save(consumed);
    }
    co_yield claims->Claim(
        gift.Id,
        [=, self = shared_from_this()](EnumeratorResult<ClaimAnswer> answer) {
            return self->AskForGift(gift, items, answer);
        },
        outcome);
    if (outcome.value != ClaimOutcome::IsTaken) co_return;
    StopKeeping(gift.Id);
    std::erase_if(requests, [&](const AppRequest& held) { return held.Id == gift.Id; });
    AppRequestsUpdated.Raise();
}

Routine ReceivedRequests::AskForGift(AppRequest gift, std::vector<ItemAmount> items,
                                     EnumeratorResult<ClaimAnswer> answer) {
    const EnumeratorResult<SocialAnswer> deletion;
    co_yield graph->ConsumeAppRequest(gift.Id, deletion);
    answer.value = {deletion.value.DidCompleteWithoutError() ? ClaimAnswer::Given
                    : deletion.value.isMissing               ? ClaimAnswer::GivenBefore
                                                             : ClaimAnswer::Lost,
                    items, gift.Data.Type == "life" ? "receiveLife" : "receiveTournamentLife"};
}

void ReceivedRequests::ConsumeAppRequest(const AppRequest& request) {
    const AppRequest answered = request;  // it may be one of the list
    const bool isDeleted = StopKeeping(answered.Id);
    if (!IsConsumed(answered.Id)) {
        consumed.Requests.push_back({.Id = answered.Id, .To = {player->GetFacebookUser().Id}, .IsDeleted = isDeleted});
        storage.Save(consumed);
    }
    if (std::erase_if(requests, [&](const AppRequest& held) { return held.Id == answered.Id; }))
        AppRequestsUpdated.Raise();
    FacebookAppRequestConsumedEvent event(player->GetFacebookUser(), answered.Data.Type);
    event.requestId = answered.Id;
    analytics->LogEvent(std::move(event));
    // While another request is being deleted, this one waits for the player's next return to the game.
    if (!isDeleted && graph->IsSessionValid() && deleting->IsTerminated()) deleting->Start(Delete({answered.Id}));
}

// Deletes requests in the network, but not before the disk holds that they were answered.
Routine ReceivedRequests::Delete(std::vector<std::string> ids) {
    co_yield VantrelPlayerPrefs::WaitUntilSaved();
    if (!VantrelPlayerPrefs::CanSave()) co_return;
    for (const std::string& id : ids) {
        const EnumeratorResult<SocialAnswer> answer;
        co_yield graph->ConsumeAppRequest(id, answer);
        const auto deleted = std::ranges::find(consumed.Requests, id, &Consumed::Id);
        if (!answer.value.DidCompleteWithoutError() || deleted == consumed.Requests.end()) continue;
        deleted->IsDeleted = true;
        storage.Save(consumed);
    }
}
