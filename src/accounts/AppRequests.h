// The requests and gifts that friends send each other: lives and keys. The social network that they signed in with
// carries them. Where there is none, nothing of this is registered.
#pragma once

#include <string>
#include <vector>

#include "accounts/SocialGraph.h"
#include "base/DateTime.h"
#include "base/Event.h"
#include "engine/input/Input.h"
#include "inventory/PresentClaims.h"
#include "runtime/Routine.h"

// A request or a gift that somebody sent to the player.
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
    std::string FromId;  // in the social network, which guarantees that it is right
    Payload Data;

    static void Describe(auto& type) {
        type.Json("id", &AppRequest::Id).Json("from", &AppRequest::FromId).Json("data", &AppRequest::Data);
    }
};

// The requests that wait for an answer, the newest last.
class IAppRequestRepository {
public:
    virtual ~IAppRequestRepository() = default;
    Event<> AppRequestsUpdated;
    virtual std::vector<AppRequest> GetAllAppRequests() const = 0;
    // Whether the list is complete, by the network's last answer.
    enum class State { Asking, Unreachable, Complete };
    virtual State GetState() const = 0;
    // Asks the network for new requests. That happens by itself at the start and on each return to the game, but
    // friends may answer while the player waits.
    virtual void LookForNew() = 0;
};

class IAppRequestConsumer {
public:
    virtual ~IAppRequestConsumer() = default;
    // Removes a request that was answered, for ever.
    virtual void ConsumeAppRequest(const AppRequest& request) = 0;

    // Takes a gift, unless another device of the player was quicker, as the network knows. When the gift is his, he has
    // these items, and it is consumed in the step in which this ends, so that his file holds both or neither.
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

// How long friends who were asked mustn't be asked again.
class ICooldownRepository {
public:
    virtual ~ICooldownRepository() = default;
    virtual TimeSpan GetRemaining(SendableAppRequest request, const std::string& friendId) const = 0;
    bool IsActive(SendableAppRequest request, const std::string& friendId) const {
        return GetRemaining(request, friendId) > TimeSpan();
    }
};
