#include "accounts/requests/SentRequests.h"

#include <algorithm>

#include "accounts/requests/RequestEvents.h"
#include "platform/L.h"

namespace {

struct RequestKind {
    SendableAppRequest request;
    const char *type, *message, *title;
    const char* filter;  // whom the player may choose; empty for all friends
    TimeSpan cooldown;
};
// In the order of the enumeration. Older versions of the game know no type for an invitation, so it is sent as a
// request for a life.
constexpr RequestKind kinds[]{
    {SendableAppRequest::Invite,
     "askforlives",
     "The cats of the village are waiting, and only YOU can help them!",
     "Invite friends to play Dabbleroo",
     "app_non_users",
     {}},
    {SendableAppRequest::Life, "life", "Here's a life! Have a great day!", "Send a Life", "", {}},
    {SendableAppRequest::TournamentLife,
     "tournamentLife",
     "Here's a tournament life! Have a great day!",
     "Send a tournament life",
     "",
     {}},
    {SendableAppRequest::Key, "key", "Here's a key! Have a great day!", "Send a Key", "", {}},
    {SendableAppRequest::AskForLife, "askforlives", "I'm out of lives, could you please send me one?", "Ask for Lives",
     "", TimeSpan::FromSeconds(3600)},
    {SendableAppRequest::AskForTournamentLife, "askforTournamentlives",
     "I'm out of tournament lives, could you please send me one?", "Ask for tournament lives", "",
     TimeSpan::FromSeconds(3600)},
    {SendableAppRequest::AskForKey, "askforkey", "I'm stuck at a gate. Could you please send me a key?", "Ask for Keys",
     "", TimeSpan::FromSeconds(3600)},
};
constexpr TimeSpan longestCooldown = std::ranges::max(kinds, {}, &RequestKind::cooldown).cooldown;

const RequestKind& KindOf(SendableAppRequest request) {
    return *std::ranges::find(kinds, request, &RequestKind::request);
}

AppRequestPayload MakePayload(const RequestKind& kind, const CloudUser& sender, std::vector<std::string> receivers) {
    const AppRequest::Payload data{
        .SenderCloudId = sender.cloudId, .Type = kind.type, .FromName = sender.GetFirstName(20)};
    AppRequestPayload payload{.Title = L::Get(kind.title),
                              .Message = L::Get(kind.message),
                              .Data = JsonSerializer::Encode(data),
                              .Receivers = std::move(receivers)};
    if (*kind.filter) payload.Filters = {kind.filter};
    return payload;
}

}  // namespace

// ---- Cooldowns

TimeSpan Cooldowns::GetRemaining(SendableAppRequest request, const std::string& friendId) const {
    for (const CooldownInfo& cooldown : stored.Cooldowns) {
        if (cooldown.AppRequestType != KindOf(request).type || cooldown.UserId != friendId) continue;
        const TimeSpan left = DateTime{cooldown.Timestamp} - clock->UtcNow();
        return left > KindOf(request).cooldown ? TimeSpan()  // the clock was set back
                                               : std::max(left, TimeSpan());
    }
    return {};
}

void Cooldowns::Begin(SendableAppRequest request, const std::vector<std::string>& friendIds) {
    const RequestKind& kind = KindOf(request);
    const std::int64_t end = (clock->UtcNow() + kind.cooldown).ticks,
                       latest = (clock->UtcNow() + longestCooldown).ticks;
    for (const std::string& id : friendIds) {
        auto cooldown = std::ranges::find_if(stored.Cooldowns, [&](const CooldownInfo& known) {
            return known.AppRequestType == kind.type && known.UserId == id;
        });
        if (cooldown == stored.Cooldowns.end())
            cooldown = stored.Cooldowns.insert(cooldown, {.AppRequestType = kind.type, .UserId = id});
        const bool isPossible = cooldown->Timestamp <= latest;  // otherwise the clock was ahead when it began
        cooldown->Timestamp = isPossible ? std::max(cooldown->Timestamp, end) : end;
    }
    storage.Save(stored);
}

// ---- Sending

Routine AppRequestSender::SendRequest(SendableAppRequest request, std::vector<std::string> receivers,
                                      EnumeratorResult<SocialAnswer> answer) {
    answer.value = {.error = "User not logged in to the social network."};
    if (!account->IsUserLoggedIn() || !account->IsLoggedInToPlatform("facebook")) co_return;
    const RequestKind& kind = KindOf(request);
    const EnumeratorResult<SendRequestAnswer> sent;
    co_yield graph->SendAppRequest(MakePayload(kind, *account->GetCloudUser(), std::move(receivers)), sent);
    answer.value = sent.value;
    if (!sent.value.DidCompleteWithoutError()) {
        ReportFailed(kind.type, sent.value);
        co_return;
    }
    if (!sent.value.to.empty()) cooldowns->Begin(request, sent.value.to);
    ReportSent(kind.type, sent.value);
}

void AppRequestSender::ReportSent(const std::string& type, const SendRequestAnswer& answer) {
    if (answer.id.empty() || answer.to.empty()) return;
    FacebookAppRequestSentEvent event(player->GetFacebookUser(), type);
    event.requestId = answer.id;
    event.requestCount = static_cast<int>(answer.to.size());
    event.recipientFacebookIds = fmt::format("{}", fmt::join(answer.to, ", "));
    analytics->LogEvent(std::move(event));
}

void AppRequestSender::ReportFailed(const std::string& type, const SocialAnswer& answer) {
    FacebookAppRequestFailedEvent event(player->GetFacebookUser(), type);
    event.error = answer.isCancelled ? "User cancelled request." : answer.error;
    analytics->LogEvent(std::move(event));
}
