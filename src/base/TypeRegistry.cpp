#include "base/TypeRegistry.h"

#include <typeindex>
#include <unordered_map>

namespace {

struct Registry {
    std::vector<TypeModule> modules;
    std::unordered_map<std::string, const TypeInfo*> byName;  // null: several classes share this short name
    std::unordered_map<std::type_index, const TypeInfo*> byNative;
};

Registry& Everything() {
    static Registry registry;
    return registry;
}

void AddName(std::string name, const TypeInfo* type) {
    const auto [entry, isNew] = Everything().byName.try_emplace(std::move(name), type);
    if (!isNew && entry->second != type) entry->second = nullptr;
}

}  // namespace

void TypeRegistry::Add(TypeModule module) {
    Registry& registry = Everything();
    for (const TypeModule& known : registry.modules) {
        if (known.name == module.name) return;
    }
    for (const TypeInfo* type : module.types) {
        registry.byNative.emplace(*type->native, type);
        AddName(std::string(type->name), type);
        if (type->fullName == type->name) continue;
        std::string fullName(type->fullName);
        AddName(fullName, type);
        for (auto colon = fullName.find("::"); colon != std::string::npos; colon = fullName.find("::"))
            fullName.replace(colon, 2, ".");
        AddName(std::move(fullName), type);
    }
    registry.modules.push_back(std::move(module));
}

std::span<const TypeModule> TypeRegistry::Modules() { return Everything().modules; }

const TypeInfo* TypeRegistry::Find(std::string_view name) {
    const auto found = Everything().byName.find(std::string(name));
    return found == Everything().byName.end() ? nullptr : found->second;
}

std::vector<const TypeInfo*> TypeRegistry::DerivedFrom(const TypeInfo& base) {
    std::vector<const TypeInfo*> found;
    for (const TypeModule& module : Modules()) {
        for (const TypeInfo* type : module.types) {
            if (type != &base && type->Is(base) && type->make) found.push_back(type);
        }
    }
    return found;
}

const TypeInfo* FindNativeType(const std::type_info& native) {
    const auto found = Everything().byNative.find(native);
    return found == Everything().byNative.end() ? nullptr : found->second;
}
