// What friends ask each other for, and send: lives and keys. The social network that they signed in with carries it.
// While there is none, nothing of this is registered.
#pragma once

#include <string>
#include <vector>

#include "base/Event.h"
#include "runtime/Routine.h"

// One that somebody sent to the player.
struct AppRequest {
    struct Payload {
        std::string Type;  // "life", "key", "tournamentLife", and what asks for them
        std::string FromName;
    };
    std::string Id;
    std::string FromId;  // in the social network; empty when it doesn't tell
    Payload Data;
};

class IAppRequestRepository {
public:
    virtual ~IAppRequestRepository() = default;
    Event<> AppRequestsUpdated;
    virtual std::vector<AppRequest> GetAllAppRequests() const = 0;
};

class IAppRequestConsumer {
public:
    virtual ~IAppRequestConsumer() = default;
    virtual void ConsumeAppRequest(const AppRequest& request) = 0;  // it was answered: at once it is gone
};

enum class SendableAppRequest { Invite, Life, TournamentLife, Key };

class IAppRequestSender {
public:
    virtual ~IAppRequestSender() = default;
    // To these friends, or to those whom the player chooses.
    virtual Routine SendRequest(SendableAppRequest request, std::vector<std::string> receivers,
                                EnumeratorResult<bool> isSent) = 0;
};
