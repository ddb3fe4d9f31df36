/*
 * Registers one button with a button area system and lets a second area come and go, to show where
 * the button moves. ViewWillAppear builds the system, and SecondPlaceClicked then works on the
 * model kept from it.
 */
#include "game/samples/ButtonAreaGallery.h"

#include "boot/ManagerRepository.h"
#include "presentation/ButtonAreaSystemBuilder.h"
#include "ui/UIViewManager.h"

void ButtonAreaGallery::Describe(Description<ButtonAreaGallery>& type) {
    type.Extends<UIView>()
        .Field("button", &ButtonAreaGallery::button)
        .Field("secondPlace", &ButtonAreaGallery::secondPlace)
        .Field("taps", &ButtonAreaGallery::taps)
        .Message("SecondPlaceClicked", &ButtonAreaGallery::SecondPlaceClicked);
}

void ButtonAreaGallery::ViewWillAppear() {
    // Without a configuration no system is built, and the empty model makes SecondPlaceClicked do
    // nothing.
    if (!ManagerRepository::Has<IConfigurationManager>()) return;
    FullScreenManager fullScreens(nullptr);
    controller = std::make_shared<UIController>(UIViewManager::Instance(), fullScreens);
    system = ButtonAreaSystemBuilder({controller, ManagerRepository::Get<IConfigurationManager>()}).Build();
    // The callback counts in the view itself, so the number goes on when the button changes its
    // place.
    system.model->RegisterButton(ButtonAreaCategory::Features, button->Need<ButtonAreaButton>(),
                                 {.clicked = [this] { taps->SetText(std::to_string(++tapCount)); }});
    // Raised by hand for this view, and last, when the system is built and the button is
    // registered.
    controller->ViewCreated.Raise(*this);
}

// Comes and goes, as a view with such a place would.
void ButtonAreaGallery::SecondPlaceClicked() {
    if (!system.model) return;
    auto& area = *secondPlace->GetInTree<ButtonArea>(true);
    // Read before anything changes: a hidden place is pushed and then shown, a visible one is
    // popped and then hidden. Model and scene thus switch together, and both calls get the same
    // area.
    const bool comes = !secondPlace->IsActiveSelf();
    if (comes)
        system.model->PushArea(area);
    else
        system.model->PopArea(area);
    secondPlace->SetActive(comes);
}
