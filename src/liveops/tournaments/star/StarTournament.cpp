#include "liveops/tournaments/StarTournament.h"

#include <algorithm>

#include "ads/Placements.h"
#include "base/Text.h"
#include "base/TypeRegistry.h"
#include "boot/BuilderOf.h"
#include "cloud/client/VantrelCloud.h"
#include "liveops/tournaments/StarTournamentSystemBuilder.h"
#include "liveops/tournaments/star/Flows.h"
#include "liveops/tournaments/star/PlayFlowListener.h"
#include "liveops/tournaments/star/Views.h"
#include "map/EventMapButton.h"
#include "map/MainMapFlow.h"
#include "platform/L.h"

const StarTournamentConfig::Reward* StarTournamentConfig::RewardOf(int rank) const {
    const auto found = std::ranges::find(Rewards, rank, &Reward::Rank);
    return found == Rewards.end() ? nullptr : &*found;
}

// ---- How the player stands to it

bool StarTournamentFeatureHandler::Participating() const {
    const auto* data = HasActiveFeature() ? GetFeatureInstanceCustomData() : nullptr;
    return data && data->Participating;
}

void StarTournamentFeatureHandler::Participate() {
    if (!HasActiveFeature()) return;
    GetFeatureInstanceCustomData()->Participating = true;
    Manager().Save();
}

bool StarTournamentFeatureHandler::ShouldActivate() const {
    return IsFeatureEnabled() && progression->GetFarthestUnlockedLevelHumanNumber() >= Config()->LevelRequired &&
           CanActivateFeature();
}
void StarTournamentFeatureHandler::Activate() {
    if (ShouldActivate()) ActivateFeature();
}
void StarTournamentFeatureHandler::Deactivate() {
    if (ShouldDeactivate()) DeactivateFeature();
}

std::string StarTournamentFeatureHandler::GetFeatureInstanceId() const {
    if (HasActiveFeature()) return GetActivatedFeature()->Id();
    const auto planned = CanActivateFeature() ? Manager().GetAvailableFeature(*this) : Manager().GetFeature(*this);
    return planned ? planned->Id : "";
}
std::string StarTournamentFeatureHandler::TimeLeft() const {
    return L::FormatSecondsAsColumnSeparated(GetSecondsLeft(), L::Get("Ended"));
}

// ---- As a live event

std::optional<FeatureNotificationSettings> StarTournamentFeatureHandler::GetFeatureNotificationSettings() const {
    return Config()->NotificationSettings;
}
std::string StarTournamentFeatureHandler::GetNotificationText(TimeSpan left, const FeatureInstance&) const {
    return Text::Fill(L::Get("There are only {0} hours left of the Star Tournament!"),
                      {Text::OfNumber(left.TotalHours())});
}

// ---- With the map

void RegisterStarTournamentTypes() {
    TypeRegistry::Add(MakeTypeModule<StarTournamentInstanceCustomData, StarTournamentStartView, StarTournamentEndedView,
                                     StarTournamentLeaderboardView, StarTournamentLeaderboardItem, StarTournamentStar>(
        "star tournament"));
}

namespace {

class StarTournamentPlacementRunnable final : public IPlacementRunnableNoBreak {
public:
    explicit StarTournamentPlacementRunnable(std::shared_ptr<StarTournament::Flows> flows) : flows(std::move(flows)) {}
    std::string ID() const override { return "StarTournament"; }
    Routine Run(std::shared_ptr<IPlacementViewMediator> views) override { return Show(flows, std::move(views)); }

private:
    static Routine Show(std::shared_ptr<StarTournament::Flows> flows, std::shared_ptr<IPlacementViewMediator> views) {
        co_yield flows->RunByItself(views.get());
    }
    std::shared_ptr<StarTournament::Flows> flows;
};

}  // namespace

StarTournamentSystem StarTournamentSystemBuilder::Build() {
    using namespace StarTournament;
    const auto& [inventory, features, progression, configuration, account, factory, playFlows, screens, placements,
                 sideButtons, buttonEvents, dialogs, analytics, player, news, constants] = needed;
    const auto handler = std::make_shared<StarTournamentFeatureHandler>(features, progression, configuration);
    const auto requests = std::make_shared<CloudRequests>(factory, progression, analytics);
    const auto submitter = std::make_shared<StarSubmitter>(handler, requests, player);
    const auto prizes = std::make_shared<PresentClaims>("StarTournament", inventory, player);
    const auto synchronizer = std::make_shared<Synchronizer>(*features, handler, requests, prizes, *account);
    const auto flows = std::make_shared<Flows>(Flows::Services{.handler = handler,
                                                               .requests = requests,
                                                               .submitter = submitter,
                                                               .synchronizer = synchronizer,
                                                               .prizes = prizes,
                                                               .progression = progression,
                                                               .dialogs = dialogs,
                                                               .news = news});
    account->leaving.Register([weak = std::weak_ptr(submitter)] {
        const auto present = weak.lock();
        return present ? present->SubmitAll() : Routine();
    });
    // The synchronization runs on its own, and the map doesn't wait for it.
    screens->midChange.Register([handler, synchronizer, submitter](std::shared_ptr<ChangeInfo> change) -> Routine {
        if (!std::dynamic_pointer_cast<MainMapFlow>(change->nextOwner)) return {};
        if (handler->HasActiveFeature()) submitter->SubmitStars(false);
        synchronizer->Synchronize(false);
        return {};
    });
    placements->RegisterRunnable(std::make_shared<StarTournamentPlacementRunnable>(flows),
                                 PlacementIdentifier::PostAnimateAvatar);
    if (!CloudUrl(*constants).empty())
        sideButtons->Register(MakeEventMapButton(
            {.path = "StarTournament/StarTournamentSideMapButton",
             .timeLeft = [handler]() -> std::optional<std::string> {
                 if (!handler->HasActiveFeature() || !handler->Participating()) return {};
                 return handler->TimeLeft();
             },
             .open = [flows] { return flows->RunFromButton(&UIViewManager::Instance()); },
             .tellNews =
                 [flows, handler] {
                     UIViewManager* const views = &UIViewManager::Instance();
                     return handler->ShouldDeactivate() ? flows->RunFromButton(views) : flows->ShowStart(views);
                 },
             .wantsAttention = [handler] { return handler->ShouldDeactivate(); }}));
    features->RegisterFeatureHandler(handler);
    const auto stars = std::make_shared<PlayFlowListener>(handler, submitter, *playFlows, *buttonEvents);
    screens->postChange.Register(
        [stars](std::shared_ptr<ChangeInfo> change) { return stars->ScreenChanged(std::move(change)); });
    return {handler};
}
template BuilderInfo BuilderOf<StarTournamentSystemBuilder>();
