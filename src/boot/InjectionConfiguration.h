#pragma once

#include <memory>
#include <typeinfo>
#include <vector>

#include "base/Errors.h"
#include "boot/TypeKey.h"

// Decides for single needs of single builders what they are given, in place of what their type alone would find:
//
//   configuration.ForSystemBuilder<ShopSystemBuilder>().GivenType<Timeout>().UseValue(first, second);
//   configuration.ForSystemBuilder<ShopSystemBuilder>().GivenAbstraction<IStore>().UseImplementor<TestStore>();
//
// A builder with several needs of one type takes the choices for it in turn.
class InjectionConfiguration {
public:
    struct Value {
        const TypeKey* builder;
        const TypeKey* type;
        std::shared_ptr<void> object;
    };
    struct Implementation {
        const TypeKey* builder;
        const TypeKey* abstraction;
        const std::type_info* type;
        std::shared_ptr<void> (*convert)(const std::shared_ptr<void>& object);  // from the class to the abstraction
    };

    template <class Type>
    class ForValue {
    public:
        ForValue(InjectionConfiguration& configuration, const TypeKey* builder)
            : configuration(configuration), builder(builder) {}
        template <class... Objects>
        void UseValue(std::shared_ptr<Objects>... objects) {
            (configuration.values.push_back({builder, &keyOf<Type>, std::shared_ptr<Type>(std::move(objects))}), ...);
        }

    private:
        InjectionConfiguration& configuration;
        const TypeKey* builder;
    };

    template <class Abstraction>
    class ForImplementation {
    public:
        ForImplementation(InjectionConfiguration& configuration, const TypeKey* builder)
            : configuration(configuration), builder(builder) {}
        template <class Class>
        void UseImplementor() {
            static_assert(!std::is_abstract_v<Class>, "name a class that can be made");
            configuration.implementations.push_back(
                {builder, &keyOf<Abstraction>, &typeid(Class), [](const std::shared_ptr<void>& object) {
                     return std::shared_ptr<void>(
                         std::shared_ptr<Abstraction>(std::static_pointer_cast<Class>(object)));
                 }});
        }

    private:
        InjectionConfiguration& configuration;
        const TypeKey* builder;
    };

    class ForBuilder {
    public:
        ForBuilder(InjectionConfiguration& configuration, const TypeKey* builder)
            : configuration(configuration), builder(builder) {}
        template <class Type>
        ForValue<Type> GivenType() {
            return {configuration, builder};
        }
        template <class Abstraction>
        ForImplementation<Abstraction> GivenAbstraction() {
            static_assert(std::is_abstract_v<Abstraction>, "name an interface or an abstract class");
            return {configuration, builder};
        }

    private:
        InjectionConfiguration& configuration;
        const TypeKey* builder;
    };

    template <class Builder>
    ForBuilder ForSystemBuilder() {
        return {*this, &keyOf<Builder>};
    }

    std::vector<Value> values;
    std::vector<Implementation> implementations;
};
