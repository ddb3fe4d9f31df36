#include "levelplay/session/LevelVisuals.h"

#include <algorithm>

#include "engine/assets/Resources.h"
#include "platform/L.h"
#include "runtime/Random.h"

void LevelVisuals::AwesomeTexts::Describe(Description<AwesomeTexts>& type) {
    type.Field("texts", &AwesomeTexts::texts);
}

void LevelVisuals::FreebieEntry::Describe(Description<FreebieEntry>& type) {
    type.Field("logicTemplate", &FreebieEntry::logicTemplate)
        .Field("chance", &FreebieEntry::chance)
        .Field("availableWithBoosters", &FreebieEntry::availableWithBoosters);
}
void LevelVisuals::LevelResultVisuals::Describe(Description<LevelResultVisuals>& type) {
    type.Field("starScaleCurve", &LevelResultVisuals::starScaleCurve)
        .Field("starColorCurve", &LevelResultVisuals::starColorCurve)
        .Field("starMoveCurve", &LevelResultVisuals::starMoveCurve)
        .Field("glowCurve", &LevelResultVisuals::glowCurve)
        .Field("starHitDelay", &LevelResultVisuals::starHitDelay)
        .Field("starAnimationDuration", &LevelResultVisuals::starAnimationDuration);
}

LevelVisuals::LevelVisuals() = default;
LevelVisuals::~LevelVisuals() = default;

void LevelVisuals::Describe(Description<LevelVisuals>& type) {
    type.Extends<Asset>()
        .Field("aimDot", &LevelVisuals::aimDot)
        .Field("aimLanding", &LevelVisuals::aimLanding)
        .Field("aimHit", &LevelVisuals::aimHit)
        .Field("unitsPerDot", &LevelVisuals::unitsPerDot)
        .Field("tracerBounceLength", &LevelVisuals::tracerBounceLength)
        .Field("shotSpeed", &LevelVisuals::shotSpeed)
        .Field("shotSpeedMultiple", &LevelVisuals::shotSpeedMultiple)
        .Field("tripleShotSwayDist", &LevelVisuals::tripleShotSwayDist)
        .Field("tripleShotSwayRate", &LevelVisuals::tripleShotSwayRate)
        .Field("topLine", &LevelVisuals::topLine)
        .Field("clusterPopInterval", &LevelVisuals::clusterPopInterval)
        .Field("rainbowClusterPopInterval", &LevelVisuals::rainbowClusterPopInterval)
        .Field("piecesSpringCoefficient", &LevelVisuals::piecesSpringCoefficient)
        .Field("piecesSpringFriction", &LevelVisuals::piecesSpringFriction)
        .Field("piecesSpringForce", &LevelVisuals::piecesSpringForce)
        .Field("piecesSpringArea", &LevelVisuals::piecesSpringArea)
        .Field("bigBubblePopScale", &LevelVisuals::bigBubblePopScale)
        .Field("fallingCurve", &LevelVisuals::fallingCurve)
        .Field("aftermathCurve", &LevelVisuals::aftermathCurve)
        .Field("kittenWalkHeight", &LevelVisuals::kittenWalkHeight)
        .Field("kittenWalkStepLength", &LevelVisuals::kittenWalkStepLength)
        .Field("boardPanningInUnitsPerSecond", &LevelVisuals::boardPanningInUnitsPerSecond)
        .Field("collectTemplate", &LevelVisuals::collectTemplate)
        .Field("collectCurve", &LevelVisuals::collectCurve)
        .Field("collectScaleCurve", &LevelVisuals::collectScaleCurve)
        .Field("boxJumpCurve", &LevelVisuals::boxJumpCurve)
        .Field("powerCatShimmerScale", &LevelVisuals::powerCatShimmerScale)
        .Field("redCollectSprite", &LevelVisuals::redCollectSprite)
        .Field("blueCollectSprite", &LevelVisuals::blueCollectSprite)
        .Field("yellowCollectSprite", &LevelVisuals::yellowCollectSprite)
        .Field("greenCollectSprite", &LevelVisuals::greenCollectSprite)
        .Field("redAim", &LevelVisuals::redAim)
        .Field("blueAim", &LevelVisuals::blueAim)
        .Field("yellowAim", &LevelVisuals::yellowAim)
        .Field("greenAim", &LevelVisuals::greenAim)
        .Field("pinkAim", &LevelVisuals::pinkAim)
        .Field("freebeeBoosters", &LevelVisuals::freebeeBoosters)
        .Field("hardModeFreebeeBoosters", &LevelVisuals::hardModeFreebeeBoosters)
        .Field("endlessChallengeFreebeeBoosters", &LevelVisuals::endlessChallengeFreebeeBoosters)
        .Field("catPowerPurchaseBoosterLogic", &LevelVisuals::catPowerPurchaseBoosterLogic)
        .Field("levelResultVisuals", &LevelVisuals::levelResultVisuals)
        .Field("GameUITintColor", &LevelVisuals::GameUITintColor)
        .Field("GameSkeletonTintColor", &LevelVisuals::GameSkeletonTintColor)
        .Field("NoMatchBallSwapText", &LevelVisuals::NoMatchBallSwapText)
        .Field("FreebieInstafeedText", &LevelVisuals::FreebieInstafeedText)
        .Field("powercatReady", &LevelVisuals::powercatReady)
        .Field("multiplierAwesomeTexts", &LevelVisuals::multiplierAwesomeTexts)
        .Field("fontStyleBlue", &LevelVisuals::fontStyleBlue)
        .Field("fontStyleGreen", &LevelVisuals::fontStyleGreen)
        .Field("fontStylePurple", &LevelVisuals::fontStylePurple)
        .Field("fontStyleRed", &LevelVisuals::fontStyleRed)
        .Field("fontStyleWhite", &LevelVisuals::fontStyleWhite)
        .Field("fontStyleYellow", &LevelVisuals::fontStyleYellow);
}

Color LevelVisuals::GetAimColorFromMatchColor(MatchFlag color) const {
    return color == MatchFlag::Blue     ? blueAim
           : color == MatchFlag::Green  ? greenAim
           : color == MatchFlag::Yellow ? yellowAim
           : color == MatchFlag::Red    ? redAim
           : color == MatchFlag::Purple ? pinkAim
                                        : Color::white;
}
const std::string& LevelVisuals::GetCollectSpriteForColor(MatchFlag color) const {
    return color == MatchFlag::Blue     ? blueCollectSprite
           : color == MatchFlag::Green  ? greenCollectSprite
           : color == MatchFlag::Yellow ? yellowCollectSprite
           : color == MatchFlag::Red    ? redCollectSprite
                                        : MatchFlag::NotMatchable.Text();
}
std::shared_ptr<UIFontStyle> LevelVisuals::GetFontStyleFromMatchColor(MatchFlag color) const {
    return color == MatchFlag::Blue     ? fontStyleBlue
           : color == MatchFlag::Green  ? fontStyleGreen
           : color == MatchFlag::Yellow ? fontStyleYellow
           : color == MatchFlag::Red    ? fontStyleRed
           : color == MatchFlag::Purple ? fontStylePurple
                                        : fontStyleWhite;
}

std::string LevelVisuals::GetAwesomeText(int streakMultiplier) const {
    if (multiplierAwesomeTexts.empty()) return {};
    const int last = static_cast<int>(multiplierAwesomeTexts.size()) - 1;
    return L::Get(
        PickRandom(multiplierAwesomeTexts[static_cast<std::size_t>(std::clamp(streakMultiplier - 1, 0, last))].texts));
}
