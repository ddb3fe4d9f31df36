#include "liveops/leveldash/race/Map.h"

#include "base/TypeRegistry.h"
#include "boot/BuilderOf.h"
#include "cloud/client/VantrelCloud.h"
#include "engine/assets/Resources.h"
#include "levels/LevelDatabase.h"
#include "liveops/leveldash/LevelDashSystemBuilder.h"
#include "liveops/leveldash/race/Views.h"
#include "map/EventMapButton.h"
#include "platform/MapPopup.h"

namespace LevelDash {

MapPlugin::MapPlugin(std::shared_ptr<LevelDashManager> newManager, std::shared_ptr<IMainProgression> progression)
    : manager(std::move(newManager)), progression(std::move(progression)) {
    // The faces aren't refreshed while one still has to walk to its new place. The map refreshes them afterwards.
    changed = manager->Changed.Subscribe([this] {
        if (map && !map->Avatars().AnyAvatarsNeedMoving()) map->Avatars().Refresh();
    });
}

void MapPlugin::ViewsCreated(MapContentController& content, MapFlow&) {
    if (content.GetMapIdentifier() != "Main") return;
    map = &content;
    avatarsChanged = content.Avatars().AvatarsChanged.Subscribe([this] { HandOutTrophies(); });
    HandOutTrophies();
}
void MapPlugin::ViewsDestroyed(MapContentController& content) {
    if (map != &content) return;
    map = nullptr;
    avatarsChanged = {};
}

std::vector<std::pair<CloudUser, int>> MapPlugin::GetRivals() const {
    std::vector<std::pair<CloudUser, int>> rivals;
    if (!manager->IsActive() || !manager->HasPresentedStartView()) return rivals;
    const LevelDashStandings& standings = manager->Standings();
    for (const auto& entry : standings.Entries) {
        const int dot = progression->GetDatabase()->NonGateIndexToDotIndex(entry.maxLevel - 1);
        if (standings.IsOwn(entry) || entry.maxLevel < 1 || dot < 0 || dot > progression->MaxAvailableLevel()) continue;
        CloudUser rival{.cloudId = entry.userId.empty() ? entry.deviceId : entry.userId};
        if (const auto* user = standings.GetUser(entry.userId)) {
            rival.externalId = user->externalId;
            rival.displayName = user->displayName;
        }
        rivals.emplace_back(std::move(rival), dot);
    }
    return rivals;
}

void MapPlugin::HandOutTrophies() {
    if (!map || !manager->IsActive() || !manager->HasPresentedStartView()) return;
    const LevelDashStandings& standings = manager->Standings();
    for (const auto& entry : standings.Entries) {
        const int rank = standings.GetRank(entry);
        if (!manager->Config()->GetReward(rank)) continue;
        MapAvatar* const avatar = standings.IsOwn(entry)
                                      ? map->Avatars().GetMeAvatar()
                                      : map->Avatars().GetAvatar(entry.userId.empty() ? entry.deviceId : entry.userId);
        const std::string path = "LevelDash/LevelDashTrophyIcon" + std::to_string(rank);
        const SceneObject* const icon = avatar && rank <= 3 ? Resources::LoadTemplate(path) : nullptr;
        if (icon) avatar->AddAdditionalIcon("level-dash", *icon);
    }
}

// ---- By itself

std::vector<std::shared_ptr<IMapPopup>> MakePopups(const std::shared_ptr<LevelDashManager>& manager,
                                                   const std::shared_ptr<Flows>& flows,
                                                   const std::shared_ptr<IGameSessionManager>& sessions) {
    const auto start = [=](int, MapPopupFlow& flow) {
        const auto begin = [manager] {
            if (!manager->CanPresentStartView()) return false;
            manager->StartFeature();
            return true;
        };
        if (manager->CanPresentStartView())
            flow.AddInvitation(ShowIf(begin, [flows] { return flows->ShowStart(false); }), begin);
    };
    const auto remind = [=](int, MapPopupFlow& flow) {
        const auto isKnown = [manager] { return manager->IsActive() && manager->HasPresentedStartView(); };
        if (isKnown()) flow.AddPopup(ShowIf(isKnown, [flows] { return flows->ShowStart(true); }));
    };
    // Tells once in each session that the race has ended, until the player has looked at the result. The settings of
    // another device may have taken the final standings away, and then this waits for the next return to the map.
    const auto isFirstOfSession = std::make_shared<bool>(true);
    sessions->newSessionStarted.SubscribeForever([isFirstOfSession] { *isFirstOfSession = true; });
    const auto end = [=](int, MapPopupFlow& flow) {
        const auto isDue = [=] { return manager->HasFinalStandings() && *isFirstOfSession; };
        const auto show = [=] {
            *isFirstOfSession = false;
            return flows->ShowEnd();
        };
        if (isDue()) flow.AddPopup(ShowIf(isDue, show));
    };
    const auto tellOfPrevious = [=](int, MapPopupFlow& flow) {
        if (manager->GetPreviousRank() > 0) flow.AddPopup(flows->ShowPreviousEnd());
    };
    return {std::make_shared<MapPopup>("LevelDashStartPopup", start),
            std::make_shared<MapPopup>("LevelDashStartSessionPopup", remind),
            std::make_shared<MapPopup>("LevelDashEndPopup", end),
            std::make_shared<MapPopup>("LevelDashPreviousEndPopup", tellOfPrevious)};
}

}  // namespace LevelDash

// ---- As the game is put together

void RegisterLevelDashTypes() {
    TypeRegistry::Add(MakeTypeModule<LevelDashInstanceCustomData, LevelDashStartView, LevelDashLeaderboardItem,
                                     LevelDashLeaderboardView, LevelDashEndedView>("level dash"));
}

LevelDashSystem LevelDashSystemBuilder::Build() {
    const auto& [features, progression, inventory, configuration, requests, account, player, gameEvents, analytics,
                 maps, popups, sessions, sideButtons, dialogs, constants] = needed;
    const auto manager = std::make_shared<LevelDashManager>(LevelDashManager::Services{
        features, progression, inventory, configuration, requests, account, player, gameEvents, analytics});
    features->RegisterFeatureHandler(manager);
    const auto flows = std::make_shared<LevelDash::Flows>(manager, dialogs);
    const auto plugin = std::make_shared<LevelDash::MapPlugin>(manager, progression);
    maps->mapPlugins.push_back(plugin);
    maps->rivals.push_back(plugin);
    if (!CloudUrl(*constants).empty())
        sideButtons->Register(MakeEventMapButton(
            {.path = "LevelDash/LevelDashMapButton",
             .timeLeft = [manager]() -> std::optional<std::string> {
                 if (!manager->ShouldShowMapButton()) return {};
                 return manager->GetTimeRemainingAsString();
             },
             .open = [flows] { return flows->Open(); },
             .tellNews = [flows, manager] { return manager->ShouldEnd() ? flows->Open() : flows->ShowStart(false); },
             .wantsAttention = [manager] { return manager->ShouldEnd(); }}));
    for (const auto& popup : LevelDash::MakePopups(manager, flows, sessions)) popups->RegisterPopupObject(popup);
    return {manager};
}
template BuilderInfo BuilderOf<LevelDashSystemBuilder>();
