#include "liveops/eventmaps/EventMapTypes.h"

#include "base/TypeRegistry.h"
#include "liveops/eventmaps/DailyQuest.h"

// Each event adds a module of its own.
void RegisterEventMapTypes() {
    TypeRegistry::Add(MakeTypeModule<DailyQuest::PersistableState, DailyQuest::PublicState>("daily quest"));
}
