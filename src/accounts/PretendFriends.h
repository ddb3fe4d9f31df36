// A player who is signed in to a network with friends that don't exist, for tests and for previews of screens.
#pragma once

#include "accounts/AppRequests.h"
#include "accounts/MyAccount.h"
#include "accounts/PlatformAuthenticationSystemBuilder.h"
#include "accounts/SocialAccount.h"
#include "accounts/SocialNetwork.h"
#include "base/Lists.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/Leaderboards.h"
#include "cloud/sync/PretendAccount.h"
#include "inventory/IInventoryManager.h"

// The same scores in every level.
class PretendScores final : public ILeaderboards {
public:
    std::optional<std::vector<CloudScore>> scores;
    bool isAsking = false;  // the answer is still on its way

    void SubmitScore(int, int) override {}
    void SubmitVideoIdForScore(int, int, int) override {}
    Routine SubmitLocalScoresCr() override { co_return; }
    std::optional<std::vector<CloudScore>> GetCachedCloudScores(int) const override { return scores; }
    Routine UpdateCachedCloudScoresCr(int) override {
        while (isAsking) co_yield NextFrame{};
    }
    int GetBestScore(int) const override { return 0; }
    int GetPlacement(int) const override { return -1; }
    int GetNumberOfScores(int) const override { return scores ? static_cast<int>(scores->size()) : 0; }
    std::optional<CloudScore> GetFirstFriendScoreBetterThan(int, int) const override { return {}; }
};

class PretendLetters final : public IAppRequestRepository,
                             public IAppRequestConsumer,
                             public IAppRequestSender,
                             public ICooldownRepository {
public:
    std::vector<std::string> resting;  // friends who were asked for a life
    std::vector<AppRequest> requests;
    std::vector<std::pair<SendableAppRequest, std::vector<std::string>>> sent;
    bool canSend = true;
    std::string error;  // why sending fails; empty when the player cancels it
    State state = State::Complete;
    ClaimOutcome nextClaim = ClaimOutcome::IsHis;
    bool isClaiming = false;  // the answer is still on its way
    int looks = 0;

    TimeSpan GetRemaining(SendableAppRequest request, const std::string& friendId) const override {
        return TimeSpan::FromSeconds(request == SendableAppRequest::AskForLife && Contains(resting, friendId));
    }
    std::vector<AppRequest> GetAllAppRequests() const override { return requests; }
    State GetState() const override { return state; }
    void LookForNew() override { ++looks; }
    void ConsumeAppRequest(const AppRequest& request) override {
        std::erase_if(requests, [&](const AppRequest& held) { return held.Id == request.Id; });
        AppRequestsUpdated.Raise();
    }
    Routine ClaimGift(AppRequest, std::vector<ItemAmount> items, EnumeratorResult<ClaimOutcome> outcome) override {
        while (isClaiming) co_yield NextFrame{};
        outcome.value = nextClaim;
        const auto inventory = ManagerRepository::Find<IInventoryManager>();
        if (inventory && nextClaim == ClaimOutcome::IsHis) inventory->Add(items, "letter");
        co_return;
    }
    Routine SendRequest(SendableAppRequest request, std::vector<std::string> receivers,
                        EnumeratorResult<SocialAnswer> answer) override {
        if (canSend)
            sent.emplace_back(request, std::move(receivers));
        else
            answer.value = {.error = error, .isCancelled = error.empty()};
        co_return;
    }
};

// A network that knows nothing. Tests override what they ask.
class PretendGraph : public ISocialGraph {
public:
    bool IsSessionValid() const override { return true; }
    Routine GetAll(EnumeratorResult<SocialProfileAnswer>) override { return {}; }
    Routine GetUserId(EnumeratorResult<UserIdAnswer>) override { return {}; }
    Routine GetFriends(EnumeratorResult<SocialProfileAnswer>) override { return {}; }
    Routine GetPermissions(EnumeratorResult<SocialProfileAnswer>) override { return {}; }
    Routine DeletePermissions(EnumeratorResult<SocialAnswer>) override { return {}; }
    Routine LoadPortraitData(std::string, EnumeratorResult<PortraitAnswer>) override { return {}; }
    Routine SendAppRequest(AppRequestPayload, EnumeratorResult<SendRequestAnswer>) override { return {}; }
    Routine FetchAppRequests(EnumeratorResult<AppRequestsAnswer>) override { return {}; }
    Routine ConsumeAppRequest(std::string, EnumeratorResult<SocialAnswer>) override { return {}; }
};

// The player's permissions. He grants them when he is asked, unless `nextAnswer` says otherwise.
class PretendProfile final : public IFacebookCache, public IFriendsUpdater {
public:
    FacebookUser user{.Id = "me", .Name = "Kim Lee", .FirstName = "Kim", .LastName = "Lee"};
    std::vector<FacebookUser> friends;
    std::vector<std::string> permissions{"user_friends"};
    SocialAnswer nextAnswer;

    bool IsSessionValid() const override { return true; }
    bool HasValidFacebookUser() const override { return true; }
    const FacebookUser& GetFacebookUser() const override { return user; }
    const std::vector<FacebookUser>& GetFriendsFacebookUsers() const override { return friends; }
    const std::vector<std::string>& GetPermissions() const override { return permissions; }
    bool HasFriendListPermissions() const override { return !permissions.empty(); }
    Routine UpdateFriends(EnumeratorResult<SocialAnswer> answer) override {
        answer.value = nextAnswer;
        if (nextAnswer.DidCompleteWithoutError()) permissions = {"user_friends"};
        co_return;
    }
};

class PretendNetwork final : public NoSocialNetwork {
public:
    bool IsAvailable() const override { return true; }
    std::string Name() const override { return "Seagull Post"; }
};

// Registers all of these where screens look for them.
struct PretendFriends {
    std::shared_ptr<PretendAccount> account = std::make_shared<PretendAccount>();
    std::shared_ptr<PretendScores> scores = std::make_shared<PretendScores>();
    std::shared_ptr<PretendLetters> letters = std::make_shared<PretendLetters>();
    std::shared_ptr<PretendProfile> profile = std::make_shared<PretendProfile>();

    void Register(ManagerRepository& repository) const {
        repository.Register<IAccount>(account);
        repository.Register<ISocialNetwork>(std::make_shared<PretendNetwork>());
        const auto authentication =
            repository.Register(PlatformAuthenticationSystemBuilder({account}).Build().authenticationControllerFactory);
        repository.Register(std::make_shared<AccountViewControllerFactory>(account, authentication));
        repository.Register<ILeaderboards>(scores);
        repository.Register<IAppRequestRepository>(letters);
        repository.Register<IAppRequestConsumer>(letters);
        repository.Register<IAppRequestSender>(letters);
        repository.Register<ICooldownRepository>(letters);
        repository.Register<IFacebookCache>(profile);
        repository.Register<IFriendsUpdater>(profile);
    }
};
