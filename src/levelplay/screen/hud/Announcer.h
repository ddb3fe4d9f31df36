#pragma once

#include <string>

#include "levelplay/screen/LevelComponent.h"

// Says aloud what matters in a level: praise for a great shot, how many cats it has freed, and that all are safe.
class Announcer final : public LevelComponent {
public:
    static void Describe(Description<Announcer>& type);
    void Praise() const;

protected:
    void LevelBegins() override;

private:
    void CatFreed();
    Routine CountCats();
    void Say(const char* effect, std::string text) const;

    int catsOfThisShot = 0;
    bool hasSaidAllSafe = false;
    Fiber& countingFiber = AddFiber();
};
