#include "game/GameTypes.h"

#include "engine/EngineTypes.h"
#include "ui/UiTypes.h"

void RegisterGameTypes() {
    RegisterEngineTypes();
    RegisterUiTypes();
}
