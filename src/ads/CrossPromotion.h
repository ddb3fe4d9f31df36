// The maker's other games: a hub on the map shows them, and advertisements for them come from a server of our own.
// Without its address (AD_SERVER_URL) nothing in the game speaks of them.
#pragma once

#include "engine/render/Texture.h"

// What promotions ask of the game that they run in.
class IUserProgressProvider {
public:
    virtual ~IUserProgressProvider() = default;
    virtual int GetUserProgress() const = 0;  // the number of the farthest level that is open
};
class ICrossPromotionAdAvailabilityProvider {
public:
    virtual ~ICrossPromotionAdAvailabilityProvider() = default;
    virtual bool AreCrossPromotionAdsEnabled() const { return true; }
};

// Another game of ours, as the hub on the map shows it.
class IHubGame {
public:
    virtual ~IHubGame() = default;
    virtual std::string GetGameTitle() const = 0;
    // Transparent until it has been read. The small one is for where it is no larger than a thumb.
    virtual std::shared_ptr<Texture> GetIconTexture() const = 0;
    virtual std::shared_ptr<Texture> GetSmallIconTexture() const = 0;
    virtual void SendToStoreOrLaunchGame() = 0;
};
class IHubGames {
public:
    virtual ~IHubGames() = default;
    virtual std::vector<std::shared_ptr<IHubGame>> GetAllCachedHubGames() const { return {}; }  // whose icons are here
};
