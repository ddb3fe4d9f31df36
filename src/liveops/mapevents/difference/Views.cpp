#include "liveops/mapevents/difference/Views.h"

#include "base/Text.h"
#include "liveops/mapevents/FindTheDifference.h"
#include "map/EventDialog.h"
#include "platform/L.h"

void FindTheDifferenceDialog::Describe(Description<FindTheDifferenceDialog>& type) {
    type.Extends<UIView>()
        .Field("dialog", &FindTheDifferenceDialog::dialog)
        .Field("prize", &FindTheDifferenceDialog::prize)
        .Field("description", &FindTheDifferenceDialog::description);
}

void FindTheDifferenceDialog::ViewLoad(const ViewParameters&) {
    const auto game = NeedParameter<std::shared_ptr<const FindTheDifferenceMetaData>>(0);
    dialog->GetInstance<EventDialog>()->SetMessage(
        Text::Fill(L::Get(description), {std::to_string(game->Puzzles.size())}));
    prize->InitializeToFit(game->Rewards);
}

void FindTheDifferenceStartView::Describe(Description<FindTheDifferenceStartView>& type) {
    type.Extends<FindTheDifferenceDialog>().Message("StartGame", &UIView::CloseWith<1>);
}
