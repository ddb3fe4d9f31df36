#include "game/samples/TourGallery.h"

#include "boot/ManagerRepository.h"
#include "presentation/ViewTutorialsSystemBuilder.h"

void TourGallery::Describe(Description<TourGallery>& type) {
    type.Extends<UIView>()
        .Field("chest", &TourGallery::chest)
        .Message("ChestClicked", &TourGallery::ChestClicked)
        .Message("SettingsClicked", &TourGallery::SettingsClicked)
        .Message("AgainClicked", &TourGallery::AgainClicked);
}

// The game has its tours from the start. Here they are made when the view loads, and that change begins the tour.
void TourGallery::ViewLoad(const ViewParameters&) {
    const std::shared_ptr<UIViewManager> views(&UIViewManager::Instance(), [](UIViewManager*) {});
    tutorials = ViewTutorialsSystemBuilder(
                    {views, ManagerRepository::Get<IUserSettings>(), std::make_shared<AnalyticsMemory>()})
                    .Build()
                    .tutorials;
}

void TourGallery::ChestClicked() {
    chest->PlayAnimation(0, "opening", false);
    chest->AddAnimationInQueue(0, "open cycle", true);
}

void TourGallery::AgainClicked() {
    chest->PlayAnimation(0, "Ready", true);
    for (const auto& tour : TutorialDatabase().RegisteredTutorials()) tutorials->TryToRunTutorialDefinition(tour);
}
