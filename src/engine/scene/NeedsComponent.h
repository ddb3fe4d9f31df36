#pragma once

#include "base/TypeInfo.h"

// Says of a component class that its object must carry another one, which is added before it where it is missing:
// `type.With(NeedsComponent{&TypeOf<UIElement>()})`.
struct NeedsComponent {
    const TypeInfo* type;
};
