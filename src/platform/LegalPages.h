// What players agree to: where they can read it, and in which countries they are asked for it first.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "boot/ConstantsProvider.h"
#include "platform/ConfigProvider.h"
#include "platform/Configuration.h"
#include "runtime/UrlHelper.h"

struct CountryConsentRequirement {
    std::string CountryCode;  // as the device tells it: "DE"
    bool RequireAge = false;
    int AgeThreshold = 0;

    static void Describe(auto& type) {
        type.Json("CountryCode", &CountryConsentRequirement::CountryCode)
            .Json("RequireAge", &CountryConsentRequirement::RequireAge)
            .Json("AgeThreshold", &CountryConsentRequirement::AgeThreshold);
    }
};

struct CountryCodeContainer {
    std::vector<CountryConsentRequirement> CountryConsentRequirements;
    static void Describe(auto& type) {
        type.Json("CountryConsentRequirements", &CountryCodeContainer::CountryConsentRequirements);
    }
};

struct AgeInfoConfig {
    bool IsActive = false;
    CountryCodeContainer CountryFilter;
    std::string TermsOfServiceURL, PrivacyPolicyURL;  // in place of the game's own pages

    static void Describe(auto& type) {
        type.With(ConfigProvider{"AgeInfoConfig"})
            .Json("isActive", &AgeInfoConfig::IsActive)
            .Json("countryFilter", &AgeInfoConfig::CountryFilter);
        type.Json("termsOfServiceURL", &AgeInfoConfig::TermsOfServiceURL)
            .Json("privacyPolicyURL", &AgeInfoConfig::PrivacyPolicyURL);
    }
};

// The addresses of both pages. An address is empty when there is none or it isn't one of the web, and no button leads
// to it then.
class LegalPages {
public:
    LegalPages(std::shared_ptr<IConfigurationManager> configuration, const IConstantsProvider& constants)
        : configuration(std::move(configuration)), site(constants.GetConstantValue("LEGAL_SITE")) {}

    std::string Terms() const { return Choose(Config().TermsOfServiceURL, "/legal/tos.html"); }
    std::string Privacy() const { return Choose(Config().PrivacyPolicyURL, "/legal/privacy.html"); }

private:
    const AgeInfoConfig& Config() const { return *configuration->GetConfig<AgeInfoConfig>(); }
    std::string Choose(const std::string& configured, const char* path) const {
        const std::string page = !configured.empty() ? configured : site.empty() ? "" : site + path;
        return URLHelper::IsWebAddress(page) ? page : "";
    }

    std::shared_ptr<IConfigurationManager> configuration;
    std::string site;
};
