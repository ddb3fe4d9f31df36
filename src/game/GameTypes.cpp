#include "game/GameTypes.h"

#include "cloud/sync/CloudTypes.h"
#include "engine/EngineTypes.h"
#include "presentation/PresentationTypes.h"
#include "ui/UiTypes.h"

void RegisterGameTypes() {
    RegisterEngineTypes();
    RegisterUiTypes();
    RegisterPresentationTypes();
    RegisterCloudTypes();
}
