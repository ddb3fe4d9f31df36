/*
 * Decides from the game's version and a configured limit whether the text about removing ads is
 * shown.
 */
#include "shop/ShopConfig.h"

#include "base/Text.h"
#include "platform/VersionName.h"

bool ShopConfig::ShouldShowRemoveAdsText(std::string_view gameVersion) const {
    const auto hasThreeParts = [](std::string_view version) { return Text::Split(version, '.').size() == 3; };
    // Comes before the parsing, so a version such as "1.2" gives false and never reaches
    // VersionName.
    if (!hasThreeParts(MinimumVersionToShowAdRemovalTextIOS) || !hasThreeParts(gameVersion)) return false;
    const VersionName limit(MinimumVersionToShowAdRemovalTextIOS), own(gameVersion);
    return own.majorVersion <= limit.majorVersion && own.minorVersion <= limit.minorVersion &&
           own.patchVersion <= limit.patchVersion;
}
