#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/SingletonAsset.h"
#include "runtime/SoundDefinition.h"

// All sounds and music that the game plays by name.
class SoundDatabase : public SingletonAsset<SoundDatabase> {
public:
    static constexpr std::string_view resourcePath = "SoundDatabase";

    // Not inline: with so many members they would slow down the build of every caller.
    SoundDatabase();
    ~SoundDatabase() override;

    // What one cat's power sounds like.
    struct PowerSounds {
        static void Describe(Description<PowerSounds>& type);
        SoundDefinition thanksForCookie, ready, activated, resolve;
    };

    static void Describe(Description<SoundDatabase>& type);

    // The sounds for the cat of this colour: "Red", "Green", "Yellow" or "Blue". Null for others.
    PowerSounds* GetPowerSounds(std::string_view color);
    // The name of the main clip; empty when there is none.
    static std::string GetSoundName(const SoundDefinition& definition);
    // The sounds of celebrations by the names of their clips, which the events of the animations use.
    std::map<std::string, SoundDefinition*> GetPayoffSFXMap();

    // Music.
    SoundDefinition ingameMusic, mapMusic, eventMapMusic, startScreenMusic, tutorialMusic;

    // The level.
    SoundDefinition levelComplete, milkCollected, aim, pinkThrow, releaseForShot, shoot, shotHits, bubblePop,
        deathBubblePop, deathBubbleSquish, kittenReleased, swapBubbles, receivePoints, poppedByPower, aftermathCannon,
        morphBubbleChange, minusTwo, plusTwo, hitBouncer, fortuneCookieCollected, cookieToPowercat, powerActivation,
        burn, frog, tobbinFrenzy, seagullHit, boosterEffectRainbowSpread, boosterEffectRainbowBurst,
        boosterEffectVision;
    std::vector<SoundDefinition> catSadPerColor;

    // The squid.
    SoundDefinition squidLaugh, squidJump, squidHit, squidDeath;

    // The cats.
    PowerSounds powerRed, powerGreen, powerYellow, powerBlue;

    // Screens.
    SoundDefinition showObjective, goalAchieved, levelResultStar, levelFailed, fortuneCatActivated,
        levelResultFireworks, victoriousMotif, payoffAnimation1, payoffAnimation2, payoffAnimation3, menuStab,
        boosterActivated, visionBoosterActivated, tobbinBoosterActivated, rainbowBoosterActivated, swapBoosterActivated,
        umbrellaBoosterActivated;

    // Rewards.
    SoundDefinition vipReward, vipRewardBling, rewardChestAnticipate, rewardChestOpen;

    // The story.
    SoundDefinition storyIntro, storyScene01, storyScene02, storyScene03, storyScene04, storyLevelIntro, storyOutro;

    // For the celebrations of the result screen, whose events name the clips.
    std::vector<SoundDefinition> payoffSFX;
};

// A sound that is an asset by itself.
class SoundReference : public Asset {
public:
    static void Describe(auto& type) {
        type.template Extends<Asset>().Field("soundDefinition", &SoundReference::soundDefinition);
    }
    SoundDefinition soundDefinition;
};
