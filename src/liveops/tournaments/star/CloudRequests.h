// What the backend is asked of the star tournament, and what it tells of the players.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "analytics/Analytics.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/TournamentRecords.h"
#include "inventory/PresentClaims.h"
#include "levels/IMainProgression.h"

namespace StarTournament {

struct Entry {
    std::string UserId, DeviceId;
    int Stars = 0, MaxLevel = 0;  // the farthest level that was open to him, as a human number
    bool operator==(const Entry&) const = default;
};

struct Answer {
    int returnCode = ReturnCode::UnexpectedError;
    std::string featureId;
    std::optional<Entry> own;
    std::vector<Entry> entries;
    std::vector<BasicCloudUserDTO> users;

    bool IsSuccessful() const { return returnCode == ReturnCode::NoError; }
};

class CloudRequests final {
public:
    CloudRequests(std::shared_ptr<RequestFactory> factory, std::shared_ptr<IMainProgression> progression,
                  std::shared_ptr<IAnalytics> analytics)
        : factory(std::move(factory)), progression(std::move(progression)), analytics(std::move(analytics)) {}

    Routine Join(std::string featureId, EnumeratorResult<Answer> answer);
    Routine SubmitStars(std::string featureId, int stars, RequestPriority priority, EnumeratorResult<Answer> answer);
    Routine GetStandings(std::string featureId, EnumeratorResult<Answer> answer);
    // Asks for the prize, and thereby takes it.
    Routine Present(std::string featureId, RequestPriority priority, EnumeratorResult<ClaimAnswer::Kind> answer);
    // The id of one that has ended and was never presented.
    Routine GetPastUnclaimed(RequestPriority priority, EnumeratorResult<Answer> answer);

private:
    int Level() const { return progression->GetFarthestUnlockedLevelHumanNumber(); }
    void ReportUnknown(int returnCode);

    std::shared_ptr<RequestFactory> factory;
    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<IAnalytics> analytics;
};

}  // namespace StarTournament
