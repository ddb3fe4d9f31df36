#include "game/GameTypes.h"

#include "engine/EngineTypes.h"
#include "presentation/PresentationTypes.h"
#include "ui/UiTypes.h"

void RegisterGameTypes() {
    RegisterEngineTypes();
    RegisterUiTypes();
    RegisterPresentationTypes();
}
