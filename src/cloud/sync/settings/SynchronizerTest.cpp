#include <gtest/gtest.h>

#include "base/TypeRegistry.h"
#include "cloud/client/UserSettingsRecords.h"
#include "cloud/sync/PresentPlayer.h"
#include "cloud/sync/PretendAccount.h"
#include "cloud/sync/settings/UserSettingsCloudSynchronizer.h"
#include "engine/scene/Scene.h"
#include "platform/PretendDevice.h"
#include "runtime/Fiber.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

// Two devices may earn and spend coins at the same time.
struct Purse {
    int coins = 0, lives = 0, paid = 0;
    void MergeFromOther(const Purse& newest, const Purse* last) {
        if (newest.coins < 0) Fail("nobody has so few coins");
        coins = last ? coins + newest.coins - last->coins : std::max(coins, newest.coins);
        lives = std::max(lives, newest.lives);
        paid = std::max(paid, newest.paid);
    }
    void LeavePaid() { coins -= std::exchange(paid, 0); }
    static void Describe(auto& type) {
        type.With(PrivateSettings<Purse>("in")).Json("coins", &Purse::coins).Json("lives", &Purse::lives);
        type.Json("paid", &Purse::paid);
    }
};

struct Account final : PretendAccount {
    Account() { user->cloudId = "ann"; }
    Routine DoLogin(std::string name, EnumeratorResult<SignInOutcome> outcome) override {
        user = CloudUser{.cloudId = name};
        userChanged.Raise(user);
        outcome.value = SignInOutcome::Succeeded;
        co_return;
    }
    Routine DoLogout(EnumeratorResult<SignInOutcome> outcome, LogoutOptions options) override {
        EXPECT_TRUE(options.silentLogout && !options.logoutEverywhere);
        user.reset();
        userChanged.Raise(user);
        loggedOut.Raise();
        outcome.value = SignInOutcome::Succeeded;
        co_return;
    }
};

struct Views final : IUserSettingsProvider {
    std::string heard;
    LoginPickResult choice = LoginPickResult::Cancel;
    std::function<void()> quitting;
    void ShowIncompatibilityInfo(std::string version) override { heard += "too old for " + version + "; "; }
    Routine ShowApplicationQuitView() override {
        quitting();
        for (;;) co_yield NextFrame{};  // so that the test doesn't end
    }
    Routine ChooseUserSettingsForUserSwitch(Json local, Json remote,
                                            EnumeratorResult<LoginPickResult> result) override {
        heard += fmt::format("{} or {}; ", local["in"]["coins"].ToText(), remote["in"]["coins"].ToText());
        result.value = choice;
        co_return;
    }
};

// Keeps the documents of all users, and loses answers when it is told to.
struct SettingsBackend final : ICloudRequestRunner {
    enum class Loss { None, Before, After };
    std::map<std::string, UserSettingsDTO> documents;
    std::shared_ptr<Account> account;
    std::string heard;
    std::vector<std::string> nextAnswers;
    Loss loss = Loss::None;  // of the next answer: before the change was stored, or after
    bool isCreationUnanswered = false;

    std::string CurrentUser() const override { return account->user ? account->user->cloudId : ""; }
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        const std::string user = account->user.value().cloudId;  // who signs it
        co_yield NextFrame{};
        heard += request->endpoint.substr(request->endpoint.rfind('/') + 1) + " ";
        if (request->endpoint.ends_with("/create") && std::exchange(isCreationUnanswered, false)) loss = Loss::After;
        const Loss lost = std::exchange(loss, Loss::None);
        std::string answer;
        if (lost != Loss::Before) answer = nextAnswers.empty() ? Answer(*request, user) : nextAnswers.front();
        if (!nextAnswers.empty()) nextAnswers.erase(nextAnswers.begin());
        request->Answer(lost == Loss::None ? answer : R"({"returnCode":-10000})");
    }
    std::string Answer(const ICloudRequest& request, const std::string& user) {
        const Json& body = request.parameters;
        const bool isKnown = documents.contains(user);
        UserSettingsDTO& document = documents[user];
        int code = 0;
        if (request.endpoint.ends_with("/get")) {
            if (!isKnown) return documents.erase(user), R"({"returnCode":0})";
        } else if (request.endpoint.ends_with("/create")) {
            EXPECT_EQ(body["userSettings"]["version"].AsInteger(), 0);
            document = JsonSerializer::HashtableToObject<UserSettingsDTO>(body["userSettings"]).value();
            document.id = "document", document.userId = user, document.version = 1;
        } else if (body["version"].AsInteger() != document.version) {
            code = ReturnCode::NotLatestVersion;
        } else {
            for (const auto& [path, value] : *body["set"].AsTable()) Set(document, path, value);
            ++document.version;
        }
        return Json(JsonTable{{"returnCode", code}, {"userSettings", JsonSerializer::ObjectToHashtable(document)}})
            .Write();
    }
    static void Set(UserSettingsDTO& document, std::string_view path, const Json& value) {
        const auto parts = Text::Split(path, '.');
        Json* place = parts[0] == "privateSettings" ? &document.privateSettings : &document.publicSettings;
        for (std::size_t i = 1; i < parts.size(); ++i) {
            if (!place->AsTable()) *place = JsonTable();
            place = &(*place->AsTable())[parts[i]];
        }
        *place = value;
    }
    // As another device does it.
    void ChangeCoins(int coins) {
        UserSettingsDTO& document = documents.at("ann");
        Set(document, "privateSettings.in.coins", coins);
        ++document.version;
    }
    int Coins() { return static_cast<int>(*documents.at("ann").privateSettings["in"]["coins"].AsInteger()); }
};

struct SynchronizerTest : testing::Test {
    SynchronizerTest() {
        TypeRegistry::Add(MakeTypeModule<Purse>("SynchronizerTest"));
        backend->account = account;
        Start();
    }

    void Start() {
        compatibility = std::make_shared<SettingsCompatibility>(views, device);
        synchronizer = std::make_shared<UserSettingsCloudSynchronizer>(
            std::make_shared<RequestFactory>(backend), account, compatibility, views, device, analytics);
        settings = std::make_shared<UserSettingsManager>(0, nullptr, synchronizer);
        synchronizer->SetStore(settings);
        synced = settings->settingsSynced.Subscribe([this] { backend->heard += "synced "; });
    }
    // The requests that were sent meanwhile.
    std::string Synchronize() {
        backend->heard.clear();
        Fiber fiber(FiberBucket::Manual);
        fiber.Start(synchronizer->Synchronize(EnumeratorResult<bool>()));
        for (int i = 0; i < 100 && fiber.Step(); ++i) scene.Frame();
        return backend->heard;
    }
    int& Coins() { return settings->GetSettings<Purse>().coins; }
    void SignOut() {
        account->user.reset();
        account->userChanged.Raise(account->user);
    }
    std::string SignIn(const char* player) {
        account->user = CloudUser{.cloudId = player};
        account->userChanged.Raise(account->user);
        return Synchronize();
    }
    // He takes his account's game, and starts anew.
    void Join(const char* player) {
        views->choice = LoginPickResult::Continue;
        views->quitting = [this] { Start(); };
        SignIn(player);
        for (int i = 0; i < 2; ++i) Synchronize();
    }
    void Have(int coins) {  // on both sides
        Coins() = coins;
        Synchronize();
        Synchronize();
        ASSERT_EQ(backend->Coins(), coins);
    }

    Scene scene;
    std::shared_ptr<PretendDevice> device =
        std::make_shared<PretendDevice>(DeviceFacts{.deviceId = "phone", .versionName = "1.1.9"});
    std::shared_ptr<Account> account = std::make_shared<Account>();
    std::shared_ptr<Views> views = std::make_shared<Views>();
    std::shared_ptr<SettingsBackend> backend = std::make_shared<SettingsBackend>();
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<SettingsCompatibility> compatibility;
    std::shared_ptr<UserSettingsCloudSynchronizer> synchronizer;
    std::shared_ptr<UserSettingsManager> settings;
    Subscription synced;
};

}  // namespace

TEST_F(SynchronizerTest, DoesOneThingAtATime) {
    Coins() = 100;
    EXPECT_EQ(Synchronize(), "get create ");
    EXPECT_EQ(backend->documents["ann"].version, 1);
    EXPECT_EQ(Synchronize(), "get synced ");
    EXPECT_EQ(Synchronize(), "");
    Coins() = 90;
    synchronizer->BeginSession();
    EXPECT_EQ(Synchronize(), "patch synced ");
    EXPECT_EQ(Synchronize(), "get synced ");
    account->user.reset();
    Coins() = 80;
    EXPECT_EQ(Synchronize(), "");
}

// Several modules ask while the first patch is under way, and the player goes on.
TEST_F(SynchronizerTest, TellsOnceWhatHasChangedMeanwhile) {
    for (const auto& [loss, heard] : {std::pair(SettingsBackend::Loss::None, "patch synced patch synced "),
                                      std::pair(SettingsBackend::Loss::Before, "patch ")}) {
        Have(100);
        backend->heard.clear();
        backend->loss = loss;
        Coins() = 110;
        std::vector<std::shared_ptr<Fiber>> callers;
        for (int i = 0; i < 3; ++i) callers.push_back(Fiber::Run(synchronizer->Synchronize(EnumeratorResult<bool>())));
        while (settings->Patch().id.empty()) scene.Frame();
        Coins() = 120;
        while (!std::ranges::all_of(callers, &Fiber::IsTerminated)) scene.Frame();
        EXPECT_EQ(backend->heard, heard) << "a bad connection keeps nobody waiting";
    }
}

TEST_F(SynchronizerTest, WhoSignsOutAtOnceLeavesNothing) {
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(synchronizer->Synchronize(EnumeratorResult<bool>()));
    ASSERT_TRUE(fiber.Step());
    SignOut();
    while (fiber.Step()) scene.Frame();
    EXPECT_EQ(backend->heard, "");
    EXPECT_EQ(settings->Owner(), "");
}

TEST_F(SynchronizerTest, JoinsWhatTwoDevicesHaveDone) {
    Have(100);
    backend->ChangeCoins(150);
    Coins() = 70;
    settings->GetSettings<Purse>().lives = 4;
    EXPECT_EQ(Synchronize(), "patch patch synced ");
    EXPECT_EQ(Coins(), 120);
    EXPECT_EQ(backend->Coins(), 120);
    backend->ChangeCoins(130);
    EXPECT_EQ(Synchronize(), "");  // until the next session
    synchronizer->BeginSession();
    EXPECT_EQ(Synchronize(), "get synced ");
    EXPECT_EQ(Coins(), 130);
}

// Whether the change had arrived or not, it counts once: also after a restart, and when both devices go on.
TEST_F(SynchronizerTest, ALostAnswerNeitherLosesNorDoublesCoins) {
    for (const auto loss : {SettingsBackend::Loss::Before, SettingsBackend::Loss::After}) {
        for (const int coins : {40, 150}) {
            for (const bool isRestarted : {false, true}) {
                for (const int othersCoins : {0, 50}) {
                    for (const int spentMeanwhile : {0, 10}) {
                        SCOPED_TRACE(fmt::format("{} coins, {}, restarted {}, other +{}, spent {}", coins,
                                                 loss == SettingsBackend::Loss::After ? "arrived" : "lost", isRestarted,
                                                 othersCoins, spentMeanwhile));
                        Have(100);
                        Coins() = coins;
                        settings->SaveLocalSettings();
                        backend->loss = loss;
                        Synchronize();
                        EXPECT_EQ(backend->Coins(), loss == SettingsBackend::Loss::After ? coins : 100);
                        if (othersCoins > 0) backend->ChangeCoins(backend->Coins() + othersCoins);
                        if (isRestarted) Start();
                        Coins() -= spentMeanwhile;
                        Synchronize();
                        Synchronize();
                        EXPECT_EQ(Coins(), coins + othersCoins - spentMeanwhile);
                        EXPECT_EQ(backend->Coins(), Coins());
                    }
                }
            }
        }
    }
}

// One entry is damaged at a time. It comes back from an older copy, or not at all.
TEST_F(SynchronizerTest, ADamagedEntryTakesNothingFromTheAccount) {
    const char* const entries[] = {"UserSettingsManagerLocalPrivateUserSettings",
                                   "UserSettingsManagerLocalPublicUserSettings",
                                   "UserSettingsManagerCachedCloudUserSettings", "UserSettingsPatch"};
    for (const char* damaged : entries) {
        for (const bool isLost : {false, true}) {
            for (const bool isPatchUnanswered : {false, true}) {
                SCOPED_TRACE(fmt::format("{}, lost {}, unanswered {}", damaged, isLost, isPatchUnanswered));
                Have(100);
                const std::string older = VantrelPlayerPrefs::GetSecuredString(damaged);
                Have(600);
                if (isPatchUnanswered) {
                    Coins() = 700;
                    backend->loss = SettingsBackend::Loss::After;
                    Synchronize();
                }
                const int coins = backend->Coins();
                VantrelPlayerPrefs::SetSecuredString(damaged, isLost ? "" : older);
                Start();
                settings->SaveLocalSettings();
                Start();  // after an evening without a connection
                for (int i = 0; i < 3; ++i) Synchronize();
                EXPECT_EQ(backend->Coins(), coins);
                EXPECT_EQ(Coins(), coins);
            }
        }
    }
}

// The whole file comes back as it was before its last patch was sent, which the backend has.
TEST_F(SynchronizerTest, AnOldCopyAddsNothingTwice) {
    Have(100);
    Coins() = 150;
    settings->SaveLocalSettings();
    std::map<std::string, std::string> copy;
    for (const char* name :
         {"UserSettingsManagerLocalPrivateUserSettings", "UserSettingsManagerLocalPublicUserSettings",
          "UserSettingsManagerCachedCloudUserSettings"})
        copy[name] = VantrelPlayerPrefs::GetSecuredString(name);
    Synchronize();
    for (const auto& [name, text] : copy) VantrelPlayerPrefs::SetSecuredString(name, text);
    Start();
    for (int i = 0; i < 3; ++i) Synchronize();
    EXPECT_EQ(backend->Coins(), 150);
}

TEST_F(SynchronizerTest, TheFirstDocumentCountsOnceToo) {
    Have(100);
    account->user = CloudUser{.cloudId = "bob"};  // who has no document yet, and takes over what is here
    account->userChanged.Raise(account->user);
    backend->isCreationUnanswered = true;
    EXPECT_EQ(Synchronize(), "get create ");
    Coins() = 40;
    settings->SaveLocalSettings();
    Start();
    EXPECT_EQ(Synchronize(), "get synced ");
    EXPECT_EQ(Coins(), 40);
    EXPECT_EQ(views->heard, "") << "it is the same game";
}

// What the backend has received is here after a restart, even if no module has saved it yet.
TEST_F(SynchronizerTest, SavesWhatItSends) {
    Have(100);
    Coins() = 150;
    Synchronize();
    Start();
    EXPECT_EQ(Coins(), 150);
}

TEST_F(SynchronizerTest, TrustsNoHalfAnswers) {
    Have(100);
    Coins() = 60;
    for (const char* answer :
         {R"({"returnCode":0})", R"({"returnCode":0,"userSettings":{"_id":"x","userId":"ann","version":9}})",
          R"({"returnCode":-8,"userSettings":{"version":9,"privateSettings":{}}})", "hello", ""}) {
        backend->nextAnswers = {answer};
        EXPECT_EQ(Synchronize(), "patch ") << answer;
        EXPECT_EQ(Coins(), 60);
    }
    backend->nextAnswers = {R"({"returnCode":-9})"};
    Synchronize();
    EXPECT_EQ(Synchronize(), "patch synced ");
    EXPECT_EQ(backend->Coins(), 60);
}

// The player has deleted his account on another device.
TEST_F(SynchronizerTest, MakesADocumentAnewThatIsGone) {
    Have(100);
    Coins() = 60;
    backend->documents.clear();
    backend->nextAnswers = {R"({"returnCode":-404})"};
    EXPECT_EQ(Synchronize(), "patch ");
    EXPECT_EQ(Synchronize(), "get create ");
    EXPECT_EQ(backend->Coins(), 60);
}

TEST_F(SynchronizerTest, LosesNothingWithAnOlderBackupOfTheBackend) {
    for (const int coinsMeanwhile : {0, 50}) {
        Have(100);
        const UserSettingsDTO backup = backend->documents.at("ann");
        Have(600);
        backend->documents["ann"] = {.id = backup.id,
                                     .privateSettings = Json::Parse(R"({"in":{"coins":100}})"),
                                     .publicSettings = JsonTable(),
                                     .userId = backup.userId,
                                     .version = backup.version};
        Coins() += coinsMeanwhile;
        synchronizer->BeginSession();
        for (int i = 0; i < 3; ++i) Synchronize();
        EXPECT_EQ(Coins(), 600 + coinsMeanwhile);
        EXPECT_EQ(backend->Coins(), Coins());
    }
}

TEST_F(SynchronizerTest, WritesNothingToAnotherUser) {
    Have(100);
    Coins() = 60;
    Fiber fiber(FiberBucket::Manual), login(FiberBucket::Manual);
    fiber.Start(synchronizer->Synchronize(EnumeratorResult<bool>()));
    fiber.Step();
    fiber.Step();  // the request waits
    login.Start(account->DoLogin("bob", {}));
    login.Step();
    backend->heard.clear();
    while (fiber.Step()) scene.Frame();
    EXPECT_EQ(backend->heard, "");
}

// Whatever the player does meanwhile, here and elsewhere, and whether or not his last request was heard.
TEST_F(SynchronizerTest, SigningOutAndInChangesNothing) {
    for (const auto loss : {SettingsBackend::Loss::None, SettingsBackend::Loss::Before, SettingsBackend::Loss::After}) {
        for (const int coins : {-60, 0, 200}) {
            for (const int othersCoins : {0, 30, -30}) {
                for (const bool isRestarted : {false, true}) {
                    SCOPED_TRACE(fmt::format("loss {}, {} coins, other {}, restarted {}", static_cast<int>(loss), coins,
                                             othersCoins, isRestarted));
                    Have(100);
                    Coins() += 5;
                    backend->loss = loss;
                    Synchronize();
                    SignOut();
                    Coins() += coins;
                    settings->SaveLocalSettings();
                    if (othersCoins != 0) backend->ChangeCoins(backend->Coins() + othersCoins);
                    if (isRestarted) Start();
                    SignIn("ann");
                    for (int i = 0; i < 2; ++i) Synchronize();
                    EXPECT_EQ(Coins(), 105 + coins + othersCoins);
                    EXPECT_EQ(backend->Coins(), Coins());
                }
            }
        }
    }
}

TEST_F(SynchronizerTest, WhatHappensWhileNobodyIsSignedInBelongsToTheOwnerOfTheGame) {
    Have(100);
    backend->documents["bob"] = {.privateSettings = Json::Parse(R"({"in":{"coins":7}})"),
                                 .publicSettings = JsonTable(),
                                 .userId = "bob",
                                 .version = 3};
    SignOut();
    Coins() += 500;
    Join("bob");
    EXPECT_EQ(Coins(), 7);
    SignOut();
    Coins() += 3;
    backend->ChangeCoins(90);
    Join("ann");
    EXPECT_EQ(Coins(), 590);
    EXPECT_EQ(backend->Coins(), 590);
    SignOut();
    Join("bob");
    EXPECT_EQ(Coins(), 10);
}

TEST_F(SynchronizerTest, ANewPlayerGetsACopyWithoutWhatTheOwnerHasJustPaidFor) {
    Have(100);
    SignOut();
    settings->GetSettings<Purse>() = {.coins = 620, .paid = 500};  // and 20 won
    EXPECT_EQ(SignIn("bob"), "get create ");
    EXPECT_EQ(Coins(), 120);
    EXPECT_EQ(settings->Owner(), "bob");
    SignOut();
    Join("ann");
    EXPECT_EQ(Coins(), 620);

    // Ann deletes her account, so the next player gets her whole game.
    SignOut();
    settings->GetSettings<Purse>() = {.coins = 1120, .paid = 1000};
    settings->ForgetPlayer("ann");
    EXPECT_EQ(SignIn("cleo"), "get create ");
    EXPECT_EQ(Coins(), 1120);
    const PresentPlayer player(account, settings);
    EXPECT_TRUE(player.Owns("ann")) << "with what she has paid for and not got yet";
    settings->ForgetPlayer("cleo");
    SignIn("dan");
    EXPECT_TRUE(player.Owns("ann") && player.Owns("cleo"));
    SignOut();
    Join("bob");
    EXPECT_FALSE(player.Owns("ann"));
}

// The backend has forgotten her, or she has deleted her account on another device. Here she plays on, or comes back
// when another player has played.
TEST_F(SynchronizerTest, WhoGetsANewIdKeepsWhatSheHasPaidFor) {
    const auto signIn = [this](const char* id) {
        account->user = CloudUser{.cloudId = id, .firstId = "ann"};
        account->userChanged.Raise(account->user);
    };
    Have(100);
    settings->GetSettings<Purse>() = {.coins = 600, .paid = 500};
    settings->SaveLocalSettings();
    for (const bool isKilled : {false, true}) {  // as soon as she has the new id
        if (isKilled)
            account->user->cloudId = "newestAnn", Start();
        else
            signIn("newAnn");
        const PresentPlayer player(account, settings);
        EXPECT_FALSE(player.IsBeingReplaced()) << "she can buy, also in a level";
        EXPECT_TRUE(player.Owns("ann")) << "with what she hasn't got yet";
        EXPECT_EQ(Synchronize(), "get create ");
        EXPECT_EQ(Coins(), 600);
    }
    Coins() = 1100;
    settings->GetSettings<Purse>().paid = 1000;
    SignOut();
    Join("bob");
    EXPECT_EQ(Coins(), 100);
    SignOut();
    views->quitting = [this] { Start(); };
    for (int i = 0; i < 3; ++i) signIn("lastAnn"), Synchronize();
    EXPECT_EQ(Coins(), 1100);
    EXPECT_EQ(backend->documents.at("lastAnn").privateSettings["in"]["coins"].AsInteger(), 1100);
}

TEST_F(SynchronizerTest, WhoseAccountHasNoGameYetBeginsAnewWithTheOneThatWasKeptForHim) {
    backend->loss = SettingsBackend::Loss::Before;  // his account's game can't be made
    Coins() = 620;
    Synchronize();
    SignOut();
    EXPECT_EQ(SignIn("bob"), "get create ");
    Coins() = 7;
    SignOut();
    bool hasQuit = false;
    views->quitting = [&] { hasQuit = true, Start(); };
    SignIn("ann");
    EXPECT_TRUE(hasQuit) << "the map shows bob's game";
    EXPECT_EQ(Coins(), 620);
    Synchronize();
    EXPECT_EQ(backend->Coins(), 620);
}

TEST_F(SynchronizerTest, ThePlayerChoosesBetweenTwoAccounts) {
    Have(100);
    backend->documents["bob"] = {.privateSettings = Json::Parse(R"({"in":{"coins":7}})"),
                                 .publicSettings = JsonTable(),
                                 .userId = "bob",
                                 .version = 3};
    const auto signInAsBob = [&] {
        account->user = CloudUser{.cloudId = "bob"};
        account->userChanged.Raise(account->user);
        return Synchronize();
    };
    signInAsBob();
    EXPECT_EQ(std::exchange(views->heard, ""), "100 or 7; ");
    EXPECT_FALSE(account->user);
    EXPECT_EQ(Coins(), 100);

    views->choice = LoginPickResult::Continue;
    bool hasQuit = false;
    views->quitting = [&] {
        hasQuit = true;
        EXPECT_TRUE(backend->heard.ends_with("synced ")) << "others don't know whose game this is";
        Start();  // everything is there already
        EXPECT_EQ(Coins(), 7);
        EXPECT_EQ(settings->CloudSettings()->version, 3);
    };
    signInAsBob();
    EXPECT_TRUE(hasQuit);
    views->heard.clear();
    synchronizer->BeginSession();
    EXPECT_EQ(Synchronize(), "patch synced ");  // what bob's document didn't have yet
    EXPECT_EQ(views->heard, "");
    EXPECT_EQ(analytics->events.at(0).name + analytics->events.at(1).name, "loginCancelSwitchUserloginSwitchUser");
}

TEST_F(SynchronizerTest, StopsUntilTheGameIsNewEnough) {
    Have(100);
    Coins() = 1;
    backend->nextAnswers = {R"({"returnCode":-20})"};
    Synchronize();
    EXPECT_TRUE(compatibility->IsCompatible());
    backend->nextAnswers = {R"({"returnCode":-20,"minCompatibleVersion":"1.2.0"})"};
    Synchronize();
    EXPECT_EQ(Synchronize(), "");
    Start();
    compatibility->CheckVersion();
    EXPECT_EQ(Synchronize(), "");
    EXPECT_EQ(views->heard, "too old for 1.2.0; too old for 1.2.0; ");
    device->facts.versionName = "1.2.0";
    compatibility->CheckVersion();
    EXPECT_EQ(Synchronize(), "patch synced ");
}

TEST_F(SynchronizerTest, WhoeverSignsInNextHasADocumentOfHisOwn) {
    backend->nextAnswers = {R"({"returnCode":-20,"minCompatibleVersion":"1.2.0"})"};
    Synchronize();
    EXPECT_EQ(Synchronize(), "");
    account->user = CloudUser{.cloudId = "bob"};
    account->userChanged.Raise(account->user);
    EXPECT_EQ(Synchronize(), "get create ");
}

TEST_F(SynchronizerTest, KnowsWhetherTheOtherDevicesWereHeard) {
    using enum IUserSettings::OtherDevices;
    const auto known = [this] { return settings->GetOtherDevices(); };
    int times = 0;
    const Subscription asked = settings->otherDevicesAsked.Subscribe([&] { ++times; });
    EXPECT_EQ(known(), Awaited) << "since the start";
    backend->nextAnswers = {R"({"returnCode":-10000})"};
    Synchronize();
    EXPECT_EQ(known(), Unheard) << "nobody waits for ever";
    EXPECT_EQ(times, 1);
    Have(100);
    EXPECT_EQ(known(), Heard);

    // The player minimises the game while it asks, and comes back days later. That answer is old.
    const auto first = Fiber::Run(synchronizer->Synchronize(EnumeratorResult<bool>()));
    scene.Frame();
    synchronizer->BeginSession();
    const auto second = Fiber::Run(synchronizer->Synchronize(EnumeratorResult<bool>()));
    EXPECT_EQ(known(), Unheard) << "what he has just paid for doesn't wait";
    while (!first->IsTerminated()) scene.Frame();
    EXPECT_EQ(known(), Unheard);
    while (!second->IsTerminated()) scene.Frame();
    EXPECT_EQ(known(), Heard);
    backend->loss = SettingsBackend::Loss::Before;
    Coins() = 110;
    Synchronize();
    EXPECT_EQ(known(), Heard) << "what was heard once";

    synchronizer->BeginSession();
    backend->ChangeCoins(-1);
    Synchronize();
    EXPECT_EQ(known(), Unheard) << "it can't be joined with what is here";
    backend->ChangeCoins(100);
    Synchronize();
    EXPECT_EQ(known(), Heard);

    // His other device has a newer game, which this version can't read.
    synchronizer->BeginSession();
    Coins() = 120;
    backend->nextAnswers = {R"({"returnCode":-20, "minCompatibleVersion":"2.0.0"})"};
    for (int i = 0; i < 2; ++i) {
        Synchronize();
        EXPECT_EQ(known(), Unheard);
    }

    account->userChanged.Raise(account->user);
    EXPECT_EQ(known(), Awaited);
    times = 0;
    SignOut();
    EXPECT_EQ(known(), Heard) << "nobody is left to wait for";
    Synchronize();
    EXPECT_EQ(times, 1);
}
