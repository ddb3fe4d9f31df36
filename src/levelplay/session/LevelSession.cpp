#include "levelplay/session/LevelSession.h"

#include <algorithm>

#include "base/Errors.h"
#include "engine/assets/Resources.h"
#include "inventory/BoosterMetaData.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/board/EndlessBoard.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/session/AfterMath.h"
#include "levels/LevelIdentity.h"
#include "runtime/Random.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr const char* lastFailedLevel = "gameSessionLastFailedLevelId";
constexpr const char* failsForSameLevel = "gameSessionFailsForSameLevel";

// The boosters of the bar, in the order in which players get to know them.
std::vector<std::shared_ptr<BoosterMetaData>> IngameBoosters() {
    std::vector<std::shared_ptr<BoosterMetaData>> boosters;
    for (const auto& item : Resources::LoadAll<InventoryItemMetaData>("InventoryMetaData/")) {
        const auto booster = std::dynamic_pointer_cast<BoosterMetaData>(item);
        if (booster && booster->isInBar) boosters.push_back(booster);
    }
    std::ranges::stable_sort(boosters, {}, &BoosterMetaData::unlockAtLevelIndex);
    return boosters;
}

std::shared_ptr<const LevelAsset> LoadLevel(const LevelProxy& level) {
    auto asset = std::dynamic_pointer_cast<const LevelAsset>(level.GetLevelAsset());
    if (!asset) Fail("'{}' is no level that can be played", level.LevelAssetName());
    return asset;
}

}  // namespace

LevelSession::LevelSession(LevelProxy level, LevelServices services)
    : SessionId(MakeGuid()),
      level(level),
      asset(LoadLevel(level)),
      turnLogic(std::make_unique<TurnLogic>(*this)),
      services(std::move(services)) {
    if (IsHard() && asset->hardLevelParameters) hard = &*asset->hardLevelParameters;
    powers.Initialize(*this);
    stats = std::make_unique<LevelSessionStats>(*this, this->services.gameEvents.get());
    for (const auto& info : asset->spawnInfos) {
        if (!info.id.matchFlag.IsEmpty() && std::ranges::find(spawnColors, info.id.matchFlag) == spawnColors.end())
            spawnColors.push_back(info.id.matchFlag);
    }
    totalGoalAmount = asset->CountCats();
}

LevelSession::~LevelSession() {
    subscriptions.clear();  // the board may have gone before
    Destroy();
}

void LevelSession::SetPreGameBoosters(std::vector<BoosterInfo> boosters) {
    PregameBoosters = std::move(boosters);
    if (services.hasComebackReward && services.hasComebackReward(level))
        PregameBoosters.push_back({.id = InventoryItem::BoosterExtraMoves.Text(), .isFree = true});
}

std::vector<InventoryItem> LevelSession::StreakBoosters() const {
    std::vector<InventoryItem> boosters;
    if (!IsMainLevel()) return boosters;
    for (const ItemAmount& bonus : StreakBonus) {
        const auto metaData = BoosterMetaData::Of(bonus.ItemId);
        if (metaData && !metaData->logicPrefab.empty()) boosters.push_back(bonus.ItemId);
    }
    return boosters;
}

std::unique_ptr<GameBoard> LevelSession::MakeBoard() {
    auto board = services.makeBoard ? services.makeBoard(*this) : nullptr;
    if (!board && dynamic_cast<const EndlessLevel*>(asset.get())) board = std::make_unique<EndlessBoard>(*this);
    return board ? std::move(board) : std::make_unique<GameBoard>(*this);
}

void LevelSession::Initialize(GameBoard& board, GameCannon& newCannon, SceneObject* nonMovingEffectRoot) {
    NonMovingEffectRoot = nonMovingEffectRoot;
    tutorial.Initialize(*this, services.gameEvents);
    turnLogic->SetBoard(board);
    ballQueue.Initialize(AdjustedMoves(), *this);
    subscriptions.push_back(turnLogic->PieceCleared.Subscribe(
        [this](TWPiece& piece, int, const HitMark& hit) { HandlePieceCleared(piece, hit); }));
    subscriptions.push_back(turnLogic->TurnCompleted.Subscribe([this] { HandleTurnCompleted(); }));
    board.BuildLevel();
    wasCompletedBefore = level.Points() > 0;
    FirstShots.assign(asset->firstPieces.begin(), asset->firstPieces.end());
    LoadNextShot();
    LoadNextShot();
    // The queue draws nothing behind its last ball, so the cannon is still empty when the level has only one.
    if (ballQueue.NextPieceToShoot.IsEmpty()) ballQueue.ModifyBallsLeft(0, false);
    cannon = &newCannon;
    cannon->Initialize(board, [](GameCannon::AimingState& aiming) { return aiming.Main().IsValidForShot(); });
    WireCannon();
    stats->MarkStart();
    if (services.inventory)
        inventoryChanged = services.inventory->inventoryChanged.Subscribe(
            [this](const ItemChangeInfo& change) { HandleInventoryChanged(change); });
    turnLogic->Initialize();
}

void LevelSession::Destroy() {
    inventoryChanged.End();
    goalPiecesLeft = GetGoalPiecesRemaining();
    turnLogic->Destroy();
    tutorial.Destroy();
    subscriptions.clear();
}

// ---- Shots

void LevelSession::WireCannon() {
    subscriptions.push_back(cannon->Shoot.Subscribe([this](GameCannon::AimingState& aiming) { Shoot(aiming); }));
    subscriptions.push_back(cannon->Swapped.Subscribe([this] { ballQueue.SwapQueuedPieces(); }));
    subscriptions.push_back(powers.PowerActivated.Subscribe([this](GamePowers::Power&) {
        LoadSpecialShot(powers.GetPowerPiece(), {});
        if (!powers.UseThreewayShot()) return;
        cannon->AddAim(-16.18034f);
        cannon->AddAim(16.18034f);
    }));
}

void LevelSession::SetPlayersHandsFree(bool areFree) {
    if (cannon) cannon->InputEnabled += areFree;
    ballQueue.SwappingEnabled += areFree;
}

void LevelSession::Shoot(GameCannon::AimingState& aiming) {
    if (IsTurnResolving || !aiming.Main().IsValidForShot()) return;
    if (!tutorial.AllowsAim(aiming)) return tutorial.ShotRefused.Raise();
    IsTurnResolving = true;
    SetPlayersHandsFree(false);
    turnLogic->Shoot(aiming.ValidAimRays(), [this] {
        SetPlayersHandsFree(true);
        IsTurnResolving = false;
    });
}

void LevelSession::UseShot() {
    ++movesUsed;
    ballQueue.ConsumeTopBall();
    cannon->ClearAims();
    ShotFired.Raise();
}

void LevelSession::LoadSpecialShot(PieceId id, std::optional<InventoryItem> booster) {
    cannon->ClearAims();
    if (booster) powers.Reset();
    if (loadedBooster) heldBackShots.emplace_back(SpecialPieceToShoot, *loadedBooster);
    loadedBooster = id.IsEmpty() ? std::nullopt : booster;
    SpecialPieceToShoot = id;
    SpecialShotLoaded.Raise();
}

void LevelSession::LoadNextShot() {
    ballQueue.PutInQueue();
    SpecialPieceToShoot = PieceId::Empty;
    loadedBooster.reset();
}

void LevelSession::LoadHeldBackShot() {
    if (heldBackShots.empty()) return;
    const auto [ball, booster] = heldBackShots.back();
    heldBackShots.pop_back();
    if (ball.typeName == Name("ComboPowerPiece")) powers.SetOverrideCombination(PowerCombination::All);
    LoadSpecialShot(ball, booster);
}

// Gives back to the player what he has paid for when the shot of a cat that went first was the last one.
void LevelSession::ReturnHeldBackShots() {
    for (const auto& [ball, booster] : std::exchange(heldBackShots, {})) {
        if (stats->GetTimesBoosterWasUsed(booster.Text()) > 0) services.inventory->Add(booster, 1, "NotShot");
    }
}

PieceId LevelSession::GetRandomSpawnPieceId() const {
    Lottery<PieceId> lottery;
    for (const auto& info : asset->spawnInfos) lottery.Add(info.chance, info.id);
    return lottery.PickRandomItem();
}

std::vector<MatchFlag> LevelSession::GetSpawnColors(const std::function<bool(MatchFlag)>& filter) const {
    auto colors = spawnColors;
    if (filter) std::erase_if(colors, [&](MatchFlag color) { return !filter(color); });
    return colors;
}

// ---- What happens on the board

void LevelSession::HandlePieceCleared(TWPiece& piece, const HitMark& hit) {
    if (hit.cause == HitCause::Unknown || hit.cause == HitCause::Cluster || hit.cause == HitCause::Rainbow)
        powers.CollectPieceForCharging(piece);
    if (hit.cause == HitCause::Unknown) return;
    if (IsExactly<DeathPiece>(piece)) {
        isDeathTriggered = isDeathTriggered || !shieldActive;
    } else if (IsExactly<MinusPiece>(piece)) {
        if (!shieldActive) ballQueue.StealBalls(2);
    } else if (IsExactly<PlusPiece>(piece)) {
        stats->MovesAddedByGamePiece += 2;
        ballQueue.ModifyBallsLeft(2, true);
    } else if (IsExactly<FillPowerPiece>(piece)) {
        powers.FillInstantly(piece);
    }
}

// Every booster that leaves the inventory while the level is played counts as used in it.
void LevelSession::HandleInventoryChanged(const ItemChangeInfo& change) {
    if (change.ChangeByAmount >= 0) return;
    const auto booster = BoosterMetaData::Of(change.Item);
    if (!booster) return;
    stats->CountBooster(change.Item.Text(), -change.ChangeByAmount);
    if (booster->isInBar) InGameBoostersUsed.Raise();
}

std::vector<InventoryItem> LevelSession::GetAvailableIngameBoostersForThisLevel() const {
    std::vector<InventoryItem> available;
    for (const auto& metaData : IngameBoosters()) {
        const InventoryItem booster = metaData->Id();
        const bool isTaught = std::ranges::any_of(
            asset->tutorialSteps, [&](const TutorialStep& step) { return step.useBoosterType == booster.Text(); });
        if (isTaught || (services.isBoosterUnlocked && services.isBoosterUnlocked(booster, level)))
            available.push_back(booster);
    }
    return available;
}

// Results may be asked for when the board has gone already. The session listens to the board as long as it exists.
int LevelSession::GetGoalPiecesRemaining() const {
    return subscriptions.empty() ? goalPiecesLeft : turnLogic->Board().CountAllPiecesWithClass<GoalPiece>();
}

void LevelSession::HandleTurnCompleted() {
    if (subscriptions.empty()) return;  // the board has gone while the player was buying more balls
    if (GetGoalPiecesRemaining() == 0) return SetState(LevelSessionState::ReadyForAftermath);
    if (isDeathTriggered) return SetState(LevelSessionState::DeathTriggered);
    if (ballQueue.BallsLeft() < 1) return SetState(LevelSessionState::NoMoreMoves);
    powers.Reset();
    powers.ResetOverrideCombination();
    LoadNextShot();
    NextMovePrepared.Raise();
    LoadHeldBackShot();
}

void LevelSession::AddPoints(int added) {
    points += added;
    PointsChanged.Raise(added);
}

void LevelSession::ActivateShield() {
    shieldActive = true;
    ShieldActivated.Raise();
}
void LevelSession::DeactivateShield() {
    shieldActive = false;
    ShieldDeactivated.Raise();
}

void LevelSession::CheatComplete(bool success) {
    if (success) {
        AddPoints(300);
        SetState(LevelSessionState::ReadyForAftermath);
    } else {
        ballQueue.StealBalls(ballQueue.BallsLeft() - 1);
        Cheat.Raise();
    }
}

// ---- States

void LevelSession::SetState(LevelSessionState newState) {
    state = newState;
    if (newState != LevelSessionState::Playing) stats->MarkEndValues();
    if (newState == LevelSessionState::ReadyForAftermath)
        certainPoints =
            std::max(points + turnLogic->PointsToCome() + AfterMath::Worth(*this), level.StarThresholds()[0]);
    StateChanged.Raise(*this);
    switch (newState) {
        case LevelSessionState::Playing:
            SetPlayersHandsFree(true);
            HandleTurnCompleted();
            break;
        case LevelSessionState::NoMoreMoves:
        case LevelSessionState::ReadyForAftermath:
        case LevelSessionState::DeathTriggered:
            SetPlayersHandsFree(false);
            break;
        case LevelSessionState::Completed:
            points = std::max({points, certainPoints, level.StarThresholds()[0]});
            DoEnd();
            break;
        case LevelSessionState::Failed:
        case LevelSessionState::Abandoned:
            DoEnd();
            break;
    }
}

void LevelSession::DoEnd() {
    Ended.Raise(*this);
    inventoryChanged.End();
    ReturnHeldBackShots();
    stats->End();
    // A player who leaves a level has failed it, too.
    const int fails = state == LevelSessionState::Completed ? 0 : GetContinuousFailsForThisLevel() + 1;
    VantrelPlayerPrefs::SetInt(lastFailedLevel, IdentityOf(level));
    VantrelPlayerPrefs::SetInt(failsForSameLevel, fails);
}

int LevelSession::GetContinuousFailsForThisLevel() const {
    return VantrelPlayerPrefs::GetInt(lastFailedLevel, -1) == IdentityOf(level)
               ? VantrelPlayerPrefs::GetInt(failsForSameLevel)
               : 0;
}
