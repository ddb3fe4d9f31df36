#include "map/MapAvatar.h"

#include "accounts/Portraits.h"
#include "runtime/FiberAnimation.h"

void MapAvatar::Describe(Description<MapAvatar>& type) {
    type.Extends<Component>()
        .Field("backgroundLeft", &MapAvatar::backgroundLeft)
        .Field("backgroundRight", &MapAvatar::backgroundRight)
        .Field("backgroundNone", &MapAvatar::backgroundNone)
        .Field("pivot", &MapAvatar::pivot)
        .Field("additionalIconsLayout", &MapAvatar::additionalIconsLayout);
}

void MapAvatar::Initialize(const IAvatarDataRetriever& newRetriever, std::optional<CloudUser> newUser) {
    retriever = &newRetriever;
    user = std::move(newUser);
    auto* face = user ? Owner().GetInTree<FacebookPortraitWithProgress>() : nullptr;
    if (face) face->ShowPlayer(user->externalId, user->cloudId);
}

// ---- Its side

void MapAvatar::UpdateFromLocalPosition(vec3 position) {
    Owner().SetLocalPosition(position);
    ShowSide(retriever ? retriever->DetermineSideFromLocalPosition(position) : BackgroundSide::None);
}

void MapAvatar::ShowSide(BackgroundSide side) {
    if (pivot) pivot->SetLocalPosition(PivotPosition(side));
    ShowFrame(side);
}

vec3 MapAvatar::PivotPosition(BackgroundSide side) const {
    if (!pivot) return vec3(0);
    const float part = side == BackgroundSide::Left ? -0.5f : side == BackgroundSide::Right ? 0.5f : 0;
    vec3 position = pivot->LocalPosition();
    position.x = part * (GetElementSize(Owner()).x + GetElementSize(*pivot).x);
    return position;
}

void MapAvatar::ShowFrame(BackgroundSide side) {
    if (backgroundLeft) backgroundLeft->SetActive(side == BackgroundSide::Left);
    if (backgroundRight) backgroundRight->SetActive(side == BackgroundSide::Right);
    if (backgroundNone) backgroundNone->SetActive(side == BackgroundSide::None);
}

Routine MapAvatar::AnimateFramePivotToNewSide(BackgroundSide side) {
    ShowFrame(BackgroundSide::None);
    const Handle<MapAvatar> self(this);
    if (pivot)
        co_yield FiberAnimation::MoveLocalTransform(pivot, pivot->LocalPosition(), PivotPosition(side), {}, 0.2f);
    if (self) ShowFrame(side);
}

Routine MapAvatar::AnimateToLocalPosition(vec3 target, Curve curve) {
    const BackgroundSide side = retriever ? retriever->DetermineSideFromLocalPosition(target) : BackgroundSide::None;
    ShowFrame(BackgroundSide::None);
    const Handle<MapAvatar> self(this);  // the map may be closed meanwhile
    const vec3 from = Owner().LocalPosition(), pivotFrom = pivot ? pivot->LocalPosition() : vec3(0),
               pivotTo = PivotPosition(side);
    co_yield FiberAnimation::Animate(0, curve, [=](float way) {
        if (!self) return;
        self->Owner().SetLocalPosition(FiberAnimation::LerpNoClamp(from, target, way));
        if (self->pivot) self->pivot->SetLocalPosition(FiberAnimation::LerpNoClamp(pivotFrom, pivotTo, way));
    });
    if (self) ShowFrame(side);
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
