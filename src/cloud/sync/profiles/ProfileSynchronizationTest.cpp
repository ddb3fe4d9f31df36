#include "cloud/sync/ProfileSynchronization.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "cloud/sync/PretendSynchronizer.h"
#include "cloud/sync/ProfileSynchronizationSystemBuilder.h"
#include "runtime/RunToEnd.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct ProfileBackend final : ICloudRequestRunner {
    std::string heard, user;
    std::vector<std::string> answers;  // in the order of the requests; none: no connection
    std::function<void()> meanwhile;
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        heard += request->endpoint.substr(12) + request->parameters.Write() + " ";
        if (meanwhile) meanwhile();
        co_yield NextFrame{};
        request->Answer(answers.empty() ? R"({"returnCode":-10000})" : answers.front());
        if (!answers.empty()) answers.erase(answers.begin());
    }
    std::string CurrentUser() const override { return user; }
};

std::string Answer(const std::string& name, const std::string& publicData = "{}") {
    return R"({"returnCode":0,"profile":{"_id":"p","userName":")" + name +
           R"(","avatar":{"type":"game","value":"cat"},"publicData":)" + publicData + "}}";
}
constexpr const char* nothing = R"({"returnCode":0})";

struct ProfileSynchronization : testing::Test {
    ProfileSynchronization() { Restart(); }
    void Restart() {
        system =
            ProfileSynchronizationSystemBuilder({synchronizer, std::make_shared<RequestFactory>(backend), analytics})
                .Build();
    }
    std::string Name() const {
        const auto& profile = system.profileAccess->GetLocalProfile();
        return profile ? profile->name : "nobody";
    }
    // Lets a run of the synchronizer pass, and hands over what it brought.
    std::string Synchronize(std::vector<std::string> answers) {
        backend->answers = std::move(answers);
        EnumeratorResult<std::any> result;
        RunToEnd(synchronizer->entries.back()->RunSynchronization(result));
        if (result.value.has_value()) synchronizer->entries.back()->Deliver(result.value);
        return std::exchange(backend->heard, {});
    }
    bool Rename(const std::string& name, const std::string& answer) {
        backend->answers = {answer};
        EnumeratorResult<bool> isSuccessful;
        RunToEnd(system.profileAccess->SetProfileInformation(name, {}, isSuccessful));
        return isSuccessful.value;
    }

    const Log::Capture complaints;  // the asset with the names for new players isn't there
    std::shared_ptr<ProfileBackend> backend = std::make_shared<ProfileBackend>();
    std::shared_ptr<PretendSynchronizer> synchronizer = std::make_shared<PretendSynchronizer>();
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    ProfileSynchronizationSystem system;
};

}  // namespace

TEST_F(ProfileSynchronization, MakesAProfileOnlyWhereThereIsNone) {
    EXPECT_EQ(Synchronize({}), "") << "nobody has needed one yet";
    const auto ensure = [&](std::vector<std::string> answers) {
        backend->answers = std::move(answers);
        EnumeratorResult<std::optional<Profile>> result;
        RunToEnd(system.profileAccess->EnsureProfileExists(result));
        return result.value ? result.value->name : "nobody";
    };
    EXPECT_EQ(ensure({}), "nobody");
    EXPECT_EQ(std::exchange(backend->heard, {}), "get{} ") << "there may be one that can't be reached";
    EXPECT_EQ(ensure({nothing, Answer("Sunny")}), "Sunny");
    EXPECT_NE(backend->heard.find("create{\"avatar\":"), std::string::npos) << backend->heard;
    backend->heard.clear();
    Restart();
    EXPECT_EQ(ensure({}), "Sunny");
    EXPECT_EQ(backend->heard, "");
    ASSERT_EQ(analytics->events.size(), 1u);
    EXPECT_EQ(analytics->events[0].name, "profileCreated");
}

TEST_F(ProfileSynchronization, TwoWhoNeedAProfileGetTheSame) {
    backend->answers = {nothing, Answer("Sunny"), nothing, Answer("Rainy")};
    Fiber first(FiberBucket::Manual), second(FiberBucket::Manual);
    EnumeratorResult<std::optional<Profile>> firsts, seconds;
    first.Start(system.profileAccess->EnsureProfileExists(firsts));
    second.Start(system.profileAccess->EnsureProfileExists(seconds));
    for (int i = 0; i < 20; ++i) first.Step(), second.Step();
    EXPECT_EQ(firsts.value->name + seconds.value->name, "SunnySunny");
}

TEST_F(ProfileSynchronization, BelievesTheBackend) {
    EXPECT_FALSE(Rename("Ann", R"({"returnCode":-1})"));
    EXPECT_EQ(Name(), "nobody");
    EXPECT_TRUE(Rename("Ann", Answer("Ann")));
    EXPECT_TRUE(Rename("Bea", Answer("Bea")));
    EXPECT_EQ(std::exchange(backend->heard, {}), R"(create{"publicData":{},"userName":"Ann"} )"
                                                 R"(create{"publicData":{},"userName":"Ann"} )"
                                                 R"(update{"publicData":{},"userName":"Bea"} )");
    EXPECT_EQ(Synchronize({}), "") << "it is known since";

    Restart();
    EXPECT_EQ(Synchronize({}), "get{} ");
    EXPECT_EQ(Name(), "Bea");
    EXPECT_EQ(Synchronize({Answer("Cleo", R"({"old":1})"), Answer("Cleo")}), R"(get{} update{"publicData":{}} )");
    EXPECT_EQ(Name(), "Cleo");

    Restart();
    EXPECT_EQ(Synchronize({R"({"returnCode":0,"profile":{"userName":"?"}})"}), "get{} ") << "damaged, but not lost";
    EXPECT_EQ(Synchronize({nothing, Answer("Cleo")}).substr(0, 13), "get{} create{") << "the backend has lost it";

    // What a run has brought waits for the next map, and the player is quicker.
    Restart();
    backend->answers = {Answer("Cleo")};
    EnumeratorResult<std::any> result;
    RunToEnd(synchronizer->entries.back()->RunSynchronization(result));
    EXPECT_TRUE(Rename("Dora", Answer("Dora")));
    synchronizer->entries.back()->Deliver(result.value);
    EXPECT_EQ(Name(), "Dora");
}

TEST_F(ProfileSynchronization, KeepsNothingOfWhoHasSignedOut) {
    backend->user = "ann";
    Rename("Ann", Answer("Ann"));
    Restart();
    backend->meanwhile = [&] {
        backend->user.clear();
        system.profileAccess->ClearCache();
    };
    Synchronize({Answer("Ann")});
    EXPECT_EQ(Name(), "nobody");
    Restart();
    EXPECT_EQ(Name(), "nobody");
}
