#include "map/story/StoryOutroView.h"

#include <algorithm>
#include <cmath>

#include "map/avatars/PlayerAvatarMapLocation.h"
#include "map/hud/MainMapButtonsView.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/UIViewManager.h"

namespace {

constexpr float flightDuration = 8.5f, wayUp = 2000;

Curve Ease() { return Curve::EaseInOut(0, 0, 1, 1); }

}  // namespace

void StoryOutroView::Describe(Description<StoryOutroView>& type) {
    type.Extends<UIView>()
        .Field("baron", &StoryOutroView::baron)
        .Field("flightEnd", &StoryOutroView::flightEnd)
        .Field("front", &StoryOutroView::front)
        .Message("PlayClicked", &UIView::CloseWith<0>);
}

void StoryOutroView::ViewLoad(const ViewParameters&) {
    map = NeedParameter<std::weak_ptr<MainMapFlow>>(0);
    HideMap();
}

void StoryOutroView::ViewDidDisappear() {
    fiber.Terminate();
    if (sound) sound->FadeAway(0.5f);
    if (!map.expired()) GiveMapBack();
    map.reset();
}

// ---- What belongs to the player isn't seen meanwhile

void StoryOutroView::HideMap() {
    const auto* buttons = UIViewManager::Instance().FindView<MainMapButtonsView>();
    if (buttons) buttons->ViewCamera()->SetEnabled(false);
    SagaMapView* view = Map().MapContent().MapView();
    if (!view) return;
    view->Streamer().ScrollPanel().SetScroll(vec2(0));
    for (MapDotBase* dot : view->Streamer().Dots()) dot->Owner().SetActive(false);
    Map().MapContent().Avatars().AvatarRoot()->SetActive(false);
    if (auto* location = view->Owner().GetInTree<PlayerAvatarMapLocation>(true)) location->SetEnabled(false);
}

void StoryOutroView::GiveMapBack() {
    const auto* buttons = UIViewManager::Instance().FindView<MainMapButtonsView>();
    if (buttons && buttons->ViewCamera()) {
        buttons->ViewCamera()->SetEnabled(true);
        buttons->Owner().Parent()->SetLocalScale(vec3(1));
    }
    SagaMapView* view = Map().MapContent().MapView();
    if (!view) return;
    for (MapDotBase* dot : view->Streamer().Dots()) dot->Owner().SetActive(true);
    Map().MapContent().Avatars().AvatarRoot()->SetActive(true);
    Map().MapContent().JumpToDot(Map().GetFarthestUnlockedDotIndex());
    if (auto* location = view->Owner().GetInTree<PlayerAvatarMapLocation>(true)) location->SetEnabled(true);
}

// ---- The flight

Routine StoryOutroView::ShowMap() {
    sound = SoundDatabase::Instance().storyOutro.Play();
    co_yield FiberHelper::RunParallel({Fly(), Scroll(), RevealDots()});
    front->SetActive(false);
    GiveMapBack();
    co_yield FiberHelper::RunParallel({ShowButtons(), ShowPlayer()});
    Close(0);
}

Routine StoryOutroView::ShowButtons() {
    auto* buttons = UIViewManager::Instance().FindView<MainMapButtonsView>();
    if (!buttons) return {};
    // The hearts and coins lie beside the buttons, on the same layer.
    return FiberAnimation::ScaleTransform(buttons->Owner().Parent(), {1, 1.5f, 1}, vec3(1), Ease(), 0.5f);
}

Routine StoryOutroView::ShowPlayer() {
    MapAvatar* player = Map().MapContent().Avatars().GetMeAvatar();
    if (!player) return {};
    return FiberAnimation::ScaleTransform(&player->Owner(), {0.01f, 0.01f, 1}, vec3(1), Ease(), 0.5f);
}

Routine StoryOutroView::Fly() {
    const vec3 start = baron->LocalPosition(), end = flightEnd->LocalPosition();
    co_yield FiberAnimation::Animate(flightDuration, Curve::Linear(0, 0, 1, 1), [this, start, end](float t) {
        const float size = 0.7f + 0.2f * std::sin(15 * t), way = std::clamp(Ease().Evaluate(t), 0.0f, 1.0f);
        baron->SetLocalScale({size, size, 1});
        baron->SetLocalPosition(start + (end - start) * way + vec3(150 * std::sin(30 * t), 0, 0));
    });
}

Routine StoryOutroView::Scroll() {
    const auto scroll = [this](float from, float to, float duration) {
        return FiberAnimation::Animate(duration, Ease(), [this, from, to](float t) {
            if (SagaMapView* view = Map().MapContent().MapView())
                view->Streamer().ScrollPanel().SetScroll({0, from + (to - from) * t});
        });
    };
    co_yield FiberHelper::Wait(2);
    co_yield scroll(0, -wayUp, 5);
    co_yield scroll(-wayUp, 0, 3);
}

// Makes the dots appear when the baron has flown past them.
Routine StoryOutroView::RevealDots() {
    return FiberAnimation::Animate(10, [this](float) {
        SagaMapView* view = Map().MapContent().MapView();
        if (!view) return;
        const float height = baron->Position().y;
        for (MapDotBase* dot : view->Streamer().Dots()) dot->Owner().SetActive(dot->Owner().Position().y < height);
    });
}
