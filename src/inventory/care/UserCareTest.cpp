#include <gtest/gtest.h>

#include "cloud/sync/UserSettingsManager.h"
#include "inventory/InventoryManager.h"
#include "inventory/UserCareManager.h"

namespace {

struct LastRun final : ICrashReporter {
    bool didCrash = false;
    bool DidCrashInLastSession() const override { return didCrash; }
};

}  // namespace

TEST(UserCare, GivesBackOnceWhatACrashTook) {
    const auto inventory =
        std::make_shared<InventoryManager>(std::make_shared<UserSettingsManager>(0, nullptr, nullptr));
    const auto shields = [&] { return inventory->GetAmount(InventoryItem::BoosterShield); };
    const auto start = [&](bool afterCrash) {
        LastRun lastRun;
        lastRun.didCrash = afterCrash;
        return std::make_unique<UserCareManager>(inventory, lastRun);
    };
    inventory->SetAmount(InventoryItem::BoosterShield, 5, {});
    inventory->SetAmount(InventoryItem::Coin, 100, {});
    auto care = start(false);
    care->StartBoosterCare();
    inventory->Consume(InventoryItem::BoosterShield, 2, "level");
    inventory->Add(InventoryItem::BoosterShield, 1, "gift");
    inventory->ConsumeCoins(30, "map");  // nobody cares for them yet
    care->StartCare(InventoryItem::Coin);
    inventory->ConsumeCoins(50, "level");
    care->StopCare(InventoryItem::Coin);
    inventory->ConsumeCoins(10, "level");

    care = start(true);
    EXPECT_TRUE(care->CrashedInLastSession());
    EXPECT_EQ(shields(), 6);
    EXPECT_EQ(inventory->Coins(), 60);
    care = start(true);
    EXPECT_FALSE(care->CrashedInLastSession());
    EXPECT_EQ(shields(), 6) << "not twice";

    for (const bool endsWell : {true, false}) {
        care->StartBoosterCare();
        inventory->Consume(InventoryItem::BoosterShield, 1, "level");
        care->StopBoosterCare();
        if (endsWell) care->ClearSavedItems();
        const int left = shields();
        care = start(endsWell);  // a crash on the map, or a window that was closed
        EXPECT_EQ(shields(), left);
    }
}
