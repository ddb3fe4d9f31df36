#include "game/flows/CloudCurtain.h"

#include "runtime/FiberAnimation.h"
#include "ui/UIViewManager.h"

void CloudCurtain::Describe(Description<CloudCurtain>& type) {
    type.Extends<UIView>()
        .Field("left", &CloudCurtain::left)
        .Field("right", &CloudCurtain::right)
        .Field("closing", &CloudCurtain::closing)
        .Field("opening", &CloudCurtain::opening);
}

Routine CloudCurtain::Draw() {
    Remove();
    CloudCurtain* curtain = UIViewManager::Instance().ShowView<CloudCurtain>().View();
    return curtain->Move(curtain->closing);
}

Routine CloudCurtain::DrawBack() {
    UIViewManager& views = UIViewManager::Instance();
    const Handle<CloudCurtain> curtain = views.FindView<CloudCurtain>();
    if (!curtain) co_return;
    views.MoveLayerToTop(*views.GetViewLayerWithView(*curtain));
    co_yield curtain->Move(curtain->opening);
    Remove();
}

void CloudCurtain::Remove() {
    UIViewManager& views = UIViewManager::Instance();
    if (auto* curtain = views.FindView<CloudCurtain>()) views.GetViewLayerWithView(*curtain)->CloseInstantly();
}

// Half the window and the breadth of the clouds.
Routine CloudCurtain::Move(Curve way) {
    const float distance = Element().Size().x / 2 + 240;
    const auto place = [self = Handle<CloudCurtain>(this), distance](float off) {
        if (!self) return;
        self->left->SetLocalPosition({-distance * off, 0, 0});
        self->right->SetLocalPosition({distance * off, 0, 0});
    };
    place(way.Evaluate(0));
    co_yield FiberAnimation::Animate(0, way, place, true);
}

Routine CloudTransition::TransitionOut() {
    // As the game begins there is nothing to hide yet.
    return UIViewManager::Instance().GetTopLayerView() ? CloudCurtain::Draw() : Routine();
}
void CloudTransition::FullyOut() { UIViewManager::Instance().CloseAll(); }
