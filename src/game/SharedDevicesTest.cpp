// Two players share two devices. They win, spend, buy, take presents, sign in and out at random, answers get lost, and
// the game is killed at any moment: in the end each has exactly what is his. Now and then a third one comes, who is new
// and begins with a copy of what lies there.
//
//   SEEDS=100 ./test -R game      tries a hundred stories in place of one
#include <gtest/gtest.h>

#include <random>
#include <set>

#include "cloud/client/TimeTrackingSystemBuilder.h"
#include "cloud/client/pipeline/RequestBuilder.h"
#include "cloud/sync/PresentPlayerSystemBuilder.h"
#include "cloud/sync/PretendAccount.h"
#include "cloud/sync/settings/UserSettingsCloudSynchronizer.h"
#include "engine/scene/Scene.h"
#include "inventory/BoostersForSagaSystemBuilder.h"
#include "inventory/InventoryManager.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levels/PretendProgression.h"
#include "liveops/features/NoFeatureAssets.h"
#include "liveops/mapevents/EngagementRewards.h"
#include "liveops/offers/BonusDropManager.h"
#include "liveops/offers/PiggyBankManager.h"
#include "liveops/offers/VipManager.h"
#include "liveops/seasonpass/model/SeasonPassModel.h"
#include "liveops/seasonpass/model/SeasonPassPurchases.h"
#include "peer/Services.h"
#include "platform/PretendDevice.h"
#include "runtime/Fiber.h"
#include "runtime/Files.h"
#include "runtime/Random.h"
#include "runtime/SettableClock.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/PretendShop.h"
#include "support/core/Requests.h"
#include "support/core/SupportUser.h"
#include "support/game/InventoryItemAttachmentClaimer.h"
#include "ui/UIViewManager.h"

namespace {

constexpr const char* secretOfTheGame = "00000000-0000-0000-0000-000000000000";

// What is changed into something else keeps its worth: a cookie is worth 5 coins, a gift of the subscription 10.
constexpr const char* sharedConfiguration = R"({
    "PiggyBankConfig": {"Enabled": true, "LevelRequired": 1, "InitialCapacity": 1000000, "MaximumCapacity": 1000000,
                        "InitialInterval": 1, "Interval": 1},
    "BonusDropConfig": {"PresentsRequiredForBonus": 10, "RewardPool": [{"Type": "Coin", "Amount": 50}]},
    "VipProgramConfig": {"LevelRequiredForVip": 1, "StartReward": {"Rewards": [{"Type": "Coin", "Amount": 10}]},
                         "DailyRewards": [{"Rewards": [{"Type": "Coin", "Amount": 10}]}]},
    "SeasonPassConfig": {"Enabled": true, "LevelRequiredToUnlock": 1}})";
constexpr int cookieWorth = 5, giftWorth = 10, stagesWorth = 300;
const FeatureData sharedSeason{.Id = "spring-1",
                               .Type = "season-pass",
                               .StartUnixTime = 900,
                               .MetaData = Json::Parse(R"({"seasonId": "spring", "iap": {"iapIdentifier": "pass"},
                                   "rewards": [{"stage": 1, "points": 0},
                                               {"stage": 2, "points": 100,
                                                "premiumReward": [{"itemId": "TicketGold", "amount": 1}]}]})"),
                               .MetaVersion = 7};
const InventoryItem linkItem{"FromALink"};
std::string LinkNumber(int number) { return fmt::format("link{}", number); }

// Who is signed in is remembered in the same file as his game.
struct SharedAccount final : PretendAccount {
    SharedAccount() { Read(VantrelPlayerPrefs::GetString("signedIn")); }
    void Read(const std::string& id) { user = id.empty() ? std::nullopt : std::optional(CloudUser{.cloudId = id}); }
    void Change(const std::string& id) {
        VantrelPlayerPrefs::SetString("signedIn", id);
        Read(id);
        userChanged.Raise(user);
    }
    Routine DoLogout(EnumeratorResult<SignInOutcome> outcome, LogoutOptions) override {
        outcome.value = SignInOutcome::Succeeded;
        Change("");
        co_return;
    }
};

// The peer's own services, without a network in between.
struct SharedBackend final : ICloudRequestRunner {
    PeerServices services;
    Json kept = JsonTable();
    std::map<std::string, Json> nonces;  // by devices
    std::shared_ptr<PretendDevice> device;
    std::shared_ptr<SharedAccount> account;
    std::function<bool()> isRequestLost = [] { return false; }, isAnswerLost = isRequestLost;

    static constexpr int links = 20;

    explicit SharedBackend(const std::filesystem::path& folder) {
        services.game["SHARED_GAME_SECRET"] = secretOfTheGame;
        services.folder = folder;
        for (auto* add : {&AddUserSettings, &AddEngagementRewards, &AddSupport}) add(services);
        JsonTable gifts;
        for (int i = 0; i < links; ++i)
            gifts[LinkNumber(i)] = Json::Parse(R"({"prizes": [{"gameEnum": "FromALink", "amount": 1}]})");
        Files::Write(folder / "gifts.json", Json(gifts).Write());
    }
    std::string CurrentUser() const override { return account->user ? account->user->cloudId : ""; }
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        co_yield NextFrame{};
        const std::string lost = fmt::format(R"({{"returnCode":{}}})", count % 2 == 0 ? -10000 : -2);
        std::string answer = lost;
        if (!isRequestLost()) {
            answer = Ask(*request);
            if (Json::Parse(answer)["returnCode"].AsInteger() == ReturnCode::AuthenticationFailedInvalidNonce)
                answer = Ask(*request);
            if (isAnswerLost()) answer = lost;
        }
        co_yield NextFrame{};
        request->Answer(answer);
    }
    std::string Ask(const ICloudRequest& request) {
        const std::string uid = device->GetDeviceId(), user = CurrentUser();
        TableIn(kept, "devices").Set(uid, JsonTable{{"uid", uid}, {"userId", user}});
        if (!user.empty()) TableIn(kept, "users").Set(user, JsonTable{{"_id", user}});
        Json& nonce = nonces[uid];
        JsonTable body = *request.parameters.AsTable();
        body["context"] = JsonTable{{"deviceUid", uid}, {"userId", user}};
        body["nonceSession"] = nonce["session"];
        body["nonceValue"] = nonce["value"].ToText();
        body["cnonce"] = ++count;
        const std::string text = Json(body).Write();
        const std::string secret = request.endpoint.contains("user-settings") ? services.SecretOf(user) : uid;
        const std::string key = GenerateSharedSecret(secret, secretOfTheGame, nonce["value"].ToText());
        const PeerRequest told{.method = "POST",
                               .path = request.endpoint,
                               .headers = {{"x-cloud-signature", CalculateSignature(key, request.endpoint, text)}},
                               .body = text};
        const Json answer = services.Answer(told, kept).body;
        nonce = Copy(answer["nonce"]);
        return answer.Write();
    }

    int count = 0;
};

// He takes his account's game, or keeps the one that is there.
struct SharedChoice final : IUserSettingsProvider {
    std::function<LoginPickResult()> choose;
    bool hasQuit = false;
    void ShowIncompatibilityInfo(std::string) override {}
    Routine ShowApplicationQuitView() override {
        hasQuit = true;
        for (;;) co_yield NextFrame{};
    }
    Routine ChooseUserSettingsForUserSwitch(Json, Json, EnumeratorResult<LoginPickResult> choice) override {
        co_yield NextFrame{};
        choice.value = choose();
    }
};

struct NoStore final : IPiggyBankProvider {
    std::string GetFormattedPrice(ShopItemIdentifier) const override { return "-"; }
    Routine Buy(ShopItemIdentifier, EnumeratorResult<InAppPurchase::PurchaseStatus>) const override { return {}; }
};

// The game on one of the devices, from its start to its end.
struct SharedGame {
    SharedGame(const std::filesystem::path& file, const std::string& name, std::shared_ptr<SharedBackend> given,
               std::shared_ptr<SettableClock> clock)
        : backend(std::move(given)) {
        UIViewManager::CreateInstance();
        VantrelPlayerPrefs::Open(file);
        VantrelPlayerPrefs::SetGameSecret(secretOfTheGame);
        account = backend->account = std::make_shared<SharedAccount>();
        account->device = CloudDevice{.cloudId = IdOf("device", name)};
        SystemInfoHelper::SetFacts({.deviceId = name});
        device = backend->device = std::make_shared<PretendDevice>(SystemInfoHelper::Facts());
        const auto requests = std::make_shared<RequestFactory>(backend);
        const auto analytics = std::make_shared<AnalyticsMemory>();
        synchronizer = std::make_shared<UserSettingsCloudSynchronizer>(
            requests, account, std::make_shared<SettingsCompatibility>(views, device), views, device, analytics);
        settings = std::make_shared<UserSettingsManager>(0, nullptr, synchronizer);
        synchronizer->SetStore(settings);
        inventory = std::make_shared<InventoryManager>(settings);
        player = PresentPlayerSystemBuilder({account, settings, requests}).Build().player;

        const auto configuration = std::make_shared<ConfigurationRepository>(sharedConfiguration);
        const auto progression = std::make_shared<PretendProgression>();
        bank = std::make_shared<PiggyBankManager>(PiggyBankServices{.progression = progression,
                                                                    .provider = std::make_shared<NoStore>(),
                                                                    .configuration = configuration,
                                                                    .settings = settings,
                                                                    .inventory = inventory,
                                                                    .analytics = analytics});
        vip = std::make_shared<VipManager>(settings, configuration, progression, inventory, shop, clock);
        cookies = std::make_shared<BonusDropManager>(
            inventory, BoostersForSagaSystemBuilder({inventory, settings, progression}).Build().boostersForSaga,
            progression, settings, configuration);
        links = std::make_shared<EngagementRewards>(requests, account, inventory, player);

        const auto gifts = std::make_shared<UserSupport::Gifts>(account, player, inventory, settings);
        gifts->RegisterClaimer(std::make_shared<UserSupport::InventoryItemAttachmentClaimer>(inventory));
        letters = std::make_shared<UserSupport::Conversations>();
        helpDesk = std::make_shared<UserSupport::ConversationRequests>(
            UserSupport::ConversationRequests::Services{
                .factory = requests,
                .conversations = letters,
                .unreadMessages = std::make_shared<UserSupport::UnreadMessages>(),
                .user = std::make_shared<UserSupport::User>(account),
                .gifts = gifts,
                .createMetaData = [] { return Json(); }},
            *account);

        features = MakeFeatureManager(settings, TimeTrackingSystemBuilder({lifeCycle}).Build(clock).timeTracker, clock,
                                      analytics);
        season = MakeSeasonPass({.features = features,
                                 .settings = settings,
                                 .inventory = inventory,
                                 .levels = progression,
                                 .configuration = configuration},
                                playFlows);
        features->RegisterFeatureHandlers({});
        features->ServerTimeUpdated(1000);
        features->OnReceiveFeaturesFromServer({.cloudAvailableFeatures = {sharedSeason}});
        if (!season.activation->HasActiveFeature()) season.activation->ActivateFeature();
        tickets = std::make_shared<SeasonPassSupportedGameItems>(season.handler, season.activation, season.progression);
        tickets->UseWaitingTicket();
        bank->TutorialShown();
    }

    int Worth() const {
        return inventory->Coins() + bank->CollectedCoins() + cookies->DropsCollected() * cookieWorth +
               inventory->GetAmount("VipGift") * giftWorth;
    }

    Scene scene;
    std::shared_ptr<SharedBackend> backend;
    std::shared_ptr<SharedAccount> account;
    std::shared_ptr<PretendDevice> device;
    std::shared_ptr<SharedChoice> views = std::make_shared<SharedChoice>();
    std::shared_ptr<UserSettingsCloudSynchronizer> synchronizer;
    std::shared_ptr<UserSettingsManager> settings;
    std::shared_ptr<InventoryManager> inventory;
    std::shared_ptr<PresentPlayer> player;
    PretendShop shop;
    std::shared_ptr<PiggyBankManager> bank;
    std::shared_ptr<VipManager> vip;
    std::shared_ptr<BonusDropManager> cookies;
    std::shared_ptr<EngagementRewards> links;
    std::shared_ptr<UserSupport::Conversations> letters;
    std::shared_ptr<UserSupport::ConversationRequests> helpDesk;
    Event<> resumed;
    std::shared_ptr<ApplicationLifeCycleEvents> lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    IPlayFlowEvents playFlows;
    std::shared_ptr<FeatureManager> features;
    SeasonPassModel season;
    std::shared_ptr<SeasonPassSupportedGameItems> tickets;
};

class SharedDevices : public testing::TestWithParam<int> {
protected:
    SharedDevices() {
        for (const char* player : {"ann", "bob"}) {  // each has played on the phone before
            Start("phone");
            Be(player);
            game->inventory->SetAmount(InventoryItem::Coin, wealth, "test");
            Synchronize(3);
            owned[player][InventoryItem::Coin.Text()] = wealth;
        }
        Start("tablet");
        Be("ann");
        Synchronize(3);
    }

    int Draw(int count) { return std::uniform_int_distribution(0, count - 1)(random); }
    bool Chance(int percent) { return Draw(100) < percent; }

    void Start(const std::string& device) {
        game.reset();
        game.emplace(folder / device, device, backend, clock);
        game->views->choose = [this] {
            return isCalm || Chance(70) ? LoginPickResult::Continue : LoginPickResult::Cancel;
        };
        present = device;
    }
    void Be(const std::string& player) {
        if (game->account->user && game->account->user->cloudId == player) return;
        if (game->account->user) game->account->Change("");
        game->account->Change(player);
    }
    // Runs the routine to its end, or until the game is killed or has to start anew.
    void Run(const Routine& routine) {
        bool isOver = false;
        {
            Fiber fiber(FiberBucket::Manual);
            fiber.Start(routine);
            while (!isOver && fiber.Step()) {
                if (isCalm || Chance(50)) VantrelPlayerPrefs::Save();
                game->scene.Frame();
                isOver = game->views->hasQuit || (!isCalm && Chance(4));
            }
        }
        if (isOver) Start(present);
    }
    void Synchronize(int times) {
        while (times-- > 0) {
            game->synchronizer->BeginSession();
            Run(game->synchronizer->Synchronize(EnumeratorResult<bool>()));
        }
    }
    // Gives or takes an item. It counts for the owner of the game, whoever is signed in.
    void Change(InventoryItem item, int amount, bool isBought) {
        if (game->inventory->GetAmount(item) + amount < 0) return;
        ItemChangeInfo change{item, amount, "test"};
        if (isBought) change.TransactionId = "paid";
        game->inventory->ChangeAmount(change);
        Own(item, amount);
    }
    void Own(InventoryItem item, int amount) {
        VantrelPlayerPrefs::Save();
        owned[game->settings->Owner()][item.Text()] += amount;
    }
    void Play() {
        const std::string owner = game->settings->Owner();
        switch (Draw(9)) {
            case 0: {
                const int coins = 1 + Draw(50);
                game->bank->AddCoins(coins);
                return Own(InventoryItem::Coin, coins);
            }
            case 1:
                game->bank->ClaimContent(false);
                return VantrelPlayerPrefs::Save();
            case 2: {
                const int found = 1 + Draw(12);
                game->inventory->Add(InventoryItem::BonusDrop, found, "test");
                return Own(InventoryItem::Coin, found * cookieWorth);
            }
            case 3:
                game->cookies->ClaimPrize();
                return VantrelPlayerPrefs::Save();
            case 4:
                clock->Move(Draw(3) * 86400);
                game->vip->GivePendingBonus();
                return VantrelPlayerPrefs::Save();
            case 5: {
                const std::string id = fmt::format("daily/{}", DateHelper::GetDayIdFromDate(clock->now));
                game->inventory->AddPresent(id, {{InventoryItem::Coin, 20}}, "test");
                return Own(InventoryItem::Coin, given.insert(owner + id).second ? 20 : 0);
            }
            case 6:
                return TakeLink(LinkNumber(Draw(SharedBackend::links)));
            case 7:
                if (Chance(20)) Run(game->helpDesk->SubmitMessage("gift", {}, {}));
                backend->services.clockOffset += 10;
                return TakeLetters();
            default:
                return Chance(20) ? Buy() : void();
        }
    }
    void Buy() {
        switch (Draw(3)) {
            case 0:
                game->shop.ShopItemBought.Raise(ShopItem{.Type = "ShopItemVip"});
                return Own(InventoryItem::Coin, (VipManager::TOTAL_SUBSCRIPTION_DAYS + 1) * giftWorth);
            case 1:
                game->tickets->GiveItems({{"season-pass", "pass", 1}, {"season-pass-points", "", stagesWorth}},
                                         PurchaseInfoDto{.Transaction = TransactionData{.Id = MakeGuid()}});
                return Own(InventoryItem::SeasonPassTicket, 1);
            default: {
                // If the other device opens the bank before it hears of this, the player gets the coins there too.
                const std::string owner = game->settings->Owner(), device = present;
                if (owner == "cleo") return;
                Meet(owner, device);
                game->bank->ClaimContent(true);
                VantrelPlayerPrefs::Save();
                Meet(owner, device);
                isCalm = false;
            }
        }
    }
    void Meet(const std::string& player, const std::string& last) {
        isCalm = true;
        for (const std::string& device : {last, std::string(last == "phone" ? "tablet" : "phone"), last}) {
            Start(device);
            Be(player);
            Synchronize(4);
        }
    }
    void TakeLink(const std::string& link) {
        if (game->settings->Owner() != "cleo") Run(Take(game->links, link));
    }
    static Routine Take(std::shared_ptr<EngagementRewards> links, std::string link) {
        const EnumeratorResult<EngagementReward> reward;
        co_yield links->GetReward(link, reward);
        if (reward.value.Success && !reward.value.ClaimedAlready)
            co_yield links->ConsumeReward(link, reward.value, EnumeratorResult<ClaimOutcome>());
    }
    void TakeLetters() {
        if (game->account->user) Run(Take(game->helpDesk, game->letters));
    }
    static Routine Take(std::shared_ptr<UserSupport::IConversationRequests> helpDesk,
                        std::shared_ptr<UserSupport::IConversations> letters) {
        co_yield helpDesk->LoadMessages({});
        co_yield helpDesk->Claim(letters->GetMessagesWithGifts(), {});
    }
    // What the help desk has given away in his name.
    int InLetters(const std::string& player, InventoryItem item) {
        int amount = 0;
        const Json& messages = backend->kept["support"][player]["messages"];
        for (const Json& letter : messages.AsList() ? *messages.AsList() : Json::List())
            for (const Json& gift : *letter["attachments"].AsList())
                if (gift["claimed"] == Json(true) && gift["name"] == Json(item.Text()))
                    amount += static_cast<int>(gift["amount"].AsInteger().value_or(0));
        return amount;
    }

    void Step() {
        const InventoryItem item = Chance(70) ? InventoryItem::Coin : InventoryItem::BoosterShield;
        if (Chance(40)) return Play();
        switch (Draw(8)) {
            case 0:
                return Change(item, 1 + Draw(50), false);
            case 1:
                return Change(item, -1 - Draw(50), false);
            case 2:
                return Change(item, 500, true);
            case 3:
                return Start(Chance(50) ? "phone" : "tablet");
            case 4:
                return Be(Chance(10) ? "cleo" : Chance(50) ? "ann" : "bob");
            case 5:
                if (Chance(70)) Run(game->synchronizer->Upload());
                if (game->account->user) game->account->Change("");
                return;
            default:
                return Synchronize(1);
        }
    }

    static constexpr int wealth = 100000;
    const std::filesystem::path folder = testing::TempDir();
    std::mt19937 random{static_cast<unsigned>(GetParam())};
    std::shared_ptr<SharedBackend> backend = std::make_shared<SharedBackend>(folder / "peer");
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    std::optional<SharedGame> game;
    std::string present;                                      // the device that is played on
    bool isCalm = true;                                       // nothing gets lost, and nothing ends too early
    std::map<std::string, std::map<std::string, int>> owned;  // what each has by right
    std::set<std::string> given;                              // daily presents
};

}  // namespace

TEST_P(SharedDevices, TakeNothingFromTheirPlayersAndDoubleNothing) {
    backend->isRequestLost = backend->isAnswerLost = [this] { return !isCalm && Chance(15); };
    isCalm = false;
    for (int i = 0; i < 1000; ++i) Step();
    isCalm = true;
    int fromLinks = 0;
    for (int round = 0; round < 3; ++round) {  // all hear of everything
        for (const char* device : {"phone", "tablet"}) {
            for (const std::string player : {"ann", "bob"}) {
                SCOPED_TRACE(fmt::format("{} on the {}", player, device));
                Start(device);
                Be(player);
                Synchronize(4);
                if (round == 0) {
                    for (const std::string& link : game->links->GetRewardIdentifiers()) TakeLink(link);
                    TakeLetters();
                    Synchronize(2);
                }
                if (round < 2) continue;
                const auto& his = owned[player];
                const auto amount = [&](InventoryItem item) {
                    return (his.contains(item.Text()) ? his.at(item.Text()) : 0) + InLetters(player, item);
                };
                EXPECT_EQ(game->Worth(), amount(InventoryItem::Coin));
                EXPECT_EQ(game->inventory->GetAmount(InventoryItem::BoosterShield),
                          amount(InventoryItem::BoosterShield));
                const int passes = amount(InventoryItem::SeasonPassTicket);
                EXPECT_EQ(game->season.handler->GetFeatureTypeCustomData()->Tickets.size(), passes);
                EXPECT_EQ(game->season.progression->GetPoints(), passes > 0 ? stagesWorth : 0) << "of this season";
                if (device == std::string("phone")) fromLinks += game->inventory->GetAmount(linkItem);
            }
        }
    }
    int taken = 0;
    for (int i = 0; i < SharedBackend::links; ++i)
        taken += !backend->kept["engagementRewards"][LinkNumber(i)]["deviceId"].IsNull();
    EXPECT_EQ(fromLinks, taken);
}

INSTANTIATE_TEST_SUITE_P(Seeds, SharedDevices,
                         testing::Range(
                             1, 1 + [] {
                                 const char* seeds = std::getenv("SEEDS");
                                 return seeds ? std::atoi(seeds) : 1;
                             }()));
