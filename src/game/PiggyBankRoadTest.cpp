// The piggy bank on the map: how players learn of it, and how it opens for free.
#include "boot/ManagerRepository.h"
#include "game/TestBoots.h"
#include "inventory/IInventoryManager.h"
#include "liveops/offers/PiggyBankManager.h"
#include "ui/UIViewManager.h"

namespace {

// A player who has just come far enough.
struct PiggyBankBoot final : Boot {
    using Boot::Boot;
    std::shared_ptr<IFlow> CreateFirstFlow() const override {
        CompleteLevelsBefore(13);  // the daily quest comes with level 17
        UIViewManager::Instance().onFadedToBlack.Raise();
        const auto first = std::make_shared<MainMapFlow>(GetMainMapServices());
        map = first;
        return first;
    }
    mutable std::weak_ptr<MainMapFlow> map;  // which holds this object, too
};

struct PiggyBankRoad : RestartedGame<PiggyBankBoot> {
    PiggyBankRoad() {
        size = {270, 480};
        Start();
    }
};

}  // namespace

TEST_F(PiggyBankRoad, LeadsFromItsTutorialToTheOfferAfterAFreeOpening) {
    Play(R"(await PiggyBankTutorialView
seconds 1
tap PiggyBankTutorialView/Ok
await PiggyBankLevelDotIndicator
shot build/test/pictures/PiggyDrop.png
seconds 0.5
shot build/test/pictures/PiggyLanded.png
seconds 4
expect PiggyBankMapButton
shot build/test/pictures/PiggyMap.png
tap PiggyBankMapButton/Button
await PiggyBankView
seconds 1
key back
seconds 2
missing PiggyBankView)");
    const auto bank = ManagerRepository::Get<PiggyBankManager>();
    const auto inventory = ManagerRepository::Get<IInventoryManager>();
    const int before = inventory->Coins(), opening = bank->GetNextFreeOpenLevelHumanNumber();
    bank->AddCoins(40);
    CompleteLevelsBefore(opening);
    boot->map.lock()->RunPostPlayFlowSequence();
    Play(R"(await PiggyBankView
seconds 1
tap PiggyBankView/Open
frames 2)");
    EXPECT_EQ(inventory->Coins(), before + 40);
    EXPECT_EQ(bank->GetNextFreeOpenLevelHumanNumber(), opening + bank->Config()->Interval);
    Play(R"(await PiggyBankOfferView
seconds 1
shot build/test/pictures/PiggyOffer.png
key back
seconds 4
missing PiggyBankOfferView)");
}
