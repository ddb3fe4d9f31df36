#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/Description.h"

// The described classes of one room, in order: the order in which look-ups go through them. Written by hand in one
// place of the room, since objects that register themselves are dropped by the linker and have no order.
struct TypeModule {
    std::string name;
    std::vector<const TypeInfo*> types;
};

template <class... Types>
TypeModule MakeTypeModule(std::string name) {
    return {std::move(name), {&TypeOf<Types>()...}};
}

// All classes that are found by name or by attribute. Filled before anything else runs; afterwards it is only read.
namespace TypeRegistry {

// Adds a room's classes; a module that is there already is left as it is.
void Add(TypeModule module);
std::span<const TypeModule> Modules();

// By full name ("Fibers::Fiber", "Fibers.Fiber") or, where that is unique, by the short one. Null when there is none.
const TypeInfo* Find(std::string_view name);

// The classes that carry an attribute of this kind themselves.
template <class Attribute>
std::vector<const TypeInfo*> With() {
    std::vector<const TypeInfo*> found;
    for (const TypeModule& module : Modules()) {
        for (const TypeInfo* type : module.types) {
            if (type->FindOwn<Attribute>()) found.push_back(type);
        }
    }
    return found;
}

// The classes below this one that objects can be made of.
std::vector<const TypeInfo*> DerivedFrom(const TypeInfo& base);

}  // namespace TypeRegistry
