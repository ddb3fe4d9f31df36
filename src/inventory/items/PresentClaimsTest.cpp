#include "inventory/PresentClaims.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "cloud/sync/PretendAccount.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/scene/Scene.h"
#include "inventory/InventoryManager.h"
#include "runtime/Fiber.h"
#include "runtime/Files.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

// A server with one present, which it gives to whoever asks first.
struct PresentClaimsTest : testing::Test {
    enum Way { Open, Cut, AnswerLost, Closed };  // between the device and the server

    PresentClaimsTest() {
        VantrelPlayerPrefs::Open(file);
        VantrelPlayerPrefs::SetGameSecret("00000000-0000-0000-0000-000000000000");
        Start();
    }
    void Start() {
        claims.reset();
        inventory.reset();
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        inventory = std::make_shared<InventoryManager>(settings);
        player = std::make_shared<PresentPlayer>(account, settings);
        claims = std::make_unique<PresentClaims>("Test", inventory, player);
    }
    void SignIn(std::string name) {
        account->user = CloudUser{.cloudId = name};
        settings->SetOwner(name);
    }

    Routine Answer(Way way, EnumeratorResult<ClaimAnswer> answer) {
        ++questions;
        answer.value.items = {{InventoryItem::Coin, 50}};
        answer.value.cause = "prize";
        co_yield NextFrame{};
        if (way == Closed) answer.value.kind = ClaimAnswer::Refused;
        if (way == Cut || way == Closed) co_return;
        const bool isFirst = !std::exchange(isTaken, true);
        if (way == Open) answer.value.kind = isFirst ? ClaimAnswer::Given : ClaimAnswer::GivenBefore;
    }
    ClaimOutcome Claim(Way way) {
        const EnumeratorResult<ClaimOutcome> outcome;
        const auto fiber = Fiber::Run(claims->Claim(
            "prize-1", [=, this](EnumeratorResult<ClaimAnswer> answer) { return Answer(way, answer); }, outcome));
        for (int i = 0; i < 5; ++i) scene.Frame();
        EXPECT_TRUE(fiber->IsTerminated());
        return outcome.value;
    }

    Scene scene;
    const Files::Path file = testing::TempDir() + "game/preferences";
    std::shared_ptr<PretendAccount> account = std::make_shared<PretendAccount>();
    std::shared_ptr<UserSettingsManager> settings;
    std::shared_ptr<InventoryManager> inventory;
    std::shared_ptr<PresentPlayer> player;
    std::unique_ptr<PresentClaims> claims;
    bool isTaken = false;
    int questions = 0;
};

}  // namespace

TEST_F(PresentClaimsTest, GivesOnceWhateverHappensOnTheWay) {
    using enum ClaimOutcome;
    struct Case {
        const char* name;
        std::vector<Way> ways;
        bool isTakenElsewhere, hasHeardOfIt;
        ClaimOutcome last;
        int coins;
    };
    for (const Case& it : std::vector<Case>{
             {"all goes well", {Way::Open}, false, false, IsHis, 50},
             {"the answer is lost", {AnswerLost, Way::Open}, false, false, IsHis, 50},
             {"twice, and refused in between", {AnswerLost, Closed, AnswerLost, Way::Open}, false, false, IsHis, 50},
             {"it was taken on another device", {Way::Open}, true, false, IsTaken, 0},
             {"so it was after a refusal", {Closed, Way::Open}, true, false, IsTaken, 0},
             {"so it was after a lost request", {Cut, Way::Open}, true, true, IsTaken, 50},
         }) {
        SCOPED_TRACE(it.name);
        VantrelPlayerPrefs::DeleteAll();
        Start();
        isTaken = false;
        ClaimOutcome outcome = ClaimOutcome::Open;
        for (const Way& way : it.ways) {
            if (&way == &it.ways.back()) isTaken |= it.isTakenElsewhere;
            if (&way == &it.ways.back() && it.hasHeardOfIt)  // the other device's settings have come
                inventory->AddPresent("Test/prize-1", {{InventoryItem::Coin, 50}}, "elsewhere");
            outcome = Claim(way);
            Start();
        }
        EXPECT_EQ(outcome, it.last);
        EXPECT_EQ(inventory->Coins(), it.coins);
        EXPECT_TRUE(claims->Open().empty());
        EXPECT_EQ(Claim(Way::Open), IsTaken) << "and nothing more comes";
        EXPECT_EQ(inventory->Coins(), it.coins);
    }
}

TEST_F(PresentClaimsTest, WhatWasTakenElsewhereNeverComesAgainHoweverManyPresentsFollow) {
    EXPECT_EQ(Claim(AnswerLost), ClaimOutcome::Open);
    inventory->AddPresent("Test/prize-1", {{InventoryItem::Coin, 50}}, "elsewhere");
    EXPECT_TRUE(claims->Open().empty());
    for (int i = 0; i < 300; ++i) inventory->AddPresent(std::to_string(i), {}, "later");
    EXPECT_TRUE(claims->Open().empty());
    EXPECT_EQ(Claim(Way::Open), ClaimOutcome::IsTaken);
    EXPECT_EQ(inventory->Coins(), 50);
}

TEST_F(PresentClaimsTest, AsksForNothingWhileNothingCanBeSaved) {
    {
        const Log::Capture complaints;
        Files::Delete(file.parent_path());
        Files::Write(file.parent_path(), "a file in the place of the folder");
        EXPECT_EQ(Claim(Way::Open), ClaimOutcome::Open);
        EXPECT_EQ(questions, 0);
        EXPECT_TRUE(claims->Open().empty());
        Files::Delete(file.parent_path());
    }
    EXPECT_EQ(Claim(Way::Open), ClaimOutcome::IsHis);
}

TEST_F(PresentClaimsTest, WhatOneHasAskedForWaitsForHim) {
    SignIn("mia");
    EXPECT_EQ(Claim(AnswerLost), ClaimOutcome::Open);
    SignIn("ben");
    EXPECT_TRUE(claims->Open().empty());
    EXPECT_EQ(Claim(Way::Open), ClaimOutcome::IsTaken);
    SignIn("mia");
    EXPECT_EQ(claims->Open(), std::vector<std::string>{"prize-1"});
    EXPECT_EQ(Claim(Way::Open), ClaimOutcome::IsHis);
}
