#include "support/game/Gifts.h"

#include <algorithm>

#include "runtime/VantrelPlayerPrefs.h"

namespace UserSupport {

namespace {

// Whether an attachment is a gift. One with a negative amount isn't, because it would take something away.
bool IsGift(const Attachment& attachment) { return attachment.name != ADS_OFF && attachment.amount > 0; }

bool Contains(const std::vector<InventoryItem>& items, InventoryItem item) {
    return std::ranges::find(items, item) != items.end();
}

}  // namespace

bool Gifts::IsSupported(const Attachment& attachment) const {
    return IsGift(attachment) && std::ranges::any_of(claimers, [&](const auto& claimer) {
               return Contains(claimer->GetSupportedAttachments(), InventoryItem(attachment.name));
           });
}

std::string Gifts::WhoAsks() const {
    return account->HasValidCloudUser() ? account->GetCloudUser()->Mark() : player->Mark();
}

bool Gifts::WasAskedByHim(const Entry& entry) const {
    return !entry.isClaimed && CloudUser::MarkOf(entry.player) == WhoAsks();
}

// Whether the game on this device is that of the player to whom a gift belongs.
bool Gifts::IsHere(const Entry& entry) const { return player->Owns(entry.player) && IsHisGameHere(); }

bool Gifts::WriteDown(const std::string& messageId, const std::vector<Attachment>& attachments) {
    // A request that got no answer is repeated for the same gifts, so their old entries are dropped.
    std::erase_if(book->entries, [&](const Entry& entry) {
        return WasAskedByHim(entry) && entry.messageId == messageId &&
               std::ranges::find(attachments, entry.gift.ItemId.Text(), &Attachment::name) != attachments.end();
    });
    for (const Attachment& attachment : attachments)
        book->entries.push_back({WhoAsks(), messageId, ToItemAmount(attachment)});
    book.Save();
    VantrelPlayerPrefs::Save();
    return VantrelPlayerPrefs::CanSave();
}

void Gifts::TakeAnswer(const std::string& messageId, const std::vector<Attachment>& claimed) {
    const auto wasAsked = [&](const Entry& entry) { return !entry.isClaimed && entry.messageId == messageId; };
    const auto asked = std::ranges::find_if(book->entries, wasAsked);
    if (asked == book->entries.end()) return;
    // The gifts belong to the player who asked, even if another one plays by now.
    const std::string asker = asked->player;
    std::erase_if(book->entries, wasAsked);
    for (const Attachment& attachment : claimed)
        if (attachment.claimed && IsGift(attachment))
            book->entries.push_back({asker, messageId, ToItemAmount(attachment), true});
    book.Save();
}

bool Gifts::WaitsForAnswer() const {
    return std::ranges::any_of(book->entries, [this](const Entry& entry) { return WasAskedByHim(entry); });
}

void Gifts::LookUp(const std::vector<Message>& messages) {
    const auto find = [&](const Entry& entry) -> const Attachment* {
        const auto message = std::ranges::find(messages, entry.messageId, &Message::id);
        if (message == messages.end()) return nullptr;
        const auto found = std::ranges::find(message->attachments, entry.gift.ItemId.Text(), &Attachment::name);
        return found == message->attachments.end() ? nullptr : &*found;
    };
    // The letters show what has become of gifts without an answer. Those that weren't claimed can be asked for again,
    // so their entries are dropped.
    std::erase_if(book->entries, [&](Entry& entry) {
        const Attachment* attachment = entry.isClaimed ? nullptr : find(entry);
        if (attachment && attachment->claimed) entry.isClaimed = true;
        return attachment && !attachment->claimed;
    });
    book.Save();
}

bool Gifts::AreSomeKept() const {
    return std::ranges::any_of(book->entries, [this](const Entry& entry) { return entry.isClaimed && IsHere(entry); });
}

std::vector<ItemAmount> Gifts::Give() {
    std::vector<ItemAmount> shown;
    // The inventory may show that the player has had a gift on another device, if this device's question was never
    // heard.
    const auto isHad = [this](const Entry& entry) {
        return entry.isClaimed && IsHere(entry) && inventory->HadPresent(entry.PresentId());
    };
    if (std::erase_if(book->entries, isHad)) book.Save();
    for (const auto& claimer : claimers) {
        const auto isFor = [this, items = claimer->GetSupportedAttachments()](const Entry& entry) {
            return entry.isClaimed && IsHere(entry) && Contains(items, entry.gift.ItemId);
        };
        std::vector<ItemAmount> gifts;
        for (const Entry& entry : book->entries)
            if (isFor(entry)) gifts.push_back(entry.gift);
        if (gifts.empty()) continue;
        // Nothing waits between giving and noting, so a file contains the gift in exactly one of both places.
        const auto given = claimer->ClaimAttachments(ItemPackageExtensions::GetMergedItems(gifts));
        if (!given) continue;
        for (const Entry& entry : book->entries)
            if (isFor(entry)) inventory->NotePresent(entry.PresentId(), {entry.gift});
        settings->SaveLocalSettings();
        std::erase_if(book->entries, isFor);
        book.Save();
        shown.insert(shown.end(), given->begin(), given->end());
    }
    return shown;
}

}  // namespace UserSupport
