#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cloud/sync/IAccount.h"
#include "cloud/sync/PresentPlayer.h"
#include "inventory/IInventoryManager.h"
#include "runtime/Stored.h"
#include "support/Attachments.h"
#include "support/Conversations.h"

namespace UserSupport {

// Brings gifts from the backend to the player, each once. The backend gives a gift away when it is asked for it, and
// says so only once. Since that answer can get lost, or the game end, each gift is written down before it is asked for,
// and struck out in the step in which the player gets it.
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
    // Whether an attachment can be given. Others are neither shown nor asked for.
    bool IsSupported(const Attachment& attachment) const;

    // Notes which gifts of a letter are about to be asked for. False when that can't be saved. Don't ask the backend
    // then.
    bool WriteDown(const std::string& messageId, const std::vector<Attachment>& attachments);
    // Notes the backend's answer: it has just given away these gifts, and nothing else of the letter.
    void TakeAnswer(const std::string& messageId, const std::vector<Attachment>& claimed);
    // Whether an answer is still missing. LookUp finds out from the letters what has become of those gifts.
    bool WaitsForAnswer() const;
    void LookUp(const std::vector<Message>& messages);

    // Gives the player all gifts that are his and that he can have now. Returns what to show him of them.
    std::vector<ItemAmount> Give();
    bool AreSomeKept() const;  // whether there are gifts that he can't have yet
    // False while somebody is signing in: the game on this device is still that of the player before him.
    bool IsHisGameHere() const { return !player->IsBeingReplaced(); }

private:
    struct Entry {
        std::string player;  // the mark of the player to whom it belongs; empty before anybody has signed in
        std::string messageId;
        ItemAmount gift;
        bool isClaimed = false;  // whether the backend has given it away to this player

        std::string PresentId() const {
            return fmt::format("{}{}/{}", IInventoryManager::fromHelpDesk, messageId, gift.ItemId.Text());
        }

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
    bool WasAskedByHim(const Entry& entry) const;
    bool IsHere(const Entry& entry) const;

    std::shared_ptr<IAccount> account;
    std::shared_ptr<PresentPlayer> player;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<IUserSettings> settings;
    std::vector<std::shared_ptr<IAttachmentClaimer>> claimers;
    Stored<Book> book{"UserSupport", "Gifts"};
};

}  // namespace UserSupport
