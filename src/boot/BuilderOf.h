#pragma once

#include "boot/AutomaticBootstrapper.h"
#include "boot/SystemBuilder.h"

template <class Builder>
BuilderInfo BuilderOf() {
    static_assert(ISystemBuilder<Builder>);
    using System = typename Builder::SystemType;
    BuilderInfo info{&keyOf<Builder>,
                     &keyOf<System>,
                     Builder::needs,
                     {},
                     [](std::span<const std::shared_ptr<void>> services, BuildResults& results) {
                         Builder builder{Builder::With(services)};
                         System system = builder.Build();
                         ForEachService(system, [&](auto& service) { results.Add(std::move(service)); });
                     }};
    System empty;
    ForEachService(empty, [&]<class T>(std::shared_ptr<T>&) { info.offers.push_back(&keyOf<T>); });
    return info;
}
