#include "engine/scene/Handle.h"

#include "base/Errors.h"

Thing::~Thing() = default;

void FailOfDeadHandle(const Life* life, std::string_view type) {
    if (life) Fail("'{}' is used after it was destroyed (as {})", life->name, type);
    Fail("a {} is used where there is none", type);
}
