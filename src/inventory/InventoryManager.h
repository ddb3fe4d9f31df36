#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "cloud/sync/UserSettings.h"
#include "inventory/IInventoryManager.h"

// The store behind IInventoryManager. The amounts lie in the player's settings.
class InventoryManager final : public ManagerWithMetaData<IInventoryManager> {
public:
    struct Present {
        std::string id;
        std::map<std::string, int> items;
        static void Describe(auto& type) { type.Json("id", &Present::id).Json("it", &Present::items); }
    };
    struct PersistableState {
        std::map<std::string, int> items;
        // How many of each item were ever bought for money on each device.
        std::map<std::string, std::map<std::string, int>> paid;
        std::vector<Present> presents;  // those that were given last, the newest at the end

        // What was won and spent on both devices counts, and once what both gave as the same present. Lives come by
        // themselves, so the larger number is taken, and those of tournaments never become more than that. The larger
        // number also counts when the devices have no common past, for each new game begins with presents. Only what
        // was paid for since comes on top.
        void MergeFromOther(const PersistableState& newest, const PersistableState* last);
        void LeavePaid();
        void KeepPaid(const PersistableState& former);  // as far as it is left
        static void Describe(auto& type) {
            type.With(PrivateSettings<PersistableState>("in"))
                .Json("it", &PersistableState::items)
                .Json("paid", &PersistableState::paid)
                .Json("presents", &PersistableState::presents);
        }
    };

    explicit InventoryManager(std::shared_ptr<IUserSettings> settings);
    ~InventoryManager() override;

    // For views and older modules that aren't handed the store: the one that was made last.
    static InventoryManager& Instance();
    static bool Exists();  // false where a view is shown by itself, without the game

    int GetAmount(InventoryItem item) const override;
    void ChangeAmounts(std::vector<ItemChangeInfo> changes) override;
    void SetAmount(InventoryItem item, int newAmount, std::optional<std::string> cause) override;

    bool HadPresent(const std::string& id) const override;
    void NotePresent(const std::string& id, const std::vector<ItemAmount>& items) override;
    void ForgetPresent(const std::string& id) override;

    // Keeps some of an item back, until it is given up or the game ends.
    void Reserve(InventoryItem item, int amount) { ChangeReserve(item, amount); }
    void Unreserve(InventoryItem item, int amount) { ChangeReserve(item, -std::int64_t{amount}); }
    void ClearReservations();

    PersistableState& GetState() const { return settings->GetSettings<PersistableState>(); }
    void Save() { settings->SaveLocalSettings(); }

private:
    int GetStoredAmount(const std::string& item) const;
    bool Apply(ItemChangeInfo& change);
    void ChangeReserve(InventoryItem item, std::int64_t change);

    std::shared_ptr<IUserSettings> settings;
    std::map<std::string, int> reservedAmounts;
};
