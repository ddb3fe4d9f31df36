#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "analytics/Analytics.h"
#include "boot/GameEventManager.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/RegeneratingItemService.h"
#include "inventory/TournamentConfig.h"
#include "levels/EventLevelDatabase.h"
#include "levels/IMainProgression.h"
#include "liveops/tournaments/ranked/TournamentCloud.h"
#include "lobby/Tournament.h"

class ILivesManager;

struct TournamentServices {
    std::shared_ptr<TournamentCloud> cloud;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<ILivesManager> lives;
    std::shared_ptr<ITimeTracker> timeTracker;
    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<IGameEventManager> gameEvents;
    std::shared_ptr<IAnalytics> analytics;
    // Reminds the player at about this time that he can join again; without a time, no more.
    std::function<void(std::optional<DateTime> utcTime)> remind;
};

// The tournament with tickets: which ranks are open to the player, what it costs to join and to lose, what his place
// earns, and the order in which all that is asked and shown. What the backend knows of it, TournamentCloud tells.
class Tournament final : public ITournament, public IMapProgress {
public:
    static constexpr int levels = 6;
    static std::shared_ptr<Tournament> Instance() { return ManagerRepository::Get<Tournament>(); }

    struct PersistableState {
        int unlocked = 0;  // 1 once the player has been told of tournaments and has got his tickets

        void MergeFromOther(const PersistableState& newest, const PersistableState*) {
            unlocked = std::max(unlocked, newest.unlocked);
        }
        static void Describe(auto& type) {
            type.With(PrivateSettings<PersistableState>("tu")).Json("tu", &PersistableState::unlocked);
        }
    };

    // Shows what the sequences below come to.
    class IFlowProvider {
    public:
        virtual ~IFlowProvider() = default;
        virtual Routine ShowTournamentEnded() = 0;
        virtual Routine JoinNewTournament() = 0;
        virtual Routine ShowReward(TournamentRank rank, int prizeTier) = 0;
    };

    explicit Tournament(TournamentServices services);
    void StartRegeneration() { regeneration.Start(); }  // once the game has booted

    TournamentCloud& Cloud() const { return *services.cloud; }
    std::shared_ptr<const TournamentConfig> Config() const {
        return services.configuration->GetConfig<TournamentConfig>();
    }

    // Lives and tickets.
    bool IsActive() const override { return Cloud().IsActive(); }
    bool HasAllLives() const override;
    int LifeRegenerationMaxCount() const override { return regeneration.MaxItems(); }
    bool CanPlay() const;
    int Lives() const;
    void UseLife();
    int GetTicketsForRank(TournamentRank rank) const;

    // Ranks.
    int LevelNrRequiredForTournament(TournamentRank rank) const;
    bool IsTournamentRankUnlocked(TournamentRank rank) const;
    TournamentRank GetHighestAvailableTournament() const;  // preferably one for which the player has a ticket
    bool WasAnnounced() const { return State().unlocked > 0; }
    void Announce(int bronzeTickets);  // gives the tickets, once for each player

    // Its levels open one after the other.
    int LevelSet(int sets) const override;  // each rank has a set of its own, which follows that of the rank below
    std::optional<LevelAccomplishment> Result(int level) const override;
    std::string InstanceId() const override { return Cloud().TournamentId(); }
    int GetHighestUnlockedLevel() const;
    static int GetNextLevel(int level) { return level < levels - 1 ? level + 1 : -1; }

    const CloudScore* FindNextPlayerToBeat() const;  // the next player who has more points, or null for the first one
    // Leaves a tournament that has ended. Returns the tier of the player's prize, or -1 if there is none. Nothing if he
    // has got the prize on another device.
    std::optional<int> TakeLeave();

    std::string GetTimeRemainingForTournamentAsString() const;
    std::string GetTimeRemainingForNextTournamentAsString() const;
    // The time that is left, or that the player can join; for the row behind the events button.
    std::string GetStatus() const;
    bool WillBeReminded() const { return reminderPeriod == Cloud().PeriodId(); }
    void RemindWhenJoinable();

    // Whatever happens to a tournament happens here, whenever its map comes: scores that are still to be sent, the end
    // with its prize, and the next one. False when the player gave it up.
    Routine StartFlow(std::shared_ptr<IFlowProvider> screens, EnumeratorResult<bool> didSucceed);
    Routine UpdateStatusOrShowDialog(EnumeratorResult<bool> didSucceed);
    // Joins for a ticket. If the player has none, he can buy one first.
    Routine TryJoin(TournamentRank rank, std::function<Routine()> showTicketShop, EnumeratorResult<bool> didJoin);

private:
    PersistableState& State() const { return services.settings->GetSettings<PersistableState>(); }
    Routine EndFlow(std::shared_ptr<IFlowProvider> screens, EnumeratorResult<bool> didSucceed);
    Routine AskWhetherToTryAgain(EnumeratorResult<bool> triesAgain);

    TournamentServices services;
    RegeneratingItemService regeneration;
    std::optional<int> reminderPeriod;  // at whose end the player will be reminded
    std::vector<Subscription> subscriptions;
};
