#include "levelplay/screen/cannon/CannonBallQueue.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/app/Time.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/session/LevelVisuals.h"
#include "platform/L.h"
#include "presentation/EffectPool.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/ZSorter.h"

void CannonBallQueue::Slot::Describe(Description<Slot>& type) {
    type.Field("transform", &Slot::transform).Field("offsetZ", &Slot::offsetZ);
}

void CannonBallQueue::Slot::Clear() {
    if (ball) ball->Destroy();
    ball = nullptr;
}
void CannonBallQueue::Slot::SetActive(bool isActive) const {
    if (ball) ball->SetActive(isActive);
}

void CannonBallQueue::Describe(Description<CannonBallQueue>& type) {
    type.Extends<LevelComponent>()
        .Field("mainSlot", &CannonBallQueue::mainSlot)
        .Field("queueSlot", &CannonBallQueue::queueSlot)
        .Field("secondQueueSlot", &CannonBallQueue::secondQueueSlot)
        .Field("hiddenSlot", &CannonBallQueue::hiddenSlot)
        .Field("specialSlot", &CannonBallQueue::specialSlot)
        .Field("movesLabel", &CannonBallQueue::movesLabel)
        .Field("rotatingPivot", &CannonBallQueue::rotatingPivot)
        .Field("rotationCurve", &CannonBallQueue::rotationCurve)
        .Field("idleRotationPivot", &CannonBallQueue::idleRotationPivot)
        .Field("idleRotationCurve", &CannonBallQueue::idleRotationCurve)
        .Field("boxFrontSprite", &CannonBallQueue::boxFrontSprite)
        .Field("boxFrontBlinking", &CannonBallQueue::boxFrontBlinking)
        .Field("inkCoverSprite", &CannonBallQueue::inkCoverSprite)
        .Field("defaultFrontSpriteName", &CannonBallQueue::defaultFrontSpriteName)
        .Field("tripleQueueBoxFrontSpriteName", &CannonBallQueue::tripleQueueBoxFrontSpriteName)
        .Field("minusPieceTarget", &CannonBallQueue::minusPieceTarget)
        .Field("deathPieceTarget", &CannonBallQueue::deathPieceTarget)
        .Field("cannonOperator", &CannonBallQueue::cannonOperator)
        .Message("OnPressed", &CannonBallQueue::OnPressed);
}

void CannonBallQueue::LevelBegins() {
    effectsOnTheirWay = 0;
    ListenToSession();
    if (inkCoverSprite) inkCoverSprite->Owner().SetActive(false);
    ShowBoxBlink(false);
    for (Slot* slot : {&mainSlot, &queueSlot, &secondQueueSlot, &hiddenSlot, &specialSlot}) slot->Clear();
    FillBallsPositions();
    UpdateLabel();
}

void CannonBallQueue::ListenToSession() {
    GameBallQueue& queue = session->BallQueue();
    On(session->NextMovePrepared, [this] {
        mainSlot.Clear();
        specialSlot.Clear();
        AnimateQueue();
    });
    On(session->SpecialShotLoaded, [this] {
        if (!session->Powers().AnyActive())
            animateFiber.Start(AnimateSlot(&queueSlot, &specialSlot, session->SpecialPieceToShoot, 70));
    });
    On(session->ShotFired, [this] { UpdateLabel(); });
    On(session->StateChanged, [this](LevelSession&) {
        if (session->SessionState() == LevelSessionState::Playing && inkCoverSprite)
            inkCoverSprite->Owner().SetActive(false);
    });
    On(session->Powers().PowerActivated, [this](GamePowers::Power&) { specialSlot.Clear(); });
    On(session->Turn().PieceCleared,
       [this](TWPiece& piece, int, const HitMark& hit) { HandlePieceCleared(piece, hit); });
    On(queue.QueueSwapped, [this] { AnimateQueue(); });
    On(queue.ExtraBallsGiven, [this](bool waitForResult) {
        if (waitForResult && session->IsTurnResolving) return;
        FillBallsPositions();
        UpdateLabel();
    });
    On(queue.TripleQueueActivated, [this] {
        if (session->BallQueue().BallsLeft() > 2) Fill(secondQueueSlot, session->BallQueue().SecondQueuedPiece);
        ShowBoxBlink(false);
        if (boxFrontSprite) boxFrontSprite->SetSpriteName(tripleQueueBoxFrontSpriteName);
    });
    On(queue.TripleQueueDeactivated, [this] {
        ShowBoxBlink(false);
        secondQueueSlot.Clear();
        if (boxFrontBlinking) {
            for (const float side : {-20.0f, 20.0f})
                EffectPool::Instance().SpawnEffect("BubblePopSmoke", boxFrontBlinking->Position() + vec3(side, 0, 0),
                                                   Layer());
        }
        if (boxFrontSprite) boxFrontSprite->SetSpriteName(defaultFrontSpriteName);
    });
    On(queue.TripleQueueModified, [this](GameBallQueue::TripleQueueModification) { ShowBoxBlink(true); });
    On(queue.NonMatchingBallChanged, [this] { TellOfNewColour(); });
}

// Explains the first few times why the ball gets another colour.
void CannonBallQueue::TellOfNewColour() const {
    constexpr const char* timesTold = "NewColourTold";
    const int before = VantrelPlayerPrefs::GetInt(timesTold);
    if (before >= 3) return;
    VantrelPlayerPrefs::SetInt(timesTold, before + 1);
    session->Screen->announcer->Say("NewColour", {L::Get(LevelVisuals::Instance().NoMatchBallSwapText)});
}

void CannonBallQueue::Update() {
    LevelComponent::Update();
    if (idleRotationPivot && !idleRotationCurve.IsEmpty())
        idleRotationPivot->SetLocalAngle(
            idleRotationCurve.Evaluate(std::fmod(Time::Now(), idleRotationCurve.Length())));
}

void CannonBallQueue::OnPressed() { session->BallQueue().SwapQueuedPieces(); }

void CannonBallQueue::UpdateLabel() {
    if (movesLabel) movesLabel->SetText(std::to_string(std::max(0, session->BallQueue().BallsLeft())));
}

void CannonBallQueue::HideAllBallsExceptMain() {
    for (const Slot* slot : {&queueSlot, &secondQueueSlot, &hiddenSlot, &specialSlot}) slot->SetActive(false);
}

void CannonBallQueue::ShowBoxBlink(bool isOn) {
    if (boxFrontBlinking) boxFrontBlinking->SetActive(isOn);
}

// ---- Balls

SceneObject* CannonBallQueue::CreateBall(const Slot& slot, const PieceId& id) {
    const PieceInfo* info = PieceDatabase::Instance().GetPiece(id);
    if (!info || !info->gamePrefab) return nullptr;
    SceneObject& ball = SceneObject::Clone(info->gamePrefab->Owner(), slot.transform.Get());
    if (auto* sorter = ball.Get<ZSorter>()) sorter->SetEnabled(false);
    ball.SetLocalScale(session->Turn().Board().Root().LocalScale().x);
    ball.SetLocalPosition({0, 0, -slot.offsetZ});
    ball.SetLayerOfTree(Layer());
    ball.Need<TWPiece>().Initialize(*session);
    return &ball;
}

void CannonBallQueue::Fill(Slot& slot, const PieceId& id) {
    slot.Clear();
    slot.ball = CreateBall(slot, id);
    slot.pieceId = id;
}

void CannonBallQueue::FillBallsPositions() {
    const GameBallQueue& queue = session->BallQueue();
    if (queue.BallsLeft() > 0 && !mainSlot.ball) Fill(mainSlot, queue.NextPieceToShoot);
    if (queue.BallsLeft() > 1 && !queueSlot.ball) Fill(queueSlot, queue.QueuedPiece);
    if (queue.HasTripleQueue && queue.BallsLeft() > 2 && !secondQueueSlot.ball)
        Fill(secondQueueSlot, queue.SecondQueuedPiece);
}

// Shows a new ball at the destination, which flies there from the source: above the straight line for a height above 0,
// and in a dip for one below 0.
Routine CannonBallQueue::AnimateSlot(Slot* source, Slot* destination, PieceId id, float arcHeight) {
    destination->Clear();
    if (!PieceDatabase::Instance().GetPiece(id)) co_return;
    co_yield OnExit{[destination] {
        if (destination->ball) destination->ball->SetLocalPosition({0, 0, -destination->offsetZ});
    }};
    Fill(*destination, id);
    const bool isShielded = session->ShieldActive() && arcHeight > 0;
    const float height = isShielded ? arcHeight / 2 : arcHeight, turn = isShielded ? 0.25f : 0.5f;
    co_yield FiberAnimation::Animate(0.4f, Curve::EaseInOut(0, 0, 1, 1), [=](float t) {
        if (!destination->ball) return;
        const vec3 from = source->transform->Position() - vec3(0, 0, source->offsetZ),
                   to = destination->transform->Position() - vec3(0, 0, destination->offsetZ);
        const float pi = std::numbers::pi_v<float>, along = std::clamp(t, 0.0f, 1.0f);
        const float arc =
            height > 0 ? std::sin(pi * along) * height : std::max(std::sin(1.5f * pi * along), 0.0f) * height;
        const vec2 place = vec2(from) + (vec2(to) - vec2(from)) * along + vec2(0, arc);
        destination->ball->SetPosition({place, along < turn ? from.z : to.z});
    });
}

Routine CannonBallQueue::TurnPivot() {
    if (!rotatingPivot) co_return;
    const float start = rotatingPivot->LocalAngle();
    co_yield FiberAnimation::Animate(
        0.4f, rotationCurve, [pivot = rotatingPivot, start](float t) { pivot->SetLocalAngle(start - 180 * t); });
}

std::vector<Routine> CannonBallQueue::MoveTripleQueue(const GameBallQueue& queue) {
    std::vector<Routine> moves{AnimateSlot(&queueSlot, &mainSlot, queue.NextPieceToShoot, 70)};
    const bool hadThird = static_cast<bool>(secondQueueSlot.ball);
    if (queue.BallsLeft() > 2) {
        moves.push_back(AnimateSlot(&secondQueueSlot, &queueSlot, queue.QueuedPiece));
        moves.push_back(mainSlot.ball ? AnimateSlot(&mainSlot, &secondQueueSlot, queue.SecondQueuedPiece, -30)
                                      : AnimateSlot(&hiddenSlot, &secondQueueSlot, queue.SecondQueuedPiece));
    } else if (hadThird) {
        moves.push_back(AnimateSlot(&secondQueueSlot, &queueSlot, queue.QueuedPiece));
        secondQueueSlot.Clear();
    } else {
        moves.push_back(AnimateSlot(&mainSlot, &queueSlot, queue.QueuedPiece, -30));
    }
    return moves;
}

void CannonBallQueue::AnimateQueue() {
    const GameBallQueue& queue = session->BallQueue();
    std::vector<Routine> moves;
    if (queue.BallsLeft() != 1) {
        SoundDatabase::Instance().swapBubbles.Play();
        if (queue.HasTripleQueue) {
            moves = MoveTripleQueue(queue);
        } else {
            // If the cannon still has its ball, the player is swapping, and that ball goes back. Otherwise a new one
            // comes.
            const bool isSwap = static_cast<bool>(mainSlot.ball);
            moves.push_back(AnimateSlot(&queueSlot, &mainSlot, queue.NextPieceToShoot, 70));
            moves.push_back(isSwap ? AnimateSlot(&mainSlot, &queueSlot, queue.QueuedPiece, -30)
                                   : AnimateSlot(&hiddenSlot, &queueSlot, queue.QueuedPiece));
        }
    } else if (queueSlot.ball) {
        moves.push_back(AnimateSlot(&queueSlot, &mainSlot, queue.NextPieceToShoot, 70));
        queueSlot.Clear();
        secondQueueSlot.Clear();
    } else {
        FillBallsPositions();  // the queue was empty until balls were given
    }
    moves.push_back(TurnPivot());
    animateFiber.Start(FiberHelper::RunParallel(std::move(moves)));
    animateFiber.Step();  // takes the first step now, so that no slot is empty in this frame
}

// ---- What pieces do to the queue

void CannonBallQueue::HandlePieceCleared(TWPiece& piece, const HitMark& hit) {
    if (hit.cause == HitCause::Unknown) return;
    const bool isMinus = IsExactly<MinusPiece>(piece), isPlus = IsExactly<PlusPiece>(piece),
               wasShielded = session->ShieldActive();
    if (!isMinus && !isPlus && !IsExactly<DeathPiece>(piece)) return;
    const auto orQueue = [this](const Handle<SceneObject>& target) { return target ? target : queueSlot.transform; };
    EffectPool& effects = EffectPool::Instance();
    const vec3 place = piece.Owner().Position();
    SpawnedEffect* effect = isMinus ? effects.SpawnEffect("FlyingMoves", place, piece.Owner().Layer(),
                                                          {std::string("-2"), orQueue(minusPieceTarget)})
                            : isPlus
                                ? effects.SpawnEffect("FlyingPlusMoves", place, piece.Owner().Layer(),
                                                      {std::string("+2"), queueSlot.transform})
                                : effects.SpawnEffect("FlyingInk", place, piece.Owner().Layer(),
                                                      {minusPieceTarget ? minusPieceTarget : orQueue(deathPieceTarget),
                                                       minusPieceTarget ? 40.0f : 10.0f});
    if (!effect) return;
    // What arrives one after the other sounds higher each time.
    if (effectsOnTheirWay++ == 0) SoundDatabase::Instance().deathBubbleSquish.ResetSequential();
    effect->onFinished = [self = Handle<CannonBallQueue>(this), isMinus, isPlus, wasShielded] {
        if (self && self->session) self->EffectArrived(isMinus, isPlus, wasShielded);
    };
}

void CannonBallQueue::EffectArrived(bool isMinus, bool isPlus, bool wasShielded) {
    --effectsOnTheirWay;
    UpdateLabel();
    auto& sounds = SoundDatabase::Instance();
    if (isMinus) {
        MinusPieceMoveFinished.Raise();
        sounds.minusTwo.Play();
    } else if (isPlus) {
        sounds.plusTwo.Play();
    } else {
        DeathPieceMoveFinished.Raise();
        sounds.deathBubbleSquish.PlaySequential();
    }
    if (wasShielded && !isPlus) return;
    if (!isMinus && !isPlus) {
        if (cannonOperator) cannonOperator->OnWaterHit();
        if (inkCoverSprite) inkCoverSprite->Owner().SetActive(true);
    }
    animateFiber.Start(HighlightBoxAnimation(isPlus));
}

Routine CannonBallQueue::HighlightBoxAnimation(bool good) {
    const Color normal{1, 1, 1, 1}, flash = good ? Color{0.7f, 1, 0.7f, 1} : Color{1, 0.4f, 0.4f, 1};
    const vec3 rest = queueSlot.transform->LocalPosition();
    co_yield OnExit{[this, rest, normal] {
        queueSlot.transform->SetLocalPosition(rest);
        if (boxFrontSprite) boxFrontSprite->SetColor(normal);
    }};
    co_yield FiberHelper::RunParallel(
        {FiberAnimation::Animate(0.5f,
                                 [this, normal, flash](float t) {
                                     if (boxFrontSprite) boxFrontSprite->SetColor(Lerp(flash, normal, t));
                                 }),
         FiberAnimation::Animate(0, LevelVisuals::Instance().boxJumpCurve, [this, rest](float t) {
             queueSlot.transform->SetLocalPosition(rest + vec3(0, 100 * t, 0));
         })});
}
