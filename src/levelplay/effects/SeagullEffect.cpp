/*
 * Sends a seagull once across flyArea, from one side to the other. Without parameters it takes its
 * setup from the SeagullManager, if there is one. Hit only notes the hit and changes the
 * animation; the running flight sees wasHit, stops, and a faster one goes on from hitPosition.
 * DropRewards is a routine of its own, and through isDropping it keeps AnimationLogic from ending
 * before the rewards are shown.
 */
#include "levelplay/effects/SeagullEffect.h"

#include <algorithm>

#include "boot/ManagerRepository.h"
#include "engine/app/Time.h"
#include "inventory/SagaRewardGrid.h"
#include "levelplay/session/LevelVisuals.h"
#include "levelplay/session/SeagullManager.h"
#include "presentation/CommonCurves.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"

void SeagullEffect::Describe(Description<SeagullEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("seagullTransform", &SeagullEffect::seagullTransform)
        .Field("skeleton", &SeagullEffect::skeleton)
        .Field("flyArea", &SeagullEffect::flyArea)
        .Field("rewardGrid", &SeagullEffect::rewardGrid)
        .Field("farAwayScale", &SeagullEffect::farAwayScale);
}

SeagullEffect::SetupParameters SeagullEffect::AnyBackgroundParameters(float distanceAway) {
    return {distanceAway, GlobalRandom::Range(4.0f, 8.0f), GlobalRandom::Value(), GlobalRandom::Value() < 0.5f};
}

void SeagullEffect::Hit() {
    skeleton->PlayAnimation(0, "Hit", false);
    skeleton->AddAnimationInQueue(0, "Idle", true);
    wasHit = true;
    // The bird flies on, so the place is kept for the rewards and for the rest of the flight.
    hitPosition = seagullTransform->Position();
}

Routine SeagullEffect::DropRewards(std::vector<ItemAmount> rewards) {
    SceneObject& place = rewardGrid->Owner();
    // Set up before isDropping turns true, because AnimationLogic waits until the flag is cleared
    // again.
    co_yield OnExit{[this] {
        isDropping = false;
        rewardGrid->Owner().SetActive(false);
    }};
    isDropping = true;
    place.SetActive(true);  // the grid exists only from now on
    auto* grid = rewardGrid->GetInstance<SagaRewardGrid>();
    grid->Clear();
    grid->Initialize(rewards, true);
    constexpr float mostAside = 200, below = 70;
    // A hit at x = 350 shows its rewards at 200, so they don't appear too far aside.
    place.SetPosition({std::clamp(hitPosition.x, -mostAside, mostAside), hitPosition.y - below, place.Position().z});
    co_yield FiberAnimation::ScaleTransform(&place, vec3(0), vec3(1), CommonCurves::Instance().easeInOut, 0.2f);
    co_yield FiberHelper::Wait(0.6f);
    co_yield grid->Animate(false, false);
}

vec3 SeagullEffect::GetWorldPositionInFlyArea(vec2 place) const {
    // Takes shares of the area: in one 800 wide, 0.25 lies at -200 from its middle.
    return flyArea->Owner().PointToWorld({flyArea->Size() * (place - vec2(0.5f)), 0});
}

Routine SeagullEffect::Fly(vec3 from, vec3 to, float duration, bool stopsWhenHit) {
    for (float t = 0; t < 1 && !(stopsWhenHit && wasHit);) {
        t += Time::Delta() / duration;
        // The cap lets the last step land on the goal and not beyond it.
        seagullTransform->SetPosition(from + (to - from) * std::min(t, 1.0f));
        co_yield NextFrame{};
    }
}

Routine SeagullEffect::AnimationLogic(EffectParameters parameters) {
    wasHit = false;
    seagullTransform->SetActive(false);
    co_yield NextFrame{};
    const bool isOfTheSky = parameters.empty() && ManagerRepository::Has<SeagullManager>();
    if (isOfTheSky && ManagerRepository::Get<SeagullManager>()->IsSeagullReady()) co_return;
    const auto setup = isOfTheSky ? ManagerRepository::Get<SeagullManager>()->GetBackgroundParams()
                                  : Parameter(parameters, 0, AnyBackgroundParameters(GlobalRandom::Range(0.5f, 1.0f)));
    seagullTransform->SetActive(true);
    skeleton->PlayAnimation(0, "Idle", true);
    skeleton->SetTint(LevelVisuals::Instance().GameSkeletonTintColor, setup.distanceAway);
    // With a farAwayScale of 0.4, a bird at distance 0.5 gets 1 - 0.6 * 0.5 = 0.7. A negative x
    // mirrors it for the flight to the right.
    const float scale = 1 + (farAwayScale - 1) * setup.distanceAway;
    seagullTransform->SetLocalScale({setup.flyLeft ? scale : -scale, scale, scale});

    const vec3 left = GetWorldPositionInFlyArea({0, setup.height}),
               right = GetWorldPositionInFlyArea({1, setup.height});
    const vec3 source = setup.flyLeft ? right : left, destination = setup.flyLeft ? left : right;
    co_yield Fly(source, destination, setup.flyDuration, true);
    // Must not stop when hit, since wasHit is still true and would end it at once. The rest takes
    // a quarter of the full time, however long it is: 2 seconds of 8.
    if (wasHit) co_yield Fly(hitPosition, destination, setup.flyDuration * 0.25f, false);
    while (isDropping) co_yield NextFrame{};
}
