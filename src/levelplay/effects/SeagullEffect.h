#pragma once

#include "engine/skeleton/SkeletalAnimation.h"
#include "inventory/InventoryItem.h"
#include "presentation/SpawnedEffect.h"
#include "ui/Instantiator.h"
#include "ui/UIElement.h"

// A seagull that crosses the screen. With parameters it is the one that carries presents; without, one far away that
// only belongs to the sky.
class SeagullEffect final : public SpawnedEffect {
public:
    struct SetupParameters {
        float distanceAway = 0;  // 0 near, 1 far: small, and of the colour of the air
        float flyDuration = 6;
        float height = 1;  // within the fly area, from 0 to 1
        bool flyLeft = false;
    };

    static void Describe(Description<SeagullEffect>& type);
    // Random parameters for a seagull that only belongs to the sky, at this distance.
    static SetupParameters AnyBackgroundParameters(float distanceAway);

    bool SpawnCountingEnabled() const override { return false; }
    void Hit();  // it hurries off
    // Shows the presents that the bird has dropped, which are the player's already, and lets them fly to where he keeps
    // them.
    Routine DropRewards(std::vector<ItemAmount> rewards);

    Handle<SceneObject> seagullTransform;
    Handle<SkeletalAnimation> skeleton;
    Handle<UIElement> flyArea;
    Handle<UIInstantiator> rewardGrid;
    float farAwayScale = 0.2f;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    vec3 GetWorldPositionInFlyArea(vec2 place) const;
    Routine Fly(vec3 from, vec3 to, float duration, bool stopsWhenHit);

    bool wasHit = false, isDropping = false;
    vec3 hitPosition{0};
};
