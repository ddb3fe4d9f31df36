#include "levelplay/screen/powers/PowerArea.h"

#include "analytics/Analytics.h"
#include "levelplay/cannon/PowerPieces.h"
#include "levelplay/session/LevelTest.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "ui/UIButton.h"

namespace {

using State = PowerSlot::State;

// The cats of the real screen, on the deck of a level that is played without one.
class PowerAreaTest : public LevelTest {
protected:
    explicit PowerAreaTest(bool hasShop = true) {
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
        auto level = MakeLevel("r . . . . R R B B . . .\n . . . . . . . . . . .");
        level->enabledPowerupColors = {MatchFlag::Red, MatchFlag::Blue};
        LevelServices services{.analytics = analytics};
        if (hasShop)
            services.offerPowerRefill = [this](const std::string& item, bool, EnumeratorResult<bool> wasBought) {
                return Offer(item, wasBought);
            };
        run = std::make_unique<LevelRun>(level, services);
        area = Resources::Clone("UI/GameView").GetInTree<PowerArea>();
        area->Initialize(run->Session());
    }
    ~PowerAreaTest() override {
        area->Destroy();
        L::SetRuntime(nullptr);
    }

    Routine Offer(std::string item, EnumeratorResult<bool> wasBought) {
        offered = item;
        co_yield NextFrame{};
        wasBought.value = willBuy;
    }
    static void Frames(int count) {
        while (count-- > 0) Scene::Current().Frame(1.0f / 60);
    }
    PowerSlot& Slot(MatchFlag color) const {
        const auto enabled = area->GetEnabledPowers();
        return **std::ranges::find(enabled, color, &PowerSlot::Color);
    }
    void Feed(MatchFlag color, int cookies) const { run->Session().Powers()[color]->AddValue(cookies, color, vec3(0)); }
    void Tap(MatchFlag color) const { Slot(color).Owner().Need<UIButton>().FireEvent(); }
    ComboPowerPiece* BallAtCannon() const { return area->cannonOperatorLocation->GetInTree<ComboPowerPiece>(true); }

    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::unique_ptr<LevelRun> run;
    PowerArea* area = nullptr;
    std::string offered;
    bool willBuy = false;
};

TEST_F(PowerAreaTest, FedCatsJoinAShot) {
    ASSERT_EQ(area->GetEnabledPowers().size(), 2u);
    Feed(MatchFlag::Red, 19);
    Frames(60);
    EXPECT_EQ(Slot(MatchFlag::Red).CurrentState(), State::Filling);
    Feed(MatchFlag::Red, 1);
    EXPECT_EQ(Slot(MatchFlag::Red).CurrentState(), State::Filling);  // the cookie is on its way
    Frames(60);
    EXPECT_EQ(Slot(MatchFlag::Red).CurrentState(), State::Charged);

    Tap(MatchFlag::Red);
    EXPECT_EQ(Slot(MatchFlag::Red).CurrentState(), State::Active);
    EXPECT_EQ(Slot(MatchFlag::Blue).CurrentState(), State::DrawAttention);
    Feed(MatchFlag::Blue, 20);
    Frames(60);
    EXPECT_EQ(Slot(MatchFlag::Blue).CurrentState(), State::DrawAttentionCharged);
    Tap(MatchFlag::Blue);

    // When the player aims before the show is over, the ball is in the cannon at once.
    EXPECT_TRUE(!BallAtCannon() ||
                BallAtCannon()->Combination() != PowerCombination::Of({PowerColor::Red, PowerColor::Blue}));
    area->gameCannon->AimingStarted.Raise(run->Cannon().CurrentAimingState());
    Frames(1);
    ASSERT_TRUE(BallAtCannon());
    EXPECT_EQ(BallAtCannon()->Combination(), PowerCombination::Of({PowerColor::Red, PowerColor::Blue}));
    EXPECT_EQ(run->Session().Stats().GetPowercomboStats().CatsInCombo(), 2);

    // The shot uses the ball up, and its cats can be fed again.
    ASSERT_TRUE(ShootAt(*run, 7));
    Frames(1);
    EXPECT_FALSE(BallAtCannon());
    ASSERT_EQ(analytics->events.size(), 1u);
    EXPECT_EQ(analytics->events[0].name, "powerCombo");
    const Json& told = analytics->events[0].parameters;
    EXPECT_EQ(told["PowersUsedCount"], Json(2));
    EXPECT_EQ(told["Blue"], Json(100));
    EXPECT_TRUE(told["Green"].IsNull());  // there is no such cat
    for (const MatchFlag color : {MatchFlag::Red, MatchFlag::Blue})
        EXPECT_EQ(Slot(color).CurrentState(), State::Filling);
}

// Bubbles that pop together send their cookies together. None may arrive before one that was sent earlier.
TEST_F(PowerAreaTest, ACatThatIsFullLooksFull) {
    Feed(MatchFlag::Red, 17);
    Frames(3);
    for (int cookie = 0; cookie < 3; ++cookie) Feed(MatchFlag::Red, 1);
    Frames(60);
    EXPECT_EQ(Slot(MatchFlag::Red).CurrentState(), State::Charged);
    EXPECT_EQ(Slot(MatchFlag::Red).fill->FillAmount(), 1);
    EXPECT_EQ(Slot(MatchFlag::Red).catSkeleton->CurrentState(), PowerCat::State::Charged);
}

TEST_F(PowerAreaTest, TheCaptainAdvisesOnlyWhatCanBeDone) {
    const SceneObject& plank = area->powerInstructionPlank->Owner();
    const float hidden = plank.LocalPosition().y;
    for (const bool isOtherFed : {false, true}) {
        SCOPED_TRACE(isOtherFed);
        Feed(MatchFlag::Red, 20);
        if (isOtherFed) Feed(MatchFlag::Blue, 20);
        Frames(60);
        Tap(MatchFlag::Red);
        Frames(120);
        EXPECT_EQ(plank.LocalPosition().y > hidden + 1, isOtherFed);
        if (isOtherFed) Tap(MatchFlag::Blue);
        Frames(120);
        EXPECT_NEAR(plank.LocalPosition().y, hidden, 1) << "no cat is left to add";
        ASSERT_TRUE(ShootAt(*run, 7));
        Frames(120);
    }
}

struct PowerAreaWithoutShopTest : PowerAreaTest {
    PowerAreaWithoutShopTest() : PowerAreaTest(false) {}
};
TEST_F(PowerAreaWithoutShopTest, AHungryCatAnswersATap) {
    Tap(MatchFlag::Red);
    Frames(5);
    EXPECT_EQ(Slot(MatchFlag::Red).catSkeleton->catAnimation->Current()->animation.name, "sad");
    Frames(180);
    EXPECT_EQ(Slot(MatchFlag::Red).catSkeleton->CurrentState(), PowerCat::State::Idle);
    EXPECT_EQ(Slot(MatchFlag::Red).CurrentState(), State::Filling);
}

TEST_F(PowerAreaTest, HungryCatsCanBeFedForCoins) {
    Feed(MatchFlag::Red, 8);
    Frames(60);
    Tap(MatchFlag::Red);
    Frames(5);
    EXPECT_EQ(offered, "ShopItemFillRed");
    EXPECT_EQ(Slot(MatchFlag::Red).CurrentState(), State::Filling);
    EXPECT_EQ(run->Session().Powers()[MatchFlag::Red]->Value(), 8);

    willBuy = true;
    Tap(MatchFlag::Red);
    Frames(5);
    EXPECT_EQ(Slot(MatchFlag::Red).CurrentState(), State::Active);
    EXPECT_EQ(run->Session().Stats().GetPowercomboStats().Red, 40);
    EXPECT_EQ(run->Session().GetNextPieceToShoot().typeName, Name("ComboPowerPiece"));
}

}  // namespace
