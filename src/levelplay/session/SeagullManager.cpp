#include "levelplay/session/SeagullManager.h"

#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr const char* counter = "SeagullManager_Counter";

}  // namespace

int SeagullManager::SpawnSeagullCounter() const { return VantrelPlayerPrefs::GetInt(counter); }
void SeagullManager::MarkCount() { VantrelPlayerPrefs::SetInt(counter, SpawnSeagullCounter() + 1); }
void SeagullManager::ResetCount() { VantrelPlayerPrefs::SetInt(counter, 0); }
