#include "liveops/tournaments/TournamentSystemBuilder.h"

#include "boot/BuilderOf.h"
#include "boot/ManagerRepository.h"
#include "cloud/client/VantrelCloud.h"
#include "inventory/IInventoryManager.h"
#include "inventory/ILivesManager.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/tournaments/ranked/TournamentMapFlow.h"
#include "map/NotificationManager.h"
#include "ui/UIViewManager.h"

namespace {

void Remind(std::optional<DateTime> utcTime) {
    constexpr auto type = NotificationManager::NotificationType::TournamentJoinable;
    const auto reminders = ManagerRepository::Find<NotificationManager>();
    if (!reminders) return;
    if (utcTime)
        reminders->ScheduleNotification(type, utcTime->ToLocal());
    else
        reminders->CancelNotification(type);
}

// Its row behind the events button.
class TournamentEntrance final : public IEventEntrance {
public:
    TournamentEntrance(std::shared_ptr<Tournament> tournament, Callback openMap)
        : tournament(std::move(tournament)), openMap(std::move(openMap)) {}

    std::string_view Row() const override { return "Tournament"; }
    bool IsUnlocked() const override { return tournament->IsTournamentRankUnlocked(TournamentRank::Bronze); }
    std::string Status() const override { return tournament->GetStatus(); }
    bool WantsAttention() const override {
        const TournamentCloud& cloud = tournament->Cloud();
        return IsUnlocked() && (tournament->WasAnnounced() ? cloud.IsJoined() && cloud.HasEnded() : cloud.IsValid());
    }
    void Open() override {
        if (IsUnlocked())
            openMap();
        else
            UIViewManager::Instance().ShowView<TournamentLockedView>(TournamentRank::Bronze);
    }

private:
    std::shared_ptr<Tournament> tournament;
    Callback openMap;
};

}  // namespace

TournamentSystem TournamentSystemBuilder::Build() {
    const auto& [account, requests, inventory, player, lives, timeTracker, configuration, settings, progression,
                 gameEvents, analytics, lifeCycle, maps, popups, entrances, constants] = needed;
    const auto cloud = std::make_shared<TournamentCloud>(
        account, requests, configuration, std::make_unique<PresentClaims>("RankedTournament", inventory, player));
    const auto tournament = std::make_shared<Tournament>(TournamentServices{.cloud = cloud,
                                                                            .inventory = inventory,
                                                                            .lives = lives,
                                                                            .timeTracker = timeTracker,
                                                                            .configuration = configuration,
                                                                            .settings = settings,
                                                                            .progression = progression,
                                                                            .gameEvents = gameEvents,
                                                                            .analytics = analytics,
                                                                            .remind = &Remind});
    lifeCycle->bootCompleted.SubscribeForever([tournament] { tournament->StartRegeneration(); });
    account->leaving.Register([weak = std::weak_ptr(cloud)] {
        const auto present = weak.lock();
        return present ? present->SubmitKeptScore({}) : Routine();
    });
    LevelDatabaseCollection::Instance().SetProgress("Tournament", tournament);
    LevelDatabaseCollection::Instance().RegisterLevelDatabaseListener("Tournament");
    const auto openMap = [maps, tournament] {
        maps->flowStack->Push(std::make_shared<TournamentMapFlow>(maps, tournament));
    };
    popups->RegisterPopupObject(std::make_shared<TournamentPopup>(tournament, openMap));
    // Without a backend there are no opponents, so the tournament has no row.
    if (!CloudUrl(*constants).empty())
        entrances->all.push_back(std::make_shared<TournamentEntrance>(tournament, openMap));
    return {tournament, tournament, cloud};
}
template BuilderInfo BuilderOf<TournamentSystemBuilder>();
