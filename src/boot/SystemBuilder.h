// How a module says what it offers and what it needs. A builder names both once, in its base class:
//
//   struct ShopSystem { std::shared_ptr<IShop> shop; std::shared_ptr<ICompletedPurchases> completedPurchases; };
//
//   struct ShopSystemBuilder final : SystemBuilder<ShopSystem, IProducts, IAnalytics> {
//       ShopSystem Build() {
//           auto& [products, analytics] = needed;
//           ...
//       }
//   };
//
// The boot finds the services. Who builds by hand gives them in the order of the needs, in braces:
//
//   const ShopSystem system = ShopSystemBuilder({products, analytics}).Build();
#pragma once

#include <array>
#include <concepts>
#include <memory>
#include <span>
#include <tuple>
#include <vector>

#include "boot/TypeKey.h"

template <class System, class... Needs>
class SystemBuilder {
public:
    using SystemType = System;
    static constexpr std::array<const TypeKey*, sizeof...(Needs)> needs{&keyOf<Needs>...};

    SystemBuilder(std::shared_ptr<Needs>... services) : needed(std::move(services)...) {}
    // The boot knows services by their keys only; they come in the order of the needs.
    static SystemBuilder With(std::span<const std::shared_ptr<void>> services) {
        auto next = services.begin();
        return {std::static_pointer_cast<Needs>(*next++)...};
    }

protected:
    std::tuple<std::shared_ptr<Needs>...> needed;
};

template <class Builder>
concept ISystemBuilder = requires(Builder builder) {
    { builder.Build() } -> std::same_as<typename Builder::SystemType>;
};

// A system is a plain record; each member is one service, offered under its declared type. The compiler finds the
// members, so that none can be forgotten.
namespace SystemDetails {

struct AnyService {
    template <class T>
    operator std::shared_ptr<T>() const;
};

template <class System, class... Members>
consteval int Count() {
    if constexpr (requires { System{Members{}..., AnyService{}}; })
        return Count<System, Members..., AnyService>();
    else
        return sizeof...(Members);
}

}  // namespace SystemDetails

template <class System, class Visitor>
void ForEachService(System& system, Visitor visit) {
    constexpr int count = SystemDetails::Count<System>();
    static_assert(count <= 8, "a system with more than 8 services: add a line here");
    const auto visitAll = [&](auto&... services) { (visit(services), ...); };
    if constexpr (count == 1) {
        auto& [a] = system;
        visitAll(a);
    } else if constexpr (count == 2) {
        auto& [a, b] = system;
        visitAll(a, b);
    } else if constexpr (count == 3) {
        auto& [a, b, c] = system;
        visitAll(a, b, c);
    } else if constexpr (count == 4) {
        auto& [a, b, c, d] = system;
        visitAll(a, b, c, d);
    } else if constexpr (count == 5) {
        auto& [a, b, c, d, e] = system;
        visitAll(a, b, c, d, e);
    } else if constexpr (count == 6) {
        auto& [a, b, c, d, e, f] = system;
        visitAll(a, b, c, d, e, f);
    } else if constexpr (count == 7) {
        auto& [a, b, c, d, e, f, g] = system;
        visitAll(a, b, c, d, e, f, g);
    } else if constexpr (count == 8) {
        auto& [a, b, c, d, e, f, g, h] = system;
        visitAll(a, b, c, d, e, f, g, h);
    }
}
