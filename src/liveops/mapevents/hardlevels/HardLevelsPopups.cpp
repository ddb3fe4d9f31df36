#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "levels/LevelDatabase.h"
#include "liveops/mapevents/HardLevels.h"
#include "liveops/mapevents/hardlevels/HardLevelsView.h"
#include "map/EventDialog.h"
#include "platform/Configuration.h"
#include "platform/L.h"
#include "platform/MapPopup.h"
#include "ui/UIViewManager.h"

void HardLevelsView::Describe(Description<HardLevelsView>& type) {
    type.Extends<UIView>().Field("dialog", &HardLevelsView::dialog).Field("hasTimer", &HardLevelsView::hasTimer);
}

void HardLevelsView::Update() {
    const auto hardLevels = ManagerRepository::Find<HardLevels>();
    const auto* id = Parameter<std::string>(0);
    if (!hasTimer || !hardLevels || !id) return;
    const FeatureInstance stretch = hardLevels->Find(*id);
    dialog->GetInstance<EventDialog>()->SetTimeLeft(L::FormatSecondsAsColumnSeparated(
        stretch ? hardLevels->SecondsLeft(stretch) : 0, L::Get("Ended"), TimeFormatOptions::DetailedDaysFormatting));
}

namespace {

Routine Show(std::string view, std::string id) {
    co_yield UIViewManager::Instance()
        .ShowViewInstance(Resources::Clone("HardLevels/" + view).Need<UIView>(), {std::move(id)})
        .WaitForClose();
}

// Shows the news, unless the stretch has ended before this popup had its turn.
Routine ShowAndMark(std::shared_ptr<HardLevels> hardLevels, const char* view, std::string id) {
    const FeatureInstance stretch = hardLevels->Find(id);
    if (!stretch || hardLevels->IsExpired(stretch)) co_return;
    co_yield Show(view, id);
    hardLevels->MarkAsShown(id);
}

// The stretch ends after the news. A player who closes the game before that sees the news again.
Routine ShowAndEnd(std::shared_ptr<HardLevels> hardLevels, const char* view, std::string id) {
    co_yield Show(view, id);
    hardLevels->End(id);
}

}  // namespace

std::vector<std::shared_ptr<IMapPopup>> MakeHardLevelsPopups(const std::shared_ptr<HardLevels>& hardLevels,
                                                             std::shared_ptr<IMainProgression> progression,
                                                             std::shared_ptr<IConfigurationManager> configuration) {
    const auto isTold = [=](const FeatureInstance& stretch) {
        const auto settings = hardLevels->GetMetaData(stretch->GetFeatureData());
        return configuration->GetConfig<DifficultyConfig>()->ShowLevelDifficulty && settings && settings->ShowInfoViews;
    };
    const auto findPresent = [=] { return hardLevels->Find(progression->GetFarthestUnlockedLevelProxy()); };
    const auto end = [=](const FeatureInstance& stretch, MapPopupFlow& flow) {
        flow.AddSilentAction([hardLevels, id = stretch->Id()] { hardLevels->End(id); });
    };
    // Who was never told of a stretch may have won its levels before they were hard.
    const auto completed = [=](int, MapPopupFlow& flow) {
        const FeatureInstance stretch = hardLevels->FindCompleted();
        if (stretch && hardLevels->WasShown(stretch) && isTold(stretch))
            flow.AddPopup(ShowAndEnd(hardLevels, "HardLevelsCompletedView", stretch->Id()));
        else if (stretch)
            end(stretch, flow);
    };
    // Asked at each return to the map, and also brings the stretches up to date.
    const auto expired = [=](int, MapPopupFlow& flow) {
        hardLevels->RefreshFeatures();
        const FeatureInstance stretch = findPresent();
        if (!stretch || !hardLevels->IsExpired(stretch)) return;
        end(stretch, flow);  // in time, even if there is no room for the news
        if (hardLevels->WasShown(stretch) && isTold(stretch) && !hardLevels->IsForgotten(stretch))
            flow.AddPopup(Show("HardLevelsExpiredView", stretch->Id()));
    };
    const auto reached = [=](int, MapPopupFlow& flow) {
        hardLevels->RefreshFeatures();
        const FeatureInstance stretch = findPresent();
        if (stretch && isTold(stretch) && !hardLevels->WasShown(stretch) && !hardLevels->IsExpired(stretch))
            flow.AddPopup(ShowAndMark(hardLevels, "HardLevelsStartedView", stretch->Id()));
    };
    const auto remind = [=](int, MapPopupFlow& flow) {
        const FeatureInstance stretch = findPresent();
        if (stretch && hardLevels->WasShown(stretch) && !hardLevels->IsExpired(stretch))
            flow.AddPopup(ShowAndMark(hardLevels, "HardLevelsReminderView", stretch->Id()));
    };
    return {std::make_shared<MapPopup>("MainMapHardLevelsCompletedPopup", completed),
            std::make_shared<MapPopup>("MainMapHardLevelsExpiredPopup", expired),
            std::make_shared<MapPopup>("MainMapHardLevelsReachedPopup", reached),
            std::make_shared<MapPopup>("MainMapHardLevelsReminderPopup", remind)};
}
