// A player who is signed in to a network with friends that don't exist: for tests, and for screens that are looked at
// by themselves.
#pragma once

#include "accounts/AppRequests.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/Leaderboards.h"
#include "cloud/sync/PretendAccount.h"

// The same scores in every level.
class PretendScores final : public ILeaderboards {
public:
    std::optional<std::vector<CloudScore>> scores;

    void SubmitScore(int, int) override {}
    void SubmitVideoIdForScore(int, int, int) override {}
    Routine SubmitLocalScoresCr() override { co_return; }
    std::optional<std::vector<CloudScore>> GetCachedCloudScores(int) const override { return scores; }
    Routine UpdateCachedCloudScoresCr(int) override { co_return; }
    int GetBestScore(int) const override { return 0; }
    int GetPlacement(int) const override { return -1; }
    int GetNumberOfScores(int) const override { return scores ? static_cast<int>(scores->size()) : 0; }
    std::optional<CloudScore> GetFirstFriendScoreBetterThan(int, int) const override { return {}; }
};

class PretendLetters final : public IAppRequestRepository, public IAppRequestConsumer, public IAppRequestSender {
public:
    std::vector<AppRequest> requests;
    std::vector<std::pair<SendableAppRequest, std::vector<std::string>>> sent;
    bool canSend = true;

    std::vector<AppRequest> GetAllAppRequests() const override { return requests; }
    void ConsumeAppRequest(const AppRequest& request) override {
        std::erase_if(requests, [&](const AppRequest& held) { return held.Id == request.Id; });
        AppRequestsUpdated.Raise();
    }
    Routine SendRequest(SendableAppRequest request, std::vector<std::string> receivers,
                        EnumeratorResult<SocialAnswer> answer) override {
        if (canSend)
            sent.emplace_back(request, std::move(receivers));
        else
            answer.value.isCancelled = true;
        co_return;
    }
};

// All of them, where screens look for them.
struct PretendFriends {
    std::shared_ptr<PretendAccount> account = std::make_shared<PretendAccount>();
    std::shared_ptr<PretendScores> scores = std::make_shared<PretendScores>();
    std::shared_ptr<PretendLetters> letters = std::make_shared<PretendLetters>();

    void Register(ManagerRepository& repository) const {
        repository.Register<IAccount>(account);
        repository.Register<ILeaderboards>(scores);
        repository.Register<IAppRequestRepository>(letters);
        repository.Register<IAppRequestConsumer>(letters);
        repository.Register<IAppRequestSender>(letters);
    }
};
