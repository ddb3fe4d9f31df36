// A survey on its way from the backend's schedule to the map, and its answers on their way back.
#include "cloud/sync/CloudSynchronizable.h"
#include "game/OnlineTest.h"
#include "liveops/features/IFeatureSyncPoints.h"
#include "liveops/surveys/SurveyPopup.h"
#include "liveops/surveys/SurveyViews.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"

namespace {

struct ScheduledSurvey : OnlineTest {
    ScheduledSurvey() {
        const std::string survey = Files::Read("assets/Resources/Gallery/Survey.json").value();
        Files::Write(folder / "peer/features.json", R"([
            {"id": "empty", "type": "survey-normal", "startsIn": -90, "meta": {"Name": "Nothing"}, "metaVersion": 3},
            {"id": "harbour", "type": "survey-normal", "startsIn": -60, "metaVersion": 3, "meta": )" +
                                                        survey + "}]");
    }

    // One start of the game: whether the map asks the player, who says no.
    bool IsAsked() {
        QuietGame game(folder / "data", peer->Constants());
        const auto features = game.Get<IFeatureManager>();
        const auto handler = features->GetFeatureHandler<SurveyNormalFeatureTypeHandler>();
        EXPECT_TRUE(game.Await([&] {
            game.Get<ICloudSynchronizableDataDistributor>()->Deliver();
            game.Get<IFeatureSyncPoints>()->SafeForFeaturesToSync.Raise();
            return features->GetFeatures(*handler).size() + features->GetDeactivatedFeatureIds().size() == 2 &&
                   features->HasActiveFeature(*handler);
        }));
        EnumeratorResult<PopupResult> shown;
        const auto popups = Fiber::Run(game.Get<IMapPopupManager>()->Run({}, false, -1, shown));
        const auto findIntro = [] { return UIViewManager::Instance().FindView<SurveyIntroView>(); };
        for (int i = 0; i < 120 && !findIntro(); ++i) game.Frames(1);
        const bool isAsked = findIntro() != nullptr;
        if (isAsked) findIntro()->Owner().Find("Frame")->GetInTree<UIButton>()->FireEvent();
        for (int i = 0; i < 300 && features->IsFeatureActivated(*handler); ++i) game.Frames(1);
        return isAsked;
    }
};

}  // namespace

TEST_F(ScheduledSurvey, IsShownOnce) {
    EXPECT_TRUE(IsAsked());
    EXPECT_FALSE(IsAsked());
}
