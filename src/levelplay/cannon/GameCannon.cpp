#include "levelplay/cannon/GameCannon.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/app/Time.h"
#include "levelplay/cannon/Trajectory.h"
#include "ui/UICamera.h"

// ---- Rays

void GameCannon::AimInfo::Calculate(vec2 muzzle, vec2 target, GameBoard& board) {
    origin = muzzle;
    const float radians = (DirectionToDegrees(target - muzzle) + angle) * std::numbers::pi_v<float> / 180;
    direction = {std::cos(radians), std::sin(radians)};
    aimOriginInBoardSpace = vec2(board.Root().PointToLocal({muzzle, 0}));
    std::vector<Tile> bounces;
    collisionPoints = Trajectory::CalculateTrajectoryHits(board, aimOriginInBoardSpace, direction, hitTile, bounces);
}

bool GameCannon::AimInfo::TryFindIntersectionWithHorizontalLine(float height, vec2& point) const {
    point = vec2(0);
    if (collisionPoints.empty() || collisionPoints.back().y < height) return false;
    std::size_t end = collisionPoints.size() - 1;
    while (end > 0 && collisionPoints[end - 1].y >= height) --end;
    const vec2 start = end > 0 ? collisionPoints[end - 1] : aimOriginInBoardSpace;
    const vec2 way = glm::normalize(collisionPoints[end] - start);
    point = start + way * ((height - start.y) / way.y);
    return true;
}

std::vector<AimRay> GameCannon::AimingState::ValidAimRays() const {
    std::vector<AimRay> rays;
    for (const AimInfo& aim : Aims) {
        if (aim.IsValidForShot()) rays.push_back({aim.aimOriginInBoardSpace, aim.direction});
    }
    return rays;
}

// ---- The cannon

void GameCannon::Describe(Description<GameCannon>& type) {
    type.Extends<Component>()
        .Field("muzzlePivot", &GameCannon::muzzlePivot)
        .Field("swapArea", &GameCannon::swapArea)
        .Message("OnPress", &GameCannon::OnPress)
        .Message("OnPressCancelled", &GameCannon::OnPressCancelled);
}

void GameCannon::Initialize(GameBoard& newBoard, std::function<bool(AimingState&)> function) {
    board = &newBoard;
    aimValidFunction = std::move(function);
    storedTouchPositions.clear();
    // The screen is used again for each level, so nothing of the last one may stay.
    InputEnabled = NestedEnabler();
    aimingState.Clear();
    isAiming = isPressed = hasAimed = HasSuperAim = false;
}

void GameCannon::CalculateAim(vec2 target) {
    if (!board) return;
    const vec2 muzzle(muzzlePivot->Position());
    for (AimInfo& aim : aimingState.Aims) aim.Calculate(muzzle, target, *board);
}

vec2 GameCannon::PlaceAt(float degrees, float distance) const {
    const float radians = degrees * std::numbers::pi_v<float> / 180;
    return vec2(muzzlePivot->Position()) + distance * vec2(std::cos(radians), std::sin(radians));
}

void GameCannon::AddAim(float degrees) { aimingState.Aims.emplace_back().angle = degrees; }

void GameCannon::ActivateSuperAim() {
    HasSuperAim = true;
    SuperAimActivated.Raise();
}
void GameCannon::DeactivateSuperAim() {
    HasSuperAim = false;
    SuperAimDeactivated.Raise();
}

// ---- The finger

// The aim follows the mean of the older half of the last places. So it trails the finger a little, and stays steady
// when that is lifted. A long frame counts as several, in which the finger has moved evenly: otherwise the aim would
// trail far behind on a slow computer.
void GameCannon::AimFromTouch(vec2 touch) {
    const bool isPress = storedTouchPositions.size() < 2;  // it is seen twice in its frame
    const long frames = isPress ? 1 : std::max(1L, std::lround(Time::FramesPassed()));
    const vec2 last = isPress ? touch : storedTouchPositions.back();
    for (long i = 1; i <= frames; ++i)
        storedTouchPositions.push_back(glm::mix(last, touch, static_cast<float>(i) / static_cast<float>(frames)));
    while (storedTouchPositions.size() > 10) storedTouchPositions.pop_front();
    const std::size_t count = std::min<std::size_t>(5, storedTouchPositions.size());
    vec2 sum(0);
    for (std::size_t i = 0; i < count; ++i) sum += storedTouchPositions[i];
    CalculateAim(sum / static_cast<float>(count));
}

bool GameCannon::IsInside(const UIElement* element, vec2 touch) const {
    return element && element->GetRectInWorldPos().Contains(touch);
}

void GameCannon::Update() { UpdateAim(); }

void GameCannon::UpdateAim() {
    if (!board) return;
    const auto touch = UICamera::PointerInWorld();
    isTouchInsideSwapArea = touch && IsInside(swapArea.Get(), vec2(*touch));
    if (touch && isPressed) AimFromTouch(vec2(*touch));
    isAimValid = aimValidFunction(aimingState);
    const bool isAimedByTouch =
        isPressed && !isTouchInsideSwapArea && touch && IsInside(Get<UIElement>(), vec2(*touch));
    aimIsActive = InputEnabled && isAimValid && (isAiming || isAimedByTouch);
    if (aimIsActive && !aimWasActive) {
        AimingStarted.Raise(aimingState);
        hasAimed = true;
    } else if (!aimIsActive && aimWasActive) {
        AimingEnded.Raise(aimingState);
    }
    aimWasActive = aimIsActive;
}

void GameCannon::OnPress(bool isDown) {
    isPressed = isDown;
    isAiming = false;  // the player takes over
    if (isDown) {
        hasAimed = false;
        storedTouchPositions.clear();
        UpdateAim();
    } else {
        const bool wasActive = aimIsActive, hadAimed = std::exchange(hasAimed, false);
        if (isTouchInsideSwapArea) {
            if (!hadAimed) Swapped.Raise();
        } else if (wasActive && isAimValid) {
            Shoot.Raise(aimingState);
        }
    }
}
