#pragma once

#include "levelplay/flow/LevelStartView.h"
#include "levelplay/flow/PreGameBoosters.h"
#include "lobby/level/LevelStartDialog.h"
#include "runtime/FiberRunner.h"
#include "ui/UIEvent.h"

class IBoostersForSaga;

// The view before a level: which one it is, what to reach next, and the boosters that the player may take along. Those
// that are chosen when he plays wait for the level that begins.
class QXDLevelStartView final : public LevelStartView {
public:
    static void Describe(Description<QXDLevelStartView>& type);
    void Initialize(const LevelProxy& level, bool isRetrying, IPlayFlowContext& context) override;

    // The text that says what to do next, depending on the stars that the player has already.
    static std::string GetGoalText(int stars, const LevelProxy& level);

protected:
    void ViewWillDisappear() override;
    void ScreenSizeChanged() override { FitHighscores(); }
    void Update() override { routines.Step(); }

private:
    void ShowGame(const LevelProxy& level);  // what depends on how far the player has come
    void ShowTitleAndGoal(const LevelProxy& level);
    void InitBoosterButton(BoosterButton& button, InventoryItem booster, const LevelProxy& level);
    std::string GetBoostersText() const;
    void ShowHighscores(const LevelProxy& level);
    void FitHighscores();
    void BoosterButtonClicked(UIEvent& event);
    Routine BuyBooster(Handle<BoosterButton> button, std::string shopItem);
    void Play();

    Handle<UIInstantiator> dialog, highscorePanel;
    std::optional<vec3> stripPlace;  // while there are highscores
    Handle<LevelStartDialog> levelStartDialog;
    std::shared_ptr<IBoostersForSaga> boosters;
    std::shared_ptr<IPreGameBoosters> preGameBoosters;
    std::vector<ItemAmount> streakBonus;  // what the level will give, even if the run of wins changes meanwhile
    FiberRunner routines{*this};
    std::vector<Subscription> subscriptions;
};
