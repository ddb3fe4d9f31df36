#pragma once

#include <string>
#include <string_view>
#include <typeinfo>

// The name of a type as the compiler writes it, "Fibers::Fiber".
template <class T>
constexpr std::string_view TypeName() {
    constexpr std::string_view signature = __PRETTY_FUNCTION__;
    constexpr auto begin = signature.find("T = ") + 4;
    return signature.substr(begin, signature.rfind(']') - begin);
}

// The same of an object: TypeName(typeid(flow)).
std::string TypeName(const std::type_info& type);

// Without the scope that it stands in: "Fiber".
constexpr std::string_view ShortName(std::string_view name) {
    return name.substr(name.substr(0, name.find('<')).rfind(':') + 1);  // all of it when there is no colon
}
