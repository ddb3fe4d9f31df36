#include "presentation/SoundDatabase.h"

#include "engine/assets/Resources.h"
#include "engine/audio/AudioClip.h"

void SoundDatabase::PowerSounds::Describe(Description<PowerSounds>& type) {
    type.Field("thanksForCookie", &PowerSounds::thanksForCookie)
        .Field("ready", &PowerSounds::ready)
        .Field("activated", &PowerSounds::activated)
        .Field("resolve", &PowerSounds::resolve);
}

SoundDatabase::SoundDatabase() = default;
SoundDatabase::~SoundDatabase() = default;

void SoundDatabase::Describe(Description<SoundDatabase>& type) {
    type.Extends<Asset>()
        .Field("ingameMusic", &SoundDatabase::ingameMusic)
        .Field("mapMusic", &SoundDatabase::mapMusic)
        .Field("eventMapMusic", &SoundDatabase::eventMapMusic)
        .Field("startScreenMusic", &SoundDatabase::startScreenMusic)
        .Field("tutorialMusic", &SoundDatabase::tutorialMusic)
        .Field("levelComplete", &SoundDatabase::levelComplete)
        .Field("milkCollected", &SoundDatabase::milkCollected)
        .Field("catSadPerColor", &SoundDatabase::catSadPerColor)
        .Field("aim", &SoundDatabase::aim)
        .Field("pinkThrow", &SoundDatabase::pinkThrow)
        .Field("releaseForShot", &SoundDatabase::releaseForShot)
        .Field("shoot", &SoundDatabase::shoot)
        .Field("shotHits", &SoundDatabase::shotHits)
        .Field("bubblePop", &SoundDatabase::bubblePop)
        .Field("deathBubblePop", &SoundDatabase::deathBubblePop)
        .Field("deathBubbleSquish", &SoundDatabase::deathBubbleSquish)
        .Field("kittenReleased", &SoundDatabase::kittenReleased)
        .Field("swapBubbles", &SoundDatabase::swapBubbles)
        .Field("receivePoints", &SoundDatabase::receivePoints)
        .Field("poppedByPower", &SoundDatabase::poppedByPower)
        .Field("aftermathCannon", &SoundDatabase::aftermathCannon)
        .Field("morphBubbleChange", &SoundDatabase::morphBubbleChange)
        .Field("minusTwo", &SoundDatabase::minusTwo)
        .Field("plusTwo", &SoundDatabase::plusTwo)
        .Field("hitBouncer", &SoundDatabase::hitBouncer)
        .Field("fortuneCookieCollected", &SoundDatabase::fortuneCookieCollected)
        .Field("cookieToPowercat", &SoundDatabase::cookieToPowercat)
        .Field("powerActivation", &SoundDatabase::powerActivation)
        .Field("burn", &SoundDatabase::burn)
        .Field("frog", &SoundDatabase::frog)
        .Field("tobbinFrenzy", &SoundDatabase::tobbinFrenzy)
        .Field("seagullHit", &SoundDatabase::seagullHit)
        .Field("boosterEffectRainbowSpread", &SoundDatabase::boosterEffectRainbowSpread)
        .Field("boosterEffectRainbowBurst", &SoundDatabase::boosterEffectRainbowBurst)
        .Field("boosterEffectVision", &SoundDatabase::boosterEffectVision)
        .Field("squidLaugh", &SoundDatabase::squidLaugh)
        .Field("squidJump", &SoundDatabase::squidJump)
        .Field("squidHit", &SoundDatabase::squidHit)
        .Field("squidDeath", &SoundDatabase::squidDeath)
        .Field("powerRed", &SoundDatabase::powerRed)
        .Field("powerGreen", &SoundDatabase::powerGreen)
        .Field("powerYellow", &SoundDatabase::powerYellow)
        .Field("powerBlue", &SoundDatabase::powerBlue)
        .Field("showObjective", &SoundDatabase::showObjective)
        .Field("goalAchieved", &SoundDatabase::goalAchieved)
        .Field("levelResultStar", &SoundDatabase::levelResultStar)
        .Field("levelFailed", &SoundDatabase::levelFailed)
        .Field("fortuneCatActivated", &SoundDatabase::fortuneCatActivated)
        .Field("levelResultFireworks", &SoundDatabase::levelResultFireworks)
        .Field("victoriousMotif", &SoundDatabase::victoriousMotif)
        .Field("payoffAnimation1", &SoundDatabase::payoffAnimation1)
        .Field("payoffAnimation2", &SoundDatabase::payoffAnimation2)
        .Field("payoffAnimation3", &SoundDatabase::payoffAnimation3)
        .Field("menuStab", &SoundDatabase::menuStab)
        .Field("boosterActivated", &SoundDatabase::boosterActivated)
        .Field("visionBoosterActivated", &SoundDatabase::visionBoosterActivated)
        .Field("tobbinBoosterActivated", &SoundDatabase::tobbinBoosterActivated)
        .Field("rainbowBoosterActivated", &SoundDatabase::rainbowBoosterActivated)
        .Field("swapBoosterActivated", &SoundDatabase::swapBoosterActivated)
        .Field("umbrellaBoosterActivated", &SoundDatabase::umbrellaBoosterActivated)
        .Field("vipReward", &SoundDatabase::vipReward)
        .Field("vipRewardBling", &SoundDatabase::vipRewardBling)
        .Field("rewardChestAnticipate", &SoundDatabase::rewardChestAnticipate)
        .Field("rewardChestOpen", &SoundDatabase::rewardChestOpen)
        .Field("storyIntro", &SoundDatabase::storyIntro)
        .Field("storyScene01", &SoundDatabase::storyScene01)
        .Field("storyScene02", &SoundDatabase::storyScene02)
        .Field("storyScene03", &SoundDatabase::storyScene03)
        .Field("storyScene04", &SoundDatabase::storyScene04)
        .Field("storyLevelIntro", &SoundDatabase::storyLevelIntro)
        .Field("storyOutro", &SoundDatabase::storyOutro)
        .Field("payoffSFX", &SoundDatabase::payoffSFX);
}

SoundDatabase::PowerSounds* SoundDatabase::GetPowerSounds(std::string_view color) {
    if (color == "Blue") return &powerBlue;
    if (color == "Red") return &powerRed;
    if (color == "Yellow") return &powerYellow;
    if (color == "Green") return &powerGreen;
    return nullptr;
}

std::string SoundDatabase::GetSoundName(const SoundDefinition& definition) {
    return definition.sound.Clip ? definition.sound.Clip->Name() : "";
}

std::map<std::string, SoundDefinition*> SoundDatabase::GetPayoffSFXMap() {
    std::map<std::string, SoundDefinition*> found;
    if (payoffSFX.empty()) return found;
    const auto add = [&](SoundDefinition& definition) {
        if (const std::string name = GetSoundName(definition); !name.empty()) found[name] = &definition;
    };
    for (const Member& field : TypeOf<SoundDatabase>().fields) {
        if (field.type == &ValueTypeOf<SoundDefinition>())
            add(*static_cast<SoundDefinition*>(field.In(static_cast<void*>(this))));
    }
    for (SoundDefinition& definition : payoffSFX) add(definition);
    return found;
}
