// A survey on its way from the backend's schedule to the map, and its answers on their way back.
#include "base/Text.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "game/OnlineTest.h"
#include "inventory/CurrencyOverlay.h"
#include "liveops/features/IFeatureSyncPoints.h"
#include "liveops/surveys/SurveyPopup.h"
#include "liveops/surveys/SurveyViews.h"
#include "platform/GameSessions.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"

namespace {

struct ScheduledSurvey : OnlineTest {
    ScheduledSurvey() {
        const std::string questions = "\"Questions\": [";  // the first of them lacks its answers
        const std::string survey = Text::Replace(Files::Read("assets/Resources/Gallery/Survey.json").value(), questions,
                                                 questions + R"({"Question": "We like you."}, )");
        Files::Write(folder / "peer/features.json", R"([
            {"id": "empty", "type": "survey-normal", "startsIn": -90, "meta": {"Name": "Nothing"}, "metaVersion": 3},
            {"id": "harbour", "type": "survey-normal", "startsIn": -60, "metaVersion": 3, "meta": )" +
                                                        survey + "}]");
    }

    enum class Answer { No, First, All };  // the player's: he closes the game after the first page, or finishes

    // Visits the map. True when it has asked the player.
    static bool IsAsked(QuietGame& game, Answer answer) {
        const auto features = game.Get<IFeatureManager>();
        const auto handler = features->GetFeatureHandler<SurveyNormalFeatureTypeHandler>();
        EXPECT_TRUE(game.Await([&] {
            game.Get<ICloudSynchronizableDataDistributor>()->Deliver();
            game.Get<IFeatureSyncPoints>()->SafeForFeaturesToSync.Raise();
            return features->GetFeatures(*handler).size() + features->GetDeactivatedFeatureIds().size() == 2 &&
                   features->HasActiveFeature(*handler);
        }));
        game.Get<IGameSessionManager>()->newSessionStarted.Raise();  // he was away for a while
        EnumeratorResult<PopupResult> shown;
        const auto popups = Fiber::Run(game.Get<IMapPopupManager>()->Run({}, false, -1, shown));
        const auto isOpen = []<class View>(std::type_identity<View>) {
            const View* view = UIViewManager::Instance().FindView<View>();
            return view && !view->IsClosing();
        };
        constexpr std::type_identity<SurveyIntroView> intro;
        constexpr std::type_identity<SurveyQuestionnaireView> questions;
        for (int i = 0; i < 120 && !isOpen(intro); ++i) game.Frames(1);
        if (!isOpen(intro)) return false;
        const auto top = [] { return &UIViewManager::Instance().GetTopLayerView()->Owner(); };
        if (answer == Answer::No) {
            top()->Find("Frame")->GetInTree<UIButton>()->FireEvent();
        } else {
            UIViewManager::Instance().FindView<SurveyIntroView>()->Close(1);
            EXPECT_TRUE(game.Await([&] { return isOpen(questions); }));
            while (isOpen(questions)) {
                for (SurveyButton* choice : top()->GetAllInTree<SurveyButton>())
                    choice->Owner().Need<UIButton>().FireEvent();
                auto* const next = top()->Find("Next")->GetInTree<UIButton>();
                EXPECT_TRUE(next->IsEnabled());
                next->FireEvent();
                if (answer == Answer::First) return true;
            }
        }
        for (int i = 0; i < 300 && features->IsFeatureActivated(*handler); ++i) game.Frames(1);
        return true;
    }
};

}  // namespace

TEST_F(ScheduledSurvey, IsShownUntilItIsAnswered) {
    for (const auto& [answer, isAsked] : {std::pair(Answer::First, true), {Answer::No, true}, {Answer::No, false}}) {
        QuietGame game = Start("phone", "Ida Holm");
        EXPECT_EQ(IsAsked(game, answer), isAsked);
        if (answer == Answer::First) game.Kill();
    }
}

// The tablet hasn't heard yet that the phone has them.
TEST_F(ScheduledSurvey, ThanksAPlayerOnceWhoAnswersOnTwoDevices) {
    int before = 0;
    for (const char* const device : {"phone", "tablet"}) {
        QuietGame game = Start(device, "Ida Holm");
        game.SignIn();
        game.Synchronize();
        if (before == 0) before = game.Coins();
        EXPECT_TRUE(IsAsked(game, Answer::All));
        EXPECT_EQ(game.Coins(), before + 50);
        const auto* const bar = UIViewManager::Instance().FindOverlay<CurrencyOverlay>();
        ASSERT_TRUE(bar);
        EXPECT_EQ(bar->coinButton->Owner().Find("Amount")->Need<UILabel>().Text(), std::to_string(before))
            << "until he opens his present";
        game.Kill();
    }
    for (const char* const device : {"phone", "tablet", "phone"}) {
        QuietGame game = Start(device, "Ida Holm");
        game.Synchronize();
        EXPECT_EQ(game.Coins(), before + 50) << device;
    }
}
