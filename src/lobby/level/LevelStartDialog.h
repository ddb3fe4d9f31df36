#pragma once

#include <vector>

#include "inventory/BoosterMetaData.h"
#include "levelplay/session/BoosterInfo.h"
#include "levels/LevelProxy.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UIQuads.h"

class BoosterButton;
struct LevelMarks;

// What the view before a level shows: stars, title, goal, and the boosters to choose from.
class LevelStartDialog final : public Component {
public:
    static void Describe(Description<LevelStartDialog>& type);

    Event<> ClickedDismiss, ClickedPlay;

    void SetStars(int count);
    void SetGoal(const std::string& text);  // an empty text hides the ribbon
    void SetHardObjectsActive(bool isActive);
    void ShowWorld(const LevelProxy& level);  // also shows how many cats are in the level
    void ShowMarks(const LevelMarks& marks);  // shown below the cats, in the place of the goal
    void ShowHotStreak();                     // its jug, on the button that begins the level
    std::vector<BoosterButton*> BoosterButtons() const;
    bool IsAnyBoosterButtonUnlocked() const;
    std::shared_ptr<BoosterMetaData> GetBoosterUnlockingEarliest() const;  // null without buttons
    // The boosters that the player takes along. Those from a run of wins aren't listed, because they come by
    // themselves.
    std::vector<BoosterInfo> CollectSelectedBoosters() const;

    Handle<UILabel> levelLabel, chooseBoostersLabel;

private:
    void HandlePlayClicked() { ClickedPlay.Raise(); }
    void HandleClosedClicked() { ClickedDismiss.Raise(); }

    Handle<SceneObject> cats;
    Handle<UIResourceQuad> postcard;
    Handle<UILabel> catsLabel;
    std::vector<Handle<SceneObject>> stars, hardObjects;
    Handle<UILabel> nextGoalLabel;
    std::vector<Handle<UIInstantiator>> boosterButtons;
    Handle<UIInstantiator> playButton;
};
