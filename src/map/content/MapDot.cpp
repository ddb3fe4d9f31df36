#include "map/MapDot.h"

#include <array>

#include "boot/ManagerRepository.h"
#include "levels/IComebackReward.h"
#include "levels/LevelDatabaseCollection.h"
#include "map/GateManager.h"
#include "runtime/FiberAnimation.h"

// ---- Dots

LevelProxy MapDot::Level() const {
    const auto database = LevelDatabaseCollection::Instance().GetLevelDatabase(Map());
    return database ? database->GetLevel(LevelId()) : LevelProxy::Invalid;
}

void MapDot::ApplyDotColourSequence(UISprite& sprite, int dotIndex) {
    static constexpr std::array<int, 15> sequence{1, 2, 3, 4, 5, 2, 1, 4, 3, 5, 1, 3, 2, 5, 4};
    const auto place = dotIndex < 0 ? 0 : static_cast<std::size_t>(dotIndex) % sequence.size();
    sprite.SetSpriteName("new_leveldot_locked" + std::to_string(sequence[place]));
}

void LevelDot::Describe(Description<LevelDot>& type) {
    type.Extends<MapDot>()
        .Field("nameLabels", &LevelDot::nameLabels)
        .Field("stars", &LevelDot::stars)
        .Field("hardObjects", &LevelDot::hardObjects)
        .Field("normalObjects", &LevelDot::normalObjects)
        .Field("randomColourBubbleSprites", &LevelDot::randomColourBubbleSprites)
        .Field("enabledRoot", &LevelDot::enabledRoot)
        .Field("disabledRoot", &LevelDot::disabledRoot)
        .Field("wonRoot", &LevelDot::wonRoot)
        .Field("nextRoot", &LevelDot::nextRoot)
        .Field("comebackPulsators", &LevelDot::comebackPulsators);
}

void LevelDot::Enabled() {
    if (const auto reward = ManagerRepository::Find<IComebackReward>())
        comebackActivated = reward->Activated.Subscribe([this] { ShowComebackReward(); });
    MapDot::Enabled();
}

void LevelDot::ShowComebackReward() {
    const auto reward = ManagerRepository::Find<IComebackReward>();
    for (const auto& pulsator : comebackPulsators) pulsator->SetEnabled(reward && reward->IsActiveOnLevel(LevelId()));
}

void LevelDot::UpdateUI() {
    const LevelProxy level = Level();
    for (const auto& label : nameLabels) label->SetText(level.IsValid() ? level.DisplayName() : "???");
    if (!level.IsValid()) return;
    const bool isHard = level.GetLevelDifficulty() == LevelDifficulty::Hard, isUnlocked = IsUnlocked(),
               isWon = IsCompleted();
    for (const auto& object : hardObjects) object->SetActive(isHard);
    for (const auto& object : normalObjects) object->SetActive(!isHard);
    enabledRoot->SetActive(isUnlocked);
    disabledRoot->SetActive(!isUnlocked);
    if (wonRoot) wonRoot->SetActive(isWon);
    if (nextRoot) nextRoot->SetActive(!isWon);
    for (std::size_t i = 0; i < stars.size(); ++i) stars[i]->SetActive(static_cast<int>(i) < level.Stars());
    for (const auto& sprite : randomColourBubbleSprites) ApplyDotColourSequence(*sprite, level.Index());
    ShowComebackReward();
}

void GateDot::Describe(Description<GateDot>& type) {
    type.Extends<MapDot>()
        .Field("enabledRoot", &GateDot::enabledRoot)
        .Field("disabledRoot", &GateDot::disabledRoot)
        .Field("gift", &GateDot::gift)
        .Field("keyPlate", &GateDot::keyPlate)
        .Field("keys", &GateDot::keys);
}

void GateDot::UpdateUI() {
    const bool isPassed = IsCompleted();
    enabledRoot->SetActive(isPassed);
    disabledRoot->SetActive(!isPassed);
    if (auto* collider = Get<BoxCollider>()) collider->SetEnabled(!isPassed);
    const auto gates = ManagerRepository::Find<GateManager>();
    const int count = gates && gates->GetCurrentGate() == Level() ? gates->CurrentGateKeys() : 0;
    gift->SetActive(count == 0);
    keyPlate->SetActive(count > 0);
    for (std::size_t i = 0; i < keys.size(); ++i) keys[i]->SetActive(static_cast<int>(i) < count);
}

// ---- What marks the way

void FlashAtCurrentLevel::Describe(Description<FlashAtCurrentLevel>& type) {
    type.Extends<Component>()
        .Field("growth", &FlashAtCurrentLevel::growth)
        .Field("duration", &FlashAtCurrentLevel::duration);
}

Routine FlashAtCurrentLevel::Flash() {
    UISprite* sprite = Get<UISprite>();
    if (!sprite) co_return;
    while (true) {
        co_yield FiberAnimation::Animate(duration, Curve::Linear(0, 0, 1, 1), [this, sprite](float time) {
            Owner().SetLocalScale(1 + growth * time);
            sprite->SetAlpha(1 - time);
        });
    }
}

void MapProgressionEnabler::Describe(Description<MapProgressionEnabler>& type) {
    type.Extends<Component>()
        .Field("component", &MapProgressionEnabler::component)
        .Field("before", &MapProgressionEnabler::before)
        .Property("EnableAtDotIndex", &MapProgressionEnabler::SetEnableAtDotIndex,
                  &MapProgressionEnabler::EnableAtDotIndex);
}

void MapProgressionEnabler::SetEnableAtDotIndex(int index) {
    enableAtDotIndex = index;
    const LevelProxy level("Main", {index});
    const bool isReached = level.IsValid() && level.IsUnlocked();
    if (component) component->SetActive(isReached);
    if (before) before->SetActive(!isReached);
}
