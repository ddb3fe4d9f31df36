#pragma once

#include <functional>
#include <memory>
#include <unordered_map>
#include <vector>

#include "base/Errors.h"
#include "boot/TypeKey.h"

class BuildResults;

// Something registered by itself that wants to hear when all managers are there.
class IManager {
public:
    virtual ~IManager() = default;
    virtual void ManagersConstructed() = 0;
};

// Where views and older code find services by type, once boot has filled it: all that its modules offer, and some more.
// One table for the process, as long as the repository lives. Newer code is handed its services and doesn't ask here.
class ManagerRepository {
public:
    ManagerRepository() = default;
    ~ManagerRepository() { Managers() = {}; }
    ManagerRepository(const ManagerRepository&) = delete;
    ManagerRepository& operator=(const ManagerRepository&) = delete;

    // Under the type T.
    template <class T>
    std::shared_ptr<T> Register(std::shared_ptr<T> manager) {
        Add(keyOf<T>, manager, AsManager(manager));
        return manager;
    }
    // Each under the type by which others need it.
    void Register(const BuildResults& services);
    // Takes them out again: who looks for one does without.
    template <class... Types>
    void Withdraw() {
        (Managers().byType.erase(&keyOf<Types>), ...);
    }

    template <class T>
    static std::shared_ptr<T> Get() {
        const auto found = Managers().byType.find(&keyOf<T>);
        if (found == Managers().byType.end()) Fail("no {} is registered", TypeName<T>());
        return std::static_pointer_cast<T>(found->second);
    }
    template <class T>
    static std::shared_ptr<T> Find() {  // null when nobody has registered one
        return Has<T>() ? Get<T>() : nullptr;
    }
    template <class T>
    static bool Has() {
        return Managers().byType.contains(&keyOf<T>);
    }

    // Tells every IManager that all are there.
    void SetupManagers();

private:
    struct Table {
        std::unordered_map<const TypeKey*, std::shared_ptr<void>> byType;
        std::vector<std::shared_ptr<IManager>> listeners;
    };
    template <class T>
    static std::shared_ptr<IManager> AsManager(const std::shared_ptr<T>& manager) {
        if constexpr (std::is_polymorphic_v<T>)
            return std::dynamic_pointer_cast<IManager>(manager);
        else
            return nullptr;
    }
    static Table& Managers();
    static void Add(const TypeKey& type, std::shared_ptr<void> manager, std::shared_ptr<IManager> listener);
};
