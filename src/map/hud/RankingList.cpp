#include "map/RankingList.h"

#include <algorithm>

#include "engine/scene/BoxCollider.h"
#include "runtime/FiberAnimation.h"
#include "ui/UIButton.h"

namespace {

constexpr float secondsOfMove = 0.6f, secondsToOwnRow = 0.25f;

}  // namespace

void RankingList::Describe(Description<RankingList>& type) {
    type.Extends<Component>().Field("list", &RankingList::list).Field("rowTemplate", &RankingList::rowTemplate);
    type.Message("OwnRowClicked", &RankingList::OwnRowClicked);
}

void RankingList::Build(const std::vector<Player>& players) {
    moving->Terminate();
    rows.clear();
    places.clear();
    if (copy) copy->Destroy();
    ownRow = copy = nullptr;
    UIListPanel& panel = Panel();
    panel.BeginAdding();
    for (const auto& [id, isOwn] : players) {
        SceneObject& row = SceneObject::Clone(*rowTemplate);
        panel.AddToContent(row.Need<UIElement>());
        rows.push_back({id, &row});
        if (isOwn && !ownRow) ownRow = &row;
    }
    panel.EndAdding();
    for (const Row& row : rows) places.push_back(row.object->LocalPosition());
    if (!ownRow) return;
    copy = &SceneObject::Clone(*rowTemplate);
    copy->SetParent(&panel.Owner());
    copy->SetLayerOfTree(panel.Owner().Layer());
    copy->Need<UIElement>().SetSizeAndDoLayout(GetElementSize(*ownRow));
    // Lies in front of the panel, so that it gets the touch.
    copy->Add<BoxCollider>().size = vec3(GetElementSize(*ownRow), 24);
    copy->Add<UIButton>().receiver = {&Owner(), "OwnRowClicked"};
    copy->SetActive(false);
}

void RankingList::Show(const std::vector<Player>& players, const Fill& fill) {
    std::vector<Row> ordered;
    for (const Player& player : players) {
        const auto known = std::ranges::find(rows, player.id, &Row::id);
        if (known != rows.end()) ordered.push_back(*known);
    }
    const bool isKnown = ordered.size() == players.size() && rows.size() == players.size();
    if (isKnown) {
        std::vector<vec3> from;
        for (const Row& row : ordered) from.push_back(row.object->LocalPosition());
        rows = std::move(ordered);
        if (from != places) moving->Start(MoveRows(std::move(from)));
    } else {
        Build(players);
    }
    for (std::size_t i = 0; i < rows.size(); ++i) {
        fill(*rows[i].object, i);
        if (copy && rows[i].object == ownRow) fill(*copy, i);
    }
}

// Moves the rows to their new places. The ones that climb are in front of the others.
Routine RankingList::MoveRows(std::vector<vec3> from) {
    const Handle<RankingList> self(this);
    const auto place = [self, from](float way) {
        if (!self) return;
        for (std::size_t i = 0; i < self->rows.size(); ++i) {
            const float lift = way < 1 && self->places[i].y > from[i].y ? 2.0f : 0;
            self->rows[i].object->SetLocalPosition(
                glm::mix(vec3(vec2(from[i]), self->places[i].z), self->places[i], way) - vec3(0, 0, lift));
        }
        self->Panel().UpdateCellVisibility(true);
    };
    co_yield FiberAnimation::Animate(secondsOfMove, Curve::EaseInOut(0, 0, 1, 1), place);
    place(1);
}

void RankingList::ScrollToOwnRow(float seconds) {
    if (ownRow) Panel().SetScrollAnimated(-vec2(ownRow->LocalPosition()), seconds, Curve::EaseInOut(0, 0, 1, 1));
}

void RankingList::ScrollToLastRow() {
    if (!places.empty()) Panel().SetScroll(-vec2(places.back()));
}

void RankingList::OwnRowClicked() { ScrollToOwnRow(secondsToOwnRow); }

Routine RankingList::ClimbToOwnRow(float seconds) {
    if (!ownRow) co_return;
    ScrollToLastRow();
    ScrollToOwnRow(seconds);
    co_yield Panel().WaitForScrollAnimation();
}

void RankingList::Update() {
    if (!copy || !ownRow) return;
    const UIListPanel& panel = Panel();
    const float height = GetElementSize(*ownRow).y, edge = (panel.Size().y - height) / 2;
    const float place = ownRow->LocalPosition().y + panel.ActualScrollOffset().y;
    copy->SetActive(std::abs(place) > edge + 1);
    copy->SetLocalPosition({0, std::clamp(place, -edge, edge), -12});
}
