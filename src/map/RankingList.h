#pragma once

#include <functional>
#include <string>
#include <vector>

#include "runtime/Fiber.h"
#include "ui/UIListPanels.h"

// Players by their places, in a block List. While the player's own row is scrolled away, a copy of it waits at the edge
// behind which it lies, and a tap on the copy leads back. When places change, the player sees the rows move.
class RankingList final : public Component {
public:
    struct Player {
        std::string id;
        bool isOwn = false;
    };
    using Fill = std::function<void(SceneObject& row, std::size_t index)>;

    static void Describe(Description<RankingList>& type);

    // The first player has the first place; `fill` writes him into his row.
    void Show(const std::vector<Player>& players, const Fill& fill);
    SceneObject* OwnRow() const { return ownRow.Get(); }  // null when he isn't there
    void ScrollToOwnRow(float seconds = 0);
    void ScrollToLastRow();
    Routine ClimbToOwnRow(float seconds);  // from the last place

protected:
    void Update() override;
    void Destroyed() override { moving->Terminate(); }

private:
    void OwnRowClicked();

    struct Row {
        std::string id;
        Handle<SceneObject> object;
    };
    UIListPanel& Panel() const { return *list->GetInTree<UIListPanel>(true); }
    void Build(const std::vector<Player>& players);
    Routine MoveRows(std::vector<vec3> from);

    Handle<SceneObject> list, rowTemplate;
    std::vector<Row> rows;  // by their places
    std::vector<vec3> places;
    Handle<SceneObject> ownRow, copy;
    std::shared_ptr<Fiber> moving = std::make_shared<Fiber>();
};
