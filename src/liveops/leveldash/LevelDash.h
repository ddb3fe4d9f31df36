// The level dash: a live event of some days, in which players who stand at the same level race through the main map.
// Each level that is won for the first time counts, and whoever comes farthest gets a prize.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "analytics/Analytics.h"
#include "boot/GameEventManager.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/IAccount.h"
#include "inventory/InventoryItem.h"
#include "inventory/PresentClaims.h"
#include "levels/IMainProgression.h"
#include "liveops/features/FeatureTypeHandler.h"
#include "liveops/leveldash/LevelDashStandings.h"
#include "platform/ConfigProvider.h"
#include "platform/Configuration.h"
#include "runtime/Fiber.h"
#include "runtime/Stored.h"

class IInventoryManager;
struct ConsoleCommand;

struct LevelDashConfig {
    struct Reward {
        int Rank = -1;  // exactly this one
        std::vector<ItemAmount> Items;
        static void Describe(auto& type) { type.Json("Rank", &Reward::Rank).Json("Items", &Reward::Items); }
    };
    bool FeatureEnabled = false;
    int LevelRequired = 0;          // human number of the farthest level that is won
    int MinimumRequiredLevels = 0;  // how many levels must lie beyond it
    std::vector<Reward> Rewards;
    FeatureNotificationSettings NotificationSettings;

    const Reward* GetReward(int rank) const;  // null when there is none

    static void Describe(auto& type) {
        type.With(ConfigProvider{"LevelDashConfig"})
            .Json("Enabled", &LevelDashConfig::FeatureEnabled)
            .Json("LevelRequired", &LevelDashConfig::LevelRequired);
        type.Json("MinimumRequiredLevels", &LevelDashConfig::MinimumRequiredLevels)
            .Json("Rewards", &LevelDashConfig::Rewards)
            .Json("FeatureNotificationSettings", &LevelDashConfig::NotificationSettings);
    }
};

struct LevelDashInstanceCustomData final : FeatureInstanceCustomData {
    std::string JoinedInstanceId;         // empty until the backend has given the player his place
    int JoinedLevel = -1;                 // the farthest that he had won by then, as a human number
    int StartLevel = -1;                  // the farthest level when he was told of the race
    bool HasReceivedFinalStatus = false;  // the standings are those of the end

    static void Describe(auto& type) {
        type.template Extends<FeatureInstanceCustomData>()
            .Json("jid", &LevelDashInstanceCustomData::JoinedInstanceId)
            .Json("jl", &LevelDashInstanceCustomData::JoinedLevel);
        type.Json("sl", &LevelDashInstanceCustomData::StartLevel)
            .Json("hrfs", &LevelDashInstanceCustomData::HasReceivedFinalStatus);
    }
};

// How a race ended for the player. He has got his rewards already.
struct LevelDashResults {
    int returnCode = ReturnCode::UnexpectedError;
    RewardStatusEnum status = RewardStatusEnum::Unknown;
    LevelDashStandings standings;
    int startLevel = 0;
    int rank = -1;
    std::vector<ItemAmount> rewards;
};

class LevelDashManager final
    : public FeatureTypeHandler<LevelDashInstanceCustomData, FeatureMetaData, FeatureTypeCustomData>,
      public IEndPreviousFeature,
      public IFeatureNotifications {
public:
    struct Services {
        std::weak_ptr<IFeatureManager> features;
        std::shared_ptr<IMainProgression> progression;
        std::shared_ptr<IInventoryManager> inventory;
        std::shared_ptr<IConfigurationManager> configuration;
        std::shared_ptr<RequestFactory> requests;
        std::shared_ptr<IAccount> account;
        std::shared_ptr<PresentPlayer> player;
        std::shared_ptr<IGameEventManager> gameEvents;
        std::shared_ptr<IAnalytics> analytics;
    };
    explicit LevelDashManager(Services services);

    Event<> Changed;  // who takes part, how they stand, or whether there is a race at all

    std::shared_ptr<const LevelDashConfig> Config() const { return config.Get(); }
    // Stays true until the player has heard the results.
    bool IsActiveOnClient() const { return HasActiveFeature(); }
    bool IsActive() const { return Config()->FeatureEnabled && IsActiveOnClient() && SecondsLeft() > 0; }
    bool ShouldEnd() const { return ShouldDeactivateFeature(); }
    bool ShouldShowMapButton() const {
        return Config()->FeatureEnabled && IsActiveOnClient() && HasPresentedStartView();
    }
    bool HasPresentedStartView() const;  // whether the player has been told of the race
    bool CanPresentStartView() const;
    bool HasFinalStandings() const;
    int GetStartLevel() const;  // from which on levels count
    std::string GetTimeRemainingAsString() const;
    const LevelDashStandings& Standings() const { return *standings; }

    void StartFeature();  // called when the player is told of the race
    LevelDashResults EndWithoutPrize();

    // These routines end with one of the codes of ReturnCode.
    Routine RefreshStandings(EnumeratorResult<int> code);
    Routine SubmitAndRefresh(int level, RequestPriority priority, EnumeratorResult<int> code);
    // Asks the backend for the results, gives the player his prize, and ends the race. If the backend can't tell yet,
    // the race goes on.
    Routine AskForResults(EnumeratorResult<LevelDashResults> results);

    // The player's rank in a former race, which had to make room for that of another device. 0 when there is none, or
    // its prize wasn't given yet.
    int GetPreviousRank();
    void ForgetPreviousRank();

    void FadeToBlack() override;
    std::string_view FeatureType() const override { return "level-dash"; }
    bool IsMainMapFeature() const override { return true; }
    void EndPreviousInstanceOfFeature(const FeatureInstance& instance) override;
    std::optional<FeatureNotificationSettings> GetFeatureNotificationSettings() const override {
        return Config()->NotificationSettings;
    }
    std::string GetNotificationText(TimeSpan left, const FeatureInstance& instance) const override;

private:
    // A race that had to make room for another one, and the player who still has to hear of its prize.
    struct PreviousRace {
        std::string Player, FeatureId;
        int Rank = 0;  // the rank for which a prize was given
        static void Describe(auto& type) {
            type.Json("Player", &PreviousRace::Player).Json("FeatureId", &PreviousRace::FeatureId);
            type.Json("Rank", &PreviousRace::Rank);
        }
    };
    struct PreviousRaces {
        std::vector<PreviousRace> All;
        static void Describe(auto& type) { type.Json("All", &PreviousRaces::All); }
    };

    bool ShouldStart() const;
    Routine Update();
    Routine Join(FeatureData feature);
    Routine AskForPrevious();
    Routine AskForPrize(std::string featureId, EnumeratorResult<LevelDashResults> results);
    Routine AskBackend(std::string featureId, EnumeratorResult<LevelDashResults> results,
                       EnumeratorResult<ClaimAnswer> answer);
    bool Runs(const std::string& featureId) const;
    PreviousRace* FindPrevious(bool isPaid);  // null when there is none
    void Forget(const PreviousRace& race);
    void Keep(const LevelDashResult& answer);
    void EndFeature();

    void MergeFeatureInstanceStates(LevelDashInstanceCustomData& merged, const LevelDashInstanceCustomData& current,
                                    const LevelDashInstanceCustomData& cloud) override;
    void MergeFeatureTypeState(FeatureTypeCustomData&, const FeatureTypeCustomData&,
                               const FeatureTypeCustomData&) override {}

    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<RequestFactory> requests;
    std::shared_ptr<IAccount> account;
    std::shared_ptr<PresentPlayer> player;
    std::shared_ptr<IAnalytics> analytics;
    ConfigGetter<LevelDashConfig> config;
    Stored<LevelDashStandings> standings{"LevelDashManager:", "LocalPersistableState"};
    Stored<PreviousRaces> previous{"LevelDashManager:", "PreviousRaces"};
    PresentClaims prizes;
    std::shared_ptr<Fiber> updating = std::make_shared<Fiber>(), submitting = std::make_shared<Fiber>();
    Subscription levelCompleted, scheduleUpdated, userChanged;
};

void RegisterLevelDashTypes();
std::vector<ConsoleCommand> LevelDashCommands();
