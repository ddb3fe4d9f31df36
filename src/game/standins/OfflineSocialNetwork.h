#pragma once

#include <memory>
#include <string>
#include <vector>

#include "accounts/SocialNetwork.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "runtime/LocalStorage.h"
#include "runtime/Routine.h"

// In place of the social network of a phone, which can't be reached from here: one whose people the peer plays. It asks
// the player like a real one, and says that it pretends. So that this stays true, it talks to this computer only.
class OfflineSocialNetwork final : public ISocialNetwork, public std::enable_shared_from_this<OfflineSocialNetwork> {
public:
    // Without a person, the network gives this device one that is always the same.
    OfflineSocialNetwork(std::string url, std::string person) : url(std::move(url)), person(std::move(person)) {}
    static bool IsOnThisComputer(const std::string& url);

    bool IsAvailable() const override { return true; }
    std::string Name() const override { return "Seagull Post"; }
    // The token is valid until the network refuses it. Its age isn't checked, because the clock of this computer may be
    // wrong.
    std::string AccessToken() const override { return session.token; }
    void SignIn(std::vector<std::string> permissions, std::function<void(SignInAnswer)> answered) override;
    void SignOut() override;
    void SendRequest(AppRequestPayload request, std::function<void(RequestAnswer)> answered) override;
    void LogEvent(std::string name, Json parameters) override;
    void SetTrackingAllowed(bool isAllowed) override { isTrackingAllowed = isAllowed; }

private:
    struct Session {
        std::string token, person;

        static void Describe(auto& type) { type.Json("token", &Session::token).Json("person", &Session::person); }
    };

    Routine AskAndSignIn(std::vector<std::string> permissions, std::function<void(SignInAnswer)> answered);
    Routine AskAndSend(AppRequestPayload request, std::function<void(RequestAnswer)> answered);
    Routine Ask(std::string path, JsonTable body, EnumeratorResult<Json> answer) const;
    Routine AskAndShowIt(std::string path, JsonTable body, EnumeratorResult<Json> answer) const;
    Routine AskPlayer(std::string message, std::string yes, EnumeratorResult<bool> isAllowed) const;

    const std::string url, person;
    LocalStorageJSONObject<Session> storage{"SocialNetwork", "Session"};
    Session session = storage.Load();
    bool isTrackingAllowed = false;
};

struct OfflineSocialNetworkSystem {
    std::shared_ptr<ISocialNetwork> network;
};
struct OfflineSocialNetworkSystemBuilder final : SystemBuilder<OfflineSocialNetworkSystem, IConstantsProvider> {
    OfflineSocialNetworkSystem Build();
};
