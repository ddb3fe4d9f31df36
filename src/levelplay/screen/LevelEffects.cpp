#include "levelplay/screen/LevelEffects.h"

#include <cmath>
#include <numbers>

#include "engine/app/Time.h"
#include "levelplay/session/LevelVisuals.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"

using FiberAnimation::LerpNoClamp;

void DriftingPointsEffect::Describe(Description<DriftingPointsEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("scale", &DriftingPointsEffect::scale)
        .Field("drift", &DriftingPointsEffect::drift)
        .Field("fade", &DriftingPointsEffect::fade)
        .Field("label", &DriftingPointsEffect::label);
}
Routine DriftingPointsEffect::AnimationLogic(EffectParameters parameters) {
    label->SetText(Parameter<std::string>(parameters, 0));
    if (const auto style = LevelVisuals::Instance().GetFontStyleFromMatchColor(Parameter<MatchFlag>(parameters, 1)))
        label->SetFontStyle(style);
    const vec3 up(0, GlobalRandom::Range(1.0f, 3.5f), 0);
    SceneObject& object = label->Owner();
    co_yield FiberHelper::RunParallel({FiberAnimation::ScaleTransform(&object, vec3(0), vec3(1), scale, 0),
                                       FiberAnimation::MoveLocalTransform(&object, vec3(0), up, drift, 0),
                                       FiberAnimation::Animate(0, fade, [this](float t) { label->SetAlpha(t); })});
    co_yield NextFrame{};
}

void SummaryPointsEffect::Describe(Description<SummaryPointsEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("scale", &SummaryPointsEffect::scale)
        .Field("drift", &SummaryPointsEffect::drift)
        .Field("fade", &SummaryPointsEffect::fade)
        .Field("label", &SummaryPointsEffect::label)
        .Field("text", &SummaryPointsEffect::text);
}
Routine SummaryPointsEffect::AnimationLogic(EffectParameters parameters) {
    label->SetText(Parameter<std::string>(parameters, 0));
    text->SetText(Parameter<std::string>(parameters, 2));
    if (!usualHeight) usualHeight = text->mTextHeight;
    const float height = Parameter<float>(parameters, 3, *usualHeight);
    text->Owner().SetActive(height > 0);
    text->Set(&UILabel::mTextHeight, height);
    SceneObject& object = label->Owner();
    co_yield FiberHelper::RunParallel({FiberAnimation::ScaleTransform(&object, vec3(0), vec3(1), scale, 0),
                                       FiberAnimation::MoveLocalTransform(&object, vec3(0), vec3(0, 1, 0), drift, 0),
                                       FiberAnimation::Animate(0, fade, [this](float t) {
                                           label->SetAlpha(t);
                                           text->SetAlpha(t);
                                       })});
    co_yield NextFrame{};
}

void AnnouncementEffect::Describe(Description<AnnouncementEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("scale", &AnnouncementEffect::scale)
        .Field("label", &AnnouncementEffect::label)
        .Field("board", &AnnouncementEffect::board)
        .Field("particles", &AnnouncementEffect::particles);
}
Routine AnnouncementEffect::AnimationLogic(EffectParameters parameters) {
    leftAt = {};
    label->SetText(Parameter<std::string>(parameters, 0));
    camera = Camera::OfLayer(Owner().Layer());
    if (camera) {
        sightAtFirst = camera->orthographicSize;
        place = vec2(Owner().Position() - camera->Owner().Position());
    }
    if (particles) particles->Play();
    co_yield FiberAnimation::ScaleTransform(board, vec3(0), vec3(1), scale, 0);
    if (particles) co_yield FiberHelper::WaitUntil([this] { return !particles->IsPlaying(); });
}

void AnnouncementEffect::Leave() { leftAt = Time::Now(); }

void AnnouncementEffect::LateUpdate() {
    constexpr float secondsToLeave = 0.12f;
    const float left = leftAt ? 1 - static_cast<float>(Time::Now() - *leftAt) / secondsToLeave : 1;
    if (left <= 0) return Terminate();
    float share = 1;
    if (camera && sightAtFirst > 0) {
        share = camera->orthographicSize / sightAtFirst;
        Owner().SetPosition({vec2(camera->Owner().Position()) + place * share, Owner().Position().z});
    }
    Owner().SetLocalScale(share * left);
}

void FlyingMovesEffect::Describe(Description<FlyingMovesEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("curve", &FlyingMovesEffect::curve)
        .Field("label", &FlyingMovesEffect::label)
        .Field("scaleAmount", &FlyingMovesEffect::scaleAmount);
}
Routine FlyingMovesEffect::AnimationLogic(EffectParameters parameters) {
    label->SetText(Parameter<std::string>(parameters, 0));
    const auto target = Parameter<Handle<SceneObject>>(parameters, 1);
    const vec3 start = Owner().Position();
    co_yield FiberAnimation::Animate(0, curve, [=, this](float t) {
        if (target) Owner().SetPosition({LerpNoClamp(vec2(start), vec2(target->Position()), t), start.z});
        Owner().SetLocalScale(LerpNoClamp(scaleAmount, 1.0f, t));
    });
}

void FlyingInkEffect::Describe(Description<FlyingInkEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("curve", &FlyingInkEffect::curve)
        .Field("scaleAmount", &FlyingInkEffect::scaleAmount);
}
Routine FlyingInkEffect::AnimationLogic(EffectParameters parameters) {
    const auto target = Parameter<Handle<SceneObject>>(parameters, 0);
    const float spread = Parameter<float>(parameters, 1);
    const vec3 start = Owner().Position();
    const vec2 end = vec2(target ? target->Position() : start) + vec2(GlobalRandom::Range(-spread, spread), 0);
    co_yield FiberAnimation::Animate(0, curve, [=, this](float t) {
        const vec2 before(Owner().Position()), now = LerpNoClamp(vec2(start), end, t);
        if (now != before) Owner().SetLocalAngle(DirectionToDegrees(now - before));
        Owner().SetPosition({now, start.z});
        Owner().SetLocalScale(LerpNoClamp(0.5f, scaleAmount, std::clamp(t, 0.0f, 1.0f)));
    });
}

void SavedKittenEffect::Describe(Description<SavedKittenEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("way", &SavedKittenEffect::way)
        .Field("scale", &SavedKittenEffect::scale)
        .Field("height", &SavedKittenEffect::height)
        .Field("bubble", &SavedKittenEffect::bubble);
}
Routine SavedKittenEffect::AnimationLogic(EffectParameters parameters) {
    const auto flight = Parameter<Parameters>(parameters, 0);
    const vec3 start = Owner().Position();
    co_yield FiberAnimation::Animate(flight.duration, way, [=, this](float t) {
        const vec2 end(flight.target ? flight.target->Position() : start);
        const float arc = std::sin(std::numbers::pi_v<float> * std::clamp(t, 0.0f, 1.0f)) * height;
        Owner().SetPosition(
            {LerpNoClamp(vec2(start), end, t) + vec2(arc * (start.x < end.x ? 0.4f : -0.4f), arc), start.z});
        Owner().SetLocalScale(scale.IsEmpty() ? 1 : scale.Evaluate(t));
        Owner().SetLocalAngle(std::sin(t * 12) * 12);
    });
    if (flight.onFinished) flight.onFinished();
}

void PopEffect::Describe(Description<PopEffect>& type) {
    type.Extends<ParticleEffect>().Field("drops", &PopEffect::drops);
}
Routine PopEffect::AnimationLogic(EffectParameters parameters) {
    if (drops) {
        drops->SetEmission(!parameters.empty());
        drops->tint = LevelVisuals::Instance().GetAimColorFromMatchColor(
            Parameter<MatchFlag>(parameters, 0, MatchFlag::NotMatchable));
    }
    co_yield ParticleEffect::AnimationLogic(std::move(parameters));
}

void SpriteBurst::Describe(Description<SpriteBurst>& type) {
    type.Extends<SpawnedEffect>()
        .Field("picture", &SpriteBurst::picture)
        .Field("amount", &SpriteBurst::amount)
        .Field("duration", &SpriteBurst::duration)
        .Field("reach", &SpriteBurst::reach)
        .Field("gravity", &SpriteBurst::gravity)
        .Field("spin", &SpriteBurst::spin)
        .Field("startScale", &SpriteBurst::startScale)
        .Field("endScale", &SpriteBurst::endScale)
        .Field("colors", &SpriteBurst::colors)
        .Field("isCounted", &SpriteBurst::isCounted);
}
// Sends the parts in all directions, at even angles that each vary a little.
Routine SpriteBurst::AnimationLogic(EffectParameters) {
    while (static_cast<int>(parts.size()) < amount) {
        SceneObject& copy = SceneObject::Clone(*picture, &Owner());
        copy.SetActive(true);
        parts.push_back({&copy, copy.Get<UISprite>(), {}, 0});
    }
    const float offset = GlobalRandom::Value();
    for (std::size_t i = 0; i < parts.size(); ++i) {
        Part& part = parts[i];
        const float angle = (static_cast<float>(i) + offset + GlobalRandom::Range(-0.25f, 0.25f)) /
                            static_cast<float>(parts.size()) * 2 * std::numbers::pi_v<float>;
        part.direction = vec2(std::cos(angle), std::sin(angle)) * reach * GlobalRandom::Range(0.6f, 1.0f);
        part.turn = GlobalRandom::Range(-spin, spin);
        part.object->SetLayerOfTree(Owner().Layer());
        if (!colors.empty()) part.sprite->SetColor(PickRandom(colors));
    }
    co_yield FiberAnimation::Animate(duration, [this](float t) {
        const float way = 1 - (1 - t) * (1 - t);
        for (const Part& part : parts) {
            part.object->SetLocalPosition({part.direction * way - vec2(0, gravity * t * t), 0});
            part.object->SetLocalScale(LerpNoClamp(startScale, endScale, t));
            part.object->SetLocalAngle(part.turn * t);
            part.sprite->SetAlpha(1 - t * t);
        }
    });
}
