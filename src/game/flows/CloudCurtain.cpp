#include "game/flows/CloudCurtain.h"

#include <algorithm>

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "levels/IMainProgression.h"
#include "runtime/FiberAnimation.h"
#include "ui/UIViewManager.h"

void CloudCurtain::Bank::Describe(Description<Bank>& type) {
    type.Field("left", &Bank::left).Field("right", &Bank::right).Field("delay", &Bank::delay);
}
void CloudCurtain::Sky::Describe(Description<Sky>& type) {
    type.Field("worlds", &Sky::worlds).Field("colors", &Sky::colors);
}
void CloudCurtain::Describe(Description<CloudCurtain>& type) {
    type.Extends<UIView>()
        .Field("banks", &CloudCurtain::banks)
        .Field("skies", &CloudCurtain::skies)
        .Field("paw", &CloudCurtain::paw)
        .Field("closing", &CloudCurtain::closing)
        .Field("opening", &CloudCurtain::opening);
}

Routine CloudCurtain::Draw() {
    Remove();
    if (!Resources::LoadTemplate("UI/CloudCurtain")) return {};  // a damaged file keeps nobody on his screen
    CloudCurtain* curtain = UIViewManager::Instance().ShowView<CloudCurtain>().View();
    curtain->Paint();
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

void CloudCurtain::Paint() {
    const auto progression = ManagerRepository::Find<IMainProgression>();
    const std::string world = progression ? progression->GetFarthestUnlockedLevelProxy().World() : "";
    const auto own = std::ranges::find_if(
        skies, [&](const Sky& sky) { return std::ranges::find(sky.worlds, world) != sky.worlds.end(); });
    const std::vector<Color>& colors = (own == skies.end() ? skies.front() : *own).colors;
    for (std::size_t i = 0; i < banks.size(); ++i) {
        for (const SceneObject* half : {banks[i].left.Get(), banks[i].right.Get()}) {
            for (UISprite* cloud : half->GetAllInTree<UISprite>(true)) cloud->SetColor(colors.at(i));
        }
    }
    paw->SetColor(colors.back());
}

// Moves both banks of clouds by half the window and their own breadth.
Routine CloudCurtain::Move(Curve way) {
    const float distance = Element().Size().x / 2 + 240;
    const auto place = [self = Handle<CloudCurtain>(this), distance](float off) {
        if (!self) return;
        for (const Bank& bank : self->banks) {
            const vec3 at(-distance * off * (1 + bank.delay), 0, 0);
            bank.left->SetLocalPosition(at);
            bank.right->SetLocalPosition(at);  // the bank on the right is mirrored, so it gets the same place
        }
        self->paw->Owner().SetLocalScale(std::clamp(1 - 2 * off, 0.0f, 1.0f));
    };
    place(way.Evaluate(0));
    co_yield FiberAnimation::Animate(0, way, place, true);
}

Routine CloudTransition::TransitionOut() {
    // As the game begins there is nothing to hide yet.
    return UIViewManager::Instance().GetTopLayerView() ? CloudCurtain::Draw() : Routine();
}
void CloudTransition::FullyOut() { UIViewManager::Instance().CloseAll(); }
