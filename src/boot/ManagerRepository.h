#pragma once

#include <functional>
#include <memory>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "base/Errors.h"
#include "base/TypeName.h"

// Something registered that wants to hear when all managers are there.
class IManager {
public:
    virtual ~IManager() = default;
    virtual void ManagersConstructed() = 0;
};

// Where views and older code find services by type, once boot has filled it. One table for the process; making a
// repository empties it. Newer code is handed its services and doesn't ask here.
class ManagerRepository {
public:
    ManagerRepository() { Managers() = {}; }

    // Under the type T.
    template <class T>
    std::shared_ptr<T> Register(std::shared_ptr<T> manager) {
        Add(typeid(T), TypeName<T>(), manager, AsManager(manager));
        return manager;
    }
    // Under the class that the object really has.
    template <class T>
    std::shared_ptr<T> RegisterAsItself(std::shared_ptr<T> manager) {
        if (!manager) Fail("there is no {} to register", TypeName<T>());
        Add(typeid(*manager), typeid(*manager).name(),
            std::shared_ptr<void>(manager, dynamic_cast<void*>(manager.get())), AsManager(manager));
        return manager;
    }

    template <class T>
    static std::shared_ptr<T> Get() {
        const auto found = Managers().byType.find(typeid(T));
        if (found == Managers().byType.end()) Fail("no {} is registered", TypeName<T>());
        return std::static_pointer_cast<T>(found->second);
    }
    template <class T>
    static bool Has() {
        return Managers().byType.contains(typeid(T));
    }

    // Tells every IManager that all are there.
    void SetupManagers();

private:
    struct Table {
        std::unordered_map<std::type_index, std::shared_ptr<void>> byType;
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
    static void Add(std::type_index type, std::string_view name, std::shared_ptr<void> manager,
                    std::shared_ptr<IManager> listener);
};
