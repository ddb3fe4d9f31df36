#include "liveops/mapevents/levelrush/LevelRushMap.h"

#include <cmath>

#include "engine/assets/Resources.h"
#include "engine/scene/BoxCollider.h"
#include "inventory/EventRewardView.h"
#include "levels/LevelDatabase.h"
#include "map/EventDialog.h"
#include "platform/L.h"
#include "platform/MapPopup.h"
#include "presentation/CameraShaker.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/HeldInput.h"
#include "ui/UIViewManager.h"

namespace {

// Gives the next present that the player has earned, and shows it. He owns it before he sees it.
Routine ClaimReward(std::shared_ptr<LevelRush> rush) {
    const auto index = rush->Claim();
    if (!index) co_return;
    SceneObject& view = Resources::Clone("LevelRush/LevelRushRewardView");
    view.GetInTree<SkeletalAnimation>(true)->SetSkinName(rush->GetSkinNameForReward(*index));
    co_yield UIViewManager::Instance()
        .ShowViewInstance(view.Need<UIView>(), {rush->GetReward(*index)->Items})
        .WaitForClose();
}

Routine ClaimRewards(std::shared_ptr<LevelRush> rush) {
    while (rush->HasUnclaimedRewards()) co_yield ClaimReward(rush);
}

}  // namespace

// ---- A present

void LevelRushPresent::Describe(Description<LevelRushPresent>& type) {
    type.Extends<Component>()
        .Field("timerLabel", &LevelRushPresent::timerLabel)
        .Field("presentSpine", &LevelRushPresent::presentSpine);
    type.Field("dropCurve", &LevelRushPresent::dropCurve).Field("dropScaleCurve", &LevelRushPresent::dropScaleCurve);
    type.Message("ShowInfo", &LevelRushPresent::ShowInfo);
}

void LevelRushPresent::Initialize(std::shared_ptr<LevelRush> levelRush, int index) {
    rush = std::move(levelRush);
    rewardIndex = index;
    presentSpine->SetSkinName(rush->GetSkinNameForReward(index));
    Update();  // the first frame shows the time, too
}

// The chest stands above its number, where the way often leads on.
void LevelRushPresent::StepAsideFor(vec2 nextDot) {
    constexpr float width = 76, height = 115;  // in which chest and number would meet
    if (nextDot.y <= 0 || nextDot.y > height || std::abs(nextDot.x) > width) return;
    const vec3 step(nextDot.x - std::copysign(width, nextDot.x), 0, 0);
    SceneObject& chest = presentSpine->Owner();
    chest.SetLocalPosition(chest.LocalPosition() + step);
    Owner().Need<BoxCollider>().center += step;
}

void LevelRushPresent::Update() {
    if (!rush) return;
    const std::string over = L::Get(rush->IsRewardOnNextLevelToComplete(rewardIndex) ? "Last chance!" : "Ended");
    timerLabel->SetText(
        L::FormatSecondsAsColumnSeparated(rush->SecondsLeft(), over, TimeFormatOptions::DisallowDaysFormatting));
}

Routine LevelRushPresent::AnimateDrop(vec3 offset) {
    const Handle<SceneObject> object(&Owner());
    const vec3 landing = object->LocalPosition();
    object->SetLocalPosition(landing + offset);
    co_yield FiberHelper::RunParallel(
        {FiberAnimation::MoveLocalTransform(object, landing + offset, landing, dropCurve, 0.3f),
         FiberAnimation::ScaleTransform(object, vec3(0), vec3(1), dropScaleCurve, 0.3f)});
    co_yield CameraShaker::ShakeDecreasing(0.3f, 10, 30);
}

// ---- All of them

LevelRushMapPlugin::LevelRushMapPlugin(std::shared_ptr<LevelRush> levelRush,
                                       std::shared_ptr<IMainProgression> progression, IUserSettings& settings)
    : rush(std::move(levelRush)), progression(std::move(progression)) {
    changed = rush->PresentsChanged.Subscribe([this] { RebuildPresents(); });
    // Another device may have opened presents or ended the rush.
    synced = settings.settingsSynced.Subscribe([this] {
        if (map && FindPlaces() != places) RebuildPresents();
    });
}

void LevelRushMapPlugin::ViewsCreated(MapContentController& content, MapFlow&) {
    if (content.GetMapIdentifier() != "Main") return;
    map = &content;
    RebuildPresents();
}
void LevelRushMapPlugin::ViewsDestroyed(MapContentController& content) {
    if (map != &content) return;
    map = nullptr;
    RebuildPresents();
}

LevelRushMapPlugin::Places LevelRushMapPlugin::FindPlaces() const {
    Places found;
    if (!rush->IsEnabled()) return found;
    for (const int index : rush->GetUnclaimedRewards()) {
        if (rush->CanBeEarned(index)) found.emplace_back(index, rush->GetLevelIndexFromRewardIndex(index));
    }
    return found;
}

void LevelRushMapPlugin::RebuildPresents() {
    constexpr float towardsCamera = 45, aboveRibbon = 36;  // of a gate
    for (const auto& [present, clicked] : presents) {
        if (present) present->Owner().Destroy();
    }
    presents.clear();
    SceneObject* const root = map ? map->ContentRoot() : nullptr;
    if (!root) return;
    places = FindPlaces();
    for (const auto& [index, dot] : places) {
        SceneObject& object = Resources::Clone("LevelRush/LevelRushPresent");
        auto& present = object.Need<LevelRushPresent>();
        present.Initialize(rush, index);
        object.SetParent(root);
        object.SetLayerOfTree(root->Layer());
        const bool isGate = progression->GetDatabase()->GetGateIndex(dot) >= 0;
        const vec3 place = map->DotPosition(dot);
        object.SetLocalPosition(place + vec3(0, isGate ? aboveRibbon : 0, -towardsCamera));
        present.StepAsideFor(map->DotPosition(dot + 1) - place);
        presents.push_back({&present, present.Clicked.Subscribe([this, tapped = index] { PresentClicked(tapped); })});
    }
}

void LevelRushMapPlugin::PresentClicked(int index) {
    if (rush->IsEarned(index)) {
        if (claiming->IsTerminated()) claiming->Start(ClaimRewards(rush));
        return;
    }
    if (const auto* reward = rush->GetReward(index))
        UIViewManager::Instance().ShowView<LevelRushPresentInfoView>(reward->Items, rush->GetSkinNameForReward(index));
}

Routine LevelRushMapPlugin::DropPresents() {
    const Curve pan = Curve::EaseInOut(0, 0, 1, 1);
    RebuildPresents();
    const HeldInput held;
    std::vector<Handle<LevelRushPresent>> falling;
    for (const auto& [present, clicked] : presents) {
        present->Owner().SetActive(false);
        falling.push_back(present);
    }
    for (const auto& present : falling) {
        if (!map || !present) co_return;
        co_yield map->PanToDot(rush->GetLevelIndexFromRewardIndex(present->RewardIndex()), 0.5f, pan);
        co_yield FiberHelper::Wait(0.2f);
        if (!present) co_return;
        present->Owner().SetActive(true);
        co_yield present->AnimateDrop({0, 500, 0});
        co_yield FiberHelper::Wait(0.2f);
    }
    if (map) co_yield map->PanToDot(progression->GetFarthestUnlockedLevelIndex(), 1.5f, pan);
}

// ---- By itself

namespace {

Routine ShowStart(LevelRush& rush, bool isReminder) {
    rush.NoteExplained();
    return UIViewManager::Instance().ShowView<LevelRushStartView>(isReminder).WaitForClose();
}

// Begins a rush if one is due. Another device may have begun one meanwhile.
bool TryBegin(LevelRush& rush, int level) {
    const bool isLocal = rush.HasActivationTriggerForLevel(level);
    if (!isLocal && !rush.ShouldActivate()) return false;
    rush.Activate(isLocal);
    return true;
}

Routine Begin(std::shared_ptr<LevelRush> rush, std::shared_ptr<LevelRushMapPlugin> presents, int level) {
    if (!TryBegin(*rush, level)) co_return;
    co_yield ShowStart(*rush, false);
    co_yield presents->DropPresents();
}

Routine ShowEnd(std::shared_ptr<LevelRush> rush) {
    if (!rush->ShouldDeactivateFeature()) co_return;
    rush->End();
    co_yield UIViewManager::Instance().ShowView<LevelRushEndedView>().WaitForClose();
}

}  // namespace

std::vector<std::shared_ptr<IMapPopup>> MakeLevelRushPopups(const std::shared_ptr<LevelRush>& rush,
                                                            const std::shared_ptr<LevelRushMapPlugin>& presents) {
    const auto remind = [rush](int, MapPopupFlow& flow) {
        const auto isOn = [rush] { return rush->IsEnabled() && rush->SecondsLeft() > 0; };
        if (isOn()) flow.AddPopup(ShowIf(isOn, [rush] { return ShowStart(*rush, true); }));
    };
    const auto invite = [rush, presents](int level, MapPopupFlow& flow) {
        if (!rush->IsKnown()) return flow.AddIntroduction(Begin(rush, presents, level));
        flow.AddInvitation(Begin(rush, presents, level), [rush, level] {
            if (TryBegin(*rush, level)) rush->PresentsChanged.Raise();
            return false;  // the new presents on the map are the only sign of it
        });
    };
    const auto start = [rush, invite](int, MapPopupFlow& flow) {
        if (rush->IsInTheWay() && !rush->HasUnclaimedRewards()) rush->End();
        if (rush->ShouldActivate()) invite(-1, flow);
    };
    const auto startLocal = [rush, invite](int unlockedLevelIndex, MapPopupFlow& flow) {
        const int level = rush->LevelToBeginAt(unlockedLevelIndex);
        if (rush->HasActivationTriggerForLevel(level)) invite(level, flow);
    };
    const auto giveRewards = [rush](int, MapPopupFlow& flow) {
        rush->FollowTime();
        if (!rush->IsEnabled()) return;
        for (const int index : rush->GetUnclaimedRewards()) {
            if (rush->IsEarned(index)) flow.AddPopup(ClaimReward(rush));
        }
    };
    // Tells that the rush has ended, but only after the player has got all presents that he has earned. Who has never
    // been told what a rush is hears nothing of its end. Nor does anybody when rushes are switched off: then the
    // presents come with it, unseen.
    const auto end = [rush](int, MapPopupFlow& flow) {
        if (!rush->ShouldDeactivateFeature() || (rush->IsEnabled() && rush->HasUnclaimedRewards())) return;
        if (rush->IsEnabled() && rush->WasExplained() && rush->HasPlayerAnyProgress() && !rush->IsForgotten())
            flow.AddPopup(ShowEnd(rush));
        else
            flow.AddSilentAction([rush] {
                rush->GiveWhatWaits();
                rush->End();
            });
    };
    return {std::make_shared<MapPopup>("LevelRushStartupPopup", remind),
            std::make_shared<MapPopup>("LevelRushStartedPopup", start),
            std::make_shared<MapPopup>("LevelRushLocalStartedPopup", startLocal),
            std::make_shared<MapPopup>("LevelRushRewardPopup", giveRewards),
            std::make_shared<MapPopup>("LevelRushEndedPopup", end)};
}

// ---- Dialogs

void LevelRushStartView::Describe(Description<LevelRushStartView>& type) {
    type.Extends<UIView>()
        .Field("dialog", &LevelRushStartView::dialog)
        .Field("reminderDescriptionLocalized", &LevelRushStartView::reminderDescriptionLocalized)
        .Field("reminderButtonText", &LevelRushStartView::reminderButtonText);
}
void LevelRushStartView::ViewLoad(const ViewParameters&) {
    if (!Parameter<bool>(0) || !*Parameter<bool>(0)) return;
    auto& shown = *dialog->GetInstance<EventDialog>();
    shown.SetMessage(L::Get(reminderDescriptionLocalized));
    shown.SetButtonTitle(L::Get(reminderButtonText));
}

void LevelRushPresentInfoView::Describe(Description<LevelRushPresentInfoView>& type) {
    type.Extends<UIView>()
        .Field("skeletonAnimation", &LevelRushPresentInfoView::skeletonAnimation)
        .Field("grid", &LevelRushPresentInfoView::grid);
}
void LevelRushPresentInfoView::ViewLoad(const ViewParameters&) {
    grid->Initialize(NeedParameter<std::vector<ItemAmount>>(0), true);
    skeletonAnimation->SetSkinName(NeedParameter<std::string>(1));
}
