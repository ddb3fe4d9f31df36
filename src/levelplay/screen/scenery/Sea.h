#pragma once

#include "levelplay/screen/LevelComponent.h"
#include "runtime/SoundDefinition.h"

// The water below the board. Bubbles that fall into it splash, each a little higher in tone than the last one.
class Sea final : public LevelComponent {
public:
    static void Describe(Description<Sea>& type);

    Handle<SceneObject> surface;  // what ends lower than this has fallen into the water
    SoundDefinition splash;

protected:
    void LevelBegins() override;
};
