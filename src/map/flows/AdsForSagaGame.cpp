#include "map/AdsForSagaGameSystemBuilder.h"

#include "boot/BuilderOf.h"
#include "inventory/IInventoryManager.h"
#include "map/MainMapFlow.h"

namespace {

struct InterstitialPlacementRunnable final : IPlacementRunnableNoBreak {
    explicit InterstitialPlacementRunnable(std::shared_ptr<IInterstitialPresenter> interstitials)
        : interstitials(std::move(interstitials)) {}
    std::string ID() const override { return "Interstitial"; }
    Routine Run(std::shared_ptr<IPlacementViewMediator>) override { return interstitials->ShowInterstitial(); }
    std::shared_ptr<IInterstitialPresenter> interstitials;
};

}  // namespace

AdsForSagaGameSystem AdsForSagaGameSystemBuilder::Build() {
    const auto& [screens, interstitials, videos, placements] = needed;
    // Nothing can be fetched during a level, so both are requested when the map is about to come.
    screens->preChange.Register([interstitials, videos](const std::shared_ptr<ChangeInfo>& change) {
        if (std::dynamic_pointer_cast<MainMapFlow>(change->nextOwner)) {
            interstitials->RequestInterstitial();
            videos->RequestVideo();
        }
        return Routine();
    });
    placements->RegisterRunnable(std::make_shared<InterstitialPlacementRunnable>(interstitials),
                                 PlacementIdentifier::PreAnimateAvatar, PlacementBehavior::Unskippable);
    return {};
}
template BuilderInfo BuilderOf<AdsForSagaGameSystemBuilder>();
