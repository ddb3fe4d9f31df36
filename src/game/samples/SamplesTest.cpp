#include <gtest/gtest.h>

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Script.h"
#include "engine/assets/Resources.h"
#include "game/samples/Showroom.h"
#include "game/samples/SurveyGallery.h"
#include "inventory/InventoryManager.h"
#include "runtime/Json.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/UIButton.h"
#include "ui/UILabel.h"
#include "ui/UIListPanels.h"
#include "ui/UIViewManager.h"

namespace {

struct Samples {
    Application application;
    std::optional<Showroom> showroom;

    Samples(int width, int height, const char* page = "UI/Samples")
        : application({.title = "samples",
                       .width = width,
                       .height = height,
                       .isHeadless = true,
                       .dataFolder = testing::TempDir() + "data"}) {
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        VantrelPlayerPrefs::DeleteAll();
        showroom.emplace(application);
        EXPECT_TRUE(showroom->Show(page));
    }
};

}  // namespace

// What it sees lies in build/pictures afterwards.
TEST(SamplesTest, SomebodyScrollsAnswersAndWrites) {
    Samples samples(360, 640);
    EXPECT_TRUE(Script("src/game/samples/Samples.txt").Run(samples.application));
}

TEST(SamplesTest, RewardsFlyWhereTheyBelong) {
    Samples samples(270, 480, "Gallery/Rewards");
    EXPECT_TRUE(Script("src/game/samples/Rewards.txt").Run(samples.application));
    EXPECT_EQ(InventoryManager::Instance().Coins(), 1275);
}

TEST(SamplesTest, SomebodyFollowsTheCaptain) {
    Samples samples(180, 320, "Gallery/Tour");
    EXPECT_TRUE(Script("src/game/samples/Tour.txt").Run(samples.application));
}

TEST(SamplesTest, SomebodyFetchesTheRewardsOfTheSeason) {
    Samples samples(180, 320, "Gallery/SeasonPass");
    EXPECT_TRUE(Script("src/game/samples/SeasonPass.txt").Run(samples.application));
    EXPECT_EQ(InventoryManager::Instance().Coins(), 1320);
}

// The page shows what was reported, an event a line.
TEST(SamplesTest, WhoAnswersIsRewardedOnce) {
    Samples samples(180, 320, "Gallery/Survey");
    EXPECT_TRUE(Script("src/game/samples/Survey.txt").Run(samples.application));
    EXPECT_EQ(InventoryManager::Instance().Coins(), 1300);
    std::string told;
    const std::string reports =
        samples.application.GetScene().FindFirst<SurveyGallery>()->Owner().Find("Reports")->Need<UILabel>().Text();
    for (const std::string_view line : Text::Split(reports, '\n')) {
        const Json event = Json::Parse(line), answers = Json::Parse(event["surveyAnswers"].ToText());
        told += event["surveyPage"].ToText() + ": ";
        for (const Json& answer : *answers.AsList()) told += answer["answer"].ToText() + ", ";
    }
    EXPECT_EQ(told, "0: Sure!, 1: Agree, Disagree, Neither agree nor disagree, Agree, 2: Agree, ");
}

// What such buttons ask for is there, too.
TEST(SamplesTest, AScreenByItselfClosesWithItsButtons) {
    for (const auto& [page, button] : {std::pair("Surveys/SurveyIntroView", "Close"), {"Map/SagaGateView", "Play"}}) {
        Samples samples(180, 320, page);
        for (int i = 0; i < 150; ++i) samples.application.Frame();
        UIView& view = *UIViewManager::Instance().GetTopLayerView();
        SceneObject* found = nullptr;
        for (UIButton* it : view.Owner().GetAllInTree<UIButton>())
            if (it->Owner().Path().contains(fmt::format("/{}", button))) found = &it->Owner();
        ASSERT_TRUE(found) << page;
        found->Need<UIButton>().FireEvent();
        EXPECT_TRUE(view.IsClosing()) << page;
    }
}

TEST(SamplesTest, TheListFillsAnyWindow) {
    for (const auto& [width, height] : {std::pair(200, 2000), {1280, 300}}) {
        Samples samples(width, height);
        for (int i = 0; i < 30; ++i) samples.application.Frame();
        auto& list = *samples.application.GetScene().FindFirst<UIListPanel>();
        const Rect panel = list.Element().GetRectInWorldPos();
        int count = 0;
        for (const auto& row : list.ScrollRoot().Children()) count += row->IsActive();
        EXPECT_NEAR(static_cast<float>(count), panel.height / 74, 2) << width;
        EXPECT_NEAR(GetElementSize(*list.ScrollRoot().Children()[0]).x, panel.width, 0.1f) << width;
    }
}
