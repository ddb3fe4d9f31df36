#include "levelplay/screen/PiggyBankCollector.h"

#include "engine/assets/Resources.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"

void PiggyBankCollector::Describe(Description<PiggyBankCollector>& type) {
    type.Extends<Component>()
        .Field("piggyTemplate", &PiggyBankCollector::piggyTemplate)
        .Field("animationName", &PiggyBankCollector::animationName)
        .Field("leaves", &PiggyBankCollector::leaves);
}

void PiggyBankCollector::Created() { Owner().SetActive(false); }

void PiggyBankCollector::Activate(const LevelServices& services) {
    const auto progress = services.piggyBankProgress ? services.piggyBankProgress() : std::nullopt;
    if (!progress) return;
    Owner().SetActive(true);
    Owner().SetLocalScale(1);
    if (!piggy) {
        piggy = Resources::Clone(piggyTemplate, &Owner()).Get<GlassPiggy>();
        piggy->Owner().SetLayerOfTree(Owner().Layer());
    }
    piggy->SetFill(*progress);
    fiber.Start(JumpIn());
}

Routine PiggyBankCollector::JumpIn() {
    co_yield FiberHelper::Wait(piggy->Puppet().PlayAnimation(0, animationName, false)->endTime);
    if (!leaves) co_return;
    co_yield FiberAnimation::ScaleTransform(&Owner(), vec3(1), vec3(0), {}, 0.2f);
    Owner().SetActive(false);
}
