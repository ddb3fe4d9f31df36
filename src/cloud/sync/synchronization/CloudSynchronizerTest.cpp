#include <gtest/gtest.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/CloudSynchronizableSystemBuilder.h"
#include "runtime/Fiber.h"
#include "runtime/RunToEnd.h"

namespace {

using enum AuthenticationMode;
using enum SynchronizationFrequency;

struct Provider final : IAuthenticationProvider {
    AuthenticationMode mode;
    bool isAvailable;
    Provider(AuthenticationMode mode, bool isAvailable) : mode(mode), isAvailable(isAvailable) {}
    AuthenticationMode GetAuthorizationMode() const override { return mode; }
    bool IsAvailable() const override { return isAvailable; }
    std::string GetSecretPart() const override { return {}; }
};

std::string diary;

// Takes as many frames as it is told, and brings back its next text.
struct Entry final : CloudSynchronizable<std::string> {
    std::string name;
    AuthenticationMode mode = None;
    SynchronizationFrequency frequency = Resume;
    int frames = 0;
    std::string news;
    bool isBroken = false, cannotAsk = false;

    Entry(std::string name, AuthenticationMode mode, SynchronizationFrequency frequency)
        : name(std::move(name)), mode(mode), frequency(frequency) {}
    AuthenticationMode GetAuthenticationMode() const override { return mode; }
    SynchronizationFrequency GetSynchronizationFrequency() const override { return frequency; }
    Routine Synchronize(EnumeratorResult<std::optional<std::string>> result) override {
        diary += name;
        if (std::exchange(cannotAsk, false)) Fail("no question");
        for (int i = 0; i < frames; ++i) co_yield NextFrame{};
        if (!news.empty()) result.value = news;
    }
    void OnNewData(const std::string& data) override {
        if (std::exchange(isBroken, false)) Fail("broken");
        diary += name + "=" + data + " ";
    }
};

struct CloudSynchronizerTest : testing::Test {
    std::shared_ptr<AuthenticationProviderRepository> authentication =
        std::make_shared<AuthenticationProviderRepository>();
    std::shared_ptr<Provider> user = std::make_shared<Provider>(User, false);
    CloudSynchronizableSystem system = CloudSynchronizableSystemBuilder({authentication}).Build();

    CloudSynchronizerTest() {
        diary.clear();
        authentication->Register(std::make_shared<Provider>(Device, true));
        authentication->Register(user);
    }
    std::shared_ptr<Entry> Add(std::string name, AuthenticationMode mode, SynchronizationFrequency frequency,
                               int priority = 0) {
        auto entry = std::make_shared<Entry>(std::move(name), mode, frequency);
        system.cloudSynchronizer->RegisterCloudSynchronizable(entry, priority);
        return entry;
    }
    // The entries that took part, in their order.
    std::string Run(bool isNewSession) {
        diary.clear();
        EnumeratorResult<bool> result;
        RunToEnd(system.cloudSynchronizer->Synchronize(result, isNewSession));
        EXPECT_TRUE(result);
        return std::exchange(diary, {});
    }
    std::string Deliver() {
        diary.clear();
        system.cloudSynchronizableDataDistributor->Deliver();
        return std::exchange(diary, {});
    }
};

}  // namespace

TEST_F(CloudSynchronizerTest, RunsWhoeverIsDueAndCanBeAuthenticated) {
    Add("a", Device, NewSession);
    Add("b", User, Resume);
    Add("c", None, Resume);
    Add("d", Device, Resume, 10);
    Add("e", Device, NewSession, 10);
    EXPECT_EQ(Run(true), "deac");
    EXPECT_EQ(Run(false), "dc");
    user->isAvailable = true;
    EXPECT_EQ(Run(true), "deabc");
}

TEST_F(CloudSynchronizerTest, HandsOverWhatCameSinceTheLastTime) {
    const auto first = Add("a", None, Resume), second = Add("b", None, Resume);
    Add("c", None, Resume);
    first->news = "1";
    Run(false);
    first->news = "2";
    second->news = "3";
    second->frames = 5;
    Run(false);
    first->isBroken = true;
    const Log::Capture log;
    EXPECT_EQ(Deliver(), "a=2 b=3 ") << "what was refused isn't offered again";
    EXPECT_EQ(Deliver(), "");
}

TEST_F(CloudSynchronizerTest, OneThatFailsLeavesTheOthersToTheirWork) {
    const auto slow = Add("a", None, Resume);
    Add("b", None, Resume)->cannotAsk = true;
    slow->frames = 5;
    slow->news = "1";
    const Log::Capture log;
    EXPECT_EQ(Run(false), "ab");
    EXPECT_EQ(Deliver(), "a=1 ");
}

TEST_F(CloudSynchronizerTest, RefusesASecondRunUntilTheFirstHasEnded) {
    Add("a", None, Resume)->frames = 1000;
    int completed = 0;
    system.synchronizationEvents->synchronizationCompleted.SubscribeForever([&] { ++completed; });
    EnumeratorResult<bool> first, second;
    Fiber running(FiberBucket::Manual), refused(FiberBucket::Manual);
    running.Start(system.cloudSynchronizer->Synchronize(first, true));
    EXPECT_TRUE(running.Step());
    refused.Start(system.cloudSynchronizer->Synchronize(second, true));
    EXPECT_FALSE(refused.Step());
    EXPECT_FALSE(second);
    running.Terminate();
    EXPECT_EQ(completed, 0);
    EXPECT_EQ(Run(true), "a");
    EXPECT_EQ(completed, 1);
}
