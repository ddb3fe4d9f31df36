#pragma once

#include <gmock/gmock.h>

#include "base/Text.h"
#include "engine/assets/Resources.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/session/LevelRun.h"

// For tests that play small levels of their own.
class LevelTest : public testing::Test {
protected:
    LevelTest() {
        PieceDatabase::UseWithoutPictures();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    }

    // First balls are colours: "Red Blue". Further letters are written "L NormalPiece:Red LockPiece@60".
    static std::shared_ptr<LevelAsset> MakeLevel(std::string rows, std::string_view first = "Red Red",
                                                 std::vector<std::string_view> legend = {}) {
        auto level = std::make_shared<LevelAsset>();
        level->rows.text = std::move(rows);
        level->moves = 6;
        level->starThresholds = {1000, 2000, 3000};
        for (const char* color : {"Red", "Blue", "Green", "Yellow"})
            level->spawnInfos.push_back({PieceId{"NormalPiece", color}});
        for (const std::string_view color : Text::Split(first, ' '))
            level->firstPieces.push_back(
                {color == "Rainbow" ? "RainbowPiece" : "NormalPiece", color == "Rainbow" ? "" : color});
        const ValueTypeFor<PuzzleLevel::TileElementInfo> form;
        for (const std::string_view line : legend) {
            const auto words = Text::Split(line, ' ');
            LevelAsset::Letter letter{
                std::string(words.at(0)), {}, std::vector<PuzzleLevel::TileElementInfo>(words.size() - 2)};
            form.ParseText(letter.piece, words[1]);
            for (std::size_t i = 2; i < words.size(); ++i) form.ParseText(letter.attachments[i - 2], words[i]);
            level->legend.push_back(std::move(letter));
        }
        level->Loaded();
        return level;
    }

    // Shoots straight at the middle of a tile.
    static bool ShootAt(LevelRun& run, int tile) {
        return run.Shoot(DirectionToDegrees(vec2(run.Board().GetTile(tile).WorldPosition()) -
                                            vec2(run.Cannon().muzzlePivot->Position())));
    }
    static std::string PieceAt(LevelRun& run, int tile) {
        const Piece* piece = run.Board().MainPieceAt(tile);
        return piece ? piece->TypeId().ToString() : "";
    }
};
