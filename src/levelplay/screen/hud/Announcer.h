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

    // Below the balls, as soon as nobody speaks and none hangs there. What has to wait for long isn't said any more: by
    // then the player does something else.
    void Say(std::string effect, EffectParameters words);
    void Praise();
    // For words that come with something else, at once or never: whether they may, and then all others wait for them.
    bool LetSpeak(float seconds);
    vec3 BelowBalls() const;  // where words stand

protected:
    void LevelBegins() override;
    void Update() override;

private:
    struct Line {
        std::string effect;
        EffectParameters words;
        double since;
    };
    bool IsSpeaking() const;
    void SayNext();
    void Speak(const Line& line, vec3 place);
    void Hush();
    bool IsFree(vec3 place) const;
    void CatFreed();
    Routine CountCats();

    Handle<SceneObject> panningRoot;
    std::deque<Line> lines;
    double othersSpeakUntil = 0;
    Handle<SpawnedEffect> speaker;
    bool isSpeaking = false, hasSaidAllSafe = false;
    int catsOfThisShot = 0;
    Fiber& countingFiber = AddFiber();
};
