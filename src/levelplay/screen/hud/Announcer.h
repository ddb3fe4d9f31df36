#pragma once

#include <deque>
#include <string>

#include "levelplay/screen/LevelComponent.h"
#include "presentation/SpawnedEffect.h"

// Says aloud what matters in a level, one thing after the other: praise for a great shot, how many cats it has freed,
// that all are safe, and what other parts of the screen have to say.
class Announcer final : public LevelComponent {
public:
    static void Describe(Description<Announcer>& type);

    // As soon as nobody speaks. What has to wait for long isn't said any more: by then the player does something else.
    void Say(std::string effect, vec3 place, EffectParameters words);
    void Praise();
    // For words that come with something else, at once or never: whether they may, and then all others wait for them.
    bool LetSpeak(float seconds);

protected:
    void LevelBegins() override;
    void Update() override;

private:
    struct Line {
        std::string effect;
        vec3 place;
        EffectParameters words;
        float since;
    };
    bool IsSpeaking() const;
    void SayNext();
    vec3 BelowBalls() const;
    void CatFreed();
    Routine CountCats();

    Handle<SceneObject> panningRoot;
    std::deque<Line> lines;
    float othersSpeakUntil = 0;
    bool isSpeaking = false, hasSaidAllSafe = false;
    int catsOfThisShot = 0;
    Fiber& countingFiber = AddFiber();
};
