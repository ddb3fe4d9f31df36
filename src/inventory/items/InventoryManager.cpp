#include "inventory/InventoryManager.h"

#include <algorithm>

#include "base/Lists.h"
#include "base/Log.h"
#include "inventory/items/Amounts.h"
#include "platform/SystemInfo.h"

namespace {

InventoryManager* current = nullptr;

using Amounts = std::map<std::string, int>;

int AmountIn(const Amounts& amounts, const std::string& item) {
    const auto found = amounts.find(item);
    return found == amounts.end() ? 0 : std::max(found->second, 0);
}

// Joins the items that were bought on each device, and returns those that this device's inventory lacks.
Amounts JoinPaid(std::map<std::string, Amounts>& here, const std::map<std::string, Amounts>& there) {
    Amounts added;
    for (const auto& [device, items] : there) here.try_emplace(device);
    for (auto& [device, items] : here) {
        const auto known = there.find(device);
        const Amounts theirs = known == there.end() ? Amounts() : known->second;
        for (const auto& [item, amount] : items)
            added[item] = AddAmounts(added[item], std::max(amount - AmountIn(theirs, item), 0));
        for (const auto& [item, amount] : theirs) items[item] = std::max(amount, AmountIn(items, item));
    }
    return added;
}

// Joins the presents of two devices, and returns what this one has to take back. When both gave the same present since
// they last met, the account's counts, because the other one may have had a different content or price. Presents that
// both devices knew of are counted already, and may have been dropped here to make room for newer ones.
Amounts JoinPresents(std::vector<InventoryManager::Present>& here, const std::vector<InventoryManager::Present>& there,
                     const std::vector<InventoryManager::Present>& known) {
    Amounts twice;
    std::vector<InventoryManager::Present> added;
    for (const auto& theirs : there) {
        if (Contains(known, theirs.id, &InventoryManager::Present::id)) continue;
        const auto ours = std::ranges::find(here, theirs.id, &InventoryManager::Present::id);
        if (ours == here.end()) {
            added.push_back(theirs);
            continue;
        }
        for (const auto& [item, amount] : std::exchange(ours->items, theirs.items))
            twice[item] = AddAmounts(twice[item], amount);
    }
    here.insert(here.end(), added.begin(), added.end());
    return twice;
}

// When both devices have opened the piggy bank since they last met, both took the coins that were in it then. The
// player keeps them once for each time that he has paid for them, and once if they came for nothing.
void JoinPiggyBanks(Amounts& twice, const Amounts& here, const Amounts& there, const Amounts& known) {
    const auto hasMore = [&](const Amounts& amounts, const InventoryItem& opening) {
        return AmountIn(amounts, opening.Text()) > AmountIn(known, opening.Text());
    };
    const bool isGiftHere = hasMore(here, InventoryItem::PiggyBankGift),
               isGiftThere = hasMore(there, InventoryItem::PiggyBankGift);
    if (!isGiftHere && !hasMore(here, InventoryItem::PiggyBankPurchase)) return;
    if (!isGiftThere && !hasMore(there, InventoryItem::PiggyBankPurchase)) return;
    const int inside = AmountIn(known, InventoryItem::PiggyBankCoin.Text());
    int &bank = twice[InventoryItem::PiggyBankCoin.Text()], &coins = twice[InventoryItem::Coin.Text()];
    bank = AddAmounts(bank, -inside);
    if (isGiftHere && isGiftThere) coins = AddAmounts(coins, inside);
}

}  // namespace

void InventoryManager::PersistableState::MergeFromOther(const PersistableState& newest, const PersistableState* last) {
    const Amounts paidHere = JoinPaid(paid, newest.paid);
    Amounts givenTwice = JoinPresents(presents, newest.presents, last ? last->presents : std::vector<Present>());
    if (last) JoinPiggyBanks(givenTwice, items, newest.items, last->items);
    for (const auto& [item, amount] : newest.items) items.try_emplace(item, 0);
    for (auto& [item, amount] : items) {
        const int local = std::max(amount, 0), cloud = AmountIn(newest.items, item), more = std::max(local, cloud);
        // The game never takes an item out of the list, so one that the newest state lacks wasn't spent there.
        const int before = last && newest.items.contains(item) ? AmountIn(last->items, item) : 0;
        const int bought = std::min(AmountIn(paidHere, item), local);
        if (item == InventoryItem::Life.Text())
            amount = more;
        else if (last)
            amount = std::max(ToAmount(std::int64_t{local} + cloud - before - givenTwice[item]), 0);
        else
            amount = AddAmounts(std::max(local - bought, cloud), bought);
        if (item == InventoryItem::TournamentLife.Text()) amount = std::min(amount, more);
        if (current && amount != local) current->inventoryChanged.Raise({item, amount - local, "mergeFromCloud"});
    }
}

void InventoryManager::PersistableState::LeavePaid() {
    for (const auto& [item, amount] : JoinPaid(paid, {})) {
        const int left = std::min(amount, AmountIn(items, item));
        items[item] -= left;
        if (current && left > 0) current->inventoryChanged.Raise({item, -left, "mergeFromCloud"});
    }
    paid.clear();
}

void InventoryManager::PersistableState::KeepPaid(const PersistableState& former) {
    auto allPaid = former.paid;
    Amounts added = JoinPaid(allPaid, paid);
    for (const Present& present : former.presents) {
        if (!present.id.starts_with(fromHelpDesk) || Contains(presents, present.id, &Present::id)) continue;
        for (const auto& [item, amount] : present.items) added[item] = AddAmounts(added[item], amount);
        presents.push_back(present);
    }
    for (const auto& [item, amount] : added)
        items[item] = AddAmounts(AmountIn(items, item), std::min(amount, AmountIn(former.items, item)));
    paid = std::move(allPaid);
}

InventoryManager::InventoryManager(std::shared_ptr<IUserSettings> settings)
    : ManagerWithMetaData("InventoryMetaData"), settings(std::move(settings)) {
    current = this;
}
InventoryManager::~InventoryManager() {
    if (current == this) current = nullptr;
}
bool InventoryManager::Exists() { return current; }
InventoryManager& InventoryManager::Instance() {
    if (!current) Fail("the inventory doesn't exist yet");
    return *current;
}

int InventoryManager::GetStoredAmount(const std::string& item) const { return AmountIn(GetState().items, item); }

int InventoryManager::GetAmount(InventoryItem item) const {
    return std::max(GetStoredAmount(item.Text()) - AmountIn(reservedAmounts, item.Text()), 0);
}

void InventoryManager::ChangeAmounts(std::vector<ItemChangeInfo> changes) {
    std::vector<ItemChangeInfo> done;
    for (ItemChangeInfo& change : changes)
        if (Apply(change)) done.push_back(std::move(change));
    if (done.empty()) return;
    Save();
    for (const ItemChangeInfo& change : done) inventoryChanged.Raise(change);
}

// Changes one amount. False when nothing changes.
bool InventoryManager::Apply(ItemChangeInfo& change) {
    if (change.ChangeByAmount == 0) return false;
    const std::string& item = change.Item.Text();
    if (item.empty()) {
        Log::Error("{} of an item without a name can't be given", change.ChangeByAmount);
        return false;
    }
    const int before = GetStoredAmount(item), after = std::max(AddAmounts(before, change.ChangeByAmount), 0);
    change.ChangeByAmount = after - before;
    GetState().items[item] = after;
    if (change.TransactionId && after > before) {
        int& paid = GetState().paid[SystemInfoHelper::DeviceID()][item];
        paid = AddAmounts(paid, after - before);
    }
    if (const auto reserved = reservedAmounts.find(item); reserved != reservedAmounts.end() && after < before)
        reserved->second = std::max(reserved->second + change.ChangeByAmount, 0);
    return true;
}

bool InventoryManager::HadPresent(const std::string& id) const {
    return Contains(GetState().presents, id, &Present::id);
}

// Only the last presents are kept. If two devices haven't met for longer than that, older ones count twice.
void InventoryManager::NotePresent(const std::string& id, const std::vector<ItemAmount>& items) {
    constexpr std::size_t most = 200;
    auto& presents = GetState().presents;
    if (presents.size() >= most) presents.erase(presents.begin(), presents.end() - (most - 1));
    Present& present = presents.emplace_back(id);
    for (const auto& [item, amount] : items)
        present.items[item.Text()] = AddAmounts(present.items[item.Text()], amount);
}

void InventoryManager::ForgetPresent(const std::string& id) {
    std::erase_if(GetState().presents, [&](const Present& present) { return present.id == id; });
}

void InventoryManager::SetAmount(InventoryItem item, int newAmount, std::optional<std::string> cause) {
    ChangeAmount({item, std::max(newAmount, 0) - GetStoredAmount(item.Text()), std::move(cause)});
}

void InventoryManager::ChangeReserve(InventoryItem item, std::int64_t change) {
    int& reserved = reservedAmounts[item.Text()];
    reserved = std::max(AddAmounts(reserved, change), 0);
    inventoryReserveChanged.Raise(item);
}

void InventoryManager::ClearReservations() {
    for (const auto& [item, reserved] : std::exchange(reservedAmounts, {})) inventoryReserveChanged.Raise(item);
}
