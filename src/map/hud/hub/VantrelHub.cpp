#include "map/hud/hub/VantrelHub.h"

#include <cmath>

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "runtime/FiberAnimation.h"
#include "ui/UIViewManager.h"

namespace {

using Games = std::vector<std::shared_ptr<IHubGame>>;

Games FindGames() {
    const auto hub = ManagerRepository::Find<IHubGames>();
    return hub ? hub->GetAllCachedHubGames() : Games();
}

// The games are arranged in as many columns as rows, or one more.
int ColumnsFor(std::size_t count) { return static_cast<int>(std::ceil(std::sqrt(static_cast<float>(count)))); }
int RowsFor(std::size_t count) {
    const int columns = ColumnsFor(count);
    return (static_cast<int>(count) + columns - 1) / columns;
}

// Adds a template to a parent, whose layout places it.
SceneObject& Add(std::string_view path, UIElement& parent, vec2 size) {
    SceneObject& object = Resources::Clone(path, &parent.Owner());
    object.SetLayerOfTree(parent.Owner().Layer());
    object.Need<UIElement>().SetSizeAndDoLayout(size);
    return object;
}

}  // namespace

// ---- The button beside the map

void VantrelHubMapButton::Describe(Description<VantrelHubMapButton>& type) {
    type.Extends<Component>()
        .Field("icons", &VantrelHubMapButton::icons)
        .Message("ButtonClicked", &VantrelHubMapButton::ButtonClicked);
}

void VantrelHubMapButton::Created() {
    const Games games = FindGames();
    Owner().SetActive(!games.empty());
    if (games.empty()) return;
    const vec2 size = icons->Size() / static_cast<float>(ColumnsFor(games.size()));
    for (const auto& game : games)
        Add("CrossPromotion/VantrelHubMapButtonIcon", *icons, size)
            .Need<UITextureQuad>()
            .SetTexture(game->GetSmallIconTexture());
}

void VantrelHubMapButton::ButtonClicked() {
    UIViewManager::Instance().ShowView<VantrelHubView>(FindGames(), Handle<UIElement>(&Owner().Need<UIElement>()));
}

// ---- A game

void VantrelHubGameButton::Describe(Description<VantrelHubGameButton>& type) {
    type.Extends<Component>()
        .Field("icon", &VantrelHubGameButton::icon)
        .Field("titleLabel", &VantrelHubGameButton::titleLabel)
        .Message("ClickButton", &VantrelHubGameButton::ClickButton);
}

void VantrelHubGameButton::Show(std::shared_ptr<IHubGame> shown) {
    game = std::move(shown);
    icon->SetTexture(game->GetIconTexture());
    titleLabel->Set(&UILabel::mTextHeight, 0.145f * GetElementSize(Owner()).x);
    titleLabel->SetText(game->GetGameTitle());
}

void VantrelHubGameButton::ClickButton() {
    auto* view = Owner().GetAbove<VantrelHubView>();
    if (!game || !view) return;
    view->CloseAtOnce();
    game->SendToStoreOrLaunchGame();
}

// ---- The view

void VantrelHubView::Describe(Description<VantrelHubView>& type) {
    type.Extends<UIView>()
        .Field("frame", &VantrelHubView::frame)
        .Field("cards", &VantrelHubView::cards)
        .Field("animationCurve", &VantrelHubView::animationCurve);
}

// Arranges the games. The frame is only as large as they need, and never larger than in the template.
void VantrelHubView::ViewLoad(const ViewParameters&) {
    const Games games = Parameter<Games>(0) ? *Parameter<Games>(0) : Games();
    if (games.empty()) return;
    constexpr float gap = 12, narrowest = 430, widestCard = 236, cardShape = 1.24f;  // height by width
    const int columns = ColumnsFor(games.size()), rows = RowsFor(games.size());
    const vec2 room = cards->Size();
    const float width = std::min(widestCard, (room.x + gap) / static_cast<float>(columns) - gap);
    const vec2 needed(std::max(narrowest, static_cast<float>(columns) * (width + gap) - gap),
                      static_cast<float>(rows) * (width * cardShape + gap) - gap);
    for (const auto& game : games)
        Add("CrossPromotion/VantrelHubGameButton", *cards, {width, width * cardShape})
            .Need<VantrelHubGameButton>()
            .Show(game);
    frame->SetSizeAndDoLayout(frame->Size() - room + needed);
    cards->SetSizeAndDoLayout(needed);
}

void VantrelHubView::CloseAtOnce() {
    isClosingAtOnce = true;
    Close(0);
}

// Grows the view from one size to another. At 0 it lies over the button and is as small as that, and at 1 it has its
// full size.
Routine VantrelHubView::Grow(float from, float to) {
    const auto* button = Parameter<Handle<UIElement>>(1);
    const Camera *own = ViewCamera(),
                 *other = button && *button ? Camera::OfLayer((*button)->Owner().Layer()) : nullptr;
    if (!own || !other) co_return;
    const vec3 place = own->ScreenToWorld(other->WorldToScreen((*button)->Owner().Position()));
    const vec3 center = Owner().Position(), begin(vec2(place), center.z);
    const float smallest = (*button)->Size().x * own->orthographicSize / other->orthographicSize / frame->Size().x;
    co_yield FiberAnimation::Animate(0, animationCurve, [=, pivot = Handle<SceneObject>(&Owner())](float t) {
        if (!pivot) return;
        const float share = from + (to - from) * t;
        pivot->SetPosition(begin + (center - begin) * share);
        pivot->SetLocalScale(smallest + (1 - smallest) * share);
    });
}
