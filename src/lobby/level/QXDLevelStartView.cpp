#include "lobby/level/QXDLevelStartView.h"

#include <algorithm>
#include <array>

#include "analytics/GameAnalytics.h"
#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/IInventoryManager.h"
#include "inventory/IUnlimitedItems.h"
#include "levelplay/boosters/BoosterBar.h"
#include "levels/LevelAsset.h"
#include "levels/LevelDatabase.h"
#include "lobby/HighscorePanel.h"
#include "lobby/IHotStreak.h"
#include "platform/L.h"
#include "runtime/FiberAnimation.h"
#include "shop/IShopManager.h"
#include "ui/UIViewManager.h"

namespace {

constexpr const char* analyticsContext = "Pregame";

// The titles for maps whose levels have no goal of their own.
constexpr std::pair<std::string_view, std::string_view> mapTitles[]{
    {"Daily", "Daily Quest"}, {"EndlessChallenge", "Endless Challenge"}, {"SlidesAndLadders", "Slides N' Ladders"}};

bool IsMainLevel(const LevelProxy& level) {
    return dynamic_cast<MainLevelDatabase*>(level.LevelCollection().get()) != nullptr;
}

// The run of wins, or null if none is active or the level isn't on the main map.
std::shared_ptr<IHotStreak> FindHotStreak(const LevelProxy& level) {
    const auto streak = IsMainLevel(level) ? ManagerRepository::Find<IHotStreak>() : nullptr;
    return streak && streak->IsHotStreakActive() && streak->SecondsLeft() > 0 ? streak : nullptr;
}

void SetTappable(BoosterButton& button, bool isTappable) {
    if (auto* collider = button.Get<BoxCollider>()) collider->SetEnabled(isTappable);
}

}  // namespace

void QXDLevelStartView::Describe(Description<QXDLevelStartView>& type) {
    type.Extends<LevelStartView>()
        .Field("dialog", &QXDLevelStartView::dialog)
        .Field("highscorePanel", &QXDLevelStartView::highscorePanel)
        .Message("BoosterButtonClicked", &QXDLevelStartView::BoosterButtonClicked);
}

void QXDLevelStartView::Initialize(const LevelProxy& level, bool, IPlayFlowContext& context) {
    boosters = ManagerRepository::Get<IBoostersForSaga>();
    preGameBoosters = ManagerRepository::Get<IPreGameBoosters>();
    levelStartDialog = dialog->GetInstance<LevelStartDialog>();
    subscriptions.push_back(levelStartDialog->ClickedPlay.Subscribe([this] { Play(); }));
    subscriptions.push_back(levelStartDialog->ClickedDismiss.Subscribe([this] { DismissButtonClicked.Raise(); }));
    if (ManagerRepository::Has<AnalyticsContext>())
        ManagerRepository::Get<AnalyticsContext>()->AddSubContext(analyticsContext);

    levelStartDialog->ShowWorld(level);
    levelStartDialog->ShowMarks(context.Marks());
    if (const auto streak = FindHotStreak(level)) {
        streakBonus = streak->CurrentTierBonus();
        levelStartDialog->ShowHotStreak();
    }
    ShowGame(level);
    preGameBoosters->AutoSelectedBoosters.reset();
    ShowHighscores(level);
    // Who signs in here may have come farther on another device.
    if (const auto settings = ManagerRepository::Find<IUserSettings>())
        subscriptions.push_back(settings->settingsSynced.Subscribe([=, this] {
            if (level.IsValid()) ShowGame(level);
        }));
}

void QXDLevelStartView::ViewWillDisappear() {
    if (ManagerRepository::Has<AnalyticsContext>())
        ManagerRepository::Get<AnalyticsContext>()->RemoveSubContext(analyticsContext);
}

// ---- What it tells

void QXDLevelStartView::ShowGame(const LevelProxy& level) {
    ShowTitleAndGoal(level);
    const std::array offered{InventoryItem::BoosterSuperAim, InventoryItem::BoosterSuperQueue,
                             InventoryItem::BoosterShield};
    const auto buttons = levelStartDialog->BoosterButtons();
    for (std::size_t i = 0; i < std::min(buttons.size(), offered.size()); ++i)
        InitBoosterButton(*buttons[i], offered[i], level);
    levelStartDialog->chooseBoostersLabel->SetText(GetBoostersText());
}

void QXDLevelStartView::ShowTitleAndGoal(const LevelProxy& level) {
    const std::string map = level.GetMapIdentifier().Text();
    const int stars = map == "EndlessChallenge" ? 3 : level.Stars();
    std::string title = Text::Fill(L::Get("Level {0}"), {level.DisplayName()}), goal = GetGoalText(stars, level);
    for (const auto& [name, text] : mapTitles) {
        if (map == name) title = L::Get(text), goal = "";
    }
    if (std::dynamic_pointer_cast<GateAsset>(level.LevelCollection())) title = L::Get("Gate level"), goal = "";
    levelStartDialog->levelLabel->SetText(title);
    levelStartDialog->SetStars(stars);
    levelStartDialog->SetGoal(goal);
    levelStartDialog->SetHardObjectsActive(IsMainLevel(level) && level.GetLevelDifficulty() == LevelDifficulty::Hard);
}

std::string QXDLevelStartView::GetGoalText(int stars, const LevelProxy& level) {
    if (stars < 1) return level.Goal("Rescue the Kittens");
    const std::vector<int> thresholds = level.StarThresholds();
    return stars < static_cast<int>(thresholds.size())
               ? Text::Fill(L::Get("Next Star: {0}"), {L::FormatNumber(thresholds[static_cast<std::size_t>(stars)])})
               : Text::Fill(L::Get("Your Best: {0}"), {L::FormatNumber(level.Points())});
}

std::string QXDLevelStartView::GetBoostersText() const {
    if (levelStartDialog->IsAnyBoosterButtonUnlocked()) return L::Get("Pick your boosters");
    const auto earliest = levelStartDialog->GetBoosterUnlockingEarliest();
    const LevelProxy level("Main", {earliest ? earliest->unlockAtLevelIndex : LevelProxy::INVALID_INDEX});
    return level.IsValid() ? Text::Fill(L::Get("Reach level {0} for boosters"), {level.DisplayName()})
                           : L::Get("No boosters available");
}

void QXDLevelStartView::ShowHighscores(const LevelProxy& level) {
    if (!highscorePanel || !HighscorePanel::IsAvailable(level)) return;
    const vec3 alone = dialog->Owner().LocalPosition();
    stripPlace = highscorePanel->Owner().LocalPosition();
    highscorePanel->Owner().SetActive(true);
    FitHighscores();
    auto* panel = highscorePanel->GetInstance<HighscorePanel>();
    subscriptions.push_back(panel->Gone.Subscribe([=, this] {
        stripPlace.reset();
        SceneObject* shown = &dialog->Owner();
        routines.Run(FiberAnimation::MoveLocalTransform(shown, shown->LocalPosition(), alone, {}, 0.2f));
        routines.Run(FiberAnimation::ScaleTransform(shown, shown->LocalScale(), vec3(1), {}, 0.2f));
    }));
    panel->Initialize(level);
}

// The strip lies below the dialog, which makes room for it. Where the screen is too low for both, they get smaller.
void QXDLevelStartView::FitHighscores() {
    if (!stripPlace) return;
    constexpr float dialogPlace = 14, heightOfBoth = 1110;
    const float scale = std::min(1.0f, Element().Size().y / heightOfBoth);
    for (const auto& [part, place] :
         {std::pair(dialog, vec3(0, dialogPlace, 0)), std::pair(highscorePanel, *stripPlace)}) {
        part->Owner().SetLocalPosition(place * scale);
        part->Owner().SetLocalScale(scale);
    }
}

// ---- Boosters

void QXDLevelStartView::InitBoosterButton(BoosterButton& button, InventoryItem booster, const LevelProxy& level) {
    const bool isMain = IsMainLevel(level), isUnlocked = boosters->IsBoosterUnlocked(booster);
    button.SetBoosterId(booster);
    button.SetDisabled(!isUnlocked);
    // In the level that unlocks the booster, it is chosen already and costs nothing.
    if (isMain && boosters->IsBoosterUnlockedAtLevelIndex(booster, level.Index())) {
        button.SetFree(true);
        button.SetSelected(true);
        SetTappable(button, false);
    }
    if (std::ranges::find(streakBonus, booster, &ItemAmount::ItemId) != streakBonus.end()) {
        button.SetFreeFromHotStreak(true);
        button.SetSelected(true);
        SetTappable(button, false);
    } else if (isUnlocked && ManagerRepository::Get<IUnlimitedItems>()->HasUnlimitedTime(booster)) {
        button.SetSelected(true);
        button.SetUnlimited(true);
    }
    if (booster == InventoryItem::BoosterShield) {
        const auto asset = std::dynamic_pointer_cast<PuzzleLevel>(level.GetLevelAsset());
        button.SetLocked(!asset || !asset->HasPiecesToDefendFrom());
        button.SetConstantWobble(!button.Locked());
        // All players may use boosters there.
        if (level.GetMapIdentifier() == "EndlessChallenge") button.SetDisabled(false);
    }
    button.SetReceiver({&Owner(), "BoosterButtonClicked"});
    button.Button().payload = booster.Text();
    const auto& chosenBefore = preGameBoosters->AutoSelectedBoosters;
    if (chosenBefore && std::ranges::find(*chosenBefore, booster) != chosenBefore->end()) button.SetSelected(true);
}

void QXDLevelStartView::BoosterButtonClicked(UIEvent& event) {
    auto* button = event.sender ? event.sender->Get<BoosterButton>() : nullptr;
    if (!button || button->IsDisabled()) return;
    const InventoryItem booster = button->BoosterId();
    const auto metaData = ManagerRepository::Get<IInventoryManager>()->GetMetaData<BoosterMetaData>(booster);
    if (button->Locked()) {
        UIViewManager::Instance().ShowView<BoosterLockedView>(metaData->iconSpriteName);
    } else if (ManagerRepository::Get<IUnlimitedItems>()->HasUnlimitedTime(booster)) {
        return;
    } else if (button->Selected() || boosters->GetNumberOfBoosters(booster) > 0) {
        button->SetSelected(!button->Selected());
    } else {
        routines.Run(BuyBooster(button, metaData->preGameShopItem));
    }
}

Routine QXDLevelStartView::BuyBooster(Handle<BoosterButton> button, std::string shopItem) {
    if (!ManagerRepository::Has<IShopViewHelper>()) co_return;
    co_yield ManagerRepository::Get<IShopViewHelper>()->ShowBuyItemViewAndWait(ShopItemIdentifier(shopItem),
                                                                               [button](bool wasBought) {
                                                                                   if (wasBought && button)
                                                                                       button->SetSelected(true);
                                                                               });
}

void QXDLevelStartView::Play() {
    preGameBoosters->SetPreGameBoosters(levelStartDialog->CollectSelectedBoosters());
    PlayButtonClicked.Raise();
}
