// The rush as players see it: presents on the main map, and what comes up by itself.
#pragma once

#include <memory>
#include <vector>

#include "base/Curve.h"
#include "cloud/sync/UserSettings.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "inventory/SagaRewardGrid.h"
#include "liveops/mapevents/LevelRush.h"
#include "map/MapContentController.h"
#include "map/MapFlow.h"
#include "platform/MapPopupManager.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

// A present on the dot of its level.
class LevelRushPresent final : public Component {
public:
    static void Describe(Description<LevelRushPresent>& type);

    Event<> Clicked;
    void Initialize(std::shared_ptr<LevelRush> levelRush, int index);
    void StepAsideFor(vec2 nextDot);  // as seen from its own
    int RewardIndex() const { return rewardIndex; }
    Routine AnimateDrop(vec3 offset);  // drops it from this offset to its place

protected:
    void Update() override;

private:
    void ShowInfo() { Clicked.Raise(); }

    Handle<UILabel> timerLabel;
    Handle<SkeletalAnimation> presentSpine;
    Curve dropCurve, dropScaleCurve;
    std::shared_ptr<LevelRush> rush;
    int rewardIndex = 0;
};

class LevelRushMapPlugin final : public IMapPlugin {
public:
    LevelRushMapPlugin(std::shared_ptr<LevelRush> levelRush, std::shared_ptr<IMainProgression> progression,
                       IUserSettings& settings);

    void ViewsCreated(MapContentController& content, MapFlow& flow) override;
    void ViewsDestroyed(MapContentController& content) override;
    Routine DropPresents();  // one after the other, before the player's eyes

private:
    struct Present {
        Handle<LevelRushPresent> present;
        Subscription clicked;
    };
    using Places = std::vector<std::pair<int, int>>;  // each present, and the dot on which it lies
    Places FindPlaces() const;
    void RebuildPresents();
    void PresentClicked(int index);

    std::shared_ptr<LevelRush> rush;
    std::shared_ptr<IMainProgression> progression;
    MapContentController* map = nullptr;  // while the main map is there
    std::vector<Present> presents;
    Places places;
    Subscription changed, synced;
    std::shared_ptr<Fiber> claiming = std::make_shared<Fiber>();
};

// "LevelRushStartupPopup", "…StartedPopup", "…LocalStartedPopup", "…RewardPopup" and "…EndedPopup".
std::vector<std::shared_ptr<IMapPopup>> MakeLevelRushPopups(const std::shared_ptr<LevelRush>& rush,
                                                            const std::shared_ptr<LevelRushMapPlugin>& presents);

// A rush begins, or goes on: (isReminder).
class LevelRushStartView final : public UIView {
public:
    static void Describe(Description<LevelRushStartView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UIInstantiator> dialog;
    std::string reminderDescriptionLocalized, reminderButtonText;
};

// What lies in a present that is still far: (items, skin of the chest).
class LevelRushPresentInfoView final : public UIView {
public:
    static void Describe(Description<LevelRushPresentInfoView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<SkeletalAnimation> skeletonAnimation;
    Handle<SagaRewardGrid> grid;
};

class LevelRushEndedView final : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>(); }
};
