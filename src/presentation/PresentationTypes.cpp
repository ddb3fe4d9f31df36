#include "presentation/PresentationTypes.h"

#include "base/TypeRegistry.h"
#include "presentation/AudioButton.h"
#include "presentation/SoundDatabase.h"

void RegisterPresentationTypes() {
    TypeRegistry::Add(MakeTypeModule<SoundDatabase, SoundReference, SoundButton, MusicButton>("presentation"));
}
