#include "lobby/level/LevelResultPayoff.h"

#include <algorithm>
#include <array>

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "engine/scene/SceneObject.h"
#include "platform/Configuration.h"
#include "presentation/SoundDatabase.h"
#include "runtime/Random.h"

namespace {

// The celebrations that were seen since the program started, for 1, 2 and 3 stars.
std::array<std::vector<std::string>, 3> seenPayoffs;

}  // namespace

void LevelResultPayoff::LoadPayoff(int stars) {
    const auto config = ManagerRepository::Has<IConfigurationManager>()
                            ? ManagerRepository::Get<IConfigurationManager>()->GetConfig<LevelResultPayoffConfig>()
                            : std::make_shared<const LevelResultPayoffConfig>();
    const auto& ids = stars == 2 ? config->Payoffs2Star : stars == 3 ? config->Payoffs3Star : config->Payoffs1Star;
    auto& seen = seenPayoffs[stars == 2 || stars == 3 ? static_cast<std::size_t>(stars - 1) : 0];
    if (ids.size() == 1) {
        Load(ids.front());
        return;
    }
    const auto isSeen = [&](const std::string& id) { return std::ranges::find(seen, id) != seen.end(); };
    const auto start =
        static_cast<std::size_t>(ids.empty() ? 0 : GlobalRandom::Range(0, static_cast<int>(ids.size()) - 1));
    for (std::size_t tries = 0; tries < ids.size(); ++tries) {
        if (std::ranges::all_of(ids, isSeen)) seen.clear();
        std::size_t next = start;
        while (isSeen(ids[next % ids.size()])) ++next;
        const std::string& id = seen.emplace_back(ids[next % ids.size()]);
        if (Load(id)) break;
    }
    if (std::ranges::all_of(ids, isSeen)) seen.clear();
}

bool LevelResultPayoff::Load(const std::string& id) {
    currentId = id;
    if (loadedPayoff) loadedPayoff->Destroy();
    loadedPayoff = nullptr;
    const SceneObject* original = Resources::LoadTemplate("LevelResultPayoffs/" + id);
    if (!original) return false;
    loadedPayoff = &SceneObject::Clone(*original, &Owner());
    loadedPayoff->SetLayerOfTree(Owner().Layer());
    loadedPayoff->SetLocalPosition(vec3(0));
    return true;
}

SkeletalAnimation* LevelResultPayoff::GetSkeleton() const {
    if (!loadedPayoff) return nullptr;
    const auto skeletons = loadedPayoff->GetAllInTree<SkeletalAnimation>();
    return skeletons.empty() ? nullptr : skeletons.front();
}

void LevelResultPayoff::PlayPayoffAnimationSFX() const {
    SoundDatabase& sounds = SoundDatabase::Instance();
    if (currentId == "1StarPayoff") sounds.payoffAnimation1.Play();
    if (currentId == "2StarPayoff") sounds.payoffAnimation2.Play();
    if (currentId == "3StarPayoff") sounds.payoffAnimation3.Play();
}
