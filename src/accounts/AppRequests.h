// What friends ask each other for, and send: lives and keys. The social network that they signed in with carries it.
// While there is none, nothing of this is registered.
#pragma once

#include <string>
#include <vector>

#include "accounts/SocialGraph.h"
#include "base/DateTime.h"
#include "base/Event.h"
#include "engine/input/Input.h"
#include "inventory/PresentClaims.h"
#include "runtime/Routine.h"

// One that somebody sent to the player.
struct AppRequest {
    // Written by the sender's game.
    struct Payload {
        std::string SenderCloudId;
        std::string Type;  // "life", "key", "tournamentLife", and what asks for them
        std::string FromName;

        static void Describe(auto& type) {
            type.Json("c", &Payload::SenderCloudId).Json("t", &Payload::Type).Json("s", &Payload::FromName);
        }
    };
    std::string Id;
    std::string FromId;  // in the social network, which vouches for it
    Payload Data;

    static void Describe(auto& type) {
        type.Json("id", &AppRequest::Id).Json("from", &AppRequest::FromId).Json("data", &AppRequest::Data);
    }
};

// Those that wait for an answer, the newest last.
class IAppRequestRepository {
public:
    virtual ~IAppRequestRepository() = default;
    Event<> AppRequestsUpdated;
    virtual std::vector<AppRequest> GetAllAppRequests() const = 0;
    // Whether these are all: what the network said when it was last asked.
    enum class State { Asking, Unreachable, Complete };
    virtual State GetState() const = 0;
    // At a start and on each return to the game this happens by itself. Friends may play at the same time, though, and
    // the player wait for their answer.
    virtual void LookForNew() = 0;
};

class IAppRequestConsumer {
public:
    virtual ~IAppRequestConsumer() = default;
    // It was answered: at once it is gone, and never comes back.
    virtual void ConsumeAppRequest(const AppRequest& request) = 0;

    // The player may take a gift on another device, too: the network says who was first. When it is his, he has these
    // items, and it is consumed in the step in which this ends, so that his file holds both or neither.
    virtual Routine ClaimGift(AppRequest gift, std::vector<ItemAmount> items,
                              EnumeratorResult<ClaimOutcome> outcome) = 0;
};

enum class SendableAppRequest { Invite, Life, TournamentLife, Key, AskForLife, AskForTournamentLife, AskForKey };

class IAppRequestSender {
public:
    virtual ~IAppRequestSender() = default;
    // Sends the request to these friends, or, when the list is empty, to those whom the player chooses.
    virtual Routine SendRequest(SendableAppRequest request, std::vector<std::string> receivers,
                                EnumeratorResult<SocialAnswer> answer) = 0;
};

// Who was asked isn't asked again at once.
class ICooldownRepository {
public:
    virtual ~ICooldownRepository() = default;
    virtual TimeSpan GetRemaining(SendableAppRequest request, const std::string& friendId) const = 0;
    bool IsActive(SendableAppRequest request, const std::string& friendId) const {
        return GetRemaining(request, friendId) > TimeSpan();
    }
};
