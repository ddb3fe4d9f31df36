#include "levelplay/lessons/TutorialHintArrowView.h"

#include <algorithm>

#include "levelplay/boosters/BoosterBar.h"
#include "levelplay/screen/GameBoardMasker.h"
#include "levelplay/screen/GameView.h"
#include "presentation/FreePlace.h"
#include "ui/MaskOverlay.h"
#include "ui/UILayouts.h"
#include "ui/UIViewManager.h"

using DismissType = TutorialStep::DismissType;

namespace {

// Shows the line of the shot while the paw touches the screen.
class ShownAim final : public IShownTouch {
public:
    explicit ShownAim(Handle<GameCannon> cannon) : cannon(cannon) {}
    void Begin(vec2 place) override {
        Move(place);
        if (cannon) cannon->StartAiming();
    }
    void Move(vec2 place) override {
        if (cannon) cannon->CalculateAim(place);
    }
    // Aims downwards, where nobody can shoot, so that the line disappears.
    void End() override {
        if (!cannon) return;
        cannon->CalculateAim({0, -10000});
        cannon->EndAiming();
    }

private:
    Handle<GameCannon> cannon;
};

}  // namespace

void TutorialHintArrowView::Describe(Description<TutorialHintArrowView>& type) {
    type.Extends<UIView>()
        .Field("frame", &TutorialHintArrowView::frame)
        .Field("button", &TutorialHintArrowView::button)
        .Field("finger", &TutorialHintArrowView::finger)
        .Message("ButtonClicked", &TutorialHintArrowView::ButtonClicked);
}

// This view is as large as that of the level below it.
vec2 TutorialHintArrowView::CalculateViewSizeForScreen(vec2 screen) const {
    if (screen.x <= 0 || screen.y <= 0) return OriginalSize();
    return CorrectSizeToAspect(OriginalSize(), screen.x / screen.y, AspectCorrection::Fill);
}

void TutorialHintArrowView::ViewLoad(const ViewParameters&) {
    auto* const* given = Parameter<LevelSession*>(0);
    session = given ? *given : nullptr;
    step = session ? session->Tutorial().Step() : nullptr;
    powerActivated = hasAppeared = false;
    framesUntilArranged = 0;
    activePowerSlots.clear();
}

void TutorialHintArrowView::ViewWillAppear() {
    gameView = UIViewManager::Instance().FindView<GameView>();
    if (!step || !gameView) return Close(0);
    gameView->tracerDots->Owner().SetLayer(Owner().Layer());  // the line of the shot lies above the darkness
    const bool isDismissedByTap = step->dismissType == DismissType::TapToContinueTight;
    button->SetActive(isDismissedByTap);
    Bubble().SetMessage(step->Message());
    Bubble().SetFooterVisible(isDismissedByTap);
    subscriptions.push_back(session->Tutorial().ShotRefused.Subscribe([this] { Bubble().Nod(); }));
    if (session->Tutorial().Teaches({DismissType::UsePower, DismissType::WaitForFreePowerClaimed})) {
        activePowerSlots = gameView->powerArea->GetEnabledPowers();
        if (activePowerSlots.size() > 1)
            subscriptions.push_back(session->Powers().PowerActivated.Subscribe(
                [this](GamePowers::Power& power) { PowerActivated(power); }));
    }
    Arrange();
}

void TutorialHintArrowView::ViewWillDisappear() {
    subscriptions.clear();
    GameBoardMasker::End();
    finger->End();
    if (gameView) gameView->tracerDots->Owner().SetLayer(gameView->Owner().Layer());
    session = nullptr;
}

void TutorialHintArrowView::Update() {
    if (!session || !gameView) return;
    // By now the parts of the level are in their places.
    if (framesUntilArranged > 0 && --framesUntilArranged == 0) Arrange();
}

// The button works only after the view has appeared. Otherwise a tap that was meant for the screen before would close
// it unread.
void TutorialHintArrowView::ButtonClicked() {
    if (!hasAppeared) return;
    button->SetActive(false);
    Close(0);
}

// ---- What is shown

void TutorialHintArrowView::Arrange() {
    GameBoardMasker::End();
    GameBoardMasker::Begin(gameView->Board());
    keptFree.clear();
    finger->End();
    PointAtTile();
    GameBoardMasker::HighlightTiles(step->activeTiles, gameView->Board());
    for (const int tile : step->activeTiles) KeepFree(gameView->Board().GetTile(tile).WorldPosition(), 60);
    if (step->highlightShooter) GameBoardMasker::HighlightShooter();
    switch (step->dismissType) {
        case DismissType::SwapQueue:
            FingerAndHighlight(true, gameView->cannonBallQueue->QueueSlotPosition(), 200);
            break;
        case DismissType::UsePower:
        case DismissType::WaitForFreePowerClaimed:
            PointAtPowers();
            break;
        case DismissType::UseBooster:
            PointAtBooster();
            break;
        default:
            HighlightOthers();
    }
    PlaceBubble();
}

void TutorialHintArrowView::PointAtTile() {
    if (step->pointAtTile < 0) return;
    const Tile tile = gameView->Board().GetTile(step->pointAtTile);
    const vec3 place = tile.WorldPosition();
    finger->Begin(place, step->showTraceLine ? std::make_shared<ShownAim>(gameView->cannon) : nullptr,
                  step->showTraceLine && step->slowAiming);
    if (step->highlightFinger) GameBoardMasker::HighlightTarget(tile);
    KeepFree(place, 180);
    KeepFree(place - vec3(0, 90, 0), 110);  // the paw
    if (!step->showTraceLine) return;
    const vec3 muzzle = gameView->cannon->muzzlePivot->Position();
    for (int i = 1; i < 12; ++i) KeepFree(glm::mix(muzzle, place, static_cast<float>(i) / 12), 40);
}

void TutorialHintArrowView::PointAtPowers() {
    for (PowerSlot* slot : activePowerSlots)
        FingerAndHighlight(true, slot->Owner().Position(), 260,
                           slot->Power()->IsCharged() ? WaitForPower(slot) : Routine());
}

// Points at the taught booster. When the bar doesn't have it, only the sentence is shown.
void TutorialHintArrowView::PointAtBooster() {
    const auto* bar = gameView->Owner().GetInTree<BoosterBar>();
    const BoosterButton* taught = bar ? bar->FindButton(step->useBoosterType) : nullptr;
    if (taught) FingerAndHighlight(true, taught->Owner().Position(), 200);
}

void TutorialHintArrowView::HighlightOthers() {
    if (step->highlightPowercats) {
        for (const PowerSlot* slot : gameView->powerArea->GetEnabledPowers()) Highlight(slot->Owner().Position(), 260);
    }
    if (step->highlightBasket) Highlight(gameView->cannonBallQueue->movesLabel->Owner().Position(), 200);
    if (!MaskOverlay::Instance().HasAnyCutouts()) GameBoardMasker::End();
}

void TutorialHintArrowView::FingerAndHighlight(bool isHighlighted, vec3 place, float size, Routine waitFirst) {
    if (isHighlighted) Highlight(place, size);
    finger->Begin(place, nullptr, false, std::move(waitFirst));
    KeepFree(place + vec3(0, 100, 0), 110);  // the paw comes from above here
}

void TutorialHintArrowView::Highlight(vec3 place, float size) {
    GameBoardMasker::HighlightPos(place, size);
    KeepFree(place, size * 0.7f);
}

void TutorialHintArrowView::KeepFree(vec3 place, float size) {
    keptFree.push_back(Rect::FromCenter(vec2(place), vec2(size)));
}

// Places the sentence near the captain, who says it, above his cap and below the counters.
void TutorialHintArrowView::PlaceBubble() {
    constexpr float side = 14, overMuzzle = 62, counters = 108;
    const vec2 muzzle(gameView->cannon->muzzlePivot->Position());
    const Rect screen = Element().GetRectInWorldPos();
    const float width = std::min(screen.width, 640.0f) - 2 * side;
    const Rect room{screen.Center().x - width / 2, muzzle.y + overMuzzle, width,
                    screen.Top() - counters - muzzle.y - overMuzzle};
    TutorialSpeechBubble& bubble = Bubble();
    float best = 0, leastCost = 0;
    vec2 place;
    // A narrow bubble may fit near the captain where a wide one would have to move far away.
    for (const float shape : {460.0f, 300.0f, 240.0f}) {
        bubble.FitInto(shape);
        const vec2 size = bubble.Size(), wanted(muzzle.x, room.y + size.y / 2);
        const vec2 found = FindFreePlace(room, size, keptFree, wanted);
        const float cost =
            CoveredArea(Rect::FromCenter(found, size), keptFree) * 100 + glm::distance(found, wanted) + (460 - shape);
        if (best != 0 && cost >= leastCost) continue;
        best = shape;
        leastCost = cost;
        place = found;
    }
    bubble.FitInto(best);
    frame->Owner().SetPosition({place, frame->Owner().Position().z});
    bubble.PointTailAt(muzzle.x);
}

// ---- Cats that are let loose

Routine TutorialHintArrowView::WaitForPower(PowerSlot* slot) {
    const Handle<PowerCat> cat = slot->catSkeleton;
    while (cat && !cat->ChargedAnimIsLooping) co_yield NextFrame{};
}

// When one cat was let loose, the paw points at the next one.
void TutorialHintArrowView::PowerActivated(GamePowers::Power& power) {
    std::erase_if(activePowerSlots, [&](const PowerSlot* slot) { return slot->Power() == &power; });
    if (!activePowerSlots.empty()) finger->Begin(activePowerSlots.front()->Owner().Position());
    if (!std::exchange(powerActivated, true)) Highlight(gameView->powerArea->chargeLocation->Position(), 600);
}
