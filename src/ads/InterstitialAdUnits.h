#pragma once

// Which place at the advertising network interstitials are asked for.
class IAdUnitIDsProvider {
public:
    virtual ~IAdUnitIDsProvider() = default;
    virtual std::string GetAdUnitId() const = 0;
};

// Whether the test of different games leaves the player his interstitials.
class IInterstitialAvailabilityProvider {
public:
    virtual ~IInterstitialAvailabilityProvider() = default;
    virtual bool AreInterstitialsEnabled() const = 0;
};

struct InterstitialsAbTestMetaData {
    bool areInterstitialsEnabled = false;
    std::string androidAdUnitId, iosAdUnitId, kindleAdUnitId;  // all are part of the test's identity
    static void Describe(auto& type) {
        type.Json("AreInterstitialsEnabled", &InterstitialsAbTestMetaData::areInterstitialsEnabled)
            .Json("AndroidAdUnitID", &InterstitialsAbTestMetaData::androidAdUnitId);
        type.Json("IosAdUnitID", &InterstitialsAbTestMetaData::iosAdUnitId)
            .Json("KindleAdUnitID", &InterstitialsAbTestMetaData::kindleAdUnitId);
    }
};
