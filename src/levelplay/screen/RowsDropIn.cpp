#include "levelplay/screen/RowsDropIn.h"

#include <algorithm>

#include "engine/app/Time.h"
#include "levelplay/board/GameBoard.h"

Routine RowsDropIn(GameBoard* board, int lowestRow, float height, Curve fall) {
    constexpr float interval = 0.03f;  // seconds from row to row
    struct Falling {
        Handle<SceneObject> piece;
        vec3 place;
        float start;
    };
    const auto all = std::make_shared<std::vector<Falling>>();
    for (Piece* piece : board->GetAllPiecesOnBoard()) {
        const int above = lowestRow - board->Topology().GetCoordFromIndex(piece->TileIndex()).y;
        if (above >= 0)
            all->push_back({&piece->Owner(), piece->Owner().LocalPosition(), interval * static_cast<float>(above)});
    }
    if (all->empty()) co_return;
    co_yield OnExit{[all] {
        for (const auto& falling : *all) {
            if (falling.piece) falling.piece->SetLocalPosition(falling.place);
        }
    }};
    const float end = std::ranges::max_element(*all, {}, &Falling::start)->start + fall.Length();
    for (float time = 0; time < end; time += Time::Delta()) {
        for (const auto& [piece, place, start] : *all) {
            if (piece)
                piece->SetLocalPosition(place + vec3(0, height * fall.Evaluate(std::max(0.0f, time - start)), 0));
        }
        co_yield NextFrame{};
    }
}
