// The names of an enumeration's members, found by the compiler, so that nobody writes them twice.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <type_traits>
#include <utility>

namespace EnumerationDetails {

template <auto value>
constexpr std::string_view MemberName() {
    constexpr std::string_view signature = __PRETTY_FUNCTION__;
    constexpr auto begin =
        signature.find_last_of(" :") + 1;  // "[value = Colors::Red]", or "[value = (Colors)7]" when there is none
    constexpr std::string_view name = signature.substr(begin, signature.size() - 1 - begin);
    return name.find(')') == std::string_view::npos ? name : std::string_view();
}

}  // namespace EnumerationDetails

struct EnumerationMember {
    std::int64_t value;
    std::string_view name;
};

template <class Enumeration, int... values>
constexpr auto MembersWith(std::integer_sequence<int, values...>) {
    return std::array{EnumerationMember{values, EnumerationDetails::MemberName<static_cast<Enumeration>(values)>()}...};
}

// Members from -1 to 63, and single bits above that. An enumeration with others specialises this, by MembersWith.
template <class Enumeration>
constexpr auto enumerationMembers =
    []<int... values, int... bits>(std::integer_sequence<int, values...>, std::integer_sequence<int, bits...>) {
        return std::array{
            EnumerationMember{values - 1, EnumerationDetails::MemberName<static_cast<Enumeration>(values - 1)>()}...,
            EnumerationMember{std::int64_t{1} << (bits + 6),
                              EnumerationDetails::MemberName<static_cast<Enumeration>(1u << (bits + 6))>()}...};
    }(std::make_integer_sequence<int, 65>(),
      std::make_integer_sequence<int, std::is_same_v<std::underlying_type_t<Enumeration>, std::uint32_t> ||
                                              std::is_same_v<std::underlying_type_t<Enumeration>, int>
                                          ? 25
                                          : 0>());

// Whether members are bits that are combined. Such an enumeration specialises this.
template <class Enumeration>
constexpr bool isFlags = false;

// The name of a member; empty when there is none with this value.
template <class Enumeration>
constexpr std::string_view NameOf(Enumeration value) {
    for (const EnumerationMember& member : enumerationMembers<Enumeration>) {
        if (member.value == static_cast<std::int64_t>(value) && !member.name.empty()) return member.name;
    }
    return {};
}
