#include "liveops/mapevents/difference/Views.h"

#include "base/Text.h"
#include "map/EventDialog.h"
#include "platform/L.h"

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
