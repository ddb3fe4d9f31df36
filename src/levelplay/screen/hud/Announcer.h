#pragma once

#include <string>

#include "levelplay/screen/LevelComponent.h"
#include "presentation/SpawnedEffect.h"

// Says aloud what matters in a level: its goal as it begins, praise for a great shot, and that all cats are safe.
class Announcer final : public LevelComponent {
public:
    static void Describe(Description<Announcer>& type);
    void TellGoal();  // until the player aims, at the latest
    void HideGoal();
    void Praise() const;

protected:
    void LevelBegins() override;

private:
    SpawnedEffect* Say(const char* effect, std::string text) const;

    Handle<SpawnedEffect> ribbon;
};
