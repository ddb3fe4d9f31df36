// Full-screen advertisements that the game shows by itself, between two screens.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/DateTime.h"
#include "runtime/Routine.h"

struct InterstitialCompletedParameters {
    bool didForceClose = false;
};

class IInterstitialProvider {
public:
    virtual ~IInterstitialProvider() = default;
    virtual int Priority() const = 0;                       // the highest is asked first
    virtual std::string AdProviderDisplayName() const = 0;  // for analytics
    virtual bool IsInterstitialAvailable() const = 0;       // loaded, can be shown at once
    virtual void RequestInterstitial() = 0;                 // each time the map is about to appear
    // Tells when it is seen and when the player has closed it, each once, before the routine ends.
    virtual Routine ShowInterstitial(std::function<void()> interstitialStarted,
                                     std::function<void(InterstitialCompletedParameters)> interstitialCompleted) = 0;
};

// What this device remembers of them.
struct InterstitialProviderManagerData {
    DateTime lastInterstitialShown;  // UTC; the earliest date before the first one
    int totalInterstitialsShown = 0;
    static void Describe(auto& type) {
        type.Json("LastInterstitialShown", &InterstitialProviderManagerData::lastInterstitialShown)
            .Json("TotalInterstitialsShown", &InterstitialProviderManagerData::totalInterstitialsShown);
    }
};

class IInterstitialRequirement {
public:
    virtual ~IInterstitialRequirement() = default;
    virtual bool RequirementIsMet(const InterstitialProviderManagerData& data) const = 0;
};

class IInterstitialPresenter {
public:
    virtual ~IInterstitialPresenter() = default;
    // All join while the game boots, and stay.
    virtual void Register(std::shared_ptr<IInterstitialProvider> provider) = 0;  // each once
    virtual void RegisterRequirement(std::shared_ptr<IInterstitialRequirement> requirement) = 0;

    virtual bool IsInterstitialAvailable() const = 0;  // somebody has one, whether or not it may be shown
    virtual void RequestInterstitial() = 0;
    virtual Routine ShowInterstitial() = 0;  // one, if all requirements are met and somebody has one
    virtual int TotalInterstitialsShown() const = 0;
};
