#include <gtest/gtest.h>

#include "cloud/sync/PresentPlayerSystemBuilder.h"
#include "cloud/sync/PretendAccount.h"
#include "cloud/sync/UserSettingsManager.h"
#include "runtime/Fiber.h"

namespace {

struct SlowBackend final : ICloudRequestRunner {
    std::shared_ptr<PretendAccount> account = std::make_shared<PretendAccount>();
    std::string CurrentUser() const override { return account->user ? account->user->cloudId : ""; }
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        co_yield NextFrame{};
        request->Answer(R"({"returnCode": 0})");
    }
};

}  // namespace

TEST(PresentPlayer, IsTheOnlyOneInWhoseNameTheBackendHearsOfHisGame) {
    const auto backend = std::make_shared<SlowBackend>();
    const auto settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    const auto requests = std::make_shared<RequestFactory>(backend);
    const auto player = PresentPlayerSystemBuilder({backend->account, settings, requests}).Build().player;
    const auto be = [&](const char* id) { backend->account->user = CloudUser{.cloudId = id}; };
    // Whether an answer comes, though another player may sign in meanwhile.
    const auto ask = [&](Endpoint<NullParameters, NullResult> endpoint, const char* next) {
        const auto request = requests->Make(endpoint, {}, RequestPriority::Default);
        Fiber fiber(FiberBucket::Manual);
        fiber.Start(request->Execute());
        fiber.Step();
        be(next);
        fiber.StepUntilTerminated();
        return request->GetResponse().WasSuccessful();
    };
    struct Case {
        Endpoint<NullParameters, NullResult> endpoint;
        bool isSentWithAnnsGame, outlastsBen;
    };
    for (const auto& [endpoint, isSentWithAnnsGame, outlastsBen] :
         {Case{{.path = "says nothing"}, false, false},
          Case{{.path = "of who is signed in", .subject = RequestSubject::Player}, true, false},
          Case{{.path = "of nobody", .subject = RequestSubject::Anybody}, true, true}}) {
        SCOPED_TRACE(endpoint.path);
        settings->SetOwner("ann");
        be("ben");
        EXPECT_EQ(ask(endpoint, "ben"), isSentWithAnnsGame);
        settings->SetOwner("ben");
        EXPECT_TRUE(ask(endpoint, "ben"));
        EXPECT_EQ(ask(endpoint, "ann"), outlastsBen);
    }
}
