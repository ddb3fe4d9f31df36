#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cloud/sync/IAccount.h"
#include "cloud/sync/PresentPlayer.h"
#include "runtime/Stored.h"
#include "support/Attachments.h"
#include "support/Conversations.h"

class IInventoryManager;

namespace UserSupport {

// Brings gifts from the backend to the player, each once. The backend gives a gift away when it is asked for it, and
// answers once; an answer can be lost, and so can the game. So what is asked for is written down before, and struck out
// in the step in which the player gets it.
class Gifts final : public IAttachmentClaimerRegistry {
public:
    Gifts(std::shared_ptr<IAccount> account, std::shared_ptr<PresentPlayer> player,
          std::shared_ptr<IInventoryManager> inventory, std::shared_ptr<IUserSettings> settings)
        : account(std::move(account)),
          player(std::move(player)),
          inventory(std::move(inventory)),
          settings(std::move(settings)) {}

    void RegisterClaimer(std::shared_ptr<IAttachmentClaimer> claimer) override {
        claimers.push_back(std::move(claimer));
    }
    // Only what can be given is shown, or asked for.
    bool IsSupported(const Attachment& attachment) const;

    // Before the backend is asked for these of a letter. False when they can't be saved: then don't ask.
    bool WriteDown(const std::string& messageId, const std::vector<Attachment>& attachments);
    // It has answered: this is what it gave away just now, and nothing else of this letter.
    void TakeAnswer(const std::string& messageId, const std::vector<Attachment>& claimed);
    // Without an answer, the letters tell later what became of it.
    bool WaitsForAnswer() const;
    void LookUp(const std::vector<Message>& messages);

    // Gives the player all that is his and can be had now, and returns what he should be shown of it.
    std::vector<ItemAmount> Give();
    bool AreSomeKept() const;  // his, but not to be had yet

private:
    struct Entry {
        std::string player;  // whose it is; empty before anybody has signed in
        std::string messageId;
        ItemAmount gift;
        bool isClaimed = false;  // from the backend, in the player's name

        std::string PresentId() const { return "support/" + messageId + "/" + gift.ItemId.Text(); }

        static void Describe(auto& type) {
            type.Json("player", &Entry::player).Json("message", &Entry::messageId);
            type.Json("gift", &Entry::gift).Json("claimed", &Entry::isClaimed);
        }
    };
    struct Book {
        std::vector<Entry> entries;
        static void Describe(auto& type) { type.Json("entries", &Book::entries); }
    };

    std::string WhoAsks() const;
    bool IsHere(const Entry& entry) const;

    std::shared_ptr<IAccount> account;
    std::shared_ptr<PresentPlayer> player;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<IUserSettings> settings;
    std::vector<std::shared_ptr<IAttachmentClaimer>> claimers;
    Stored<Book> book{"UserSupport", "Gifts"};
};

}  // namespace UserSupport
