#include "liveops/eventmaps/feature/MapFeatureViews.h"

#include "boot/ManagerRepository.h"
#include "liveops/eventmaps/MapFeature.h"
#include "map/EventDialog.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"

// ---- What can be won

void MapFeatureStartView::Describe(Description<MapFeatureStartView>& type) {
    type.Extends<UIView>()
        .Field("dialog", &MapFeatureStartView::dialog)
        .Field("rewardGrid", &MapFeatureStartView::rewardGrid)
        .Field("reminderButton", &MapFeatureStartView::reminderButton)
        .Message("ContinueClicked", &MapFeatureStartView::ContinueClicked);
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

// ---- Beside the map

void MapFeatureSideButton::Describe(Description<MapFeatureSideButton>& type) {
    type.Extends<SideMapButton>()
        .Field("feature", &MapFeatureSideButton::feature)
        .Field("timerLabel", &MapFeatureSideButton::timerLabel)
        .Message("ButtonClicked", &MapFeatureSideButton::ButtonClicked);
}

std::shared_ptr<MapFeature> MapFeatureSideButton::Feature() const {
    const auto features = ManagerRepository::Find<IFeatureManager>();
    if (!features) return nullptr;
    for (const auto& handler : features->GetAllFeatureHandlers()) {
        if (handler->FeatureType() == feature) return std::dynamic_pointer_cast<MapFeature>(handler);
    }
    return nullptr;
}

bool MapFeatureSideButton::VisibilityChecker(const std::any&) {
    const auto event = Feature();
    return event && event->IsShown();
}

void MapFeatureSideButton::UpdateOncePerSecond() {
    if (VisibilityChecker({})) timerLabel->SetText(Feature()->TimeLeftAsText());
}

void MapFeatureSideButton::ButtonClicked(UIEvent&) {
    if (VisibilityChecker({})) FiberCtrl::Pool().Run(ToldNews() ? Feature()->Invite(false) : Feature()->OpenMap());
}
