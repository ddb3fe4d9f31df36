#pragma once

#include <algorithm>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "base/Event.h"
#include "inventory/InventoryItem.h"
#include "levelplay/board/TurnLogic.h"
#include "levelplay/cannon/GameBallQueue.h"
#include "levelplay/cannon/GameCannon.h"
#include "levelplay/cannon/GamePowers.h"
#include "levelplay/lessons/TutorialLogic.h"
#include "levelplay/session/BoosterInfo.h"
#include "levelplay/session/ILevelSession.h"
#include "levelplay/session/LevelServices.h"
#include "levelplay/session/LevelSessionStats.h"

struct ItemChangeInfo;

// A level that is being played: its points, balls and goals, and after every turn the decision how it goes on. It owns
// the logic of board and cannon and joins them; it draws nothing, and runs without a screen too.
class LevelSession final : public ILevelSession {
public:
    enum class ShieldModification : int { Blink = 0 };

    explicit LevelSession(LevelProxy level, LevelServices services = {});
    ~LevelSession() override;

    // Before the level is shown.
    void SetPreGameBoosters(std::vector<BoosterInfo> boosters);
    std::vector<ItemAmount> StreakBonus;  // brought by a run of wins
    // The boosters of the bonus. A level can't use other items.
    std::vector<InventoryItem> StreakBoosters() const;
    std::unique_ptr<GameBoard> MakeBoard();  // makes the kind of board that the level needs; the caller shows it
    void Initialize(GameBoard& board, GameCannon& cannon, SceneObject* nonMovingEffectRoot);
    // Called when the level leaves the screen, while its board is still there.
    void Destroy();

    // The parts.
    TurnLogic& Turn() { return *turnLogic; }
    GamePowers& Powers() { return powers; }
    GameBallQueue& BallQueue() { return ballQueue; }
    TutorialLogic& Tutorial() { return tutorial; }
    GameCannon* Cannon() const { return cannon.Get(); }
    LevelSessionStats& Stats() { return *stats; }
    const LevelServices& Services() const { return services; }
    Handle<SceneObject> NonMovingEffectRoot;  // for effects that don't move with the board
    Handle<GameView> Screen;                  // null in tools and tests, where no booster does anything
    const std::string SessionId;

    // How it stands.
    LevelSessionState SessionState() const override { return state; }
    void SetState(LevelSessionState newState);
    const LevelProxy& Level() const override { return level; }
    std::shared_ptr<const LevelAsset> Asset() const override { return asset; }
    int Points() const override { return points; }
    // The points of the session. For a won level they include everything that its celebration still pays out.
    int FinalPoints() const { return std::max(points, certainPoints); }
    void AddPoints(int added);
    int MovesUsed() const override { return movesUsed; }
    int GoodMoves() const { return goodMoves; }
    void IncrementGoodMoves() { ++goodMoves; }
    int TotalGoalAmount() const { return totalGoalAmount; }
    int GetGoalPiecesRemaining() const;
    int LevelGoalPiecesCollected() const { return totalGoalAmount - GetGoalPiecesRemaining(); }
    bool FirstTimeCompleted() const override {
        return (state == LevelSessionState::ReadyForAftermath || state == LevelSessionState::Completed) &&
               !wasCompletedBefore;
    }
    bool IsHard() const { return level.GetLevelDifficulty() == LevelDifficulty::Hard; }
    // The kind of map.
    bool IsMainLevel() const { return IsOnMap("Main"); }
    bool IsDailyQuestLevel() const { return IsOnMap("Daily"); }
    bool IsTournamentLevel() const { return level.GetMapIdentifier() == "Tournament"; }  // they lie in sets
    bool IsEndlessLevel() const { return IsOnMap("EndlessChallenge"); }
    bool IsTurnResolving = false;
    // Whether the player may aim and swap; each false must be followed by a true.
    void SetPlayersHandsFree(bool areFree);
    int GetContinuousFailsForThisLevel() const;

    // Shots.
    void UseShot();
    PieceId GetNextPieceToShoot() const {
        return SpecialPieceToShoot == PieceId::Empty ? ballQueue.NextPieceToShoot : SpecialPieceToShoot;
    }
    // Loads a special ball. One of a booster takes back all cats, and isn't lost if another ball replaces it: it comes
    // with the next shot, or the player gets back the booster that he has paid for.
    void LoadSpecialShot(PieceId id, std::optional<InventoryItem> booster);
    PieceId SpecialPieceToShoot;  // is shot before the queue's next ball
    std::deque<PieceId> FirstShots;
    PieceId GetRandomSpawnPieceId() const;

    // The shield protects the player's balls from death and thieves.
    bool ShieldActive() const { return shieldActive; }
    void ActivateShield();
    void DeactivateShield();
    void ModifyShield(ShieldModification modification) { ShieldModified.Raise(modification); }
    bool IsDeathTriggered() const { return isDeathTriggered; }
    void ResetDeathTriggeredAfterPurchaseAndResume() { isDeathTriggered = false; }

    // For developers: wins the level, or leaves the player one ball.
    void CheatComplete(bool success);

    // The level's values for its difficulty.
    int AdjustedMoves() const { return hard ? hard->moves : asset->moves; }
    int AdjustedOverrideChargeAmount() const { return hard ? hard->overrideCharge : asset->overrideChargeAmount; }
    const std::vector<int>& AdjustedStarThresholds() const {
        return hard ? hard->starThresholds : asset->starThresholds;
    }
    std::vector<MatchFlag> AdjustedEnabledPowerupColors() const override {
        return hard ? hard->enabledPowerupColors : asset->enabledPowerupColors;
    }
    std::vector<MatchFlag> GetSpawnColors(const std::function<bool(MatchFlag)>& filter = {}) const override;
    std::vector<const ITutorialStep*> GetTutorialSteps() const override { return asset->TutorialSteps(); }
    bool IsTutorial() const { return !asset->tutorialSteps.empty(); }

    std::vector<BoosterInfo> PregameBoosters;
    GamePowers::Power* PurchasedPower = nullptr;  // a cat that was filled for coins, and isn't let loose yet
    // The boosters that can be used while this level is played.
    std::vector<InventoryItem> GetAvailableIngameBoostersForThisLevel() const;

    Event<> SpecialShotLoaded, ShotFired, ShieldActivated, ShieldDeactivated, NextMovePrepared, Cheat;
    Event<> InGameBoostersUsed;  // raised when one is taken from the player's inventory
    Event<LevelSession&> StateChanged, Ended;
    Event<ShieldModification> ShieldModified;
    Event<int> PointsChanged;  // by how many

private:
    // Whether the level lies on this map itself, and not in a group within it, such as a gate.
    bool IsOnMap(MapIdentifier map) const { return level.GetMapIdentifier() == map && level.IndexPath().size() == 1; }
    void WireCannon();
    void Shoot(GameCannon::AimingState& aiming);
    void HandlePieceCleared(TWPiece& piece, const HitMark& hit);
    void HandleTurnCompleted();
    void HandleInventoryChanged(const ItemChangeInfo& change);
    void LoadNextShot();
    void LoadHeldBackShot();
    void ReturnHeldBackShots();
    void DoEnd();

    LevelProxy level;
    std::shared_ptr<const LevelAsset> asset;
    const PuzzleLevel::HardLevelParameters* hard = nullptr;
    std::vector<MatchFlag> spawnColors;
    std::unique_ptr<TurnLogic> turnLogic;
    GamePowers powers;
    GameBallQueue ballQueue;
    TutorialLogic tutorial;
    Handle<GameCannon> cannon;
    LevelServices services;
    std::unique_ptr<LevelSessionStats> stats;
    std::optional<InventoryItem> loadedBooster;  // whose ball lies in the cannon
    std::vector<std::pair<PieceId, InventoryItem>> heldBackShots;
    std::vector<Subscription> subscriptions;
    Subscription inventoryChanged;

    LevelSessionState state = LevelSessionState::Playing;
    int points = 0, certainPoints = 0, movesUsed = 0, goodMoves = 0, totalGoalAmount = 0, goalPiecesLeft = 0;
    bool shieldActive = false, isDeathTriggered = false, wasCompletedBefore = false;
};
