#include <gtest/gtest.h>

#include "base/TypeRegistry.h"
#include "cloud/sync/UserSettingsManager.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

std::string merged;

struct Inventory {
    std::map<std::string, int> items;
    int coins = 0;
    void MergeFromOther(const Inventory& newest, const Inventory* last) {
        merged += "inventory ";
        coins = newest.coins + coins - (last ? last->coins : 0);  // both devices may have earned some
    }
    static void Describe(auto& type) {
        type.With(PrivateSettings<Inventory, PublicUserSettings>("in"))
            .Json("it", &Inventory::items)
            .Json("c", &Inventory::coins);
    }
};

struct Fragile {
    bool isBroken = false;
    void MergeFromOther(const Fragile& newest, const Fragile*) {
        if (newest.isBroken) Fail("broken");
    }
    static void Describe(auto& type) {
        type.With(PrivateSettings<Fragile, Inventory>("zz")).Json("isBroken", &Fragile::isBroken);
    }
};

struct Friends final : IFriendsCache {
    std::vector<CloudUser> users;
    std::vector<UserSettingsForCloudUser> settings;
    const std::vector<CloudUser>& GetFriendsCloudUser() const override { return users; }
    const std::vector<UserSettingsForCloudUser>& GetFriendsSettings() const override { return settings; }
};

UserSettingsDTO DocumentOf(const char* privateSettings, const char* publicSettings) {
    return {.id = "id",
            .privateSettings = Json::Parse(privateSettings),
            .publicSettings = Json::Parse(publicSettings),
            .userId = "me",
            .version = 3};
}

struct UserSettingsTest : testing::Test {
    UserSettingsTest() {
        TypeRegistry::Add(MakeTypeModule<Fragile, Inventory, PublicUserSettings>("UserSettingsTest"));
        merged.clear();
    }
};

}  // namespace

TEST_F(UserSettingsTest, NewPlayersGetTheDefaultsAndOthersWhatTheySaved) {
    const UserSettingsInitializationData gift{
        .defaultSettingsHandler = [](IUserSettings& settings) { settings.GetSettings<Inventory>().coins = 100; }};
    {
        UserSettingsManager settings(0, nullptr, nullptr, gift);
        EXPECT_EQ(UserSettingsManager::Get<Inventory>().coins, 100);
        settings.GetSettings<Inventory>().coins = 7;
        settings.SaveLocalSettings();
        settings.GetSettings<Inventory>().coins = 8;
    }
    UserSettingsManager settings(0, nullptr, nullptr, gift);
    EXPECT_EQ(settings.GetSettings<Inventory>().coins, 7);
    EXPECT_EQ(settings.GetPrivateSettings().Write(),
              R"({"_settingsVersion":0,"in":{"c":7,"it":{}},"zz":{"isBroken":false}})");
    settings.ResetSettings<Inventory>();
    EXPECT_EQ(settings.GetSettings<Inventory>().coins, 0);
}

TEST_F(UserSettingsTest, APlayerWhosePrivateSettingsAreLostBeginsLikeANewOne) {
    const UserSettingsInitializationData gift{
        .defaultSettingsHandler = [](IUserSettings& settings) { settings.GetSettings<Inventory>().coins = 100; }};
    {
        UserSettingsManager settings(0, nullptr, nullptr, gift);
        settings.GetSettings<PublicUserSettings>().sessionsPlayed = 9;
        settings.SaveLocalSettings();
    }
    VantrelPlayerPrefs::SetSecuredString("UserSettingsManagerLocalPrivateUserSettings", "");
    UserSettingsManager settings(0, nullptr, nullptr, gift);
    EXPECT_EQ(settings.GetSettings<Inventory>().coins, 100);
    EXPECT_EQ(settings.GetSettings<PublicUserSettings>().sessionsPlayed, 9);
}

TEST_F(UserSettingsTest, TellsWhatTheBackendDoesNotKnow) {
    UserSettingsManager settings(0, nullptr, nullptr);
    settings.GetSettings<Inventory>().items["bomb"] = 2;
    EXPECT_FALSE(settings.AnyLocalChanges());
    // A state of a newer version of the game stays untouched.
    settings.SetCloudSettings(DocumentOf(R"({"_settingsVersion":0,"in":{"c":0,"it":{"ball":1}},"new":{"x":1},
                                             "zz":{"isBroken":false}})",
                                         settings.GetPublicSettings().Write().c_str()));
    EXPECT_TRUE(settings.AnyLocalChanges());
    JsonTable set, unset;
    settings.GetChanges(settings.GetLocalDocument(), set, unset);
    EXPECT_EQ(Json(set).Write(), R"({"privateSettings.in.it.bomb":2})");
    EXPECT_EQ(Json(unset).Write(), R"({"privateSettings.in.it.ball":true})");
    EXPECT_EQ(UserSettingsManager(0, nullptr, nullptr).CloudSettings()->version, 3);
    settings.GetSettings<Inventory>().items = {{"ball", 1}};
    EXPECT_FALSE(settings.AnyLocalChanges());
}

// The backend is told of changes by paths, so names with dots travel with other ones.
TEST_F(UserSettingsTest, NamesFromOutsideMayHaveDots) {
    UserSettingsManager settings(0, nullptr, nullptr);
    const auto changes = [&](const char* items) {
        settings.SetCloudSettings(DocumentOf(fmt::format(R"({{"in":{{"c":0,"it":{}}}}})", items).c_str(), "{}"));
        JsonTable set, unset;
        settings.GetChanges({.privateSettings = Json::Parse(R"({"in":{"c":0,"it":{"v1.ball":2}}})")}, set, unset);
        return Json(set).Write() + Json(unset).Write();
    };
    const std::string isNew = R"({"privateSettings.in.it.v1\uff0eball":2})",
                      isWhole = R"({"privateSettings.in.it":{"v1\uff0eball":2}}{})";
    for (const auto& [known, expected] : std::initializer_list<std::pair<const char*, std::string>>{
             {R"({"box":1,"v1\uff0eball":2})", R"({}{"privateSettings.in.it.box":true})"},
             {R"({"v1":{"ball":1}})", isNew + R"({"privateSettings.in.it.v1":true})"},  // as older games told it
             // No path leads to the old name alone, and it would come back on the next device.
             {R"({"v1.ball":1,"box":1})", isWhole},
             {R"({"v1.ball":1,"v1\uff0eball":2})", isWhole},
         })
        EXPECT_EQ(changes(known), expected) << known;

    const UserSettingsDTO document = *settings.CloudSettings();
    settings.ChangeOwner("ann", &document);
    EXPECT_EQ(settings.GetSettings<Inventory>().items, (std::map<std::string, int>{{"v1.ball", 2}}));
}

TEST_F(UserSettingsTest, AnUpdateKeepsWhatNewerGamesOnOtherDevicesHaveSaved) {
    // Older versions don't save the states that they don't know.
    const auto forgetInventory = [](std::string_view name, std::string_view part) {
        Json saved = Json::Parse(VantrelPlayerPrefs::GetSecuredString(name));
        (part.empty() ? saved : saved[part]).AsTable()->Erase("in");
        VantrelPlayerPrefs::SetSecuredString(name, saved.Write());
    };
    {
        UserSettingsManager old(0, nullptr, nullptr);
        old.SetCloudSettings(DocumentOf(R"({"in":{"c":5,"it":{}}})", "{}"));
        old.SetOwner("ann");
    }
    forgetInventory("UserSettingsManagerLocalPrivateUserSettings", "");
    UserSettingsManager settings(0, nullptr, nullptr);
    EXPECT_EQ(settings.GetSettings<Inventory>().coins, 5);

    settings.ChangeOwner("bob", nullptr);
    forgetInventory("UserSettingsOf ann", "private");
    settings.GetSettings<Inventory>().coins = 1;
    settings.ChangeOwner("ann", nullptr);
    EXPECT_EQ(settings.GetSettings<Inventory>().coins, 5);
}

TEST_F(UserSettingsTest, MergesThreeWaysInOrderOfDependence) {
    UserSettingsManager settings(0, nullptr, nullptr);
    settings.SetCloudSettings(DocumentOf(R"({"in":{"c":10}})", "{}"));
    settings.GetSettings<Inventory>().coins = 15;
    settings.MergeLocalWithData(DocumentOf(R"({"in":{"c":30}})", R"({"commonPublic":{"vip":true}})"));
    EXPECT_EQ(settings.GetSettings<Inventory>().coins, 35);
    EXPECT_TRUE(settings.GetSettings<PublicUserSettings>().userIsVip);
    settings.MergeLocalWithData(DocumentOf("{}", "{}"));
    EXPECT_EQ(merged, "inventory ");
    EXPECT_EQ(settings.GetSettings<Inventory>().coins, 35);
}

TEST_F(UserSettingsTest, AMergeThatFailsChangesNothing) {
    UserSettingsManager settings(0, nullptr, nullptr);
    const UserSettingsDTO old = DocumentOf(R"({"in":{"c":10}})", "{}");
    settings.SetCloudSettings(old);
    settings.GetSettings<Inventory>().coins = 15;
    const UserSettingsDTO newest = DocumentOf(R"({"in":{"c":30},"zz":{"isBroken":true}})", "{}");
    EXPECT_EQ(settings.MergeLocalWithData(newest), "broken");
    EXPECT_EQ(settings.GetSettings<Inventory>().coins, 15);
    EXPECT_EQ(settings.CloudSettings()->privateSettings["in"]["c"].AsInteger(), 10);
    EXPECT_EQ(settings.MergeLocalWithData(DocumentOf(R"({"in":{"c":30}})", "{}")), "");
    EXPECT_EQ(settings.GetSettings<Inventory>().coins, 35);
}

TEST_F(UserSettingsTest, RestoresAWholeDocumentOrNothing) {
    UserSettingsManager settings(0, nullptr, nullptr);
    Inventory& inventory = settings.GetSettings<Inventory>();
    inventory.coins = 3;
    EXPECT_FALSE(settings.Restore(Json::Parse(R"({"publicSettings":{}})")));
    EXPECT_FALSE(settings.Restore(Json::Parse("[1]")));
    EXPECT_EQ(inventory.coins, 3);
    const char* document = R"({"publicSettings":{},"privateSettings":{"in":{"c":9}}})";
    EXPECT_EQ(IUserSettings::GetSettingsFromRawData<Inventory>(Json::Parse(document)).coins, 9);
    EXPECT_TRUE(settings.Restore(Json::Parse(document)));
    EXPECT_EQ(inventory.coins, 9);
}

TEST_F(UserSettingsTest, FriendsShowTheirPublicStatesOnly) {
    const auto friends = std::make_shared<Friends>();
    friends->settings = {
        {.cloudId = "ann", .publicSettings = Json::Parse(R"({"commonPublic":{"sp":4},"in":{"c":1}})")}};
    UserSettingsManager settings(0, friends, nullptr);
    EXPECT_EQ(settings.GetFriendSettings<PublicUserSettings>({.cloudId = "ann"})->sessionsPlayed, 4);
    EXPECT_FALSE(settings.GetFriendSettings<PublicUserSettings>({.cloudId = "bob"}));
    EXPECT_FALSE(settings.GetFriendSettings<Inventory>({.cloudId = "ann"}));
}
