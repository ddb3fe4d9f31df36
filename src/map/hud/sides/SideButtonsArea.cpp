#include "map/hud/sides/SideButtonsArea.h"

#include <algorithm>
#include <cmath>

#include "base/Errors.h"
#include "base/Log.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/UIViewManager.h"

namespace {

constexpr float lean = 8;

}  // namespace

void SideButtonsArea::Describe(Description<SideButtonsArea>& type) {
    type.Extends<LifecycleBroadcaster>()
        .Field("animTime", &SideButtonsArea::animTime)
        .Field("animCurve", &SideButtonsArea::animCurve);
}

void SideButtonsArea::Started() {
    if (UIViewManager::Exists())
        screenChanged = UIViewManager::Instance().onScreenChanged.Subscribe([this] { Layout(); });
    LifecycleBroadcaster::Started();
}

void SideButtonsArea::Destroyed() {
    updateButtonsFiber->Forget();
    for (const auto& place : places) {
        if (place) place->fiber->Forget();
    }
    LifecycleBroadcaster::Destroyed();
}

// ---- Who is here

SideButtonsArea::ButtonData* SideButtonsArea::Find(const SceneObject& button) const {
    const auto found =
        std::ranges::find_if(places, [&](const auto& place) { return place && place->object.Get() == &button; });
    return found == places.end() ? nullptr : found->get();
}

void SideButtonsArea::InitButton(SceneObject& button, SideMapButton::AreaSide side, vec2 size, VisibilityCheck check,
                                 std::any data) {
    ButtonData* held = Find(button);
    if (!held) {
        button.SetParent(&Owner());
        button.SetLayerOfTree(Owner().Layer());
        if (freePlaces.empty()) {
            freePlaces.push_back(places.size());
            places.emplace_back();
        }
        auto& place = places[freePlaces.back()];
        freePlaces.pop_back();
        place = std::make_unique<ButtonData>(&button, side, size, std::move(check), std::move(data));
        held = place.get();
    }
    SetShown(*held, WantsToBeShown(*held), false);
    Layout();
}

void SideButtonsArea::InitButton(SideMapButton& button) {
    InitButton(
        button.Owner(), button.Side(), button.Size(),
        [&button](const std::any& data) { return button.VisibilityChecker(data); }, button.Data());
}

void SideButtonsArea::Destroy(SceneObject& button, bool isAnimated, Callback onDestroyed) {
    ButtonData* data = Find(button);
    if (!data) return;
    data->isTicking = false;
    const Callback remove = [this, data, onDestroyed] {
        Remove(*data);
        if (onDestroyed) onDestroyed();
    };
    if (data->IsShown())
        SetShown(*data, false, isAnimated, remove);
    else
        remove();
}

void SideButtonsArea::Remove(const ButtonData& data) {
    const auto place = std::ranges::find(places, &data, &std::unique_ptr<ButtonData>::get);
    const std::unique_ptr<ButtonData> removed = std::move(*place);
    removed->fiber->Terminate();
    freePlaces.push_back(static_cast<std::size_t>(place - places.begin()));
    if (removed->object) removed->object->Destroy();
    Layout();
}

bool SideButtonsArea::IsButtonVisible(const SideMapButton& button) const {
    const ButtonData* data = Find(button.Owner());
    return data && data->check(data->data);
}

// ---- Where they are

// Stacks the buttons of each column from the upper edge, without gaps. A button that finds no room in its column goes
// to the other one if that is shorter.
void SideButtonsArea::Layout() {
    const vec2 room = GetElementSize(Owner());
    std::vector<ButtonData*> ordered;
    for (const auto& data : places) {
        if (data && data->object) ordered.push_back(data.get());
    }
    std::ranges::stable_sort(ordered, {}, [](const ButtonData* data) {
        const auto* button = data->object->Get<SideMapButton>();
        return button ? button->Order() : 0;
    });
    constexpr float smallest = 0.7f;
    float scale = 1;
    while (!Stack(ordered, room, scale) && scale > smallest) scale -= 0.05f;
    for (ButtonData* data : ordered) {
        data->object->SetLocalScale({scale, scale, 1});
        if (data->fiber->IsTerminated()) data->object->SetLocalPosition(data->place);  // others are on their way
    }
}

// Places all buttons at this size. False when there isn't enough room.
bool SideButtonsArea::Stack(std::span<ButtonData* const> ordered, vec2 room, float scale) {
    const float bottom = -room.y / 2 - 0.1f;
    float left = room.y / 2, right = room.y / 2;
    for (ButtonData* data : ordered) {
        const vec2 size = data->size * scale;
        const float own = data->side == SideMapButton::AreaSide::Left ? left : right;
        const bool isFull = own - size.y < bottom && own < std::max(left, right);
        const bool isLeft = (data->side == SideMapButton::AreaSide::Left) != isFull;
        float& top = isLeft ? left : right;
        // The pictures are drawn a little towards the middle of the map. A button on the other side is moved, so that
        // its picture doesn't stand over the edge.
        const float x = (room.x + data->size.x - size.x) / 2 - (isFull ? 2 * lean : 0);
        data->place = {isLeft ? -x : x, top - size.y / 2, 0};
        if (data->IsShown()) top -= size.y;
    }
    return std::min(left, right) >= bottom;
}

vec3 SideButtonsArea::OutOfSight(const ButtonData& data) const {
    return data.place + vec3(std::copysign(2 * data.size.x, data.place.x), 0, 0);
}

// ---- Coming and going

void SideButtonsArea::Show(SceneObject& button, bool isAnimated, bool isTicking) {
    SetTicking(button, isTicking);
    SetShown(*Find(button), true, isAnimated);
}
void SideButtonsArea::Hide(SceneObject& button, bool isAnimated, bool isTicking) {
    SetTicking(button, isTicking);
    SetShown(*Find(button), false, isAnimated);
}
void SideButtonsArea::SetTicking(SceneObject& button, bool isTicking) {
    ButtonData* data = Find(button);
    if (!data) Fail("the button '{}' isn't at the side of the map", button.Name());
    data->isTicking = isTicking;
}

// Shows or hides a button. The others make room for a new one at once, and close up when an old one has gone.
void SideButtonsArea::SetShown(ButtonData& data, bool isShown, bool isAnimated, Callback onHidden) {
    if (!data.object || data.IsShown() == isShown) return;
    auto* button = data.object->Get<SideMapButton>();
    if (isShown) {
        data.object->SetActive(true);
        Layout();
        if (isAnimated) data.fiber->Start(SlideIn(&data));
        if (button) button->OnButtonShown();
        return;
    }
    if (button) button->OnButtonHidden();
    if (isAnimated) {
        data.fiber->Start(SlideOut(&data, [this, &data, onHidden] { FinishHiding(data, onHidden); }));
    } else {
        data.fiber->Terminate();
        FinishHiding(data, onHidden);
    }
}

void SideButtonsArea::FinishHiding(ButtonData& data, const Callback& onHidden) {
    if (data.object) data.object->SetActive(false);
    Layout();
    if (onHidden) onHidden();
}

// Moves a button, unless its feature destroys it meanwhile.
Routine SideButtonsArea::Slide(const ButtonData& data, vec3 from, vec3 to) const {
    return FiberHelper::RunWhile(FiberAnimation::MoveLocalTransform(data.object, from, to, animCurve, animTime),
                                 [object = data.object] { return bool(object); });
}

Routine SideButtonsArea::SlideIn(ButtonData* data) {
    co_yield Slide(*data, OutOfSight(*data), data->place);
    if (data->object) data->object->SetLocalPosition(data->place);  // its place may have changed meanwhile
}

Routine SideButtonsArea::SlideOut(ButtonData* data, Callback onOut) {
    co_yield Slide(*data, data->object->LocalPosition(), OutOfSight(*data));
    if (onOut) onOut();
}

void SideButtonsArea::AnimateAllButtonsIn() {
    for (const auto& data : places) {
        if (data && data->object) data->fiber->Start(SlideIn(data.get()));
    }
}
void SideButtonsArea::AnimateAllButtonsOut() {
    for (const auto& data : places) {
        if (data && data->object) data->fiber->Start(SlideOut(data.get(), {}));
    }
}

// ---- What they want

// Asks whether a button wants to be shown. One that fails disappears, isn't asked again, and doesn't affect the others.
bool SideButtonsArea::WantsToBeShown(ButtonData& data) try {
    return data.check(data.data);
} catch (const std::exception& error) {
    Log::Error("the button '{}' beside the map has failed: {}", data.object->Name(), error.what());
    return data.isTicking = false;
}

void SideButtonsArea::Init() { updateButtonsFiber->Start(UpdateButtonsState()); }

Routine SideButtonsArea::UpdateButtonsState() {
    while (true) {
        for (std::size_t i = 0; i < places.size(); ++i) {
            ButtonData* data = places[i].get();
            if (data && !data->object)
                Remove(*data);
            else if (data && data->isTicking)
                SetShown(*data, WantsToBeShown(*data), true);
        }
        co_yield FiberHelper::Wait(1);
    }
}
