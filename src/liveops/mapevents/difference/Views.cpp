#include "liveops/mapevents/difference/Views.h"

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "liveops/mapevents/FindTheDifference.h"
#include "map/EventDialog.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "ui/UIButton.h"

void FindTheDifferenceDialog::Describe(Description<FindTheDifferenceDialog>& type) {
    type.Extends<UIView>()
        .Field("dialog", &FindTheDifferenceDialog::dialog)
        .Field("description", &FindTheDifferenceDialog::description);
}

void FindTheDifferenceDialog::ViewLoad(const ViewParameters&) {
    const auto* puzzles = Parameter<std::size_t>(0);
    dialog->GetInstance<EventDialog>()->SetMessage(
        Text::Fill(L::Get(description), {std::to_string(puzzles ? *puzzles : 1)}));
}

void FindTheDifferenceStartView::Describe(Description<FindTheDifferenceStartView>& type) {
    type.Extends<FindTheDifferenceDialog>().Message("StartGame", &FindTheDifferenceStartView::StartGame);
}

void FindTheDifferenceMapButton::Describe(Description<FindTheDifferenceMapButton>& type) {
    type.Extends<SideMapButton>()
        .Field("timerLabel", &FindTheDifferenceMapButton::timerLabel)
        .Message("FindTheDifferenceButtonClicked", &FindTheDifferenceMapButton::FindTheDifferenceButtonClicked);
}

bool FindTheDifferenceMapButton::VisibilityChecker(const std::any&) {
    const auto manager = ManagerRepository::Find<FindTheDifferenceManager>();
    return manager && manager->IsShown();
}

void FindTheDifferenceMapButton::UpdateOncePerSecond() {
    if (const auto manager = ManagerRepository::Find<FindTheDifferenceManager>(); manager && manager->IsShown())
        timerLabel->SetText(L::FormatSecondsAsColumnSeparated(manager->SecondsLeft(), L::Get("Ended")));
}

void FindTheDifferenceMapButton::FindTheDifferenceButtonClicked(UIEvent&) {
    if (const auto manager = ManagerRepository::Find<FindTheDifferenceManager>())
        FiberCtrl::Pool().Run(manager->Invite());
}
