#include "liveops/eventmaps/MapFeature.h"

#include "engine/assets/FindByName.h"
#include "engine/assets/Resources.h"
#include "inventory/EventRewardView.h"
#include "liveops/eventmaps/feature/MapFeatureViews.h"
#include "liveops/features/PuzzleGame.h"
#include "map/EventMapButton.h"
#include "platform/L.h"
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
void MapFeature::Start() {
    if (CanStart()) ActivateFeature();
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
    const auto self = shared_from_this();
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

namespace {

class MapFeaturePopup : public IMapPopup {
public:
    MapFeaturePopup(std::shared_ptr<MapFeature> feature, std::string_view ending)
        : feature(std::move(feature)), name(this->feature->Map().Text() + std::string(ending)) {}
    std::string_view Name() const override { return name; }

protected:
    const std::shared_ptr<MapFeature> feature;

private:
    std::string name;
};

// This popup starts the event before the player is asked. He can only put off the visit to its map.
class MapFeatureStartPopup final : public MapFeaturePopup {
public:
    explicit MapFeatureStartPopup(std::shared_ptr<MapFeature> feature)
        : MapFeaturePopup(std::move(feature), "StartPopup") {}
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if (feature->IsInTheWay() && !feature->HasPrize()) feature->End();
        if (!feature->CanStart()) return;
        flow.AddInvitation(Start(feature), [feature = feature] {
            feature->Start();
            return feature->IsRunning();
        });
    }

private:
    // The event may have come from another device before this popup had its turn.
    static Routine Start(std::shared_ptr<MapFeature> feature) {
        if (!feature->CanStart()) co_return;
        feature->Start();
        co_yield feature->Invite(false);
    }
};

class MapFeatureSessionStartPopup final : public MapFeaturePopup {
public:
    explicit MapFeatureSessionStartPopup(std::shared_ptr<MapFeature> feature)
        : MapFeaturePopup(std::move(feature), "SessionStartPopup") {}
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if (feature->IsShown()) flow.AddPopup(Remind(feature));
    }

private:
    static Routine Remind(std::shared_ptr<MapFeature> feature) {
        if (feature->IsShown()) co_yield feature->Invite(true);
    }
};

// This popup also gives the prize to who closed the game before he got it on the event's map. It ends also events that
// were switched off, because one that stays would block the next. While it waits for its turn, another device may tell
// that the last level is won or that the next event has begun.
class MapFeatureEndPopup final : public MapFeaturePopup {
public:
    explicit MapFeatureEndPopup(std::shared_ptr<MapFeature> feature)
        : MapFeaturePopup(std::move(feature), "EndPopup") {}
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if (!feature->HasPrize() && !feature->ShouldDeactivateFeature()) return;
        if (feature->EndsUnseen())
            flow.AddSilentAction([feature = feature] {
                if (feature->ShouldDeactivateFeature() && feature->EndsUnseen()) feature->End();
            });
        else
            flow.AddPopup(Tell(feature));
    }

private:
    static Routine Tell(std::shared_ptr<MapFeature> feature) { co_yield feature->TellOfEnd(); }
};

}  // namespace

std::vector<std::shared_ptr<IMapPopup>> MakeMapFeaturePopups(const std::shared_ptr<MapFeature>& feature) {
    return {std::make_shared<MapFeatureStartPopup>(feature), std::make_shared<MapFeatureSessionStartPopup>(feature),
            std::make_shared<MapFeatureEndPopup>(feature)};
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
