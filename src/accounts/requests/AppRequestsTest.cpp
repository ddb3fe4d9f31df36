#include <gtest/gtest.h>

#include <set>

#include "accounts/PretendFriends.h"
#include "accounts/requests/ReceivedRequests.h"
#include "accounts/requests/SentRequests.h"
#include "base/Lists.h"
#include "cloud/client/ScriptedWeb.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/scene/Scene.h"
#include "inventory/InventoryManager.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "runtime/SettableClock.h"

namespace {

// The network's letters for one player. Its answers come a frame later.
struct Network final : PretendGraph {
    std::string token = "mia";
    std::vector<std::pair<std::string, std::string>> letters;  // id, type
    std::set<std::string> stillListed;                         // though they were deleted
    bool losesAnswers = false, losesRequests = false, hasMore = false, isRubbish = false;
    int fetches = 0;
    std::vector<std::string> deletions;
    SendRequestAnswer nextSent;
    std::vector<AppRequestPayload> sent;

    bool IsSessionValid() const override { return !token.empty(); }
    Routine FetchAppRequests(EnumeratorResult<AppRequestsAnswer> answer) override {
        ++fetches;
        Json::List data;
        for (const auto& [id, type] : letters)
            data.push_back(JsonTable{{"id", id},
                                     {"data", R"({"c":"1","t":")" + type + R"(","s":"The Queen"})"},
                                     {"from", JsonTable{{"id", "ben"}, {"name", "Ben Castle"}}}});
        answer.value.requests = JsonTable{{"data", data}};
        if (isRubbish) answer.value.requests = Json("Please pay for this network");
        if (hasMore) answer.value.requests.Set("paging", JsonTable{{"next", "https://more"}});
        co_yield NextFrame{};
    }
    Routine ConsumeAppRequest(std::string id, EnumeratorResult<SocialAnswer> answer) override {
        if (losesRequests) {
            answer.value = {.error = "Request error"};
            co_return;
        }
        deletions.push_back(id);
        const bool isKnown = Contains(letters, id, &std::pair<std::string, std::string>::first);
        if (!stillListed.contains(id)) std::erase_if(letters, [&](const auto& letter) { return letter.first == id; });
        co_yield NextFrame{};
        if (losesAnswers || !isKnown) answer.value = {.error = "Request error", .isMissing = !losesAnswers};
    }
    Routine SendAppRequest(AppRequestPayload request, EnumeratorResult<SendRequestAnswer> answer) override {
        sent.push_back(std::move(request));
        answer.value = nextSent;
        co_return;
    }
};
struct AppRequestsTest : testing::Test {
    AppRequestsTest() { L::SetRuntime(std::make_shared<LocalizationRuntime>()); }
    // The game ends without warning, and is started again.
    void Restart() {
        received.reset();
        lifeCycle = std::make_unique<ApplicationLifeCycleEvents>(resumed);
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        inventory = std::make_shared<InventoryManager>(settings);
        received = std::make_shared<ReceivedRequests>(
            network, player, analytics, *lifeCycle, *account,
            std::make_unique<PresentClaims>("Letters", inventory, std::make_shared<PresentPlayer>(account, settings)));
        updates = received->AppRequestsUpdated.Subscribe([this] { ++updateCount; });
        lifeCycle->BootWasCompleted();
        Frames(5);
    }
    void Return() {
        resumed.Raise();
        Frames(5);
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) scene.Frame(1.0f / 32);
    }
    // As the inbox does.
    ClaimOutcome Claim() {
        const AppRequest gift = received->GetAllAppRequests().front();
        const EnumeratorResult<ClaimOutcome> outcome;
        Fiber::Run(received->ClaimGift(gift, {{InventoryItem::TournamentLife, 1}}, outcome));
        Frames(5);
        if (outcome.value == ClaimOutcome::IsHis) received->ConsumeAppRequest(gift);
        return outcome.value;
    }
    int Lives() const { return inventory->GetAmount(InventoryItem::TournamentLife); }
    std::size_t Count() const { return received->GetAllAppRequests().size(); }
    static std::string Pending() { return VantrelPlayerPrefs::GetSecuredString("FacebookRequestsConsumeIds"); }

    Scene scene;
    Event<> resumed;
    std::shared_ptr<Network> network = std::make_shared<Network>();
    std::shared_ptr<PretendProfile> player = std::make_shared<PretendProfile>();
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<PretendAccount> account = std::make_shared<PretendAccount>();
    std::unique_ptr<ApplicationLifeCycleEvents> lifeCycle;
    std::shared_ptr<UserSettingsManager> settings;
    std::shared_ptr<InventoryManager> inventory;
    std::shared_ptr<ReceivedRequests> received;
    Subscription updates;
    int updateCount = 0;
};

}  // namespace

TEST_F(AppRequestsTest, TellsOfNewLettersOnceAndSaysWhoSentThem) {
    network->letters = {{"1", "life"}, {"1", "life"}, {"2", "askforkey"}, {"", "life"}, {"3", ""}};
    Restart();
    ASSERT_EQ(Count(), 2u);
    EXPECT_EQ(updateCount, 1);
    EXPECT_EQ(received->GetAllAppRequests()[0].FromId, "ben");
    EXPECT_EQ(received->GetAllAppRequests()[0].Data.FromName, "Ben");  // whatever the letter claims
    Return();
    EXPECT_EQ(Count(), 2u);
    EXPECT_EQ(updateCount, 1);
}

// The life is given once, whatever happens to the letter.
TEST_F(AppRequestsTest, AGiftIsTakenOnce) {
    using enum ClaimOutcome;
    struct Case {
        const char* name;
        bool losesAnswer, staysListed, isRestarted;
    };
    for (const Case& it : {Case{"all goes well", false, false, false}, Case{"the answer is lost", true, false, false},
                           Case{"the network lists it on", false, true, false}, Case{"both", true, true, false},
                           Case{"the game ends without an answer", true, false, true}}) {
        SCOPED_TRACE(it.name);
        VantrelPlayerPrefs::DeleteAll();
        network->letters = {{"1", "life"}};
        Restart();
        ASSERT_EQ(Count(), 1u);
        network->losesAnswers = it.losesAnswer;
        if (it.staysListed) network->stillListed = {"1"};
        EXPECT_EQ(Claim(), it.losesAnswer ? Open : IsHis);
        if (it.isRestarted) Restart();
        Return();
        ASSERT_EQ(Count(), it.losesAnswer ? 1u : 0u) << "it is still his, though the network has deleted it";
        network->losesAnswers = false;
        if (it.losesAnswer) EXPECT_EQ(Claim(), IsHis);
        Restart();
        Return();
        EXPECT_EQ(Count(), 0u);
        network->stillListed.clear();
        network->letters.clear();
        Return();
        EXPECT_EQ(Pending(), R"({"Claims":[],"Requests":[]})");
        EXPECT_EQ(Lives(), 1);
    }

    // The request never arrives. The player takes the gift on his other device, and this one hears of it.
    network->letters = {{"3", "life"}};
    Return();
    network->losesRequests = true;
    EXPECT_EQ(Claim(), Open);
    network->losesRequests = false;
    network->letters.clear();
    inventory->AddPresent("Letters/3", {{InventoryItem::TournamentLife, 1}}, "elsewhere");
    EXPECT_EQ(Claim(), IsTaken);
    EXPECT_EQ(Count(), 0u);
    EXPECT_EQ(Lives(), 2);

    // The player's other device was quicker, and this one doesn't know it yet.
    network->letters = {{"2", "life"}};
    Return();
    network->letters.clear();
    EXPECT_EQ(Claim(), IsTaken);
    EXPECT_EQ(Count(), 0u);
    EXPECT_EQ(Lives(), 2);
}

TEST_F(AppRequestsTest, SaysWhetherTheNetworkHasAnswered) {
    using enum IAppRequestRepository::State;
    network->isRubbish = true;
    Restart();
    EXPECT_EQ(received->GetState(), Unreachable);
    network->isRubbish = false;
    received->LookForNew();
    EXPECT_EQ(received->GetState(), Asking);
    Frames(5);
    EXPECT_EQ(received->GetState(), Complete);
}

// The list was written before the letter was deleted, and arrives afterwards.
TEST_F(AppRequestsTest, AnOldListBringsNothingBack) {
    network->letters = {{"1", "life"}};
    Restart();
    resumed.Raise();
    Claim();
    Frames(5);
    EXPECT_EQ(Count(), 0u);
    EXPECT_TRUE(network->letters.empty());
}

TEST_F(AppRequestsTest, WhatWasTakenOnAnotherDeviceGoes) {
    network->letters = {{"1", "life"}, {"2", "life"}};
    Restart();
    network->letters.pop_back();
    network->hasMore = true;  // it may stand on the next page
    Return();
    EXPECT_EQ(Count(), 2u);
    network->hasMore = false;
    Return();
    EXPECT_EQ(Count(), 1u);
}

TEST_F(AppRequestsTest, NobodyAsksTheNetworkForWhoHasSignedOut) {
    network->letters = {{"1", "life"}, {"2", "life"}};
    Restart();
    network->token.clear();
    EXPECT_EQ(Claim(), ClaimOutcome::Open);
    received->ConsumeAppRequest(received->GetAllAppRequests().front());  // an answered question
    account->userChanged.Raise(std::nullopt);
    EXPECT_EQ(Count(), 0u);
    const int fetches = network->fetches;
    for (int i = 0; i < 3; ++i) Return();
    EXPECT_EQ(network->fetches, fetches);
    EXPECT_TRUE(network->deletions.empty());
    // Another player can't delete the letter, and needn't try.
    network->token = player->user.Id = "tom";
    network->letters = {{"9", "life"}};
    account->userChanged.Raise(account->user);
    account->loggedIn.Raise();
    Frames(5);
    EXPECT_EQ(Count(), 1u);
    EXPECT_EQ(network->fetches, fetches + 1);
    EXPECT_TRUE(network->deletions.empty());
    EXPECT_NE(Pending().find("\"1\""), std::string::npos);
}

TEST_F(AppRequestsTest, WhoWasAskedRestsForAnHour) {
    const auto clock = std::make_shared<SettableClock>();
    clock->now = DateTime::Of(2026, 3, 1, 12, 0, 0, DateTime::Kind::Utc);
    const auto cooldowns = std::make_shared<Cooldowns>(clock);
    const auto sender = std::make_shared<AppRequestSender>(network, player, analytics, account, cooldowns);
    const auto send = [&](SendableAppRequest request) {
        const EnumeratorResult<SocialAnswer> answer;
        Fiber::Run(sender->SendRequest(request, {"ann", "bob"}, answer));
        Frames(1);
        return answer.value;
    };
    const auto stored = [] { return VantrelPlayerPrefs::GetSecuredString("FacebookRequestsRequestCooldowns"); };
    network->nextSent = {{}, "r1", {"ann"}};  // the network tells only her
    EXPECT_TRUE(send(SendableAppRequest::AskForLife).DidCompleteWithoutError());
    EXPECT_NE(stored().find("639079668000000000"), std::string::npos) << stored();
    clock->Move(600);
    send(SendableAppRequest::AskForLife);
    send(SendableAppRequest::Life);
    send(SendableAppRequest::Invite);  // of the same type, without a rest
    EXPECT_NE(stored().find("639079674000000000"), std::string::npos) << stored();
    const Cooldowns later(clock);
    EXPECT_EQ(later.GetRemaining(SendableAppRequest::AskForLife, "ann"), TimeSpan::FromSeconds(3600));
    EXPECT_FALSE(later.IsActive(SendableAppRequest::AskForLife, "bob"));
    EXPECT_FALSE(later.IsActive(SendableAppRequest::Life, "ann"));
    EXPECT_FALSE(later.IsActive(SendableAppRequest::AskForKey, "ann"));
    clock->Move(-86400);
    EXPECT_FALSE(later.IsActive(SendableAppRequest::AskForLife, "ann")) << "nobody waits longer than an hour";
    clock->Move(86400 + 3600);
    EXPECT_FALSE(later.IsActive(SendableAppRequest::AskForLife, "ann"));
    EXPECT_EQ(network->sent[2].Data, R"({"c":"me","s":"Kim","t":"life"})");
    clock->Move(86400);  // set ahead, once
    send(SendableAppRequest::AskForLife);
    clock->Move(-86400);
    send(SendableAppRequest::AskForLife);
    EXPECT_EQ(Cooldowns(clock).GetRemaining(SendableAppRequest::AskForLife, "ann"), TimeSpan::FromSeconds(3600));
}

TEST_F(AppRequestsTest, ReportsWhatBecameOfALetter) {
    const auto sender = std::make_shared<AppRequestSender>(
        network, player, analytics, account, std::make_shared<Cooldowns>(std::make_shared<SettableClock>()));
    const auto send = [&] {
        const EnumeratorResult<SocialAnswer> answer;
        Fiber::Run(sender->SendRequest(SendableAppRequest::Key, {}, answer));
        return answer.value.error;
    };
    network->nextSent = {{}, "r1", {"a", "b", "c"}};
    send();
    network->nextSent = {{.isCancelled = true}, "", {}};
    send();
    account->isLoggedIn = false;
    EXPECT_FALSE(send().empty());  // nothing to report: no dialog came
    ASSERT_EQ(analytics->events.size(), 2u);
    EXPECT_EQ(analytics->events[0].name, "facebookRequestSent");
    EXPECT_EQ(analytics->events[0].parameters["RequestCount"], Json(3));
    EXPECT_EQ(analytics->events[0].parameters["RecipientFacebookIds"], Json("a, b, c"));
    EXPECT_EQ(analytics->events[0].parameters["LastName"], Json("Lee"));
    EXPECT_EQ(analytics->events[1].parameters["Error"], Json("User cancelled request."));
}
