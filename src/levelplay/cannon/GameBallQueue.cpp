#include "levelplay/cannon/GameBallQueue.h"

#include <algorithm>

#include "base/Lists.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/session/LevelSession.h"
#include "runtime/Random.h"

namespace {

constexpr float INCREASING_CHANCE_FOR_LRU_COLORS = 1.618034f, MAX_CHANCE_FOR_LRU_COLORS = 10000;

}  // namespace

void GameBallQueue::Initialize(int startWithNumberOfBalls, LevelSession& newSession) {
    session = &newSession;
    spawnChanceModifiers.clear();
    for (const char* color : {"Blue", "Green", "Red", "Yellow", "Purple", ""}) spawnChanceModifiers.push_back({color});
    SetBallsLeft(startWithNumberOfBalls);
    // An extra ball fills an empty slot while the turn still runs.
    pieceCleared = session->Turn().PieceCleared.Subscribe([this](TWPiece& piece, int, const HitMark& hit) {
        if (hit.cause != HitCause::Unknown && IsExactly<PlusPiece>(piece)) FillQueue();
    });
}

void GameBallQueue::SetBallsLeft(int count) {
    ballsLeft = count;
    BallsLeftChanged.Raise();
}

void GameBallQueue::StealBalls(int amount) { SetBallsLeft(std::max(0, ballsLeft - amount)); }

void GameBallQueue::ModifyBallsLeft(int amount, bool waitForResult) {
    SetBallsLeft(ballsLeft + amount);
    FillQueue();
    ExtraBallsGiven.Raise(waitForResult);
}

// ---- New balls

PieceId GameBallQueue::ProvideNewBallToQueue() {
    PieceId id;
    if (auto& first = session->FirstShots; !first.empty()) {
        id = first.front();
        first.pop_front();
        const auto& groups = LevelAsset::RANDOM_GROUPS();
        const auto& colors = session->Turn().Board().ColorGroups();
        const auto group = std::ranges::find(groups, id.matchFlag) - groups.begin();
        if (group < std::ssize(colors))
            id.matchFlag = colors[static_cast<std::size_t>(group)];
        else if (group < std::ssize(groups) || id.matchFlag == MatchFlag(LevelAsset::RANDOM_COLOR))
            id = session->GetRandomSpawnPieceId();
    } else if (session->Asset()->spawnExistingColorsOnly) {
        id = GetRandomIdMatchingExistingPieces();
    }
    if (id == PieceId::Empty) id = session->GetRandomSpawnPieceId();
    Age(id.matchFlag);
    return id;
}

PieceId GameBallQueue::GetRandomIdMatchingExistingPieces() const {
    const auto colors = session->Turn().Board().GetColorsAmongPieces(true);
    Lottery<PieceId> lottery;
    for (const auto& info : session->Asset()->spawnInfos) {
        if (std::ranges::find(colors, info.id.matchFlag) == colors.end()) continue;
        lottery.Add(info.chance * std::ranges::find(spawnChanceModifiers, info.id.matchFlag, &Modifier::color)->factor,
                    info.id);
    }
    return lottery.PickRandomItem();
}

void GameBallQueue::Age(MatchFlag drawn) {
    for (Modifier& modifier : spawnChanceModifiers) {
        if (modifier.color == drawn)
            modifier.factor = 1;
        else if (modifier.factor < MAX_CHANCE_FOR_LRU_COLORS)
            modifier.factor *= INCREASING_CHANCE_FOR_LRU_COLORS;
    }
}

void GameBallQueue::PutInQueue() {
    if (ballsLeft <= 0) {
        NextPieceToShoot = PieceId::Empty;
        return;
    }
    NextPieceToShoot = QueuedPiece;
    if (ballsLeft == 1) {
        QueuedPiece = PieceId::Empty;
    } else if (HasTripleQueue) {
        QueuedPiece = SecondQueuedPiece;
        SecondQueuedPiece = ballsLeft < 3 ? PieceId::Empty : ProvideNewBallToQueue();
    } else {
        QueuedPiece = ProvideNewBallToQueue();
    }
    ForceQueueToHaveRelevantColors();
}

// The third slot is filled only if the player has it. Otherwise it would take one of the level's first balls away.
void GameBallQueue::FillQueue() {
    int remaining = ballsLeft;
    for (PieceId* slot : {&NextPieceToShoot, &QueuedPiece, &SecondQueuedPiece}) {
        if (remaining <= 0 || !slot->IsEmpty() || (slot == &SecondQueuedPiece && !HasTripleQueue)) continue;
        *slot = ProvideNewBallToQueue();
        --remaining;
    }
}

// Gives balls another colour if theirs has left the board: one that can be reached, where there is any. Without
// coloured pieces on the board they all stay as they are.
void GameBallQueue::ForceQueueToHaveRelevantColors() {
    const auto colors = session->Turn().Board().GetColorsAmongPieces(false);
    const auto recolour = [&](PieceId id) {
        const bool isRelevant = id.IsEmpty() || id.matchFlag.IsEmpty() || colors.empty() ||
                                std::ranges::find(colors, id.matchFlag) != colors.end();
        if (isRelevant) return id;
        std::vector<MatchFlag> open = colors;
        std::erase_if(open, [reach = session->Turn().Board().GetColorsWithinReach()](MatchFlag color) {
            return !Contains(reach, color);
        });
        id.matchFlag = PickRandom(open.empty() ? colors : open);
        return id;
    };
    const PieceId next = recolour(NextPieceToShoot);
    if (next != NextPieceToShoot) NonMatchingBallChanged.Raise();
    NextPieceToShoot = next;
    QueuedPiece = recolour(QueuedPiece);
    SecondQueuedPiece = recolour(SecondQueuedPiece);
}

// ---- Swapping

void GameBallQueue::SwapQueuedPieces() {
    if (!SwappingEnabled || ballsLeft <= 1) return;
    std::swap(NextPieceToShoot, QueuedPiece);
    if (HasTripleQueue && ballsLeft > 2) std::swap(QueuedPiece, SecondQueuedPiece);
    QueueSwapped.Raise();
}

void GameBallQueue::ActivateTripleQueue() {
    nextMovePrepared.End();  // calls off a deactivation that still waits for the next ball
    HasTripleQueue = true;
    if (ballsLeft > 1) SecondQueuedPiece = ProvideNewBallToQueue();
    TripleQueueActivated.Raise();
}

void GameBallQueue::DeactivateTripleQueue() {
    nextMovePrepared = session->NextMovePrepared.Subscribe([this] {
        nextMovePrepared.End();
        HasTripleQueue = false;
        SecondQueuedPiece = PieceId::Empty;
        TripleQueueDeactivated.Raise();
    });
}
