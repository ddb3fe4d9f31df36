// The endless challenge: a live event around one level without an end. Whoever climbs farthest in a single run leads
// the ranking; checkpoints on the way give items, and what saves the run.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "analytics/Analytics.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/PresentPlayer.h"
#include "levelplay/session/LevelSession.h"
#include "levels/IMainProgression.h"
#include "liveops/features/FeatureTypeHandler.h"
#include "map/MapFlow.h"
#include "platform/ConfigProvider.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"
#include "ui/Dialogs.h"

class IInventoryManager;
class ILevelAttempt;

struct EndlessChallengeConfig {
    bool IsActive = false;
    int LevelRequiredForEndlessChallenge = 0;  // the farthest main level that is open
    FeatureNotificationSettings NotificationSettings;

    static void Describe(auto& type) {
        type.With(ConfigProvider{"EndlessChallengeConfig"})
            .Json("IsActive", &EndlessChallengeConfig::IsActive)
            .Json("LevelRequiredForEndlessChallenge", &EndlessChallengeConfig::LevelRequiredForEndlessChallenge)
            .Json("FeatureNotificationSettings", &EndlessChallengeConfig::NotificationSettings);
    }
};

// What helps at once, in the level.
enum class EndlessChallengeBonusType : int { VariableExtraMoves = 0, CookieJarSmall = 1, CookieJarFillUp = 2 };
struct EndlessChallengeBonus {
    EndlessChallengeBonusType Type = EndlessChallengeBonusType::VariableExtraMoves;
    int Amount = 0;
    static void Describe(auto& type) {
        type.Json("Type", &EndlessChallengeBonus::Type).Json("Amount", &EndlessChallengeBonus::Amount);
    }
};
struct EndlessChallengeCheckpointData {
    int PositionAtRow = 0;
    std::vector<EndlessChallengeBonus> EndlessChallengeBonuses;
    std::vector<ItemAmount> InventoryBonuses;
    static void Describe(auto& type) {
        type.Json("PositionAtRow", &EndlessChallengeCheckpointData::PositionAtRow)
            .Json("EndlessChallengeBonuses", &EndlessChallengeCheckpointData::EndlessChallengeBonuses)
            .Json("InventoryBonuses", &EndlessChallengeCheckpointData::InventoryBonuses);
    }
};
struct EndlessChallengeMetaData final : FeatureMetaData {
    std::vector<EndlessChallengeCheckpointData> EndlessChallengeCheckpoints;  // after the last one they begin anew

    static void Describe(auto& type) {
        type.Json("EndlessChallengeCheckpoints", &EndlessChallengeMetaData::EndlessChallengeCheckpoints);
    }
};
struct EndlessChallengeInstanceCustomData final : FeatureInstanceCustomData {
    int HighestRow = 0;
    static void Describe(auto& type) {
        type.template Extends<FeatureInstanceCustomData>().Json("echr",
                                                                &EndlessChallengeInstanceCustomData::HighestRow);
    }
};
struct EndlessChallengeCustomData final : FeatureTypeCustomData {
    int AllTimeHighestRow = 0;
    static void Describe(auto& type) {
        type.template Extends<FeatureTypeCustomData>().Json("ahr", &EndlessChallengeCustomData::AllTimeHighestRow);
    }
};

// One run, from its first row on. Board and flow share it: the board goes with the screen.
struct EndlessRun {
    std::vector<EndlessChallengeCheckpointData> checkpoints;
    int rows = 0;  // that are cleared
    int checkpointsReached = 0, smallJars = 0, fullJars = 0, rainbows = 0, finalPowers = 0, coins = 0, extraMoves = 0;
    int goodMoves = 0, pregameBoosters = 0;
};

struct EndlessChallengeParticipant {
    std::string userId, deviceId, name, externalId;
    int rows = 0;
    bool isOwn = false;
};
struct EndlessChallengeStandings {
    int returnCode = ReturnCode::UnexpectedError;
    std::vector<EndlessChallengeParticipant> all;  // the best first
};

class EndlessChallengeHandler final : public FeatureTypeHandler<EndlessChallengeInstanceCustomData,
                                                                EndlessChallengeMetaData, EndlessChallengeCustomData>,
                                      public IFeatureNotifications,
                                      public std::enable_shared_from_this<EndlessChallengeHandler> {
public:
    struct Services {
        std::weak_ptr<IFeatureManager> features;
        std::shared_ptr<IMainProgression> progression;
        std::shared_ptr<IConfigurationManager> configuration;
        std::shared_ptr<IInventoryManager> inventory;
        std::shared_ptr<RequestFactory> requests;
        std::shared_ptr<IAccount> account;
        std::shared_ptr<PresentPlayer> player;
        std::shared_ptr<IAnalytics> analytics;
        std::shared_ptr<MapFacade> maps;
        std::shared_ptr<ISpinnerViewController> spinners;
    };
    explicit EndlessChallengeHandler(Services given)
        : FeatureTypeHandler(given.features), services(std::move(given)), config(services.configuration) {}

    // Also after its end, until the player has heard of that.
    bool IsEndlessChallengeActive() const { return config.Get()->IsActive && HasActiveFeature() && !EndsUnseen(); }
    bool ShouldActivateEndlessChallenge() const;
    void ActivateEndlessChallenge();  // starts the event, and joins the ranking
    // Tells the player that the challenge has ended, if it has.
    Routine TellOfEnd();
    // Whether it has ended without him, or so long ago that he has forgotten it. Then he hears nothing.
    bool EndsUnseen() const { return ShouldDeactivateFeature() && (HighestRow() < 1 || IsForgotten()); }
    void End();
    std::string GetTimeRemainingForEndlessChallengeAsString() const;

    int HighestRow() const;  // the best row in this event
    int AllTimeHighestRow() const;
    // Keeps the row if it is the best. It is stored at once, so that a player who closes the game keeps it.
    void TrySetHighestRow(int row);

    // Makes the board of the endless level. Returns null for all other levels.
    std::unique_ptr<GameBoard> MakeBoard(LevelSession& session);
    std::shared_ptr<const EndlessRun> LastRun() const { return run; }
    Routine StartFlow();  // one run after another, until the player has enough

    // Sends the best row to the backend, and shows how all players stand. When this is only a reminder, a missing
    // connection isn't mentioned.
    Routine TryShowLeaderboard(bool isReminder, EnumeratorResult<bool> wantsToPlay);
    void LogRun(const ILevelAttempt& attempt) const;

    // ---- As a live event
    std::string_view FeatureType() const override { return "endless-challenge"; }
    int MetaDataVersion() const override { return 1; }
    std::optional<Json> UpgradeMetaData(const Json&, int, int) override { return {}; }
    std::optional<FeatureNotificationSettings> GetFeatureNotificationSettings() const override {
        return config.Get()->NotificationSettings;
    }
    std::string GetNotificationText(TimeSpan left, const FeatureInstance& instance) const override;

private:
    std::vector<EndlessChallengeCheckpointData> GetCheckPointsData() const;
    std::string FeatureId() const;
    Routine Join();
    Routine Refresh(EnumeratorResult<EndlessChallengeStandings> standings);
    void MergeFeatureInstanceStates(EndlessChallengeInstanceCustomData& merged,
                                    const EndlessChallengeInstanceCustomData& current,
                                    const EndlessChallengeInstanceCustomData& cloud) override;
    void MergeFeatureTypeState(EndlessChallengeCustomData& merged, const EndlessChallengeCustomData& current,
                               const EndlessChallengeCustomData& cloud) override;

    Services services;
    ConfigGetter<EndlessChallengeConfig> config;
    std::shared_ptr<EndlessRun> run;
};

// "EndlessChallengeStartPopup", "…ReminderPopup" and "…EndPopup".
std::vector<std::shared_ptr<IMapPopup>> MakeEndlessChallengePopups(
    const std::shared_ptr<EndlessChallengeHandler>& handler);

void RegisterEndlessChallengeTypes();
