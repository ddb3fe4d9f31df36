#include "liveops/tournaments/star/PlayFlowListener.h"

#include <algorithm>
#include <utility>

#include "engine/render/Camera.h"
#include "inventory/IInventoryManager.h"
#include "liveops/tournaments/star/Views.h"
#include "map/MainLevelFlow.h"
#include "map/MainMapFlow.h"
#include "presentation/CameraShaker.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/HeldInput.h"
#include "ui/UISetup.h"

namespace StarTournament {

PlayFlowListener::PlayFlowListener(std::shared_ptr<StarTournamentFeatureHandler> handler,
                                   std::shared_ptr<StarSubmitter> submitter, IPlayFlowEvents& playFlows,
                                   ISideButtonsAreaLifecycleHandler& buttons)
    : handler(std::move(handler)), submitter(std::move(submitter)) {
    playFlowCreated = playFlows.PlayFlowCreated.Subscribe([this](const std::shared_ptr<ICorePlayFlow>& flow) {
        if (!std::dynamic_pointer_cast<MainLevelFlow>(flow->PlayFlowContext())) return;
        flow->LevelWon.SubscribeForever([this](const std::shared_ptr<ILevelAttempt>& attempt) {
            Counts(attempt->Level(), attempt->Stats().Score);
        });
    });
    buttonCreated = buttons.SideMapButtonControllerCreated.Subscribe([this](ISideMapButtonController& controller) {
        SceneObject& object = controller.GetSideMapButtonInstance().Owner();
        if (object.Name() == "StarTournamentSideMapButton") button = &object;
    });
}

// Counts the stars that a level has gained. The level's own result is stored after this.
void PlayFlowListener::Counts(const LevelProxy& level, int score) {
    if (!handler->Participating() || handler->ShouldDeactivate()) return;
    const int stars = level.NumberOfStarsFromPoints(std::max(score, level.StarThresholds()[0])) - level.Stars();
    if (stars < 1) return;
    submitter->AddStars(stars);
    submitter->SubmitStars(false);
    gain = {level.Index(), stars, level.GetLevelDifficulty() == LevelDifficulty::Hard};
}

Routine PlayFlowListener::ScreenChanged(std::shared_ptr<ChangeInfo> change) {
    const std::optional<Gain> shown = std::exchange(gain, std::nullopt);
    const auto map = std::dynamic_pointer_cast<MainMapFlow>(change->nextOwner);
    if (shown && map && button && button->IsActive()) co_yield AnimateGain(*shown, button, &map->MapContent());
}

// The map and the button have cameras of their own, so the places are converted.
Routine PlayFlowListener::AnimateGain(Gain gain, Handle<SceneObject> button, const MapContentController* map) {
    const SceneObject* const root = map->ContentRoot();
    const Camera* const mapCamera = root ? Camera::OfLayer(root->Layer()) : nullptr;
    const Camera* const buttonCamera = Camera::OfLayer(button->Layer());
    if (!mapCamera || !buttonCamera) return {};
    const vec3 dot = root->PointToWorld(map->DotPosition(gain.levelIndex));
    return AnimateStars(gain.stars, gain.isHard, buttonCamera->ViewportToWorld(mapCamera->WorldToViewport(dot)),
                        buttonCamera->ViewportToWorld(vec3(0.5f, 0.5f, 0)), button);
}

Routine AnimateStars(int count, bool isHard, vec3 dot, vec3 middle, Handle<SceneObject> button) {
    const auto stars = std::make_shared<std::vector<Handle<SceneObject>>>();
    const HeldInput held;
    co_yield OnExit{[stars] {
        for (const auto& star : *stars) {
            if (star) star->Destroy();
        }
    }};

    const float depth = button->Position().z - 30;
    const auto before = [depth](vec3 place) { return vec3(vec2(place), depth); };
    const vec3 from = before(dot);
    const Curve linear = Curve::Linear(0, 0, 1, 1);
    for (int i = 0; i < count; ++i) {
        auto& star = CreateView<StarTournamentStar>("StarTournamentStar");
        star.Initialize(isHard);
        const Handle<SceneObject> object(&star.Owner());
        stars->push_back(object);
        object->SetLayerOfTree(button->Layer());
        object->SetPosition(from);
        object->SetLocalScale(0);
        const float place = static_cast<float>(i) - static_cast<float>(count - 1) / 2;
        const vec3 landing = before(middle) + vec3(GetElementSize(*object).x * place, 0, 0);
        co_yield FiberHelper::RunParallel({FiberAnimation::ScaleTransform(object, vec3(0), vec3(1), linear, 0.2f),
                                           FiberAnimation::MoveTransform(object, from, landing, linear, 0.2f)});
        co_yield CameraShaker::ShakeDecreasing(0.15f, 5, 15);
        if (!button) co_return;
    }
    for (const auto& star : *stars) {
        if (!star || !button) co_return;
        co_yield FiberHelper::RunParallel(
            {FiberAnimation::RotateTransform(star, vec3(0), vec3(0, 0, 360), linear, 0.3f),
             FiberAnimation::ScaleTransform(star, vec3(1), vec3(0), linear, 0.3f),
             FiberAnimation::MoveTransform(star, star->Position(), before(button->Position()), linear, 0.3f)});
        UISetup::Get().itemPutIntoInventory.Play();
        if (button) co_yield FiberAnimation::ShakeDecreasingLocalPosition(button, 0.2f, 5, 15, 0);
    }
}

}  // namespace StarTournament
