#include "ui/lists/Scrollbar.h"

#include <algorithm>

#include "engine/input/Input.h"
#include "ui/UICamera.h"
#include "ui/UIViewLayer.h"

void ScrollThumb::Describe(Description<ScrollThumb>& type) {
    type.Extends<Component>()
        .Message("OnPress", &ScrollThumb::OnPress)
        .Message("OnReleaseAtPos", &ScrollThumb::OnReleaseAtPos)
        .Message("OnPressCancelled", &ScrollThumb::OnReleaseAtPos);
}

void Scrollbar::Describe(Description<Scrollbar>& type) {
    type.Extends<Component>()
        .Field("scrollThumb", &Scrollbar::scrollThumb)
        .Field("listPanel", &Scrollbar::listPanel)
        .Field("minScrollbarProgress", &Scrollbar::minScrollbarProgress)
        .Field("maxScrollbarProgress", &Scrollbar::maxScrollbarProgress)
        .Field("fitsContent", &Scrollbar::fitsContent);
}

void Scrollbar::Started() {
    // The thumb reports a press at its end too, right before the release.
    pressed = scrollThumb->onBarPress.Subscribe([this] {
        if (!IsThumbPressed()) scrollFiber->Start(FollowThumb());
    });
    released = scrollThumb->onBarRelease.Subscribe([this] { scrollFiber->Terminate(); });
}

void Scrollbar::FitContent() {
    const float height = listPanel->TotalContentSize().y, shown = GetElementSize(listPanel->Owner()).y;
    // A list that fits has nothing to scroll.
    for (const auto& part : Owner().Children()) part->SetActive(height > shown);
    if (height <= shown) return;
    minScrollbarProgress = shown / height / 2;
    maxScrollbarProgress = 1 - minScrollbarProgress;
}

float Scrollbar::ToBar(float progress) const {
    const float range = maxScrollbarProgress - minScrollbarProgress;
    return range > 0                          ? std::clamp((progress - minScrollbarProgress) / range, 0.0f, 1.0f)
           : progress >= maxScrollbarProgress ? 1
                                              : 0;
}

float Scrollbar::FromBar(float place) const {
    return minScrollbarProgress + (maxScrollbarProgress - minScrollbarProgress) * std::clamp(place, 0.0f, 1.0f);
}

void Scrollbar::PlaceThumb(float y) {
    scrollThumb->Owner().SetLocalPosition({0, y, scrollThumb->Owner().LocalPosition().z});
}

void Scrollbar::Update() {
    if (IsThumbPressed() || !listPanel || !scrollThumb) return;
    if (fitsContent) FitContent();
    const float height = listPanel->TotalContentSize().y;
    const float progress = height > 0 ? std::clamp(-listPanel->ActualScrollOffset().y / height, 0.0f, 1.0f) : 0;
    PlaceThumb(GetElementSize(Owner()).y * (ToBar(progress) - 0.5f));
}

Routine Scrollbar::FollowThumb() {
    const float height = GetElementSize(Owner()).y;
    while (height > 0 && listPanel && scrollThumb) {
        const Camera* camera = UIViewLayer::CameraOf(Owner());
        if (camera && !UICamera::InputDisabled()) {
            const float finger = Owner().Need<UIElement>().ScreenToContainerCoords(Input::PointerPosition(), *camera).y;
            const float y = std::clamp(finger, -height / 2, height / 2);
            PlaceThumb(y);
            listPanel->SetScroll(-FromBar(y / height + 0.5f) * listPanel->TotalContentSize());
        }
        co_yield NextFrame{};
    }
}
