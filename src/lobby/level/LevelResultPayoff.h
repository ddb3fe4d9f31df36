#pragma once

#include <string>
#include <vector>

#include "engine/skeleton/SkeletalAnimation.h"
#include "platform/ConfigProvider.h"

// Which celebrations there are for each number of stars: templates in Resources/LevelResultPayoffs.
struct LevelResultPayoffConfig {
    std::vector<std::string> Payoffs1Star{"1StarPayoff"}, Payoffs2Star{"2StarPayoff"}, Payoffs3Star{"3StarPayoff"};
    static void Describe(auto& type) {
        type.With(ConfigProvider{"LevelResultPayoffConfig"})
            .Json("Payoffs1Star", &LevelResultPayoffConfig::Payoffs1Star)
            .Json("Payoffs2Star", &LevelResultPayoffConfig::Payoffs2Star)
            .Json("Payoffs3Star", &LevelResultPayoffConfig::Payoffs3Star);
    }
};

// Shows the celebration after a level. None comes twice before all of its kind have been seen.
class LevelResultPayoff final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    void LoadPayoff(int stars);
    SkeletalAnimation* GetSkeleton() const;  // null when nothing could be loaded
    void PlayPayoffAnimationSFX() const;

private:
    bool Load(const std::string& id);

    Handle<SceneObject> loadedPayoff;
    std::string currentId;
};
