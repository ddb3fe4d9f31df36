#pragma once

#include <string>
#include <vector>

#include "base/Color.h"
#include "base/Curve.h"
#include "engine/scene/SceneObject.h"
#include "levels/PieceId.h"
#include "runtime/SingletonAsset.h"
#include "ui/UILabel.h"

// How the play of a level looks and feels: speeds, intervals, curves, colours. Resources/LevelVisuals.xml sets them.
class LevelVisuals final : public SingletonAsset<LevelVisuals> {
public:
    static constexpr std::string_view resourcePath = "LevelVisuals";

    // Not inline: with so many members they would slow down the build of every caller.
    LevelVisuals();
    ~LevelVisuals() override;

    struct AwesomeTexts {
        static void Describe(Description<AwesomeTexts>& type);
        std::vector<std::string> texts;
    };

    // A gift that may be offered before a level.
    struct FreebieEntry {
        static void Describe(Description<FreebieEntry>& type);
        std::string logicTemplate;  // the path of what it does
        float chance = 1;
        bool availableWithBoosters = false;  // also to players who have chosen boosters already
    };
    // How the stars come into the result.
    struct LevelResultVisuals {
        static void Describe(Description<LevelResultVisuals>& type);
        Curve starScaleCurve, starColorCurve, starMoveCurve, glowCurve;
        float starHitDelay = 0, starAnimationDuration = 0;  // seconds
    };

    static void Describe(Description<LevelVisuals>& type);

    // Shots. Distances are those of the board, on which a tile is 50 wide.
    Handle<SceneObject> aimDot, aimLanding, aimHit;
    float unitsPerDot = 50, tracerBounceLength = 100;
    float shotSpeed = 3000, shotSpeedMultiple = 1500;
    float tripleShotSwayDist = 50, tripleShotSwayRate = 0.01f;

    // Bubbles.
    Handle<SceneObject> topLine;
    float clusterPopInterval = 0.05f, rainbowClusterPopInterval = 0.25f;
    float piecesSpringCoefficient = 1, piecesSpringFriction = 0.1f, piecesSpringForce = 1, piecesSpringArea = 500;
    Curve bigBubblePopScale, fallingCurve, aftermathCurve;

    // Cats and boxes.
    float kittenWalkHeight = 10, kittenWalkStepLength = 10, boardPanningInUnitsPerSecond = 400;
    Handle<SceneObject> collectTemplate;
    Curve collectCurve, collectScaleCurve, boxJumpCurve, powerCatShimmerScale;
    std::string redCollectSprite, blueCollectSprite, yellowCollectSprite, greenCollectSprite;

    // Gifts, boosters and results.
    std::vector<FreebieEntry> freebeeBoosters, hardModeFreebeeBoosters, endlessChallengeFreebeeBoosters;
    std::string catPowerPurchaseBoosterLogic;  // the path of what feeds a cat that was paid for
    LevelResultVisuals levelResultVisuals;

    // Colours and texts. An unknown colour aims white and writes in the white style; it has no sprite to collect.
    Color redAim = Color::white, blueAim = Color::white, yellowAim = Color::white, greenAim = Color::white,
          pinkAim = Color::white;
    Color GameUITintColor = Color::white, GameSkeletonTintColor = Color::white;
    std::string NoMatchBallSwapText, FreebieInstafeedText, powercatReady;
    std::vector<AwesomeTexts> multiplierAwesomeTexts;
    std::shared_ptr<UIFontStyle> fontStyleBlue, fontStyleGreen, fontStylePurple, fontStyleRed, fontStyleWhite,
        fontStyleYellow;

    Color GetAimColorFromMatchColor(MatchFlag color) const;
    const std::string& GetCollectSpriteForColor(MatchFlag color) const;
    std::shared_ptr<UIFontStyle> GetFontStyleFromMatchColor(MatchFlag color) const;
    // Praise for a streak, in the player's language.
    std::string GetAwesomeText(int streakMultiplier) const;
};
