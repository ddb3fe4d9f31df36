/*
 * Holds one table of managers by type for the whole process, and a list of listeners that
 * SetupManagers tells once the managers are there.
 */
#include "boot/ManagerRepository.h"

#include "boot/BuildResults.h"

ManagerRepository::Table& ManagerRepository::Managers() {
    // Made at the first call, so it can be used whatever the order in which other statics start.
    static Table table;
    return table;
}

void ManagerRepository::Add(const TypeKey& type, std::shared_ptr<void> manager, std::shared_ptr<IManager> listener) {
    // This comes first, so that a refused manager leaves no listener behind.
    if (!Managers().byType.emplace(&type, std::move(manager)).second) Fail("a {} is registered already", type.name);
    if (listener) Managers().listeners.push_back(std::move(listener));
}

void ManagerRepository::Register(const BuildResults& services) {
    for (const BuildResults::Entry& service : services.All()) Add(*service.type, service.object, nullptr);
}

void ManagerRepository::SetupManagers() {
    for (const auto& listener : Managers().listeners) listener->ManagersConstructed();
}
