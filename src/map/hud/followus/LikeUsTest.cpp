#include <gtest/gtest.h>

#include "cloud/sync/UserSettingsManager.h"
#include "inventory/InventoryManager.h"
#include "map/LikeUsManager.h"
#include "runtime/UrlHelper.h"

TEST(LikeUs, EachPageBringsItsRewardOnce) {
    std::vector<std::string> opened;
    const auto before = URLHelper::SetOpener([&](const std::string& url) { opened.push_back(url); });
    const auto settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    const auto inventory = std::make_shared<InventoryManager>(settings);
    LikeUsManager manager(std::make_shared<ConfigurationRepository>(R"({"SocialConfig": {"RequiredLevel": 4,
        "FacebookNormalUrl": "https://a.example", "FacebookRewards": {"Rewards": [
            {"Type": "Coin", "Amount": 5}, {"Type": "Coin", "Amount": -3}]},
        "InstagramNormalUrl": "file:///etc/passwd",
        "TwitterNormalUrl": "https://t.example", "TwitterRewards": {"Rewards": [{"Type": "Coin", "Amount": 7}]}}})"),
                          settings, inventory);
    EXPECT_FALSE(manager.IsOffered(3));
    EXPECT_TRUE(manager.IsOffered(4));
    for (int i = 0; i < 4; ++i) manager.GiveRewardAndUpdateNextSocialNetwork();
    EXPECT_EQ(opened, (std::vector<std::string>{"https://a.example", "https://t.example"}));
    EXPECT_EQ(inventory->Coins(), 12);
    EXPECT_FALSE(manager.IsOffered(4));
    URLHelper::SetOpener(before);

    LikeUsManager::PersistableState here{.FacebookFreeGiftConsumed = true},
        there{.FacebookSecondaryFreeGiftConsumed = true, .InstagramFreeGiftConsumed = true};
    here.MergeFromOther(there, nullptr);
    EXPECT_TRUE(here.FacebookFreeGiftConsumed && here.FacebookSecondaryFreeGiftConsumed &&
                here.InstagramFreeGiftConsumed);
    EXPECT_FALSE(here.YouTubeFreeGiftConsumed || here.TwitterFreeGiftConsumed);
}
