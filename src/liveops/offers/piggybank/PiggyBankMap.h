// The piggy bank on the main map: a small pig over the dot at which it opens for free next, the button that leads to
// it, and the moments at which it comes up by itself.
#pragma once

#include "levelplay/screen/GlassPiggy.h"
#include "liveops/offers/PiggyBankManager.h"
#include "map/MapFlow.h"
#include "map/SideMapButtons.h"
#include "platform/MapPopupManager.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"

// Lets the pig on the marker move now and then.
class PiggyBankLevelDotIndicator final : public Component {
public:
    static void Describe(Description<PiggyBankLevelDotIndicator>& type);

protected:
    void Enabled() override { fiber.Start(Idle()); }
    void Disabled() override { fiber.Terminate(); }
    void Update() override { fiber.Step(); }

private:
    Routine Idle();

    Handle<GlassPiggy> piggy;
    float timeBetweenAnimations = 5;  // seconds
    Fiber fiber{*this};
};

class PiggyBankMapPlugin final : public IMapPlugin {
public:
    PiggyBankMapPlugin(std::shared_ptr<PiggyBankManager> manager, std::shared_ptr<IMainProgression> progression)
        : manager(std::move(manager)), progression(std::move(progression)) {}

    void ViewsCreated(MapContentController& content, MapFlow& flow) override;
    void ViewsDestroyed(MapContentController& content) override;

    // Moves the map to the dot of the next free opening, drops the marker there, and moves back.
    Routine PanCameraAndDropLevelDotIndicator();

private:
    std::optional<int> NextDot() const;  // none beyond the last level that is open to anybody
    SceneObject* SpawnLevelDotIndicator();
    static Routine AnimateMapPiggyDrop(Handle<SceneObject> marker);

    std::shared_ptr<PiggyBankManager> manager;
    std::shared_ptr<IMainProgression> progression;
    MapContentController* mapContent = nullptr;  // while the main map is there
    Handle<SceneObject> levelDotIndicator;
};

// "PiggyBankTutorialPopup" and "PiggyBankFreeOpenPopup".
std::vector<std::shared_ptr<IMapPopup>> MakePiggyBankPopups(const std::shared_ptr<PiggyBankManager>& manager,
                                                            const std::shared_ptr<PiggyBankMapPlugin>& plugin);

class PiggyBankMapButton final : public SideMapButton {
public:
    static void Describe(Description<PiggyBankMapButton>& type);

    AreaSide Side() const override { return AreaSide::Right; }
    bool VisibilityChecker(const std::any& data) override;

protected:
    void Setup() override;
    void Destroy() override { changes.End(); }
    void Disabled() override { showViewFiber->Terminate(); }

private:
    void UpdateButton();
    void ButtonClicked();

    Handle<SceneObject> piggyBankBadge;
    Handle<UILabel> contentLabel;
    Handle<GlassPiggy> piggy;
    std::shared_ptr<PiggyBankManager> manager;
    Subscription changes;
    std::shared_ptr<Fiber> showViewFiber = std::make_shared<Fiber>();
};

// Gives each new map its button.
class PiggyBankMapButtons final : public ISideMapButtonControllerProvider {
public:
    std::vector<std::shared_ptr<ISideMapButtonController>> CreateButtonControllers() override;
};
