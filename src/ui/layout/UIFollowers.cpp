#include "ui/layout/UIFollowers.h"

#include "ui/UIViewLayer.h"

void UISizeModifier::Describe(Description<UISizeModifier>& type) {
    type.Extends<UIWidgetModifier>()
        .Field("targetToScale", &UISizeModifier::targetToScale)
        .Field("sizeModifier", &UISizeModifier::sizeModifier);
}

void UISizeModifier::Modify(MeshData& data) {
    const auto [low, high] = data.GetMinMax();
    if (targetToScale) targetToScale->SetSizeAndDoLayout(high - low + sizeModifier);
}

void UICameraWidgetFollower::Describe(Description<UICameraWidgetFollower>& type) {
    type.Extends<UIWidgetModifier>().Field("targetCamera", &UICameraWidgetFollower::targetCamera);
}

void UICameraWidgetFollower::Modify(MeshData& data) {
    const Camera* camera = UIViewLayer::CameraOf(Owner());
    if (!targetCamera || !camera) return;
    const vec3 place(vec2(Owner().Position()), 0);
    const auto [low, high] = data.GetMinMax();
    const vec2 size(camera->WorldToViewport(place + vec3(high, 0)) - camera->WorldToViewport(place + vec3(low, 0)));
    targetCamera->viewport = Rect::FromCenter(vec2(camera->WorldToViewport(place)), size);
}

void UIElementTransformFollower::Describe(Description<UIElementTransformFollower>& type) {
    type.Extends<Component>().Field("target", &UIElementTransformFollower::target);
}

void UIElementTransformFollower::LateUpdate() {
    if (target) target->SetPosition({Owner().Position().x, Owner().Position().y, target->Position().z});
}
