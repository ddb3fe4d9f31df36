#include "liveops/eventmaps/MapFeature.h"

#include "engine/assets/FindByName.h"
#include "engine/assets/Resources.h"
#include "inventory/EventRewardView.h"
#include "liveops/eventmaps/feature/MapFeatureViews.h"
#include "liveops/features/PuzzleGame.h"
#include "map/EventMapButton.h"
#include "platform/L.h"
#include "platform/MapPopup.h"
#include "ui/UIViewManager.h"

namespace {

UIViewState Show(const std::string& name, ViewParameters parameters = {}) {
    const SceneObject* original = Resources::LoadTemplate(Resources::FindTemplate(name));
    if (!original) Fail("there is no template '{}'", name);
    return UIViewManager::Instance().ShowViewFromPrefab(original->Need<UIView>(), std::move(parameters));
}

}  // namespace

MapFeatureInstanceCustomData* MapFeature::Record() const {
    const FeatureInstance instance = GetActivatedFeature();
    return instance ? &instance->GetCustomInstanceData<MapFeatureInstanceCustomData>() : nullptr;
}

// ---- The instance

std::string MapFeature::InstanceId() const {
    const FeatureInstance instance = GetActivatedFeature();
    return instance ? instance->Id() : "";
}

bool MapFeature::IsShown() const {
    return IsSwitchedOn() && IsRunning() && !IsFinished() && !ShouldDeactivateFeature() && SecondsLeft() > 0;
}
std::string MapFeature::TimeLeftAsText() const {
    return L::FormatSecondsAsColumnSeparated(SecondsLeft(), L::Get("Ended"));
}

std::vector<ItemAmount> MapFeature::Rewards() const {
    return ItemPackageExtensions::GetMergedItems(ItemPackageExtensions::GetGifts(ConfiguredRewards()));
}

int MapFeature::LevelReached() const { return PuzzleGame::PlayerState().FarthestUnlockedLevelHumanNumber(); }
bool MapFeature::CanStart() const {
    return IsSwitchedOn() && CanActivateFeature() && LevelReached() >= LevelRequired();
}
bool MapFeature::Start() {
    if (!CanStart()) return false;
    ActivateFeature();
    return true;
}
void MapFeature::End() {
    if (IsRunning()) DeactivateFeature();
}
void MapFeature::FadeToBlack() {
    if (IsFinished()) End();
}

// ---- The prize

// The player owns it before he sees it.
Routine MapFeature::ClaimReward() {
    const std::vector<ItemAmount> rewards = Rewards();
    if (GiveReward() && !rewards.empty())
        co_yield UIViewManager::Instance().ShowView<EventRewardView>(rewards).WaitForClose();
}

void MapFeature::GiveWhatWaits() {
    GiveReward();
    if (IsFinished()) End();
}

// ---- What the player sees

Routine MapFeature::OpenMap() {
    auto& flows = *services.maps->flowStack;
    if (!IsRunning() || dynamic_cast<EventMapFlow*>(flows.Top().get())) co_return;
    Record()->IsParticipating = true;
    Manager().Save();
    co_yield flows.PushAndWait(CreateMapFlow());
}

Routine MapFeature::ShowStartView(bool isReminder, EnumeratorResult<bool> wantsToGo) {
    const MapFeatureStartView::Input input{Rewards(), [self = shared_from_this()] { return self->TimeLeftAsText(); },
                                           isReminder};
    const UIViewState view = Show(StartView(), {input});
    co_yield view.WaitForClose();
    wantsToGo.value = view.ClosingNumber() == 1;
}

// Shows the event, and leads to its map if the player wants that. The map takes the screen from the other popups, which
// have their turn when he is back. The event may have ended while he looked at its view.
Routine MapFeature::Invite(bool isReminder) {
    const EnumeratorResult<bool> wantsToGo;
    co_yield ShowStartView(isReminder, wantsToGo);
    if (wantsToGo.value) co_yield ShouldDeactivateFeature() ? TellOfEnd() : OpenMap();
}

Routine MapFeature::TellOfEnd() {
    if (HasPrize()) {
        co_yield ClaimReward();
        co_return;
    }
    if (!ShouldDeactivateFeature()) co_return;  // the time isn't confirmed to be over
    End();
    co_yield Show(EndView()).WaitForClose();
}

// ---- By itself

std::vector<std::shared_ptr<IMapPopup>> MakeMapFeaturePopups(const std::shared_ptr<MapFeature>& feature) {
    // Starts the event before the player is asked. He can only put off the visit to its map.
    const auto start = [feature](int, MapPopupFlow& flow) {
        if (feature->IsInTheWay() && !feature->HasPrize()) feature->End();
        const auto begin = [feature] { return feature->Start(); };
        if (feature->CanStart()) flow.AddInvitation(ShowIf(begin, [feature] { return feature->Invite(false); }), begin);
    };
    const auto remind = [feature](int, MapPopupFlow& flow) {
        const auto isShown = [feature] { return feature->IsShown(); };
        if (isShown()) flow.AddPopup(ShowIf(isShown, [feature] { return feature->Invite(true); }));
    };
    // Also gives the prize to who closed the game before he got it on the event's map. It ends also events that were
    // switched off, because one that stays would block the next. While it waits for its turn, another device may tell
    // that the last level is won or that the next event has begun.
    const auto end = [feature](int, MapPopupFlow& flow) {
        if (!feature->HasPrize() && !feature->ShouldDeactivateFeature()) return;
        if (feature->EndsUnseen())
            flow.AddSilentAction([feature] {
                if (feature->ShouldDeactivateFeature() && feature->EndsUnseen()) feature->End();
            });
        else
            flow.AddPopup(feature->TellOfEnd());
    };
    const std::string name = feature->Map().Text();
    return {std::make_shared<MapPopup>(name + "StartPopup", start),
            std::make_shared<MapPopup>(name + "SessionStartPopup", remind),
            std::make_shared<MapPopup>(name + "EndPopup", end)};
}

std::shared_ptr<ISideMapButtonControllerProvider> MapFeatureSideButton(const std::shared_ptr<MapFeature>& feature) {
    return MakeEventMapButton({.path = "EventMaps/" + feature->Map().Text() + "MapButton",
                               .timeLeft = [feature]() -> std::optional<std::string> {
                                   if (!feature->IsShown()) return {};
                                   return feature->TimeLeftAsText();
                               },
                               .open = [feature] { return feature->OpenMap(); },
                               .tellNews = [feature] { return feature->Invite(false); }});
}
