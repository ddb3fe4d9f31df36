#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/assets/TextBlock.h"
#include "levels/LevelCollectionEntry.h"
#include "levels/PieceId.h"
#include "levels/TutorialStep.h"

// Something that can be played.
class LevelAssetBase : public LevelCollectionEntry {
public:
    static void Describe(auto& type) { type.template Extends<LevelCollectionEntry>(); }
};

// In place of a level: a reward that lies on the way.
class RewardLevelAsset final : public LevelAssetBase {
public:
    static void Describe(auto& type) { type.template Extends<LevelAssetBase>(); }
};

// One board and the rules of play on it. Written as a file of assets/Resources/Levels: docs/level.md.
class PuzzleLevel : public LevelAssetBase {
public:
    // A piece as it was placed. Written "LockPiece@60".
    struct TileElementInfo {
        PieceId id;
        int amount = 0;     // kept, but not used by anything
        int direction = 0;  // degrees
        bool operator==(const TileElementInfo&) const = default;
    };
    struct TileInfo {
        TileElementInfo piece;  // without an id the tile is empty
        std::vector<TileElementInfo> attachments;
        bool operator==(const TileInfo&) const = default;
    };
    // A ball that the cannon may get; the greater its chance, the more often.
    struct SpawnInfo {
        static void Describe(Description<SpawnInfo>& type);
        PieceId id;
        float chance = 1;
        int maxObjects = 0;  // kept, but not used by anything
    };
    // What replaces the level's own values when it is played as a hard one.
    struct HardLevelParameters {
        HardLevelParameters() {}  // said so that std::optional sees it while this class is read
        static void Describe(Description<HardLevelParameters>& type);
        int moves = 0, overrideCharge = 0;
        std::vector<int> starThresholds{500, 1000, 2000};
        std::vector<MatchFlag> enabledPowerupColors;
    };

    static void Describe(Description<PuzzleLevel>& type);

    virtual std::vector<const ITutorialStep*> TutorialSteps() const = 0;
    // Of the board at the start.
    int CountCats() const;
    bool HasPiecesToDefendFrom() const;  // with the umbrella

    std::vector<TileInfo> tiles;  // by tile index; the rest of the board is empty
    int moves = 0;
    std::optional<HardLevelParameters> hardLevelParameters;
    std::vector<int> starThresholds;
    std::vector<SpawnInfo> spawnInfos;
};

template <>
struct ValueTypeFor<PuzzleLevel::TileElementInfo> final : TextFormType<PuzzleLevel::TileElementInfo> {
    bool ParseText(PuzzleLevel::TileElementInfo& value, std::string_view text) const override;
    std::string PrintText(const PuzzleLevel::TileElementInfo& value) const override;
};

class LevelAsset : public PuzzleLevel {
public:
    static constexpr const char* RANDOM_COLOR = "?";
    static const std::vector<MatchFlag>& RANDOM_GROUPS();  // "?0" to "?4"
    static constexpr int NumTilesX = 12;                   // in every second row; 11 in the others
    static constexpr int maxRows = 174, maxMoves = 999;

    // What a letter of the rows stands for. The common ones are there already: docs/level.md lists them.
    struct Letter {
        static void Describe(Description<Letter>& type);
        std::string letter;
        TileElementInfo piece;
        std::vector<TileElementInfo> attachments;
    };

    static void Describe(Description<LevelAsset>& type);

    virtual std::string LevelType() const { return "LevelAsset"; }
    std::vector<const ITutorialStep*> TutorialSteps() const override;

    // Makes the tiles of the rows. Throws an error that names the line and what is wrong with the level.
    void Loaded() override;
    // Tiles as rows of letters, to be loaded again. What has no letter gets one, which is added to `letters`.
    std::string WriteRows(const std::vector<TileInfo>& tiles, std::vector<Letter>& letters) const;

    std::string goal;  // what players are told to do, where it isn't just to save the cats
    std::vector<TutorialStep> tutorialSteps;
    std::vector<PieceId> firstPieces;      // the first balls; then they are drawn
    bool spawnExistingColorsOnly = false;  // draws only colours that are near the bottom of the board
    int amountOfOneTurnBoosters = 0;
    bool enableOneTurnBoosterShield = false, enableOneTurnBoosterSuperaim = false,
         enableOneTurnBoosterSuperqueue = false;
    std::vector<MatchFlag> enabledPowerupColors;
    int overrideChargeAmount = 0;

    TextBlock rows;
    std::vector<Letter> legend;

private:
    int ReadRows();  // the line of the first one
    std::string HashContent() const;
};

// What is wrong with a level; empty when it can be played. The place is the tile's index, -1 for the level as a whole.
struct LevelProblem {
    int tile = -1;
    std::string text;
};
std::vector<LevelProblem> CheckLevel(const LevelAsset& level);
