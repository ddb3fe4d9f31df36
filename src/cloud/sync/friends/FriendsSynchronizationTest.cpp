#include "cloud/sync/FriendsSynchronization.h"

#include <gtest/gtest.h>

#include "cloud/sync/FriendsSynchronizationSystemBuilder.h"
#include "cloud/sync/PretendSynchronizer.h"
#include "runtime/RunToEnd.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct FriendsBackend final : ICloudRequestRunner {
    std::string answer;
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        request->Answer(answer);
        co_return;
    }
};

}  // namespace

TEST(FriendsSynchronization, KeepsTheFriendsOfWhoIsSignedIn) {
    const auto backend = std::make_shared<FriendsBackend>();
    const auto synchronizer = std::make_shared<PretendSynchronizer>();
    const auto start = [&] {
        return FriendsSynchronizationSystemBuilder({std::make_shared<RequestFactory>(backend), synchronizer}).Build();
    };
    auto system = start();
    const auto names = [&] {
        std::string text;
        for (const CloudUser& user : system.friendsCache->GetFriendsCloudUser()) text += user.cloudId + " ";
        for (const auto& settings : system.friendsCache->GetFriendsSettings())
            text += settings.cloudId + "=" + settings.publicSettings.Write() + " ";
        return text;
    };
    int events = 0;
    const auto counting = system.friendsEvents->friendsAndSettingsSynchronized.Subscribe([&] { ++events; });

    backend->answer = R"({"returnCode":0,"friends":[{"_id":"ann","externalId":"1","authSecret":"hush"},{"_id":"bob"}],)"
                      R"("settings":[{"_id":"d","userId":"ann","publicSettings":{"le":{}},"version":3}]})";
    RunToEnd(system.friendsDataDownloader->UpdateFriendDataNow());
    EXPECT_EQ(names(), R"(ann bob ann={"le":{}} )");
    EXPECT_EQ(system.friendsCache->GetFriendsCloudUser()[0].authSecret, "");
    for (const char* nothing : {R"({"returnCode":0,"friends":[],"settings":[]})", R"({"returnCode":-1})"}) {
        backend->answer = nothing;
        RunToEnd(system.friendsDataDownloader->UpdateFriendDataNow());
    }
    EXPECT_EQ(events, 1);
    system = start();
    EXPECT_EQ(names(), R"(ann ann={"le":{}} )") << "who has no account any more is dropped";

    // He signs out after they were fetched, and before they are handed over.
    backend->answer = R"({"returnCode":0,"friends":[{"_id":"eve","externalId":"2"}]})";
    EnumeratorResult<std::any> result;
    RunToEnd(synchronizer->entries.back()->RunSynchronization(result));
    system.friendsDataDownloader->ResetData();
    synchronizer->entries.back()->Deliver(result.value);
    EXPECT_EQ(names(), "");
}
