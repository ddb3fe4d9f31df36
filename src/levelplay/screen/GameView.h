#pragma once

#include <memory>
#include <string>
#include <vector>

#include "levelplay/board/GameBoard.h"
#include "levelplay/screen/BoardCamera.h"
#include "levelplay/screen/CannonBallQueue.h"
#include "levelplay/screen/CannonOperator.h"
#include "levelplay/screen/CannonTracerDots.h"
#include "levelplay/screen/GameHud.h"
#include "levelplay/screen/PowerArea.h"
#include "levelplay/screen/SavedKittens.h"
#include "levelplay/screen/Scenery.h"
#include "levelplay/session/LevelSession.h"
#include "ui/UIView.h"

struct UIEvent;

// The screen of a level. It is shown with the session that it plays, builds the board for it, joins everything that is
// seen with it, leads in with a look at the whole level, and out with the aftermath. Winning and losing are the
// session's affair.
class GameView : public UIView {
public:
    static void Describe(Description<GameView>& type);

    GameBoard& Board() const { return *board; }
    LevelSession& Session() const { return *session; }
    Event<> OnPauseButtonClicked;

    static void SetMusic(SoundDefinition* music);  // null for silence

    // Until nothing falls, flies or pops any more.
    Routine WaitForBoardEffects();
    void DisablePointsEffects() { pointEffectsDisabled = true; }

    vec2 CalculateViewSizeForScreen(vec2 screenSize) const override;

    Handle<GameHud> gameHud;
    Handle<GameCannon> cannon;
    Handle<CannonBallQueue> cannonBallQueue;
    Handle<CannonTracerDots> tracerDots;
    Handle<UIElement> boardPortraitBounds;
    Handle<CannonOperator> cannonOperator;
    Handle<SavedKittens> savedKittens;
    Handle<BoardCamera> boardCamera;
    Handle<SkyBackground> skyBackground;
    Handle<PowerArea> powerArea;
    Handle<SceneObject> panningRoot;
    std::vector<Handle<SceneObject>> sideBars;  // the walls, seen where the window is wider than the board

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillAppear() override;
    void ViewDidAppear() override;
    void ViewDidDisappear() override;
    void ScreenSizeChanged() override;
    void Update() override;

private:
    void PauseButtonClicked(UIEvent& event);
    void BuildBoard();
    void ListenToTurns();
    void SetPanningPosToLevelTop();
    Color TracerColor(float distance) const;

    Routine PanToBottom();
    Routine LevelCompletedSequence();
    Routine TapToSkip();

    void PieceCleared(TWPiece& piece, int points, const HitMark& hit);
    void ShowTurnSummary(TurnLogic& turn);

    std::shared_ptr<LevelSession> session;
    std::unique_ptr<GameBoard> board;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
    std::vector<Subscription> subscriptions;
    Handle<SceneObject> effectsPanningRoot;
    bool isPanning = false, pointEffectsDisabled = false, exitCheckForPlayerSkip = false;
};
