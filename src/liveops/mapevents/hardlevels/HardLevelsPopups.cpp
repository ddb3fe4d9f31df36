#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "levels/LevelDatabase.h"
#include "liveops/mapevents/HardLevels.h"
#include "liveops/mapevents/hardlevels/HardLevelsView.h"
#include "map/EventDialog.h"
#include "platform/Configuration.h"
#include "platform/L.h"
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
    const SceneObject* original = Resources::LoadTemplate("HardLevels/" + view);
    if (!original) Fail("there is no template '{}'", view);
    return UIViewManager::Instance()
        .ShowViewInstance(SceneObject::Clone(*original).Need<UIView>(), {std::move(id)})
        .WaitForClose();
}

class HardLevelsPopup : public IMapPopup {
public:
    HardLevelsPopup(std::shared_ptr<HardLevels> hardLevels, std::shared_ptr<IMainProgression> progression,
                    std::shared_ptr<IConfigurationManager> configuration)
        : hardLevels(std::move(hardLevels)), progression(std::move(progression)), config(std::move(configuration)) {}

protected:
    bool IsTold(const FeatureInstance& stretch) const {
        const auto settings = hardLevels->GetMetaData(stretch->GetFeatureData());
        return config.Get()->ShowLevelDifficulty && settings && settings->ShowInfoViews;
    }
    FeatureInstance FindPresent() const { return hardLevels->Find(progression->GetFarthestUnlockedLevelProxy()); }
    void EndWith(const char* view, const FeatureInstance& stretch, MapPopupFlow& flow) const {
        if (IsTold(stretch))
            flow.AddPopup(ShowAndEnd(hardLevels, view, stretch->Id()));
        else
            flow.AddSilentAction([hardLevels = hardLevels, id = stretch->Id()] { hardLevels->End(id); });
    }
    // Shows the news, unless the stretch has ended before this popup had its turn.
    static Routine ShowAndMark(std::shared_ptr<HardLevels> hardLevels, const char* view, std::string id) {
        const FeatureInstance stretch = hardLevels->Find(id);
        if (!stretch || hardLevels->IsExpired(stretch)) co_return;
        co_yield Show(view, id);
        hardLevels->MarkAsShown(id);
    }

    const std::shared_ptr<HardLevels> hardLevels;
    const std::shared_ptr<IMainProgression> progression;
    const ConfigGetter<DifficultyConfig> config;

private:
    // The stretch ends after the news. A player who closes the game before that sees the news again.
    static Routine ShowAndEnd(std::shared_ptr<HardLevels> hardLevels, const char* view, std::string id) {
        co_yield Show(view, id);
        hardLevels->End(id);
    }
};

class MainMapHardLevelsCompletedPopup final : public HardLevelsPopup {
public:
    using HardLevelsPopup::HardLevelsPopup;
    std::string_view Name() const override { return "MainMapHardLevelsCompletedPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if (const FeatureInstance stretch = hardLevels->FindCompleted())
            EndWith("HardLevelsCompletedView", stretch, flow);
    }
};

// This popup is asked at each return to the map, and also brings the stretches up to date.
class MainMapHardLevelsExpiredPopup final : public HardLevelsPopup {
public:
    using HardLevelsPopup::HardLevelsPopup;
    std::string_view Name() const override { return "MainMapHardLevelsExpiredPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        hardLevels->RefreshFeatures();
        const FeatureInstance stretch = FindPresent();
        if (!stretch || !hardLevels->IsExpired(stretch)) return;
        if (hardLevels->WasShown(stretch))
            EndWith("HardLevelsExpiredView", stretch, flow);
        else
            flow.AddSilentAction([hardLevels = hardLevels, id = stretch->Id()] { hardLevels->End(id); });
    }
};

class MainMapHardLevelsReachedPopup final : public HardLevelsPopup {
public:
    using HardLevelsPopup::HardLevelsPopup;
    std::string_view Name() const override { return "MainMapHardLevelsReachedPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        hardLevels->RefreshFeatures();
        const FeatureInstance stretch = FindPresent();
        if (stretch && IsTold(stretch) && !hardLevels->WasShown(stretch) && !hardLevels->IsExpired(stretch))
            flow.AddPopup(ShowAndMark(hardLevels, "HardLevelsStartedView", stretch->Id()));
    }
};

class MainMapHardLevelsReminderPopup final : public HardLevelsPopup {
public:
    using HardLevelsPopup::HardLevelsPopup;
    std::string_view Name() const override { return "MainMapHardLevelsReminderPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        const FeatureInstance stretch = FindPresent();
        if (stretch && hardLevels->WasShown(stretch) && !hardLevels->IsExpired(stretch))
            flow.AddPopup(ShowAndMark(hardLevels, "HardLevelsReminderView", stretch->Id()));
    }
};

}  // namespace

std::vector<std::shared_ptr<IMapPopup>> MakeHardLevelsPopups(const std::shared_ptr<HardLevels>& hardLevels,
                                                             std::shared_ptr<IMainProgression> progression,
                                                             std::shared_ptr<IConfigurationManager> configuration) {
    return {std::make_shared<MainMapHardLevelsCompletedPopup>(hardLevels, progression, configuration),
            std::make_shared<MainMapHardLevelsExpiredPopup>(hardLevels, progression, configuration),
            std::make_shared<MainMapHardLevelsReachedPopup>(hardLevels, progression, configuration),
            std::make_shared<MainMapHardLevelsReminderPopup>(hardLevels, progression, configuration)};
}
