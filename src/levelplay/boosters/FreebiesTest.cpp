#include "levelplay/boosters/Freebies.h"

#include <set>

#include "levelplay/flow/PlayLevelImplementation.h"
#include "levelplay/session/FortuneCatSettings.h"
#include "levelplay/session/LevelTest.h"
#include "levelplay/session/LevelVisuals.h"
#include "platform/Configuration.h"

namespace {

using FreebiesTest = LevelTest;

TEST_F(FreebiesTest, NobodyGetsWhatIsOfNoUseOrThereAlready) {
    const auto draw = [](LevelSession& session) {
        std::set<std::string> drawn;
        for (int i = 0; i < 300; ++i) drawn.insert(FreebieLogic::Choose(session, 0));
        return drawn;
    };
    const auto level = MakeLevel("r R R . . . . . . . . .");
    LevelRun run(level);
    auto drawn = draw(run.Session());
    EXPECT_FALSE(drawn.contains("Boosters/FreebieFeedCat"));  // there is no cat to feed
    EXPECT_FALSE(drawn.contains("Boosters/CookieJar"));
    EXPECT_TRUE(drawn.contains("Boosters/SuperAim"));
    run.Session().SetPreGameBoosters({{.id = "BoosterSuperAim"}, {.id = "BoosterExtraMoves"}});
    drawn = draw(run.Session());
    EXPECT_FALSE(drawn.contains("Boosters/SuperAim"));
    EXPECT_FALSE(drawn.contains("Boosters/FreebieExtraMoves"));
    EXPECT_TRUE(drawn.contains("Boosters/SuperQueue"));

    // Who has everything still gets what he has paid for.
    run.Session().SetPreGameBoosters({{.id = "BoosterSuperAim"},
                                      {.id = "BoosterExtraMoves"},
                                      {.id = "BoosterSuperQueue"},
                                      {.id = "BoosterRainbow"}});
    EXPECT_FALSE(FreebieLogic::Choose(run.Session(), 0).empty());
}

TEST_F(FreebiesTest, NewPlayersGetToKnowThemInOrder) {
    const auto level = MakeLevel("r R R . . . . . . . . .");
    level->enabledPowerupColors = {MatchFlag::Red};
    LevelServices services;
    services.configuration =
        std::make_shared<ConfigurationRepository>(R"({"ExperienceConfig": {"FixedFirstFreebies": true}})");
    LevelRun run(level, std::move(services));
    run.Session().SetPreGameBoosters({{.id = "BoosterSuperAim"}});
    const auto& gifts = LevelVisuals::Instance().freebeeBoosters;
    for (std::size_t i = 0; i < gifts.size(); ++i)
        EXPECT_EQ(FreebieLogic::Choose(run.Session(), static_cast<int>(i)), gifts[i].logicTemplate);
    for (int i = 0; i < 100; ++i)
        EXPECT_NE(FreebieLogic::Choose(run.Session(), static_cast<int>(gifts.size())), "Boosters/SuperAim");

    // A streak may have brought him what lasts for the whole level. He would pay for nothing.
    run.Cannon().ActivateSuperAim();
    run.Session().BallQueue().ActivateTripleQueue();
    for (std::size_t i = 0; i < gifts.size(); ++i)
        EXPECT_THAT(FreebieLogic::Choose(run.Session(), static_cast<int>(i)),
                    testing::Not(testing::AnyOf("Boosters/SuperAim", "Boosters/SuperQueue")));
}

TEST_F(FreebiesTest, MoreBallsAreReportedAsManyAsTheyWere) {
    LevelRun run(MakeLevel("r R R . . . . . . . . ."));
    run.Session().Stats().FreebieType = "FreebieExtraMovesLogic";
    const auto current = std::make_shared<CurrentLevelSession>();
    current->levelSession = {std::shared_ptr<void>(), &run.Session()};
    EXPECT_EQ(PlayLevelImplementation({}, {}, current, {}, {}).GetStats().MovesAddedByFreebie, 2);
}

TEST_F(FreebiesTest, EachFortuneIsToldBeforeAnyComesAgain) {
    FortuneCatSettings fortunes;
    EXPECT_EQ(fortunes.GetRandomMessage(), "");
    fortunes.messages = {"a", "b", "c", "d", "e"};
    for (int pass = 0; pass < 3; ++pass) {
        std::set<std::string> told;
        for (int i = 0; i < 5; ++i) told.insert(fortunes.GetRandomMessage());
        EXPECT_EQ(told.size(), 5u);
    }
}

}  // namespace
