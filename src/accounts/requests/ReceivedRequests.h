#pragma once

#include <optional>
#include <vector>

#include "accounts/AppRequests.h"
#include "accounts/SocialAccount.h"
#include "analytics/Analytics.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "runtime/Fiber.h"
#include "runtime/LocalStorage.h"

// The requests that friends have sent to the player. They are fetched when he signs in, on each return to the game and
// on demand. Once he has answered one, it is deleted in the network. Since that can fail, or its answer get lost, the
// request is remembered until the network doesn't list it any more.
//
// A gift is deleted in the network first: it belongs to the device that manages that. So a gift that the player has
// tapped is kept until it is known which one did, whatever the network lists.
class ReceivedRequests final : public IAppRequestRepository,
                               public IAppRequestConsumer,
                               public std::enable_shared_from_this<ReceivedRequests> {
public:
    ReceivedRequests(std::shared_ptr<ISocialGraph> graph, std::shared_ptr<IFacebookCache> player,
                     std::shared_ptr<IAnalytics> analytics, IApplicationLifeCycleEvents& lifeCycle, IAccount& account,
                     std::unique_ptr<PresentClaims> claims);

    std::vector<AppRequest> GetAllAppRequests() const override { return requests; }
    State GetState() const override { return state; }
    void LookForNew() override { Synchronize(false); }
    void ConsumeAppRequest(const AppRequest& request) override;
    Routine ClaimGift(AppRequest gift, std::vector<ItemAmount> items, EnumeratorResult<ClaimOutcome> outcome) override;

private:
    struct Receiver {
        std::string Id;
        static void Describe(auto& type) { type.Json("id", &Receiver::Id); }
    };
    struct Consumed {
        std::string Id;
        Receiver To;
        bool IsDeleted = false;  // as the network says
        static void Describe(auto& type) {
            type.Json("id", &Consumed::Id).Json("to", &Consumed::To).Json("deleted", &Consumed::IsDeleted);
        }
    };
    struct Kept {  // a gift that the player has tapped, without an answer yet
        AppRequest Gift;
        Receiver To;
        static void Describe(auto& type) { type.Json("gift", &Kept::Gift).Json("to", &Kept::To); }
    };
    struct StoredAppRequests {
        std::vector<Consumed> Requests;
        std::vector<Kept> Claims;
        static void Describe(auto& type) {
            type.Json("Requests", &StoredAppRequests::Requests).Json("Claims", &StoredAppRequests::Claims);
        }
    };

    // Fetches the requests from the network, and deletes those that were answered. Does nothing while nobody is signed
    // in.
    void Synchronize(bool isReturn);
    void Clear();
    Routine Fetch(bool isReturn);
    void Take(const Json& answer, bool isReturn);
    Routine Delete(std::vector<std::string> ids);
    Routine AskForGift(AppRequest gift, std::vector<ItemAmount> items, EnumeratorResult<ClaimAnswer> answer);
    bool IsConsumed(const std::string& id) const;
    bool IsKept(const std::string& id) const;
    bool StopKeeping(const std::string& id);  // false when it wasn't kept

    std::shared_ptr<ISocialGraph> graph;
    std::shared_ptr<IFacebookCache> player;
    std::shared_ptr<IAnalytics> analytics;
    std::unique_ptr<PresentClaims> claims;
    LocalStorageJSONObject<StoredAppRequests> storage{"FacebookRequests", "ConsumeIds"};
    StoredAppRequests consumed = storage.Load();
    std::vector<AppRequest> requests;
    State state = State::Unreachable;
    std::shared_ptr<Fiber> fetching = std::make_shared<Fiber>(), deleting = std::make_shared<Fiber>();
    std::vector<Subscription> subscriptions;
};
