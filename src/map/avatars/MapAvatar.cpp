#include "map/MapAvatar.h"

#include <cmath>

#include "accounts/Portraits.h"
#include "runtime/FiberAnimation.h"

void MapAvatar::Describe(Description<MapAvatar>& type) {
    type.Extends<Component>()
        .Field("backgroundLeft", &MapAvatar::backgroundLeft)
        .Field("backgroundRight", &MapAvatar::backgroundRight)
        .Field("backgroundNone", &MapAvatar::backgroundNone)
        .Field("pivot", &MapAvatar::pivot)
        .Field("height", &MapAvatar::height)
        .Field("additionalIconsLayout", &MapAvatar::additionalIconsLayout);
}

void MapAvatar::Initialize(const IAvatarDataRetriever& newRetriever, std::optional<CloudUser> newUser) {
    retriever = &newRetriever;
    user = std::move(newUser);
    auto* face = user ? Owner().GetInTree<FacebookPortraitWithProgress>() : nullptr;
    if (face) face->ShowPlayer(user->externalId, user->cloudId);
}

// ---- Its side

MapAvatar::Place MapAvatar::PlaceOn(BackgroundSide side) const {
    if (!pivot) return {side, vec3(0)};
    const float part = side == BackgroundSide::Left ? -0.5f : side == BackgroundSide::Right ? 0.5f : 0;
    return {side, {part * (GetElementSize(Owner()).x + GetElementSize(*pivot).x), height, pivot->LocalPosition().z}};
}

// Places the face beside the dot, a little higher or lower if it would cover another dot. Directly beside its own dot
// it moves aside a little.
MapAvatar::Place MapAvatar::PlaceBeside(vec3 dot) const {
    const Place usual = PlaceOn(retriever ? retriever->DetermineSideFromLocalPosition(dot) : BackgroundSide::None);
    if (!pivot || usual.side == BackgroundSide::None) return usual;
    constexpr float radiusOfDot = 34;
    const float needed = radiusOfDot + GetElementSize(*pivot).x * pivot->LocalScale().x / 2;
    Place best = usual;
    float room = 0;
    const float outwards = usual.side == BackgroundSide::Left ? -1 : 1;
    for (const vec2 more : {vec2(0, 0), vec2(0, 30), vec2(0, -30), vec2(12, -60), vec2(12, -80)}) {
        const vec3 place = usual.ofPivot + vec3(outwards * more.x, more.y, 0);
        const float distance = retriever->DistanceToNearestDot(vec2(dot + place));
        if (distance > room) best.ofPivot = place, room = distance;
        if (room >= needed) break;
    }
    return best;
}

void MapAvatar::ShowAt(const Place& place) {
    if (pivot) pivot->SetLocalPosition(place.ofPivot);
    ShowTail(place.side);
}

// Shows the tail that points at the dot.
void MapAvatar::ShowTail(BackgroundSide side) {
    for (const auto& [tail, itsSide] : {std::pair(backgroundLeft, BackgroundSide::Left),
                                        {backgroundRight, BackgroundSide::Right},
                                        {backgroundNone, BackgroundSide::None}}) {
        if (!tail) continue;
        tail->SetActive(side == itsSide);
        if (!pivot || side != itsSide) continue;
        const vec3 from = pivot->LocalPosition(), before = tail->LocalPosition();
        const float angle = std::atan2(-from.x, from.y), distance = glm::length(vec2(before));
        tail->SetLocalPosition({distance * std::sin(angle), -distance * std::cos(angle), before.z});
        tail->SetLocalAngle(glm::degrees(angle));
    }
}

void MapAvatar::UpdateFromLocalPosition(vec3 position) {
    Owner().SetLocalPosition(position);
    StandBeside(position);
}

void MapAvatar::StandBeside(vec3 dot) { ShowAt(PlaceBeside(dot)); }
void MapAvatar::StandAbove() { ShowAt(PlaceOn(BackgroundSide::None)); }

Routine MapAvatar::AnimateFrameAbove() {
    ShowTail(BackgroundSide::None);
    const Handle<MapAvatar> self(this);
    const Place place = PlaceOn(BackgroundSide::None);
    if (pivot) co_yield FiberAnimation::MoveLocalTransform(pivot, pivot->LocalPosition(), place.ofPivot, {}, 0.2f);
    if (self) ShowAt(place);
}

Routine MapAvatar::AnimateFrameBeside() {
    return AnimateToLocalPosition(Owner().LocalPosition(), Curve::EaseInOut(0, 0, 0.2f, 1));
}

Routine MapAvatar::AnimateToLocalPosition(vec3 target, Curve curve) {
    ShowTail(BackgroundSide::None);
    const Handle<MapAvatar> self(this);  // the map may be closed meanwhile
    const vec3 from = Owner().LocalPosition(), pivotFrom = pivot ? pivot->LocalPosition() : vec3(0);
    const Place place = PlaceBeside(target);
    co_yield FiberAnimation::Animate(0, curve, [=](float way) {
        if (!self) return;
        self->Owner().SetLocalPosition(FiberAnimation::LerpNoClamp(from, target, way));
        if (self->pivot) self->pivot->SetLocalPosition(FiberAnimation::LerpNoClamp(pivotFrom, place.ofPivot, way));
    });
    if (self) ShowAt(place);
}

// ---- What hangs on it

void MapAvatar::AddAdditionalIcon(const std::string& type, const SceneObject& icon) {
    if (!additionalIconsLayout) return;
    Handle<SceneObject>& copy = additionalIcons[type];
    if (!copy) {
        copy = &SceneObject::Clone(icon, &additionalIconsLayout->Owner());
        copy->SetLayerOfTree(Owner().Layer());
    }
    additionalIconsLayout->DoLayout();
}

void MapAvatar::RemoveAdditionalIcon(const std::string& type) {
    const auto icon = additionalIcons.find(type);
    if (icon == additionalIcons.end()) return;
    if (icon->second) icon->second->Destroy();
    additionalIcons.erase(icon);
}
