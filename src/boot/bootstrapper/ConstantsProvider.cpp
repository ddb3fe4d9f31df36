/*
 * Collects named constants from several sets and looks them up, failing on an unknown name.
 */
#include "boot/ConstantsProvider.h"

#include "base/Errors.h"

void ConstantsProvider::AddConstants(const Constants& added) {
    for (const auto& [name, value] : added) {
        // Unlike a plain assignment, emplace keeps the value already there. The names added before
        // a clash stay in the table.
        if (!constants.emplace(name, value).second) Fail("there are two constants with the name {}", name);
    }
}

std::string ConstantsProvider::GetConstantValue(std::string_view constantName) const {
    if (constants.empty()) Fail("No constant providers registered. Add at least one set of constants!");
    const auto found = constants.find(constantName);
    if (found == constants.end()) Fail("Could not find a constant with name {}", constantName);
    return found->second;
}
