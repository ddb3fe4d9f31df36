#include "liveops/leveldash/race/Map.h"

#include "base/TypeRegistry.h"
#include "boot/BuilderOf.h"
#include "cloud/client/VantrelCloud.h"
#include "engine/assets/Resources.h"
#include "levels/LevelDatabase.h"
#include "liveops/leveldash/LevelDashSystemBuilder.h"
#include "liveops/leveldash/race/Views.h"
#include "map/EventMapButton.h"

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

namespace {

class LevelDashStartPopup final : public IMapPopup {
public:
    LevelDashStartPopup(std::shared_ptr<LevelDashManager> manager, std::shared_ptr<Flows> flows)
        : manager(std::move(manager)), flows(std::move(flows)) {}
    std::string_view Name() const override { return "LevelDashStartPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if (manager->CanPresentStartView())
            flow.AddInvitation(Start(manager, flows), [manager = manager] { return Begin(*manager); });
    }

private:
    static bool Begin(LevelDashManager& manager) {
        if (!manager.CanPresentStartView()) return false;
        manager.StartFeature();
        return true;
    }
    static Routine Start(std::shared_ptr<LevelDashManager> manager, std::shared_ptr<Flows> flows) {
        if (Begin(*manager)) co_yield flows->ShowStart(false);
    }
    std::shared_ptr<LevelDashManager> manager;
    std::shared_ptr<Flows> flows;
};

class LevelDashStartSessionPopup final : public IMapPopup {
public:
    LevelDashStartSessionPopup(std::shared_ptr<LevelDashManager> manager, std::shared_ptr<Flows> flows)
        : manager(std::move(manager)), flows(std::move(flows)) {}
    std::string_view Name() const override { return "LevelDashStartSessionPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if (manager->IsActive() && manager->HasPresentedStartView()) flow.AddPopup(Remind(manager, flows));
    }

private:
    static Routine Remind(std::shared_ptr<LevelDashManager> manager, std::shared_ptr<Flows> flows) {
        if (manager->IsActive()) co_yield flows->ShowStart(true);
    }
    std::shared_ptr<LevelDashManager> manager;
    std::shared_ptr<Flows> flows;
};

// Tells once in each session that the race has ended, until the player has looked at the result.
class LevelDashEndPopup final : public IMapPopup {
public:
    LevelDashEndPopup(std::shared_ptr<LevelDashManager> manager, std::shared_ptr<Flows> flows,
                      IGameSessionManager& sessions)
        : manager(std::move(manager)), flows(std::move(flows)) {
        newSession = sessions.newSessionStarted.Subscribe([this] { *isFirstOfSession = true; });
    }
    std::string_view Name() const override { return "LevelDashEndPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if (manager->HasFinalStandings() && *isFirstOfSession) flow.AddPopup(Show(manager, flows, isFirstOfSession));
    }

private:
    // Tells that the race has ended, but only if the final standings are there when this popup has its turn. The
    // settings of another device may have taken them away, and then it waits for the next return to the map.
    static Routine Show(std::shared_ptr<LevelDashManager> manager, std::shared_ptr<Flows> flows,
                        std::shared_ptr<bool> isFirstOfSession) {
        if (!manager->HasFinalStandings()) co_return;
        *isFirstOfSession = false;
        co_yield flows->ShowEnd();
    }

    std::shared_ptr<LevelDashManager> manager;
    std::shared_ptr<Flows> flows;
    std::shared_ptr<bool> isFirstOfSession = std::make_shared<bool>(true);
    Subscription newSession;
};

class LevelDashPreviousEndPopup final : public IMapPopup {
public:
    LevelDashPreviousEndPopup(std::shared_ptr<LevelDashManager> manager, std::shared_ptr<Flows> flows)
        : manager(std::move(manager)), flows(std::move(flows)) {}
    std::string_view Name() const override { return "LevelDashPreviousEndPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if (manager->GetPreviousRank() > 0) flow.AddPopup(flows->ShowPreviousEnd());
    }

private:
    std::shared_ptr<LevelDashManager> manager;
    std::shared_ptr<Flows> flows;
};

}  // namespace

std::vector<std::shared_ptr<IMapPopup>> MakePopups(const std::shared_ptr<LevelDashManager>& manager,
                                                   const std::shared_ptr<Flows>& flows,
                                                   const std::shared_ptr<IGameSessionManager>& sessions) {
    return {std::make_shared<LevelDashStartPopup>(manager, flows),
            std::make_shared<LevelDashStartSessionPopup>(manager, flows),
            std::make_shared<LevelDashEndPopup>(manager, flows, *sessions),
            std::make_shared<LevelDashPreviousEndPopup>(manager, flows)};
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
