#pragma once

#include <optional>

#include "analytics/Analytics.h"
#include "platform/ApplicationExit.h"
#include "platform/LegalPages.h"
#include "platform/SystemInfo.h"
#include "privacy/AgeInfoManager.h"
#include "privacy/PlayerConsents.h"
#include "runtime/Routine.h"

class IConfigurationManager;

class AgeInfoManager final : public IAgeInfoManager,
                             public IPlayerConsent,
                             public std::enable_shared_from_this<AgeInfoManager> {
public:
    AgeInfoManager(std::shared_ptr<IConfigurationManager> configuration, std::shared_ptr<LegalPages> pages,
                   std::shared_ptr<ISystemInfo> systemInfo, std::shared_ptr<IAnalytics> analytics,
                   std::shared_ptr<ApplicationExit> exit)
        : pages(std::move(pages)),
          exit(std::move(exit)),
          configuration(std::move(configuration)),
          systemInfo(std::move(systemInfo)),
          analytics(std::move(analytics)) {}

    int GetPriority() const override { return 1; }
    bool ShouldShow() const override;
    Routine Show() override;

    bool DoesCountryRequireAgeInput() const;
    int GetAgeThreshold() const;  // 0 where the age doesn't matter

    // For the views.
    const std::shared_ptr<LegalPages> pages;
    const std::shared_ptr<ApplicationExit> exit;

private:
    // The first requirement for the country that the device is set to.
    std::optional<CountryConsentRequirement> GetCountryConsentRequirement() const;

    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<ISystemInfo> systemInfo;
    std::shared_ptr<IAnalytics> analytics;
};
