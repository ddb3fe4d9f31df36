#include "liveops/offers/SpecialOffers.h"

#include "base/Lists.h"
#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "liveops/offers/SpecialOffersSystemBuilder.h"
#include "liveops/offers/special/SpecialOfferFlow.h"
#include "liveops/offers/special/SpecialOfferSideMapButton.h"
#include "platform/MapPopup.h"

namespace {

// ---- By itself, on the map or at a placement

std::shared_ptr<IMapPopup> MakeSpecialOfferPopup(std::string_view name, FlowStartedReason reason,
                                                 const std::shared_ptr<SpecialOfferPopupController>& controller) {
    return std::make_shared<MapPopup>(name, [=](int, MapPopupFlow& flow) {
        Routine popup = controller->Run(&UIViewManager::Instance(), reason);
        if (controller->HasBought()) return flow.AddOwned(std::move(popup));
        const auto offer = controller->GetOffer();
        const auto begin = [=] { return controller->BeginUnseen(); };
        if (!offer)
            flow.AddSilentAction(begin);  // also ends offers whose time is over
        else if (offer->GetLastShowingTimeStamp() > 0)
            flow.AddAdvert(std::move(popup), begin);
        else
            flow.AddInvitation(std::move(popup), begin);
    });
}

class SpecialOffersPlacementRunnable final : public IPlacementRunnableNoBreak {
public:
    SpecialOffersPlacementRunnable(std::shared_ptr<SpecialOfferPopupController> controller,
                                   std::shared_ptr<MapNews> news)
        : controller(std::move(controller)), news(std::move(news)) {}
    std::string ID() const override { return "AvailableSpecialOffers"; }
    Routine Run(std::shared_ptr<IPlacementViewMediator> views) override {
        const bool invites = !controller->HasBought() && controller->GetOffer();
        if (!invites || news->TryInvite("SpecialOfferSideButton")) return Show(controller, std::move(views));
        controller->BeginUnseen();
        return {};
    }

private:
    static Routine Show(std::shared_ptr<SpecialOfferPopupController> controller,
                        std::shared_ptr<IPlacementViewMediator> views) {
        co_yield controller->Run(views.get(), FlowStartedReason::AutomaticPlacement);
    }
    std::shared_ptr<SpecialOfferPopupController> controller;
    std::shared_ptr<MapNews> news;
};

// ---- When the player asks for it

class SpecialOfferButtonController final : public ISideMapButtonController {
public:
    // Without an offer, the button is that of the first one that begins while the map is there.
    SpecialOfferButtonController(std::optional<SpecialOffer> given, std::shared_ptr<SpecialOfferFlow> flow,
                                 std::function<std::optional<SpecialOffer>()> findNew)
        : flow(std::move(flow)), findNew(std::move(findNew)) {
        button = &Resources::Clone("SpecialOffers/SpecialOfferSideButton").Need<SpecialOfferSideMapButton>();
        if (given) Take(std::move(*given));
        clicked = button->Clicked.Subscribe([this] {
            if (offer && offer->HasTimeLeft() && fiber->IsTerminated())
                fiber->Start(this->flow->Run(&UIViewManager::Instance(), *offer, FlowStartedReason::UserClick));
        });
    }
    bool VisibilityChecker(const std::any&) override {
        if (!offer) {
            if (auto begun = findNew()) Take(std::move(*begun));
        }
        if (!offer || !offer->HasTimeLeft() || !offer->IsValid()) return false;
        button->SetTimeLeft(offer->GetTimeLeft());
        return true;
    }
    SideMapButton& GetSideMapButtonInstance() override { return *button; }

private:
    void Take(SpecialOffer taken) {
        button->SetTexture(taken.LoadSideMapButtonTexture());
        offer = std::move(taken);
    }

    std::optional<SpecialOffer> offer;
    std::shared_ptr<SpecialOfferFlow> flow;
    std::function<std::optional<SpecialOffer>()> findNew;
    Handle<SpecialOfferSideMapButton> button;
    Subscription clicked;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

class SpecialOfferButtonControllerFactory final : public ISideMapButtonControllerProvider {
public:
    SpecialOfferButtonControllerFactory(std::shared_ptr<AvailableSpecialOffers> offers,
                                        std::shared_ptr<SpecialOfferFlow> flow)
        : offers(std::move(offers)), flow(std::move(flow)) {}
    std::vector<std::shared_ptr<ISideMapButtonController>> CreateButtonControllers() override {
        // All offers get a controller, because those for money become valid only when the store has told its prices,
        // which may be later.
        std::vector<std::shared_ptr<ISideMapButtonController>> controllers;
        std::vector<std::string> known;
        for (const SpecialOffer& offer : offers->GetAllOffers()) {
            known.push_back(offer.FeatureInstanceId());
            controllers.push_back(std::make_shared<SpecialOfferButtonController>(offer, flow, nullptr));
        }
        // The schedule may also come, and an offer begin, after the map.
        const auto findNew = [offers = offers, known]() -> std::optional<SpecialOffer> {
            for (const SpecialOffer& offer : offers->GetValidOffers())
                if (offer.HasTimeLeft() && !Contains(known, offer.FeatureInstanceId())) return offer;
            return {};
        };
        controllers.push_back(std::make_shared<SpecialOfferButtonController>(std::nullopt, flow, findNew));
        return controllers;
    }

private:
    std::shared_ptr<AvailableSpecialOffers> offers;
    std::shared_ptr<SpecialOfferFlow> flow;
};

}  // namespace

void SpecialOfferSideMapButton::Describe(Description<SpecialOfferSideMapButton>& type) {
    type.Extends<SideMapButton>()
        .Field("textureQuad", &SpecialOfferSideMapButton::textureQuad)
        .Field("ownPicture", &SpecialOfferSideMapButton::ownPicture)
        .Field("timer", &SpecialOfferSideMapButton::timer);
}
void SpecialOfferSideMapButton::SetTexture(std::shared_ptr<Texture> texture) {
    textureQuad->Owner().SetActive(texture != nullptr);
    ownPicture->SetActive(!texture);
    if (texture) textureQuad->SetTexture(std::move(texture));
}

SpecialOffersSystem SpecialOffersSystemBuilder::Build() {
    const auto& [features, products, shop, gameItems, configuration, analytics, levels, popups, sideButtons, placements,
                 inventory, news, boosters] = needed;
    const auto handler = std::make_shared<SpecialOffersHandler>(features, configuration);
    const auto reports = std::make_shared<SpecialOfferReports>(analytics, features, handler);
    const auto coolDown = std::make_shared<SpecialOffersGlobalCoolDown>(features, handler, configuration);
    const auto activation = std::make_shared<OfferActivation>(features, handler, reports);
    const auto flow = std::make_shared<SpecialOfferFlow>(features, shop, coolDown, activation, reports);
    const auto offers = std::make_shared<AvailableSpecialOffers>(features, handler, products);
    const auto controller = std::make_shared<SpecialOfferPopupController>(
        flow, std::make_shared<SpecialOfferSelector>(offers, coolDown, reports, levels, boosters, configuration));

    features->RegisterFeatureHandler(handler);
    gameItems->RegisterSupportedGameItems(
        std::make_shared<SpecialOffersSupportedGameItems>(features, handler, products, inventory));
    sideButtons->Register(std::make_shared<SpecialOfferButtonControllerFactory>(offers, flow));
    popups->RegisterPopupObject(MakeSpecialOfferPopup("SpecialOfferStartSessionPopup",
                                                      FlowStartedReason::AutomaticStartSessionPopup, controller));
    popups->RegisterPopupObject(
        MakeSpecialOfferPopup("SpecialOfferNewOfferPopup", FlowStartedReason::AutomaticNewOfferPopup, controller));
    placements->RegisterRunnable(std::make_shared<SpecialOffersPlacementRunnable>(controller, news));
    return {std::make_shared<SpecialOffers>(SpecialOffers{offers, activation, controller})};
}
template BuilderInfo BuilderOf<SpecialOffersSystemBuilder>();

ConsoleCommand SpecialOffers::DeactivateAllOffers() {
    return {"SpecialOffers", "DeactivateAllOffers", "DeactivateAllOffers.", [](std::span<const std::string>) {
                const auto system = ManagerRepository::Get<SpecialOffers>();
                for (const SpecialOffer& offer : system->availableOffers->GetAllOffers()) {
                    Log::Info("Deactivate {}", offer.FeatureInstanceId());
                    system->activation->DeactivateOffer(offer.FeatureInstanceId(), DeactivationReason::Debug);
                }
            }};
}
