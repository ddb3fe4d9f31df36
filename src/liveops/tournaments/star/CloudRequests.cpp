#include "liveops/tournaments/star/CloudRequests.h"

#include <algorithm>
#include <limits>

#include "analytics/ClientErrorEvent.h"
#include "liveops/ContestPrize.h"

namespace StarTournament {

namespace {

int Number(const Json& score, const char* key) {
    constexpr std::int64_t most = std::numeric_limits<int>::max();
    return static_cast<int>(std::clamp<std::int64_t>(score[key].AsInteger().value_or(0), 0, most));
}

template <class Dto>
Entry ReadEntry(const Dto& entry) {
    return {entry.id, entry.device, Number(entry.score, "stars"), Number(entry.score, "maxLevel")};
}

template <class Response>
Answer ReadAnswer(const Response& response) {
    Answer answer{.returnCode = response.GetReturnCode()};
    if (!response.WasSuccessful()) return answer;
    const auto& result = response.GetResult();
    if (!result.competitors) {
        answer.returnCode = ReturnCode::UnexpectedError;  // the backend has left its content out
        return answer;
    }
    if (result.entry) answer.own = ReadEntry(*result.entry);
    for (const auto& entry : result.competitors->entries) answer.entries.push_back(ReadEntry(entry));
    answer.users = result.competitors->users;
    return answer;
}

}  // namespace

void CloudRequests::ReportUnknown(int returnCode) {
    if (returnCode == ReturnCode::NotFound)
        analytics->LogEvent(ClientErrorEvent::Here("StarTournamentPresentWithInvalidId"));
}

Routine CloudRequests::Join(std::string featureId, EnumeratorResult<Answer> answer) {
    const int level = Level();
    const auto request = factory->Make(CreateGenericTournamentJoinRequest,
                                       {.featureId = featureId,
                                        .joinparams = JsonTable{{"level", level}},
                                        .score = JsonTable{{"maxLevel", level}, {"stars", 0}}},
                                       RequestPriority::Default);
    co_yield request->Execute();
    answer.value = ReadAnswer(request->GetResponse());
    answer.value.featureId = request->GetResponse().GetResult().featureId;
    ReportUnknown(answer.value.returnCode);
}

Routine CloudRequests::SubmitStars(std::string featureId, int stars, RequestPriority priority,
                                   EnumeratorResult<Answer> answer) {
    const auto request = factory->Make(CreateGenericTournamentSubmitRequest,
                                       {featureId, JsonTable{{"stars", stars}, {"maxLevel", Level()}}}, priority);
    co_yield request->Execute();
    answer.value = {.returnCode = request->GetResponse().GetReturnCode(), .featureId = featureId};
    ReportUnknown(answer.value.returnCode);
}

Routine CloudRequests::GetStandings(std::string featureId, EnumeratorResult<Answer> answer) {
    const auto request = factory->Make(CreateGenericTournamentStatusRequest, {featureId}, RequestPriority::Interactive);
    co_yield request->Execute();
    answer.value = ReadAnswer(request->GetResponse());
    answer.value.featureId = featureId;
    ReportUnknown(answer.value.returnCode);
}

Routine CloudRequests::Present(std::string featureId, RequestPriority priority,
                               EnumeratorResult<ClaimAnswer::Kind> answer) {
    const auto request = factory->Make(CreateGenericTournamentPresentRequest, {featureId}, priority);
    co_yield request->Execute();
    const auto& response = request->GetResponse();
    answer.value = ReadPrizeAnswer(response, response.GetResult().presentResult);
    ReportUnknown(response.GetReturnCode());
}

Routine CloudRequests::GetPastUnclaimed(RequestPriority priority, EnumeratorResult<Answer> answer) {
    const auto request = factory->Make(CreateGenericTournamentGetPastUnclaimedRequest, {"star-tournament"}, priority);
    co_yield request->Execute();
    answer.value = {.returnCode = request->GetResponse().GetReturnCode(),
                    .featureId = request->GetResponse().GetResult().featureId};
}

}  // namespace StarTournament
