#pragma once

#include "boot/AutomaticBootstrapper.h"
#include "boot/SystemBuilder.h"

template <class Builder>
BuilderInfo BuilderOf() {
    using System = typename Builder::SystemType;
    BuilderInfo info{&keyOf<Builder>,
                     &keyOf<System>,
                     Builder::needs,
                     {},
                     &Builder::template Construct<Builder>,
                     [](ISystemBuilder& builder, BuildResults& results) {
                         System system = static_cast<typename Builder::Contract&>(builder).Build();
                         ForEachService(system, [&](auto& service) { results.Add(std::move(service)); });
                     }};
    System empty;
    ForEachService(empty, [&]<class T>(std::shared_ptr<T>&) { info.offers.push_back(&keyOf<T>); });
    return info;
}
