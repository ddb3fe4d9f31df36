#include "privacy/PlayerConsents.h"

#include <algorithm>
#include <vector>

#include "boot/BuilderOf.h"
#include "platform/MapPopup.h"
#include "privacy/PlayerConsentSystemBuilder.h"

namespace {

class PlayerConsents final : public IPlayerConsentRegistry,
                             public IPlayerConsentsPresenter,
                             public std::enable_shared_from_this<PlayerConsents> {
public:
    void AddConsent(std::shared_ptr<IPlayerConsent> consent) override {
        consents.push_back(std::move(consent));
        std::ranges::stable_sort(consents, std::greater(), &IPlayerConsent::GetPriority);
    }

    bool IsAnythingPending() const override { return std::ranges::any_of(consents, &IPlayerConsent::ShouldShow); }

    Routine Show() override {
        for (const auto& consent : consents) {
            if (consent->ShouldShow()) co_yield consent->Show();
        }
    }

private:
    std::vector<std::shared_ptr<IPlayerConsent>> consents;
};

}  // namespace

// If nothing is pending, no popup is added, because it would take the place of another one.
std::shared_ptr<IMapPopup> MakePlayerConsentPopup(const std::shared_ptr<IPlayerConsentsPresenter>& presenter) {
    return std::make_shared<MapPopup>("PlayerConsentPopup", [=](int, MapPopupFlow& flow) {
        if (presenter->IsAnythingPending()) flow.AddPopup(presenter->Show());
    });
}

PlayerConsentSystem PlayerConsentSystemBuilder::Build() {
    const auto consents = std::make_shared<PlayerConsents>();
    return {consents, consents};
}
template BuilderInfo BuilderOf<PlayerConsentSystemBuilder>();
