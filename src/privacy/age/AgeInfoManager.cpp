#include "privacy/age/AgeInfoManager.h"

#include <algorithm>

#include "analytics/BasicEvent.h"
#include "boot/BuilderOf.h"
#include "privacy/AgeInfoManagerSystemBuilder.h"
#include "privacy/age/ConsentViews.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/UIViewManager.h"

namespace {

constexpr std::string_view storedConsent = "age_info_collected";

struct UserConsentEvent : BasicEvent {
    std::string viewName;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"userConsent"});
        type.Parameter("ViewName", &UserConsentEvent::viewName);
    }
};

}  // namespace

std::optional<CountryConsentRequirement> AgeInfoManager::GetCountryConsentRequirement() const {
    const auto config = configuration->GetConfig<AgeInfoConfig>();
    const auto& countries = config->CountryFilter.CountryConsentRequirements;
    const auto found =
        std::ranges::find(countries, systemInfo->GetLocaleCountryCode(), &CountryConsentRequirement::CountryCode);
    return found == countries.end() ? std::nullopt : std::optional(*found);
}

bool AgeInfoManager::DoesCountryRequireAgeInput() const {
    const auto requirement = GetCountryConsentRequirement();
    return requirement && requirement->RequireAge;
}
int AgeInfoManager::GetAgeThreshold() const {
    const auto requirement = GetCountryConsentRequirement();
    return requirement && requirement->RequireAge ? requirement->AgeThreshold : 0;
}

bool AgeInfoManager::ShouldShow() const {
    return configuration->GetConfig<AgeInfoConfig>()->IsActive && !VantrelPlayerPrefs::GetBool(storedConsent) &&
           GetCountryConsentRequirement();
}

// Asks until the player has answered. If something else closes the dialog, or the law has come to require more than it
// has asked, he is asked again.
Routine AgeInfoManager::Show() {
    while (ShouldShow()) {
        const TypeInfo& view = DoesCountryRequireAgeInput() ? TypeOf<AgeInfoView>() : TypeOf<UserConsentView>();
        const UIViewState shown = UIViewManager::Instance().ShowView(view, {shared_from_this()});
        onConsentViewShown.Raise();
        co_yield shown.WaitForClose();
        const auto* answer = std::any_cast<UserConsentView::Accepted>(&shown.ClosingResult());
        if (answer && answer->age >= GetAgeThreshold()) {
            VantrelPlayerPrefs::SetBool(storedConsent, true);
            UserConsentEvent event;
            event.viewName = view.name;
            analytics->LogEvent(event);
            onConsentViewClosed.Raise();
            co_return;
        }
        co_yield NextFrame{};
    }
}

AgeInfoManagerSystem AgeInfoManagerSystemBuilder::Build() {
    const auto& [analytics, configuration, constants, systemInfo, exit, consents] = needed;
    const auto pages = std::make_shared<LegalPages>(configuration, *constants);
    const auto manager = std::make_shared<AgeInfoManager>(configuration, pages, systemInfo, analytics, exit);
    consents->AddConsent(manager);
    return {manager, pages};
}
template BuilderInfo BuilderOf<AgeInfoManagerSystemBuilder>();
