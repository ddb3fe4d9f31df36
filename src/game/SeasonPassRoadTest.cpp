// A season on the peer's schedule, and the player who goes through it on two devices.
#include "base/Log.h"
#include "content/BundleFile.h"
#include "content/bundles/AssetBundleUrlDatabase.h"
#include "game/MonthTest.h"
#include "game/SeasonTest.h"
#include "inventory/ILivesManager.h"
#include "levels/IMainProgression.h"
#include "liveops/seasonpass/SeasonPassProgression.h"
#include "platform/MapNews.h"
#include "shop/IShop.h"

namespace {

struct SeasonPassRoad : OnlineTest {
    static void ComeToMap(QuietGame& game) {
        game.Get<IMainProgression>()->Developer_CompleteLevels(20, 2, false);
        game.SignIn();
        game.Synchronize();
        BeginSeason(game);
    }
    // Ida orders the pass and some points, and closes the game before she pays. Another season is running by then.
    void OrderPass() {
        PlanSeason(*this, "spring-1");
        Files::Write(folder / "phone/store.json", R"({"next": ["late 999"]})");
        {
            QuietGame phone = Start("phone", "Ida Holm");
            ComeToMap(phone);
            const auto products = phone.Get<InAppPurchase::IProducts>();
            EXPECT_TRUE(phone.Await([&] { return products->HasStoreReadyProducts(); }));
            bool hasEnded = false;
            phone.Get<ShopItemPurchasing::IShop>()->Purchase(
                {.iapIdentifier = pass, .gameItems = {{"season-pass-points", "", 120}, {"season-pass", pass, 1}}},
                "BuySeasonPass", [&] { hasEnded = true; });
            EXPECT_TRUE(phone.Await([&] {
                if (auto* told = UIViewManager::Instance().FindView<MessageBoxView>()) told->Close(0);
                return hasEnded;
            }));
            phone.Kill();
        }
        std::filesystem::rename(folder / "phone/store.json", folder / "store.json");
        PlanSeason(*this, "summer-1");
    }
    void Pay(const std::string& device) const {
        std::filesystem::create_directories(folder / device);
        std::filesystem::rename(folder / "store.json", folder / device / "store.json");
    }
    const std::string pass = InAppPurchase::InAppProductVantrelInfo::FullIdentifier("seasonpass");
};

}  // namespace

TEST_F(SeasonPassRoad, LeadsFromOneDeviceToTheOther) {
    const Log::Capture log;
    PlanSeason(*this, "spring-1");
    {
        QuietGame phone = Start("phone", "Ida Holm");
        ComeToMap(phone);
        const auto season = phone.Get<SeasonPassProgression>();
        ASSERT_TRUE(phone.Get<SeasonPassActivation>()->IsSeasonRunning());
        season->OnPointsAdded(300);
        phone.Buy("seasonpass");
        EXPECT_TRUE(season->HasPurchasedSeasonPass());
        phone.Synchronize();
        peer->Provoke({.path = "/game/v1/features/get", .isServed = false});
        phone.AskForEvents();
        EXPECT_FALSE(phone.Get<SeasonPassActivation>()->ShouldDeactivateFeature()) << "this was no schedule";
        phone.Kill();
    }
    QuietGame tablet = Start("tablet", "Ida Holm");
    ComeToMap(tablet);
    const auto season = tablet.Get<SeasonPassProgression>();
    EXPECT_EQ(season->GetPoints(), 300);
    EXPECT_TRUE(season->HasPurchasedSeasonPass());
    EXPECT_EQ(tablet.Get<ILivesManager>()->LifeRegenerationMaxCount(), 8);
}

// He has won levels before he looks at the season, so the first stages are behind him.
TEST_F(SeasonPassRoad, ExplainsItselfToWhoComesLate) {
    PlanSeason(*this, "spring-1");
    const Json planned = Json::Parse(*Files::Read(folder / "peer/features.json"));
    int number = 0;  // the schedule may begin with 0
    for (Json stage : *(*planned.AsList())[0]["meta"]["rewards"].AsList()) stage.Set("stage", number++);
    Files::Write(folder / "peer/features.json", planned.Write());
    MapGame game(folder / "phone", ConstantsOf("Ida Holm"), {96, 144});
    CompleteLevelsBefore(15);
    game.Get<MapNews>()->Invites();  // so it begins unseen
    BusyMonth::HearOfEvents(game);
    BusyMonth::Return(game);
    BusyMonth::CloseAll(game);
    ASSERT_TRUE(game.Get<SeasonPassActivation>()->IsSeasonRunning());
    game.Get<SeasonPassProgression>()->OnPointsAdded(250);
    EXPECT_TRUE(game.Play(R"(seconds 2
tap SeasonPassMapButton/Button
await SeasonPassIntroView
seconds 1
key back
await StepView
seconds 2
tap ScrollRoot/1/Column/Free/Reward_instance/Claim
seconds 3
tap SeasonPassMainView/Info
await SeasonPassInfoView)"));
}

// The payments arrive in a game that was installed anew. It knows only which product was paid.
TEST_F(SeasonPassRoad, GivesWhatEachPaymentIsWorth) {
    const Log::Capture log;
    PlanSeason(*this, "spring-1");
    QuietGame game = Start("phone", "Ida Holm");
    ComeToMap(game);
    const auto season = game.Get<SeasonPassProgression>();
    const int stages = game.Get<SeasonPassFeatureHandler>()
                           ->GetFeatureInstanceMetaData()
                           ->SeasonPassExtraStagesPurchaseConfig.ExtraStagesAmount;
    ASSERT_GT(stages, 0);
    game.Buy("seasonpassplus");
    EXPECT_TRUE(season->HasPurchasedSeasonPass());
    EXPECT_EQ(season->GetStage(), stages);
    game.Buy("seasonpass");
    game.Get<SeasonPassActivation>()->DeactivateFeature();
    PlanSeason(*this, "summer-1");
    ComeToMap(game);
    ASSERT_EQ(game.Get<SeasonPassActivation>()->FeatureID(), "summer-1");
    EXPECT_TRUE(season->HasPurchasedSeasonPass()) << "it was paid twice";
}

TEST_F(SeasonPassRoad, KeepsAPassThatIsPaidWhileSomebodyElsePlays) {
    const Log::Capture log;
    OrderPass();
    // Returns how many points come with the pass.
    const auto playAs = [this](const std::string& player) -> std::optional<int> {
        QuietGame phone = Start("phone", player);
        EXPECT_TRUE(phone.Await([&] { return phone.Get<IAccount>()->HasValidCloudDevice(); }));
        phone.TakeOwnGame();
        ComeToMap(phone);
        const auto season = phone.Get<SeasonPassProgression>();
        return season->HasPurchasedSeasonPass() ? std::optional(season->GetPoints()) : std::nullopt;
    };
    EXPECT_FALSE(playAs("Mia Berg"));
    Pay("phone");
    EXPECT_FALSE(playAs("Mia Berg"));
    EXPECT_EQ(playAs("Ida Holm"), 120);
    EXPECT_FALSE(playAs("Mia Berg"));
}

TEST_F(SeasonPassRoad, GivesAPassThatIsPaidOnAnotherDevice) {
    const Log::Capture log;
    OrderPass();
    Pay("tablet");
    for (const char* device : {"tablet", "phone"}) {
        QuietGame game = Start(device, "Ida Holm");
        ComeToMap(game);
        EXPECT_TRUE(game.Get<SeasonPassProgression>()->HasPurchasedSeasonPass());
        game.Synchronize();
    }
}

TEST_F(SeasonPassRoad, TakesTheScreensOfItsBundle) {
    const Log::Capture log;
    auto& bundles = AssetBundleUrlDatabase::Instance().entries;
    const auto builtIn = bundles;
    bundles.push_back({"season-pass", {}, "season-pass-1.assetbundle"});
    Files::Write(folder / "screens/SeasonPass/Greeting.txt", "Ahoy!");
    Files::Write(folder / "peer/files/season-pass-1.assetbundle", BundleFile::Pack(folder / "screens"));
    PlanSeason(*this, "spring-1");
    const auto isThere = [] { return Resources::LoadBytes("SeasonPass/Greeting.txt") == "Ahoy!"; };
    {
        QuietGame game = Start("phone", "Ida Holm");
        ComeToMap(game);
        EXPECT_TRUE(game.Await(isThere));
    }
    Files::Delete(folder / "peer/files");
    QuietGame game = Start("phone", "Ida Holm");
    ComeToMap(game);
    EXPECT_TRUE(isThere()) << "it was kept";
    bundles = builtIn;
}
