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
struct MaxLivesChangedInfo;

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
    std::function<void(DateTime utcTime)> remind;  // the player, at about that time, that he can join again
};

// The tournament with tickets: which ranks are open to the player, what it costs to join and to lose, what his place
// earns, and the order in which all that is asked and shown. What the backend knows of it, TournamentCloud tells.
class Tournament final : public ITournament, public IMapProgress {
public:
    static constexpr int levels = 6;
    static std::shared_ptr<Tournament> Instance() { return ManagerRepository::Get<Tournament>(); }

    struct PersistableState {
        int unlocked = 0;  // it was announced, with a present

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
    void StartRegeneration();  // once the game has booted

    TournamentCloud& Cloud() const { return *services.cloud; }
    std::shared_ptr<const TournamentConfig> Config() const {
        return services.configuration->GetConfig<TournamentConfig>();
    }

    // Lives and tickets.
    bool HasAllLives() const override;
    int LifeRegenerationMaxCount() const override;
    bool CanPlay() const;
    int Lives() const;
    void UseLife();
    int GetTicketsForRank(TournamentRank rank) const;

    // Ranks.
    int LevelNrRequiredForTournament(TournamentRank rank) const;
    bool IsTournamentRankUnlocked(TournamentRank rank) const;
    TournamentRank GetHighestAvailableTournament() const;  // with a ticket, if there is any
    bool WasAnnounced() const { return State().unlocked > 0; }
    void Announce(int bronzeTickets);  // gives them, once in a player's life

    // Its levels open one after the other.
    int LevelSet(int sets) const override;  // each rank plays the set after that of the rank below
    std::optional<LevelAccomplishment> Result(int level) const override;
    std::string InstanceId() const override { return Cloud().TournamentId(); }
    int GetHighestUnlockedLevel() const;
    static int GetNextLevel(int level) { return level < levels - 1 ? level + 1 : -1; }

    const CloudScore* FindNextPlayerToBeat() const;  // the last one who has more points; null for who leads
    // Forgets the tournament that has ended. Gives the tier of the prize that he has got, which is -1 where there is
    // none; nothing when he got it on another device.
    std::optional<int> TakeLeave();

    std::string GetTimeRemainingForTournamentAsString() const;
    std::string GetTimeRemainingForNextTournamentAsString() const;
    std::string GetStatus() const;  // for who thinks of going there: how long it takes, or that one can join
    bool WillBeReminded() const { return willBeReminded; }
    void RemindWhenJoinable();

    // Whatever happens to a tournament happens here, whenever its map comes: scores that are still to be sent, the end
    // with its prize, and the next one. False when the player gave it up.
    Routine StartFlow(std::shared_ptr<IFlowProvider> screens, EnumeratorResult<bool> didSucceed);
    Routine UpdateStatusOrShowDialog(EnumeratorResult<bool> didSucceed);
    // For a ticket, which the player may buy first.
    Routine TryJoin(TournamentRank rank, std::function<Routine()> showTicketShop, EnumeratorResult<bool> didJoin);

private:
    PersistableState& State() const { return services.settings->GetSettings<PersistableState>(); }
    Routine EndFlow(std::shared_ptr<IFlowProvider> screens, EnumeratorResult<bool> didSucceed);
    Routine AskWhetherToTryAgain(EnumeratorResult<bool> triesAgain);
    void FillLives();
    void MaxLivesChanged(const MaxLivesChangedInfo& info);

    TournamentServices services;
    std::optional<RegeneratingItemService> regeneration;
    bool willBeReminded = false;
    std::vector<Subscription> subscriptions;
};
