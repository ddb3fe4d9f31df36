// Two players share two devices. They win, spend, buy, sign in and out at random, answers get lost, and the game is
// killed at any moment: in the end each has exactly what is his. Now and then a third one comes, who is new and begins
// with a copy of what lies there.
#include <gtest/gtest.h>
#include <unistd.h>

#include <random>

#include "cloud/client/pipeline/RequestBuilder.h"
#include "cloud/sync/PretendAccount.h"
#include "cloud/sync/settings/UserSettingsCloudSynchronizer.h"
#include "engine/scene/Scene.h"
#include "game/GameTypes.h"
#include "inventory/InventoryManager.h"
#include "peer/Services.h"
#include "platform/PretendDevice.h"
#include "runtime/Fiber.h"
#include "runtime/Files.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr const char* secretOfTheGame = "00000000-0000-0000-0000-000000000000";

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

    SharedBackend() {
        services.game["SHARED_GAME_SECRET"] = secretOfTheGame;
        AddUserSettings(services);
    }
    std::string CurrentUser() const override { return account->user ? account->user->cloudId : ""; }
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        co_yield NextFrame{};
        std::string answer = R"({"returnCode":-10000})";
        if (!isRequestLost()) {
            answer = Ask(*request);
            if (Json::Parse(answer)["returnCode"].AsInteger() == ReturnCode::AuthenticationFailedInvalidNonce)
                answer = Ask(*request);
            if (isAnswerLost()) answer = R"({"returnCode":-10000})";
        }
        co_yield NextFrame{};
        request->Answer(answer);
    }
    std::string Ask(const ICloudRequest& request) {
        const std::string uid = device->GetDeviceId(), user = CurrentUser();
        TableIn(TableIn(kept, "devices"), uid).Set("userId", user);
        Json& nonce = nonces[uid];
        JsonTable body = *request.parameters.AsTable();
        body["context"] = JsonTable{{"deviceUid", uid}, {"userId", user}};
        body["nonceSession"] = nonce["session"];
        body["nonceValue"] = nonce["value"].ToText();
        body["cnonce"] = ++count;
        const std::string text = Json(body).Write();
        const std::string key = GenerateSharedSecret(services.SecretOf(user), secretOfTheGame, nonce["value"].ToText());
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

// The game on one of the devices, from its start to its end.
struct SharedGame {
    SharedGame(const std::filesystem::path& file, const std::string& name, std::shared_ptr<SharedBackend> given)
        : backend(std::move(given)) {
        VantrelPlayerPrefs::Open(file);
        VantrelPlayerPrefs::SetGameSecret(secretOfTheGame);
        account = backend->account = std::make_shared<SharedAccount>();
        device = backend->device = std::make_shared<PretendDevice>(DeviceFacts{.deviceId = name});
        synchronizer = std::make_shared<UserSettingsCloudSynchronizer>(
            std::make_shared<RequestFactory>(backend), account, std::make_shared<SettingsCompatibility>(views, device),
            views, device, std::make_shared<AnalyticsMemory>());
        settings = std::make_shared<UserSettingsManager>(0, nullptr, synchronizer);
        synchronizer->SetStore(settings);
        inventory = std::make_shared<InventoryManager>(settings);
    }

    Scene scene;
    std::shared_ptr<SharedBackend> backend;
    std::shared_ptr<SharedAccount> account;
    std::shared_ptr<PretendDevice> device;
    std::shared_ptr<SharedChoice> views = std::make_shared<SharedChoice>();
    std::shared_ptr<UserSettingsCloudSynchronizer> synchronizer;
    std::shared_ptr<UserSettingsManager> settings;
    std::shared_ptr<InventoryManager> inventory;
};

class SharedDevices : public testing::TestWithParam<int> {
protected:
    SharedDevices() {
        RegisterGameTypes();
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
    ~SharedDevices() override {
        VantrelPlayerPrefs::Open({});
        game.reset();
        Files::Delete(folder);
    }

    int Draw(int count) { return std::uniform_int_distribution(0, count - 1)(random); }
    bool Chance(int percent) { return Draw(100) < percent; }

    void Start(const std::string& device) {
        game.reset();
        game.emplace(folder / device, device, backend);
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
    // Ends early when the game is killed, or has to start anew.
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
    // Whatever comes in belongs to the owner of the game, whoever is signed in.
    void Change(InventoryItem item, int amount, bool isBought) {
        if (game->inventory->GetAmount(item) + amount < 0) return;
        ItemChangeInfo change{item, amount, "test"};
        if (isBought) change.TransactionId = "paid";
        game->inventory->ChangeAmount(change);
        VantrelPlayerPrefs::Save();
        owned[game->settings->Owner()][item.Text()] += amount;
    }
    void Step() {
        const InventoryItem item = Chance(70) ? InventoryItem::Coin : InventoryItem::BoosterShield;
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
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / fmt::format("dabbleroo-shared-{}", getpid());
    std::mt19937 random{static_cast<unsigned>(GetParam())};
    std::shared_ptr<SharedBackend> backend = std::make_shared<SharedBackend>();
    std::optional<SharedGame> game;
    std::string present;                                      // the device that is played on
    bool isCalm = true;                                       // nothing gets lost, and nothing ends too early
    std::map<std::string, std::map<std::string, int>> owned;  // what each has by right
};

}  // namespace

TEST_P(SharedDevices, TakeNothingFromTheirPlayersAndDoubleNothing) {
    backend->isRequestLost = backend->isAnswerLost = [this] { return !isCalm && Chance(15); };
    isCalm = false;
    for (int i = 0; i < 1000; ++i) Step();
    isCalm = true;
    for (int round = 0; round < 2; ++round) {  // all hear of everything
        for (const char* device : {"phone", "tablet"}) {
            for (const std::string player : {"ann", "bob"}) {
                Start(device);
                Be(player);
                Synchronize(4);
                if (round == 0) continue;
                for (const auto& [item, amount] : owned[player])
                    EXPECT_EQ(game->inventory->GetAmount({item}), amount)
                        << fmt::format("{}'s {}, {}", player, item, device);
            }
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, SharedDevices, testing::Values(1));
