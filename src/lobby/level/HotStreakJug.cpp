#include "lobby/level/HotStreakJug.h"

#include <algorithm>

#include "boot/ManagerRepository.h"
#include "engine/scene/SceneObject.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "lobby/IHotStreak.h"

void HotStreakJug::Enabled() {
    const auto streak = ManagerRepository::Find<IHotStreak>();
    const int wins = streak ? std::min(streak->Progress(), streak->MaxWins()) : 0;
    Owner().Need<SkeletalAnimation>().PlayAnimation(0, wins < 1 ? "Smoke" : "Jug_Filling_" + std::to_string(wins),
                                                    false);
}
