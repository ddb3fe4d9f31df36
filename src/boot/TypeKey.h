#pragma once

#include <string_view>
#include <type_traits>

#include "base/TypeName.h"

// The identity of a service's type is the address of its key.
struct TypeKey {
    std::string_view name;
    bool isInterface;
};
template <class T>
inline constexpr TypeKey keyOf{TypeName<T>(), std::is_abstract_v<T>};
