#include "inventory/InventoryTypes.h"

#include "base/TypeRegistry.h"
#include "inventory/InventoryManager.h"

void RegisterInventoryTypes() {
    TypeRegistry::Add(MakeTypeModule<InventoryItemMetaData, InventoryManager::PersistableState>("inventory"));
}
