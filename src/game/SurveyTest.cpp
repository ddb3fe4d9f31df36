// A survey on its way from the backend's schedule to the map, and its answers on their way back.
#include <gtest/gtest.h>
#include <unistd.h>

#include "boot/Constants.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "engine/app/Application.h"
#include "engine/assets/Resources.h"
#include "game/GameTypes.h"
#include "game/QuietBoot.h"
#include "liveops/features/IFeatureSyncPoints.h"
#include "liveops/surveys/SurveyPopup.h"
#include "liveops/surveys/SurveyViews.h"
#include "peer/Peer.h"
#include "runtime/Files.h"
#include "ui/UIViewManager.h"

namespace {

struct ScheduledSurvey : testing::Test {
    ScheduledSurvey() {
        RegisterGameTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        peer = std::make_unique<Peer>(folder / "peer", ReadConstants());
        const std::string survey = Files::Read("assets/Resources/Gallery/Survey.json").value();
        Files::Write(folder / "peer/features.json", R"([
            {"id": "empty", "type": "survey-normal", "startsIn": -90, "meta": {"Name": "Nothing"}, "metaVersion": 3},
            {"id": "harbour", "type": "survey-normal", "startsIn": -60, "metaVersion": 3, "meta": )" +
                                                        survey + "}]");
    }
    ~ScheduledSurvey() override {
        peer.reset();
        Files::Delete(folder);
    }

    // One start of the game: whether the map asks the player, who says no.
    bool IsAsked() {
        Application application(
            {.title = "", .width = 64, .height = 96, .isHeadless = true, .dataFolder = folder / "data"});
        const auto boot = std::make_shared<QuietBoot>(application, peer->Constants());
        boot->Start();
        while (!boot->HasBooted()) application.Frame();
        const BuildResults& results = boot->GetBuildResults();
        const auto features = results.Get<IFeatureManager>();
        const auto handler = features->GetFeatureHandler<SurveyNormalFeatureTypeHandler>();
        const auto play = [&](int frames, const std::function<bool()>& until) {
            for (int i = 0; i < frames && !until(); ++i) {
                application.Frame();
                usleep(1000);
            }
            return until();
        };
        EXPECT_TRUE(play(6000, [&] {
            results.Get<ICloudSynchronizableDataDistributor>()->Deliver();
            results.Get<IFeatureSyncPoints>()->SafeForFeaturesToSync.Raise();
            return features->GetFeatures(*handler).size() + features->GetDeactivatedFeatureIds().size() == 2 &&
                   features->HasActiveFeature(*handler);
        }));
        EnumeratorResult<PopupResult> shown;
        const auto popups = Fiber::Run(results.Get<IMapPopupManager>()->Run({}, false, -1, shown));
        const auto findIntro = [] { return UIViewManager::Instance().FindView<SurveyIntroView>(); };
        const bool isAsked = play(120, [&] { return findIntro() != nullptr; });
        if (isAsked) findIntro()->Owner().Find("Frame")->GetInTree<UIButton>()->FireEvent();
        play(300, [&] { return !features->IsFeatureActivated(*handler); });
        return isAsked;
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / fmt::format("dabbleroo-survey-{}", getpid());
    std::unique_ptr<Peer> peer;
};

}  // namespace

TEST_F(ScheduledSurvey, IsShownOnce) {
    EXPECT_TRUE(IsAsked());
    EXPECT_FALSE(IsAsked());
}
