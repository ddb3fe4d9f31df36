#include "presentation/PresentationTypes.h"

#include "base/TypeRegistry.h"
#include "presentation/SoundDatabase.h"

void RegisterPresentationTypes() { TypeRegistry::Add(MakeTypeModule<SoundDatabase, SoundReference>("presentation")); }
