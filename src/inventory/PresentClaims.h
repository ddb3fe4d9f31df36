// Takes presents that a server gives only once: the prize of a contest, a gift behind a link, a friend's letter. The
// request itself takes the present. If the answer is lost, the next one says that it was given already. So the device
// first writes down that it asks, and for whom. While nothing can be saved, it doesn't ask.
//
//   claims.Claim(letter.Id, [=](EnumeratorResult<ClaimAnswer> answer) { return Ask(letter, answer); }, outcome);
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "cloud/client/CloudRequest.h"
#include "cloud/sync/PresentPlayer.h"
#include "inventory/InventoryItem.h"
#include "runtime/Stored.h"

class IInventoryManager;

// What the server says, and what it is that the player gets if it is his.
struct ClaimAnswer {
    enum Kind {
        Lost,         // nobody knows whether the server has given it
        Refused,      // the server has heard, and doesn't give it yet
        Nothing,      // there is no present for this player
        Given,        // just now
        GivenBefore,  // to this device, whose answer was lost, or to another one
    } kind = Lost;
    std::vector<ItemAmount> items;
    std::string cause;  // for analytics

    static Kind OfFailure(const ICloudResponse& response);  // of the backend, which has brought no result
};

enum class ClaimOutcome {
    Open,     // to be asked again
    Nothing,  // there is no present for this player
    IsHis,    // the player has it in his inventory
    IsTaken,  // the player got it on another device
};

class PresentClaims final {
public:
    // All presents of one kind. `IInventoryManager::AddPresent` gets them as "StarTournament/last-week".
    PresentClaims(std::string_view domain, std::shared_ptr<IInventoryManager> inventory,
                  std::shared_ptr<PresentPlayer> player)
        : domain(domain), inventory(std::move(inventory)), player(std::move(player)), notes(domain, "Claims") {}

    // The present is added in the step in which this ends. Whatever else has to be stored of it belongs there, too,
    // before anything is shown.
    using Question = std::function<Routine(EnumeratorResult<ClaimAnswer>)>;
    Routine Claim(std::string id, Question ask, EnumeratorResult<ClaimOutcome> outcome);

    // The presents that the present player has asked for without getting an answer, the oldest first.
    std::vector<std::string> Open();
    bool WasGiven(std::string_view id) const;  // to the present player, as far as this device has heard
    void Forget(std::string_view id);          // gives up asking
    void ForgetForAll(std::string_view id);    // for all players of this device

private:
    struct Note {
        std::string Player, Prize;
        static void Describe(auto& type) { type.Json("Player", &Note::Player).Json("Prize", &Note::Prize); }
    };
    struct Notes {
        std::vector<Note> All;
        static void Describe(auto& type) { type.Json("All", &Notes::All); }
    };

    std::string PresentId(std::string_view id) const { return domain + "/" + std::string(id); }
    bool IsOwn(const Note& note) const { return player->Owns(note.Player); }

    std::string domain;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<PresentPlayer> player;
    Stored<Notes> notes;
};
