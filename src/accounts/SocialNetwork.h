// The social network's part on this device: its session and its two dialogs. SocialGraph asks its servers.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "runtime/Json.h"

// A message from one player to friends of his, before it is sent.
struct AppRequestPayload {
    std::string Title, Message;
    std::string Data;                    // given to the receiver's game
    std::vector<std::string> Receivers;  // none: the player chooses them in the dialog
    std::vector<std::string> Filters;    // "app_users" or "app_non_users": whom the player may choose
    std::vector<std::string> ExcludeIds;
    std::optional<int> MaxRecipients;
};

class ISocialNetwork {
public:
    struct SignInAnswer {
        std::string error;
        bool isCancelled = false;
    };
    struct RequestAnswer {
        std::string error;
        bool isCancelled = false;
        std::string id;
        std::vector<std::string> to;  // those to whom the network has sent it
    };

    virtual ~ISocialNetwork() = default;
    virtual bool IsAvailable() const = 0;         // false: there is no network here, and no button that leads to one
    virtual std::string Name() const = 0;         // for players to read
    virtual std::string AccessToken() const = 0;  // empty while nobody is signed in, or when the session has ended

    // Each answer comes once, in a later frame.
    virtual void SignIn(std::vector<std::string> permissions, std::function<void(SignInAnswer)> answered) = 0;
    virtual void SignOut() = 0;
    virtual void SendRequest(AppRequestPayload request, std::function<void(RequestAnswer)> answered) = 0;
    virtual void LogEvent(std::string name, Json parameters) = 0;
    virtual void SetTrackingAllowed(bool isAllowed) = 0;
};

// Stands in where there is no social network.
class NoSocialNetwork : public ISocialNetwork {
public:
    bool IsAvailable() const override { return false; }
    std::string Name() const override { return ""; }
    std::string AccessToken() const override { return ""; }
    void SignIn(std::vector<std::string>, std::function<void(SignInAnswer)> answered) override {
        answered({.error = "There is no social network here"});
    }
    void SignOut() override {}
    void SendRequest(AppRequestPayload, std::function<void(RequestAnswer)> answered) override {
        answered({.error = "There is no social network here"});
    }
    void LogEvent(std::string, Json) override {}
    void SetTrackingAllowed(bool) override {}
};
