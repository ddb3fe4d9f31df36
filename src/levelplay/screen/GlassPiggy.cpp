#include "levelplay/screen/GlassPiggy.h"

#include <algorithm>
#include <cmath>

#include "engine/app/Time.h"
#include "presentation/SkeletalAnimationExtensions.h"

void GlassPiggy::Describe(Description<GlassPiggy>& type) { type.Extends<Component>().Field("fill", &GlassPiggy::fill); }

void GlassPiggy::Created() {
    const Skeleton* skeleton = Puppet().GetSkeleton();
    if (!skeleton) return;
    for (const auto& slot : skeleton->slots) {
        const std::string& name = slot.data->name;
        if (!name.starts_with("Coin")) continue;
        coins.push_back(name);
        SkeletalAnimationExtensions::TryShowSlot(Puppet(), name, false);
    }
}

void GlassPiggy::Update() {
    constexpr float secondsToFill = 1.1f;
    const auto all = static_cast<float>(coins.size());
    // Rounds up, so that even a single coin in a large bank can be seen.
    const float wanted = std::ceil(std::clamp(fill, 0.0f, 1.0f) * all), step = all * Time::Delta() / secondsToFill;
    const auto before = static_cast<std::size_t>(shown);
    shown += std::clamp(wanted - shown, -step, step);
    const auto now = static_cast<std::size_t>(shown);
    for (std::size_t i = std::min(before, now); i < std::max(before, now); ++i)
        SkeletalAnimationExtensions::TryShowSlot(Puppet(), coins[i], i < now);
}
