#pragma once

#include <memory>
#include <string>
#include <vector>

#include "levelplay/board/GameBoard.h"
#include "levelplay/screen/BoardCamera.h"
#include "levelplay/screen/PiggyBankCollector.h"
#include "levelplay/screen/ShotFeedback.h"
#include "levelplay/screen/cannon/CannonBallQueue.h"
#include "levelplay/screen/cannon/CannonOperator.h"
#include "levelplay/screen/cannon/CannonTracerDots.h"
#include "levelplay/screen/cannon/ShotTrail.h"
#include "levelplay/screen/hud/Announcer.h"
#include "levelplay/screen/hud/GameHud.h"
#include "levelplay/screen/hud/MovesPlate.h"
#include "levelplay/screen/powers/PowerArea.h"
#include "levelplay/screen/scenery/SavedKittens.h"
#include "levelplay/screen/scenery/Scenery.h"
#include "levelplay/screen/scenery/Sea.h"
#include "levelplay/session/AchievementsLevelSessionListener.h"
#include "levelplay/session/LevelSession.h"
#include "ui/UIView.h"

class LevelBoosters;

// The screen of a level. It is shown with the session that it plays, builds the board for it, joins everything that is
// seen with it, leads in with a look at the whole level, and out with the aftermath. What others add to that are the
// LevelSteps. Winning and losing are the session's affair.
class GameView : public UIView {
public:
    static void Describe(Description<GameView>& type);

    GameBoard& Board() const { return *board; }
    LevelSession& Session() const { return *session; }
    std::shared_ptr<LevelSession> SharedSession() const { return session; }
    Event<> OnPauseButtonClicked;

    // Pass this as the second parameter of the view to lead through the level yourself. It then waits for
    // StartStartupSequence, brings no music, doesn't pan over the board, and doesn't end by itself when it is won.
    struct LedByOthers {};
    void StartStartupSequence();

    static void SetMusic(SoundDefinition* music);  // null for silence
    void PlayMusic() const;                        // of this level's world

    // Waits until nothing falls, flies or pops any more.
    Routine WaitForBoardEffects();
    void DisablePointsEffects() { shotFeedback->showsPoints = false; }

    vec2 CalculateViewSizeForScreen(vec2 screenSize) const override;
    bool ShowBackfillQuad() const override { return false; }  // the lens would see it above the window
    bool MayBeInterrupted() const override;                   // once the level is over, and its victory celebrated

    Handle<GameHud> gameHud;
    Handle<GameCannon> cannon;
    Handle<CannonBallQueue> cannonBallQueue;
    Handle<CannonTracerDots> tracerDots;
    Handle<ShotTrail> shotTrail;
    Handle<UIElement> boardPortraitBounds;  // the room for the board
    Handle<UIElement> hangingBounds;        // the part of that room down to which this board hangs
    Handle<CannonOperator> cannonOperator;
    Handle<SavedKittens> savedKittens;
    Handle<BoardCamera> boardCamera;
    Handle<WorldInstantiator> backgroundInstantiator;
    Handle<SkyBackground> skyBackground;
    Handle<PowerArea> powerArea;
    Handle<SceneObject> panningRoot;
    Handle<Sea> sea;
    Handle<Announcer> announcer;
    Handle<MovesPlate> movesPlate;
    Handle<LevelBoosters> boosters;
    Handle<PiggyBankCollector> piggyBankCollectorBooster;  // comes with each booster; may be missing
    Curve rowFall;                              // how a row comes into its place as the level begins, from 1 to 0
    std::vector<Handle<SceneObject>> sideBars;  // the walls, seen where the window is wider than the board
    float leastHeight = 960;                    // a window that is less high shows more to the sides

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillAppear() override;
    void ViewDidAppear() override;
    void ViewDidDisappear() override;
    void ScreenSizeChanged() override;
    void Update() override;
    void Destroyed() override { EndLevel(); }

private:
    std::vector<LevelComponent*> Parts() const;
    void EndLevel();
    void PauseButtonClicked();
    void BuildBoard();
    void HangBoard();
    void ListenToLevel();
    void SetPanningPosToLevelTop();
    void SetPanningPosToTargetPosition();
    bool IsLedByOthers() const { return Parameter<LedByOthers>(1) != nullptr; }
    // Whether the level begins without a look at the top of its board.
    bool BeginsBelow() const { return IsLedByOthers() || session->IsEndlessLevel(); }
    Color TracerColor(float distance) const;

    Routine StartupSequence(bool isPanned);
    Routine PanToBottom();
    Routine Pan();
    Routine DropRows();
    Routine UseBoosters(LevelSteps steps);
    Routine LevelCompletedSequence();
    Routine TapToSkip();

    std::shared_ptr<LevelSession> session;
    std::unique_ptr<GameBoard> board;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
    std::vector<Subscription> subscriptions;
    Subscription stateChanged;
    std::unique_ptr<AchievementsLevelSessionListener> achievements;
    std::unique_ptr<ShotFeedback> shotFeedback;
    Handle<SceneObject> effectsPanningRoot;
    float boardHeight = 0;  // of all its rows when the level began, in units of the board
    bool isPanning = false, wantsToPause = false, exitCheckForPlayerSkip = false;
};
