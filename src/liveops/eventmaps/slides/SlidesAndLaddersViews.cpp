#include "liveops/eventmaps/slides/SlidesAndLaddersViews.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "boot/ManagerRepository.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "engine/audio/AudioSource.h"
#include "inventory/InventoryItemMetaData.h"
#include "liveops/eventmaps/SlidesAndLadders.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"

// ---- The wheel

void SlidesAndLaddersWheel::Describe(Description<SlidesAndLaddersWheel>& type) {
    type.Extends<Component>()
        .Field("disc", &SlidesAndLaddersWheel::disc)
        .Field("ready", &SlidesAndLaddersWheel::ready)
        .Field("unavailable", &SlidesAndLaddersWheel::unavailable)
        .Field("faceTemplate", &SlidesAndLaddersWheel::faceTemplate)
        .Field("blur", &SlidesAndLaddersWheel::blur);
    type.Field("turning", &SlidesAndLaddersWheel::turning)
        .Field("blurring", &SlidesAndLaddersWheel::blurring)
        .Field("spinning", &SlidesAndLaddersWheel::spinning)
        .Field("stopped", &SlidesAndLaddersWheel::stopped)
        .Message("WheelClicked", &SlidesAndLaddersWheel::WheelClicked);
}

// Places the faces clockwise from the top of the disc, as they are drawn.
void SlidesAndLaddersWheel::Started() {
    const auto& slots = SlidesAndLaddersSetup::Instance().wheelSlots;
    const float step = 360 / static_cast<float>(std::max<std::size_t>(slots.size(), 1));
    for (std::size_t i = 0; i < slots.size(); ++i) {
        SceneObject& face = SceneObject::Clone(*faceTemplate, disc.Get());
        face.SetLocalAngle(-step * (static_cast<float>(i) + 0.5f));
        face.SetLayerOfTree(disc->Layer());
        face.SetActive(true);
        face.Need<SlidesAndLaddersWheelFace>().Show(slots[i]);
    }
    angle = step / 2;
    disc->SetLocalAngle(angle);
}

void SlidesAndLaddersWheel::SetReady(bool newIsReady) {
    isReady = newIsReady;
    ready->SetActive(isReady);
    unavailable->SetActive(!isReady);
    if (!isReady) Owner().SetLocalScale(1);
}

// The wheel swells and shrinks a little while it waits for the player.
void SlidesAndLaddersWheel::Update() {
    if (!isReady || isTurning) return;
    const double time = Time::Now();
    Owner().SetLocalScale(vec3(1 + std::sin(time * 4) * 0.015, 1 + std::cos(time * 4) * 0.015, 1));
}

// Turns the wheel a few times round and on to this face. The angle is counted in a number of its own, because the angle
// of an object never exceeds half a turn.
Routine SlidesAndLaddersWheel::TurnTo(int face) {
    constexpr float duration = 1.85f, rest = 0.4f, turns = 5;
    const float step =
        360 / static_cast<float>(std::max<std::size_t>(SlidesAndLaddersSetup::Instance().wheelSlots.size(), 1));
    const float target = step * (static_cast<float>(face) + 0.5f), from = angle;
    isTurning = true;
    const Handle<SlidesAndLaddersWheel> self(this);
    co_yield OnExit{[self, target] {
        if (!self) return;
        self->isTurning = false;
        self->angle = target;
        self->disc->SetLocalAngle(target);
        self->blur->SetAlpha(0);
    }};
    Owner().SetLocalScale(1);
    const Handle<AudioSource> rattle = spinning.Play();
    co_yield FiberAnimation::Animate(duration, Curve::Linear(0, 0, 1, 1), [self, from, target](float time) {
        if (!self) return;
        const float turned = std::lerp(from, target - 360 * turns, self->turning.Evaluate(time));
        self->disc->SetLocalAngle(std::fmod(turned, 360.0f));
        self->blur->SetAlpha(self->blurring.Evaluate(time));
    });
    if (rattle) rattle->FadeAway(0.05f);  // a tap has made it quick
    if (!self) co_return;
    stopped.Play();
    co_yield FiberHelper::Wait(rest);
}

void SlidesAndLaddersWheelFace::Describe(Description<SlidesAndLaddersWheelFace>& type) {
    type.Extends<Component>()
        .Field("steps", &SlidesAndLaddersWheelFace::steps)
        .Field("item", &SlidesAndLaddersWheelFace::item);
}

void SlidesAndLaddersWheelFace::Show(const WheelSlot& slot) {
    steps->Owner().SetActive(!slot.IsReward());
    item->Owner().SetActive(slot.IsReward());
    steps->SetText(fmt::format("+{}", slot.stepsToAdd));
    const auto metaData =
        slot.IsReward() ? Resources::Load<InventoryItemMetaData>("InventoryMetaData/" + slot.item.Text()) : nullptr;
    if (metaData) metaData->ConfigureSprite(*item);
}

vec2 SlidesAndLaddersMapButtonView::CalculateViewSizeForScreen(vec2 screen) const {
    constexpr float height = 1138, width = 640;
    if (screen.x <= 0 || screen.y <= 0) return OriginalSize();
    const float seen = std::max(height * screen.x / screen.y, width);
    return {seen, seen * screen.y / screen.x};
}

// ---- Dots

void SlidesAndLaddersLevelDot::Describe(Description<SlidesAndLaddersLevelDot>& type) {
    type.Extends<MapDot>()
        .Field("rewardRoot", &SlidesAndLaddersLevelDot::rewardRoot)
        .Field("normalLevel", &SlidesAndLaddersLevelDot::normalLevel)
        .Field("slideLevel", &SlidesAndLaddersLevelDot::slideLevel)
        .Field("ladderLevel", &SlidesAndLaddersLevelDot::ladderLevel);
    type.Field("slideAndLadderLevel", &SlidesAndLaddersLevelDot::slideAndLadderLevel)
        .Field("completedLevel", &SlidesAndLaddersLevelDot::completedLevel)
        .Field("current", &SlidesAndLaddersLevelDot::current);
}

void SlidesAndLaddersLevelDot::UpdateUI() {
    const auto event = ManagerRepository::Find<SlidesAndLaddersHandler>();
    const int dot = LevelId();
    const bool isCompleted = event && event->IsCompleted(dot), isSlide = event && event->IsSlide(dot),
               isLadder = event && event->IsLadder(dot);
    rewardRoot->SetActive(event && event->HasChest(dot));
    normalLevel->SetActive(!isCompleted && !isSlide && !isLadder);
    slideLevel->SetActive(!isCompleted && isSlide && !isLadder);
    ladderLevel->SetActive(!isCompleted && isLadder && !isSlide);
    slideAndLadderLevel->SetActive(!isCompleted && isSlide && isLadder);
    completedLevel->SetActive(isCompleted);
    current->SetActive(event && event->IsReadyToPlay(dot));
}

// ---- Ways

void SlidesAndLaddersWay::Describe(Description<SlidesAndLaddersWay>& type) {
    type.Extends<Component>()
        .Field("isSlide", &SlidesAndLaddersWay::isSlide)
        .Field("speed", &SlidesAndLaddersWay::speed)
        .Field("foot", &SlidesAndLaddersWay::foot)
        .Field("splash", &SlidesAndLaddersWay::splash)
        .Field("sound", &SlidesAndLaddersWay::sound)
        .Field("landing", &SlidesAndLaddersWay::landing);
}

// Lays the way between two dots. Slides swing from side to side, and the steeper they are, the more.
void SlidesAndLaddersWay::Lay(vec2 from, vec2 to) {
    constexpr int pieces = 6;
    constexpr float pi = std::numbers::pi_v<float>;
    const float swing = isSlide ? std::max(0.0f, 22 - std::abs(to.x - from.x) / 6) : 0;
    Owner().SetLocalPosition({from, Owner().LocalPosition().z});
    for (int i = 0; i <= pieces; ++i) {
        const float t = static_cast<float>(i) / pieces, across = isSlide ? t * t * (3 - 2 * t) : t;
        const vec2 point(std::lerp(from.x, to.x, across) + swing * std::sin(2 * pi * t), std::lerp(from.y, to.y, t));
        way.nodes.push_back(point);
        SceneObject& node = SceneObject::Create("Node", &Owner());
        node.Add<UIElement>();
        node.SetLocalPosition({point - from, 0});
    }
    way.CalculateSegments(64);
    Owner().Need<UISprite>().MarkAsChanged();
    if (foot) foot->SetLocalPosition({to - from + vec2(0, 24), foot->LocalPosition().z});
}

// Moves the player's face up a ladder rung by rung, or down a slide faster and faster.
Routine SlidesAndLaddersWay::Carry(Handle<MapAvatar> avatar) {
    if (!avatar) co_return;
    const Handle<SlidesAndLaddersWay> self(this);
    const float length = way.SegmentsLength(), depth = avatar->Owner().LocalPosition().z;
    const float rungs = std::max(std::round(length / 30), 1.0f);
    co_yield OnExit{[avatar] {
        if (avatar) avatar->Owner().SetLocalAngle(0);
    }};
    co_yield avatar->AnimateFrameAbove();
    if (!self) co_return;
    sound.Play();
    co_yield FiberAnimation::Animate(std::max(length / speed, 0.3f), Curve::Linear(0, 0, 1, 1), [=](float time) {
        if (!self || !avatar) return;
        float part = time, lean = 0;
        if (self->isSlide) {
            part = time * (0.35f + 0.65f * time);
        } else {
            const float rung = std::floor(time * rungs), within = time * rungs - rung;
            part = std::min((rung + within * within * (3 - 2 * within)) / rungs, 1.0f);
            lean = 7 * std::sin(time * rungs * std::numbers::pi_v<float>);
        }
        const vec2 place = self->way.GetLinearPosition(part * length);
        if (self->isSlide) {
            const vec2 ahead = self->way.GetLinearPosition(std::min(part * length + 12, length)) - place;
            lean = std::clamp(ahead.x * 2.2f, -24.0f, 24.0f);
        }
        avatar->Owner().SetLocalPosition({place, depth});
        avatar->Owner().SetLocalAngle(lean);
    });
    if (!self || !splash) co_return;
    splash->SetActive(false);
    splash->SetActive(true);
    landing.Play();
}
