// The maps of events, from the view that starts one to the chest at its end, in a game that may close at any moment.
#include "boot/ManagerRepository.h"
#include "engine/audio/AudioSource.h"
#include "game/OnlineTest.h"
#include "levels/EventLevelDatabase.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/eventmaps/OneLifeChallenge.h"
#include "liveops/eventmaps/SlidesAndLadders.h"
#include "liveops/eventmaps/TreasureHunt.h"
#include "liveops/features/manager/FeatureManager.h"
#include "map/hud/MainMapButtonsView.h"
#include "ui/UIViewManager.h"

namespace {

// A player who has come far enough, and an event of this type.
struct EventBoot final : Boot {
    using Boot::Boot;
    std::shared_ptr<IFlow> CreateFirstFlow() const override {
        CompleteLevelsBefore(25);
        Offer(1'000'000);
        if (event()->IsRunning()) return std::make_shared<OnEventMap>(event());
        return std::make_shared<MainMapFlow>(GetMainMapServices());
    }
    // Starts on the map of the event. The main map would show other news, too.
    struct OnEventMap final : IFlow {
        explicit OnEventMap(std::shared_ptr<MapFeature> event) : event(std::move(event)) {}
        Routine Run() override {
            co_yield event->OpenMap();
            for (;;) co_yield NextFrame{};
        }
        std::shared_ptr<MapFeature> event;
    };
    // From now on, for a day.
    void Offer(int time) const {
        Features().ServerTimeUpdated(time);
        Features().OnReceiveFeaturesFromServer({.cloudAvailableFeatures = {{.Id = fmt::format("event-{}", time),
                                                                            .Type = type,
                                                                            .StartUnixTime = time - 10,
                                                                            .EndUnixTime = time + 86400,
                                                                            .MetaVersion = metaVersion}}});
    }
    static FeatureManager& Features() {
        return dynamic_cast<FeatureManager&>(*ManagerRepository::Get<IFeatureManager>());
    }
    std::string type;
    int metaVersion = 0;
    std::function<std::shared_ptr<MapFeature>()> event;
};

// Its sets have two small levels. Without a set, the levels are those that everybody plays.
template <class Manager, class Set = void>
struct EventRoad : RestartedGame<EventBoot> {
    EventRoad() {
        size = {270, 480};
        Start();
    }

    void Start() {
        MakeBoot();
        const Manager sample = MakeSample();
        boot->type = sample.FeatureType();
        boot->metaVersion = sample.MetaDataVersion();
        boot->event = [this] { return Event(); };
        if constexpr (!std::is_void_v<Set>) {
            const auto set = std::make_shared<Set>();
            for (int i = 0; i < 2; ++i) set->levelStubs.emplace_back(MakeSmallLevel(10));
            set->levelStubs.emplace_back(std::make_shared<RewardLevelAsset>());
            set->Loaded();
            LevelDatabaseCollection::Instance().GetLevelDatabase(sample.Map())->levelStubs = {LevelStub(set)};
        }
        boot->Start();
        while (!boot->HasBooted() && !boot->HasFailed()) application->Frame();
    }
    static Manager MakeSample() {
        if constexpr (std::constructible_from<Manager, MapFeatureServices>)
            return Manager(MapFeatureServices{});
        else
            return Manager({}, nullptr, nullptr);
    }
    // Restarts the game as if it had been killed: whatever it writes while it closes is lost.
    void KillAndStart() {
        {
            DeviceData data{folder};
            data.Keep();
            End();
        }
        Start();
    }
    std::shared_ptr<Manager> Event() const {
        return ManagerRepository::Get<IFeatureManager>()->GetFeatureHandler<Manager>();
    }
    int Coins() const { return ManagerRepository::Get<IInventoryManager>()->Coins(); }

    // Closes what else has news for the player, until nothing comes any more.
    bool Reach(const std::string& view) {
        for (int i = 0, seconds = 0; i < 60; ++i) {
            const UIView* top = UIViewManager::Instance().GetTopLayerView();
            const std::string name = top ? top->Owner().Name() : "";
            seconds = name.starts_with(view) ? seconds + 1 : 0;
            if (seconds > 4) return true;
            const bool isMap = name.starts_with("MainMap");
            Play(!top || isMap || seconds > 0 || top->IsClosing() ? "seconds 1" : "key back\nseconds 1");
        }
        return false;
    }
    bool StartLevel(int dot) const {
        const auto map = std::dynamic_pointer_cast<EventMapFlow>(ManagerRepository::Get<IFlowStack>()->Top());
        return map && map->StartFlowForDot(dot);
    }
};

struct TreasureHuntRoad : EventRoad<TreasureHuntManager, TreasureHuntCollectionAsset> {};
struct SlidesAndLaddersRoad : EventRoad<SlidesAndLaddersHandler> {};
struct OneLifeChallengeRoad : EventRoad<OneLifeChallengeManager, LevelSequenceAsset> {};

constexpr const char* beginLevel =
    "await LevelStartView\nseconds 1\ntap LevelStartDialog_instance/Play\nawait GameView\nseconds 5\n";
constexpr const char* openQuestion =
    "tap Hud/Pause\nexpect ButtonNormal\nawait PauseMenuView\nseconds 1\n"
    "tap PauseMenuView/GoToMap\nawait QuitLevelView\nseconds 1\n";

}  // namespace

TEST_F(TreasureHuntRoad, LeadsToItsChestWheneverTheGameIsClosed) {
    ASSERT_TRUE(Reach("TreasureHuntRewardInfoView"));
    Play("seconds 1\ntap EventDialog_instance/Button\nawait EventMapButtonsView\nseconds 2");
    EXPECT_TRUE(Event()->IsRunning());
    EXPECT_FALSE(StartLevel(1)) << "the first one comes first";
    ASSERT_TRUE(StartLevel(0));
    Play(std::string(beginLevel) + "tap -310 -150\nseconds 3\n" + openQuestion);
    Play("tap QuitLevelView/Leave\nawait EventMapButtonsView\nseconds 3\nmissing LevelStartView");  // later ones open
    ASSERT_TRUE(StartLevel(0));
    Play(std::string(beginLevel) + "play");
    KillAndStart();
    EXPECT_EQ(Event()->FarthestCompletedLevel(), 0) << "closed while the cats were cheered";

    // The last level leads to the chest. The player owns its content before he sees it.
    Play("await EventMapButtonsView\nseconds 2");
    ASSERT_TRUE(StartLevel(1));
    Play(std::string(beginLevel) + "play");
    const int before = Coins();
    KillAndStart();
    Play("await EventRewardView\nseconds 1");
    EXPECT_EQ(Coins(), before + 200);
    KillAndStart();
    EXPECT_EQ(Coins(), before + 200);
    Play("seconds 3\nmissing EventRewardView");
    EXPECT_FALSE(Event()->IsRunning()) << "and makes room for the next one";
}

TEST_F(TreasureHuntRoad, EndsAlsoInTheMiddleOfALevel) {
    const auto begin = [&] {
        ASSERT_TRUE(Reach("TreasureHuntRewardInfoView"));
        Play("tap EventDialog_instance/Button\nawait EventMapButtonsView\nseconds 2");
        ASSERT_TRUE(StartLevel(0));
        Play(beginLevel);
    };
    begin();
    boot->Features().ServerTimeUpdated(1'200'000);
    Play("play");
    ASSERT_TRUE(Reach("TreasureHuntEndedView"));
    EXPECT_FALSE(Event()->IsRunning());
    boot->Offer(1'200'000);
    Play("key back");

    // On the same day the next hunt doesn't open by itself, so the player starts it at its button. Then another device
    // of his ends it.
    ASSERT_TRUE(Reach("MainMapButtonsView"));
    Play("tap TreasureHunt/Button");
    begin();
    Event()->End();
    Play("play");
    EXPECT_TRUE(Reach("MainMapButtonsView"));
}

TEST_F(TreasureHuntRoad, EndsWhenThePlayerClosesTheViewBeforeALevel) {
    ASSERT_TRUE(Reach("TreasureHuntRewardInfoView"));
    Play("tap EventDialog_instance/Button\nawait EventMapButtonsView\nseconds 2");
    ASSERT_TRUE(StartLevel(0));
    Play("await LevelStartView\nseconds 1");
    Event()->End();  // on another device
    ManagerRepository::Get<IUserSettings>()->settingsSynced.Raise();
    Play("seconds 1\nexpect LevelStartView\nkey back\nseconds 1\nawait MainMapButtonsView");
}

TEST_F(OneLifeChallengeRoad, BeginsAgainWithALostLevelAndEndsWithItsChest) {
    ASSERT_TRUE(Reach("OneLifeChallengeStartInfoView"));
    Play("seconds 1\ntap EventDialog_instance/Button\nawait EventMapButtonsView\nseconds 2");
    const int before = Coins();
    ASSERT_TRUE(StartLevel(0));
    Play(std::string(beginLevel) +
         "play\nawait OneLifeChallengeLevelResultView\nseconds 2\ntap EventDialog_instance/Button");
    EXPECT_EQ(Event()->FarthestCompletedLevel(), 0);

    // The player leaves the level after one shot, which ends his run.
    Play(std::string(beginLevel) + "tap -310 -150\nseconds 3\n" + openQuestion);
    Play("expect LostRunConsequenceDisplay\ntap QuitLevelView/Leave\nawait OneLifeChallengeLevelResultView");
    const auto& music = application->GetScene().Find("[AudioManager]")->Need<AudioSource>();
    EXPECT_FALSE(music.Clip());
    Play("seconds 2\ntap EventDialog_instance/Button\nseconds 1");
    EXPECT_TRUE(music.Clip()) << "the silence ends with the view";
    EXPECT_EQ(Event()->GetNextLevel().Index(), 0);
    EXPECT_EQ(Coins(), before);
}

TEST_F(SlidesAndLaddersRoad, ExplainsSlidesAndLaddersToWhoComesToTheFirstOne) {
    ASSERT_TRUE(Reach("SlidesAndLaddersRewardInfoView"));
    Event()->Lessons().HasShownTutorial = true;
    Play("tap EventDialog_instance/Button\nawait SlidesAndLaddersMapButtonView\nseconds 2");
    auto& record = *Event()->GetFeatureInstanceCustomData();
    // Each of the next three dots is a slide or a ladder.
    record.FarthestUnlockedLevelIndex = record.CurrentLevelIndex = 10;
    Play("tap Deck/Wheel\nawait SlidesAndLaddersInfoView\nseconds 1\nkey back\nseconds 1");
    Play("missing SlidesAndLaddersInfoView\nawait LevelStartView");
}
