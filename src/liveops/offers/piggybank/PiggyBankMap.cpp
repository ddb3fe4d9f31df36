#include "liveops/offers/piggybank/PiggyBankMap.h"

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "levels/LevelDatabase.h"
#include "platform/MapPopup.h"
#include "presentation/CameraShaker.h"
#include "presentation/CommonCurves.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/HeldInput.h"

using State = PiggyBankManager::PiggyBankState;

// ---- The marker

void PiggyBankLevelDotIndicator::Describe(Description<PiggyBankLevelDotIndicator>& type) {
    type.Extends<Component>()
        .Field("piggy", &PiggyBankLevelDotIndicator::piggy)
        .Field("timeBetweenAnimations", &PiggyBankLevelDotIndicator::timeBetweenAnimations);
}

Routine PiggyBankLevelDotIndicator::Idle() {
    while (true) {
        if (const auto bank = ManagerRepository::Find<PiggyBankManager>()) piggy->SetFill(bank->Progress());
        const auto played = piggy->Puppet().PlayAnimation(0, "PiggieBankIdleWacking", false);
        co_yield FiberHelper::Wait(played->endTime + timeBetweenAnimations);
    }
}

void PiggyBankMapPlugin::ViewsCreated(MapContentController& content, MapFlow&) {
    if (content.GetMapIdentifier() != "Main") return;
    mapContent = &content;
    if (manager->IsActive()) SpawnLevelDotIndicator();
}

void PiggyBankMapPlugin::ViewsDestroyed(MapContentController& content) {
    if (mapContent == &content) mapContent = nullptr;
}

std::optional<int> PiggyBankMapPlugin::NextDot() const {
    const int level = manager->GetNextFreeOpenLevelHumanNumber() - 1;
    const int dot = progression->GetDatabase()->NonGateIndexToDotIndex(level);
    return dot >= 0 && dot <= progression->MaxAvailableLevel() ? std::optional(dot) : std::nullopt;
}

SceneObject* PiggyBankMapPlugin::SpawnLevelDotIndicator() {
    constexpr float towardsCamera = 25;
    const auto dot = NextDot();
    SceneObject* root = mapContent ? mapContent->ContentRoot() : nullptr;
    if (!dot || !root) return nullptr;
    if (!levelDotIndicator) {
        const SceneObject* original = Resources::LoadTemplate("PiggyBank/PiggyBankLevelDotIndicator");
        if (!original) return nullptr;
        levelDotIndicator = &SceneObject::Clone(*original);
    }
    levelDotIndicator->SetParent(root);
    levelDotIndicator->SetLayerOfTree(root->Layer());
    levelDotIndicator->SetLocalPosition(mapContent->DotPosition(*dot) - vec3(0, 0, towardsCamera));
    return levelDotIndicator.Get();
}

Routine PiggyBankMapPlugin::PanCameraAndDropLevelDotIndicator() {
    const HeldInput held;
    const auto dot = NextDot();
    if (!dot) {
        if (levelDotIndicator) levelDotIndicator->SetActive(false);
        co_return;
    }
    co_yield FiberHelper::Wait(0.5f);
    const Curve curve = CommonCurves::Instance().easeInOut;
    if (mapContent) co_yield mapContent->PanToDot(*dot, 3, curve);
    const Handle<SceneObject> marker(SpawnLevelDotIndicator());
    if (!marker) co_return;
    marker->SetActive(false);
    co_yield AnimateMapPiggyDrop(marker);
    co_yield FiberHelper::Wait(1);
    if (mapContent) co_yield mapContent->PanToDot(progression->GetFarthestUnlockedLevelIndex(), 2, curve);
}

Routine PiggyBankMapPlugin::AnimateMapPiggyDrop(Handle<SceneObject> marker) {
    const vec3 landing = marker->LocalPosition(), height(0, 500, 0);
    marker->SetLocalPosition(landing + height);
    marker->SetActive(true);
    co_yield FiberAnimation::MoveLocalTransform(marker, landing + height, landing, CommonCurves::Instance().easeInOut,
                                                0.3f);
    co_yield CameraShaker::ShakeDecreasing(0.3f, 10, 30);
}

// ---- By itself

namespace {

Routine ShowTutorial(std::shared_ptr<PiggyBankManager> manager, std::shared_ptr<PiggyBankMapPlugin> plugin) {
    co_yield manager->RunPiggyBankTutorialViewController();
    co_yield plugin->PanCameraAndDropLevelDotIndicator();
}

Routine OpenForFree(std::shared_ptr<PiggyBankManager> manager, std::shared_ptr<PiggyBankMapPlugin> plugin) {
    co_yield manager->RunPiggyBankViewController();
    co_yield plugin->PanCameraAndDropLevelDotIndicator();
    co_yield manager->RunPiggyBankOfferViewController();
}

}  // namespace

std::vector<std::shared_ptr<IMapPopup>> MakePiggyBankPopups(const std::shared_ptr<PiggyBankManager>& manager,
                                                            const std::shared_ptr<PiggyBankMapPlugin>& plugin) {
    const auto explain = [=](int, MapPopupFlow& flow) {
        const auto isDue = [manager] { return manager->GetCurrentState() == State::Tutorial; };
        if (isDue()) flow.AddPopup(ShowIf(isDue, [=] { return ShowTutorial(manager, plugin); }));
    };
    const auto open = [=](int, MapPopupFlow& flow) {
        const auto isDue = [manager] { return manager->GetCurrentState() == State::FreeOpening; };
        if (isDue()) flow.AddPopup(ShowIf(isDue, [=] { return OpenForFree(manager, plugin); }));
    };
    return {std::make_shared<MapPopup>("PiggyBankTutorialPopup", explain),
            std::make_shared<MapPopup>("PiggyBankFreeOpenPopup", open)};
}

// ---- The button

void PiggyBankMapButton::Describe(Description<PiggyBankMapButton>& type) {
    type.Extends<SideMapButton>()
        .Field("piggyBankBadge", &PiggyBankMapButton::piggyBankBadge)
        .Field("contentLabel", &PiggyBankMapButton::contentLabel)
        .Field("piggy", &PiggyBankMapButton::piggy)
        .Message("ButtonClicked", &PiggyBankMapButton::ButtonClicked);
}

bool PiggyBankMapButton::VisibilityChecker(const std::any&) {
    const auto bank = ManagerRepository::Find<PiggyBankManager>();
    return bank && bank->IsActive();
}

void PiggyBankMapButton::Setup() {
    manager = ManagerRepository::Find<PiggyBankManager>();
    if (!manager) return;
    changes = manager->ContentUpdated.Subscribe([this] { UpdateButton(); });
    UpdateButton();
}

void PiggyBankMapButton::UpdateButton() {
    const State state = manager->GetCurrentState();
    const bool canBeOpened = state == State::FreeOpening || state == State::PaidOpening;
    contentLabel->SetText(fmt::format("{} / {}", manager->CollectedCoins(), manager->Capacity()));
    piggy->SetFill(manager->Progress());
    piggy->Puppet().PlayAnimation(0, canBeOpened ? "PiggieBankOneFrameFree" : "PiggieBankOneframeLock", true);
    piggyBankBadge->SetActive(canBeOpened);
}

void PiggyBankMapButton::ButtonClicked() {
    if (manager && showViewFiber->IsTerminated()) showViewFiber->Start(manager->RunPiggyBankViewController());
}

namespace {

class PiggyBankMapButtonController final : public ISideMapButtonController {
public:
    explicit PiggyBankMapButtonController(PiggyBankMapButton& button) : button(&button) {}
    bool VisibilityChecker(const std::any& data) override { return button && button->VisibilityChecker(data); }
    SideMapButton& GetSideMapButtonInstance() override { return *button; }

private:
    Handle<PiggyBankMapButton> button;
};

}  // namespace

std::vector<std::shared_ptr<ISideMapButtonController>> PiggyBankMapButtons::CreateButtonControllers() {
    const SceneObject* original = Resources::LoadTemplate("PiggyBank/PiggyBankMapButton");
    if (!original) return {};
    return {std::make_shared<PiggyBankMapButtonController>(SceneObject::Clone(*original).Need<PiggyBankMapButton>())};
}
