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

    // Shows the words below the balls as soon as nothing else is being said and no ball hangs there. Words that have to
    // wait for too long are dropped.
    void Say(std::string effect, EffectParameters words);
    void Praise();
    // For words that belong to something else and can't wait. True when they may be said now; all others then wait for
    // that many seconds.
    bool LetSpeak(float seconds);
    vec3 BelowBalls() const;  // the place where words are shown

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
