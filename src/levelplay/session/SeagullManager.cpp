#include "levelplay/session/SeagullManager.h"

#include "runtime/Random.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr const char* counter = "SeagullManager_Counter";

}  // namespace

int SeagullManager::SpawnSeagullCounter() const { return VantrelPlayerPrefs::GetInt(counter); }
void SeagullManager::MarkCount() { VantrelPlayerPrefs::SetInt(counter, SpawnSeagullCounter() + 1); }
void SeagullManager::ResetCount() { VantrelPlayerPrefs::SetInt(counter, 0); }

SeagullEffect::SetupParameters SeagullManager::GetBackgroundParams() const {
    float distance = GlobalRandom::Range(0.5f, 1.0f);
    if (IsSeagullActive())
        distance = 1 -
                   0.5f * static_cast<float>(SpawnSeagullCounter()) /
                       static_cast<float>(std::max(1, Config()->SpawnIntervalInLevelEnds)) +
                   GlobalRandom::Range(-0.05f, 0.05f);
    return SeagullEffect::AnyBackgroundParameters(distance);
}
