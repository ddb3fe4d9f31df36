#include "lobby/level/LevelStartDialog.h"

#include <algorithm>

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/boosters/BoosterButton.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levels/LevelAsset.h"

void LevelStartDialog::Describe(Description<LevelStartDialog>& type) {
    type.Extends<Component>()
        .Field("postcard", &LevelStartDialog::postcard)
        .Field("cats", &LevelStartDialog::cats)
        .Field("catsLabel", &LevelStartDialog::catsLabel);
    type.Field("stars", &LevelStartDialog::stars)
        .Field("hardObjects", &LevelStartDialog::hardObjects)
        .Field("boosterButtons", &LevelStartDialog::boosterButtons)
        .Field("nextGoalLabel", &LevelStartDialog::nextGoalLabel)
        .Field("levelLabel", &LevelStartDialog::levelLabel)
        .Field("chooseBoostersLabel", &LevelStartDialog::chooseBoostersLabel)
        .Field("playButton", &LevelStartDialog::playButton)
        .Message("HandlePlayClicked", &LevelStartDialog::HandlePlayClicked)
        .Message("HandleClosedClicked", &LevelStartDialog::HandleClosedClicked);
}

void LevelStartDialog::SetStars(int count) {
    for (std::size_t i = 0; i < stars.size(); ++i) stars[i]->SetActive(static_cast<int>(i) < count);
}

void LevelStartDialog::SetGoal(const std::string& text) {
    nextGoalLabel->SetText(text);
    nextGoalLabel->Owner().Parent()->SetActive(!text.empty());
}

void LevelStartDialog::SetHardObjectsActive(bool isActive) {
    for (const auto& object : hardObjects) object->SetActive(isActive);
}

void LevelStartDialog::ShowWorld(const LevelProxy& level) {
    const std::string world = level.World();
    postcard->SetTextureResource("Postcards/" + (world.empty() ? "Harbour" : world));
    const auto board = level.IsValid() ? std::dynamic_pointer_cast<LevelAsset>(level.GetLevelAsset()) : nullptr;
    // An endless level has no fixed number of cats.
    const bool hasAnEnd = board && board->LevelType() != "EndlessLevel";
    const int count = hasAnEnd ? board->CountCats() : 0;
    cats->SetActive(count > 0);
    catsLabel->SetText(fmt::format("x{}", count));
}

void LevelStartDialog::ShowMarks(const LevelMarks& marks) {
    constexpr float distance = 84, height = 106;
    float x = -distance * static_cast<float>(marks.isSlide + marks.hasChest + marks.isLadder - 1) / 2;
    for (const auto& [name, isShown] :
         {std::pair("Slide", marks.isSlide), {"Chest", marks.hasChest}, {"Ladder", marks.isLadder}}) {
        if (!isShown) continue;
        SceneObject& mark = Resources::Clone(fmt::format("LevelPlaying/Marks/{}", name), &Owner());
        mark.SetLocalPosition({x, height, 0});
        mark.SetLayerOfTree(Owner().Layer());
        x += distance;
    }
}

void LevelStartDialog::ShowHotStreak() {
    SceneObject* button = playButton ? playButton->GetInstance() : nullptr;
    if (!button) return;
    Resources::Clone("HotStreak/HotStreakCoffeePot", button).SetLayerOfTree(button->Layer());
}

std::vector<BoosterButton*> LevelStartDialog::BoosterButtons() const {
    std::vector<BoosterButton*> buttons;
    for (const auto& place : boosterButtons) {
        if (auto* button = place->GetInstance<BoosterButton>()) buttons.push_back(button);
    }
    return buttons;
}

bool LevelStartDialog::IsAnyBoosterButtonUnlocked() const {
    return std::ranges::any_of(BoosterButtons(), [](const BoosterButton* button) { return !button->IsDisabled(); });
}

std::shared_ptr<BoosterMetaData> LevelStartDialog::GetBoosterUnlockingEarliest() const {
    std::shared_ptr<BoosterMetaData> earliest;
    for (const BoosterButton* button : BoosterButtons()) {
        const auto booster =
            ManagerRepository::Get<IInventoryManager>()->GetMetaData<BoosterMetaData>(button->BoosterId());
        if (booster && (!earliest || booster->unlockAtLevelIndex < earliest->unlockAtLevelIndex)) earliest = booster;
    }
    return earliest;
}

std::vector<BoosterInfo> LevelStartDialog::CollectSelectedBoosters() const {
    std::vector<BoosterInfo> chosen;
    for (const BoosterButton* button : BoosterButtons()) {
        if (!button->Selected() || button->FreeFromHotStreak()) continue;
        chosen.push_back({.id = button->BoosterId().Text(),
                          .isFree = button->Free() || button->Unlimited(),
                          .isUnlimited = button->Unlimited(),
                          .isSelected = true,
                          .isPregame = true,
                          .inventoryAmount = 1});
    }
    return chosen;
}
