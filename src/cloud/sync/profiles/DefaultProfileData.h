#pragma once

#include <string>
#include <vector>

#include "runtime/SingletonAsset.h"

// The names and avatars from which a new profile is drawn.
class DefaultProfileData final : public SingletonAsset<DefaultProfileData> {
public:
    static constexpr std::string_view resourcePath = "DefaultProfileData";
    static void Describe(auto& type) {
        type.template Extends<Asset>()
            .Field("defaultProfileAvatarType", &DefaultProfileData::defaultProfileAvatarType)
            .Field("defaultProfileAvatarIds", &DefaultProfileData::defaultProfileAvatarIds)
            .Field("defaultProfileNames", &DefaultProfileData::defaultProfileNames);
    }

    std::string defaultProfileAvatarType = "game";
    std::vector<std::string> defaultProfileAvatarIds{"portrait"};  // sprites
    std::vector<std::string> defaultProfileNames{"Player"};
};
