#include "liveops/eventmaps/feature/MapFeatureViews.h"

#include "map/EventDialog.h"
#include "platform/L.h"

void MapFeatureStartView::Describe(Description<MapFeatureStartView>& type) {
    type.Extends<UIView>()
        .Field("dialog", &MapFeatureStartView::dialog)
        .Field("rewardGrid", &MapFeatureStartView::rewardGrid)
        .Field("reminderButton", &MapFeatureStartView::reminderButton)
        .Message("ContinueClicked", &UIView::CloseWith<1>);
}

void MapFeatureStartView::ViewLoad(const ViewParameters&) {
    const Input* input = Parameter<Input>(0);
    if (!input) return;
    rewardGrid->InitializeInRows(input->rewards);
    timeLeft = input->timeLeft;
    if (input->isReminder && !reminderButton.empty())
        dialog->GetInstance<EventDialog>()->SetButtonTitle(L::Get(reminderButton));
}

void MapFeatureStartView::Update() {
    if (timeLeft) dialog->GetInstance<EventDialog>()->SetTimeLeft(timeLeft());
}
