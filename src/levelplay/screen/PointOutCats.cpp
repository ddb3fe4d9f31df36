#include "levelplay/screen/PointOutCats.h"

#include <algorithm>

#include "engine/skeleton/SkeletalAnimation.h"
#include "levelplay/board/GameBoard.h"
#include "levelplay/board/PieceTypes.h"
#include "runtime/FiberAnimation.h"
#include "ui/UISprite.h"

namespace {

constexpr float duration = 1, darkness = 0.15f, wayThere = 0.2f, wayBack = 0.3f;  // as share of the duration

struct Others {
    std::vector<Handle<UISprite>> sprites;
    std::vector<Handle<SkeletalAnimation>> puppets;

    void Add(const SceneObject& piece) {
        for (UISprite* sprite : piece.GetAllInTree<UISprite>()) sprites.emplace_back(sprite);
        for (auto* puppet : piece.GetAllInTree<SkeletalAnimation>()) puppets.emplace_back(puppet);
    }
    void Show(float light) const {
        const Color color{light, light, light, 1};
        for (const auto& sprite : sprites) {
            if (sprite) sprite->SetColor(color.WithAlpha(sprite->Alpha()));
        }
        for (const auto& puppet : puppets) {
            if (puppet) puppet->SetColor(color);
        }
    }
};

}  // namespace

Routine PointOutCats(GameBoard* board) {
    const auto others = std::make_shared<Others>();
    for (const Piece* piece : board->GetAllPiecesOnBoard()) {
        if (!IsExactly<GoalPiece>(*piece)) {
            others->Add(piece->Owner());
        } else if (auto* puppet = piece->Owner().GetInTree<SkeletalAnimation>()) {
            puppet->PlayAnimation(0, "Hop", false);
            puppet->AddAnimationInQueue(0, "Idle", true);
        }
    }
    co_yield OnExit{[others] { others->Show(1); }};
    co_yield FiberAnimation::Animate(duration, [others](float t) {
        others->Show(1 - darkness * std::min({1.0f, t / wayThere, (1 - t) / wayBack}));
    });
}
