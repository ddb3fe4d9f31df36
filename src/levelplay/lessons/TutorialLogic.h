#pragma once

#include <initializer_list>
#include <memory>
#include <vector>

#include "base/Event.h"
#include "levelplay/cannon/GameCannon.h"
#include "levelplay/session/ILevelSession.h"
#include "runtime/Fiber.h"

class IGameEventManager;
class LevelSession;

// Leads a player through the steps of a lesson, one after the other. Each waits for what the player does, which it
// hears as events of the game.
class TutorialLogicBase {
public:
    virtual ~TutorialLogicBase() = default;

    void Initialize(ILevelSession& newSession, const std::shared_ptr<IGameEventManager>& gameEvents);
    void Begin();
    void Destroy();  // the step that is running ends, and what it showed goes

    bool HasSteps() const { return !steps.empty(); }
    // The current step. Null before the lesson has begun and after its last step. In tools and tests the lesson never
    // begins.
    const ITutorialStep* CurrentStep() const;
    bool IsInLastStep() const { return currentIndex + 1 == steps.size(); }

    Event<const ITutorialStep*> ChangedStep;  // the new one, and null at the end

protected:
    virtual Routine WaitForStep(const ITutorialStep* step) = 0;
    // Waits until one of these events is raised. Earlier ones don't count.
    Routine WaitForGameEvents(std::vector<int> wanted);

    ILevelSession* session = nullptr;

private:
    Routine RunAllSteps();
    void NextStep() { ++currentIndex; }

    std::vector<const ITutorialStep*> steps;
    std::size_t currentIndex = 0;
    bool hasBegun = false;
    std::shared_ptr<IGameEventManager> events;
    std::vector<int> lastGameEvents;
    Subscription gameEvent;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

// The lesson of a level: while it speaks of one thing, the player can do nothing else.
class TutorialLogic final : public TutorialLogicBase {
public:
    ~TutorialLogic() override { Destroy(); }

    // The step, when it is of this kind.
    const TutorialStep* Step() const { return dynamic_cast<const TutorialStep*>(CurrentStep()); }
    bool Teaches(std::initializer_list<TutorialStep::DismissType> kinds) const;

    // Whether the lesson lets the player shoot like this.
    bool AllowsAim(const GameCannon::AimingState& aiming) const;
    Event<> ShotRefused;

protected:
    Routine WaitForStep(const ITutorialStep* step) override;

private:
    enum Inputs : int { Aiming = 1, Swapping = 2, Powers = 4 };

    Routine WaitForDismiss();
    Routine WaitForStartingShoot();
    Routine WaitForSwapQueue();
    Routine WaitForUsePower();
    Routine WaitATurn();
    Routine WaitForUseBooster();
    Routine WaitForDismissTight();
    Routine WaitForFreePowerClaimed();

    template <class View>
    Routine Show(Routine until = {});
    Routine UseAllChargedPowers();
    Routine RestBeforeNextStep();
    OnExit HoldOff(int inputs);
    void Switch(int inputs, bool isOn);

    LevelSession& Session() const;
};
