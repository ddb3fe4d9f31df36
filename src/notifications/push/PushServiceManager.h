#pragma once

#include "analytics/Posting.h"
#include "notifications/DesktopNotices.h"
#include "platform/PushNotification.h"
#include "runtime/Stored.h"

// Asks the push service for messages while the game runs, and passes them to modules. The desktop shows them, too, but
// not those that came while the player was away.
class PushServiceManager final : public IPushNotification, public std::enable_shared_from_this<PushServiceManager> {
public:
    struct Service {
        std::string url, appId, device;
    };
    PushServiceManager(Service service, std::shared_ptr<IDesktopNotices> desktop, Post post = PostOverNetwork);

    bool IsSupported() const override { return true; }
    std::string GetPlayerId() const override;
    bool IsRegisteredForNotifications() const override { return state->isPermitted; }
    void RegisterForPush() override;
    void EnableSubscription() override {
        SetOff(false);
        RegisterForPush();  // the player has just said that he wants messages
        Returned();
    }
    void DisableSubscription() override { SetOff(true); }

    void Returned();           // the player is back, and what was sent meanwhile is old
    Routine LookNowAndThen();  // never ends

private:
    struct State {
        bool isPermitted = false, isOff = false;
        std::string token;      // empty until the service knows this installation
        std::int64_t last = 0;  // the number of the last message

        static void Describe(auto& type) {
            type.Json("isPermitted", &State::isPermitted).Json("isOff", &State::isOff);
            type.Json("token", &State::token).Json("last", &State::last);
        }
    };
    void SetOff(bool isOff) {
        state->isOff = isOff;
        state.Save();
    }
    Routine Look();
    Routine Register();
    Routine Ask(std::string what, JsonTable question, EnumeratorResult<Json> answer);
    void Receive(const Json& message, std::size_t index);

    const Service service;
    std::shared_ptr<IDesktopNotices> desktop;
    Post post;
    Stored<State> state{"PushService", "State"};
    bool isInFront = true, hasBeenAway = true;
    double nextLook = 0;
    Subscription focusChanged;
};
