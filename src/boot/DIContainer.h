#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "boot/AutomaticBootstrapper.h"

// Makes single services when somebody asks for them, each with whatever it needs, from the builders that also boot the
// game. What a screen or a test brings with it takes the place of what would be made:
//
//   DIContainer container(GetTypesToBoot());
//   container.ForAll().WhenInjecting<IUserSettings>().UseObject(settings);
//   const auto inventory = container.Resolve<IInventoryManager>();
//
// What was made once serves everybody who needs it, and goes with the container.
class DIContainer {
public:
    // Something that is needed: an argument of a constructor, or what a caller asks for.
    struct WantedInjection {
        const TypeKey* type;
        std::string label;  // the argument's name; empty for callers and builders
        auto operator<=>(const WantedInjection&) const = default;
    };
    // Who can make something: a builder its services, a class itself.
    struct Producer {
        const TypeKey* constructingType;
        const TypeKey* productType;
        bool isBuilder;
        std::vector<WantedInjection> injectionsNeeded;
        std::vector<const TypeKey*> offers;
        std::function<void(std::span<const std::shared_ptr<void>> injections, BuildResults& made)> construct;
    };
    template <class T>
    struct Argument {
        const char* name;
    };
    // A class without a builder, with the interfaces that it serves and the arguments of its constructor:
    // ClassOf<Game, IGame>(Argument<IScore>{"score"}).
    template <class Class, class... Interfaces, class... Needs>
    static Producer ClassOf(Argument<Needs>... arguments) {
        return {&keyOf<Class>,
                &keyOf<Class>,
                false,
                {WantedInjection{&keyOf<Needs>, arguments.name}...},
                {&keyOf<Class>, &keyOf<Interfaces>...},
                [](std::span<const std::shared_ptr<void>> injections, BuildResults& made) {
                    [&]<std::size_t... i>(std::index_sequence<i...>) {
                        made.Add<Class, Interfaces...>(
                            std::make_shared<Class>(std::static_pointer_cast<Needs>(injections[i])...));
                    }(std::index_sequence_for<Needs...>());
                }};
    }

    // A builder is preferred to classes that serve the same interface.
    explicit DIContainer(const std::vector<BuilderInfo>& builders, std::vector<Producer> classes = {});
    ~DIContainer();
    DIContainer(const DIContainer&) = delete;
    DIContainer& operator=(const DIContainer&) = delete;

    // Gives the service, and makes it first if need be. Null when a builder offers the service, but has made none.
    template <class T>
    std::shared_ptr<T> Resolve() {
        return std::static_pointer_cast<T>(Resolve(keyOf<T>, nullptr));
    }
    // Gives the service as the builder or class `Dependant` would get it.
    template <class T, class Dependant>
    std::shared_ptr<T> ResolveIntoDependantType() {
        return std::static_pointer_cast<T>(Resolve(keyOf<T>, &keyOf<Dependant>));
    }
    // Gives the service only if it has been made already. Otherwise it is an error.
    template <class T>
    std::shared_ptr<T> Get() const {
        return std::static_pointer_cast<T>(Get(keyOf<T>));
    }
    // Calls a function with what has been made by now.
    template <class... Services>
    void ResolveStaticMethod(void (*method)(std::shared_ptr<Services>...)) const {
        method(Get<Services>()...);
    }

    // ---- What is injected in place of what the type alone would find. The last word counts, from then on.

    template <class T>
    class WhenInjectingStep {
    public:
        WhenInjectingStep(DIContainer& container, const TypeKey* consumer, std::string label)
            : container(container), consumer(consumer), target{&keyOf<T>, std::move(label)} {}
        // Whoever makes this type; the first, where several do.
        template <class Class>
        void Use() const {
            container.overrides[{consumer, target}] = {.typeToUse = &keyOf<Class>};
        }
        void UseObject(std::shared_ptr<T> object) const {  // may be null
            const auto node = std::make_shared<ProductNode>();
            node->instances.Add<T>(std::move(object));
            container.overrides[{consumer, target}] = {.object = node};
        }

    private:
        DIContainer& container;
        const TypeKey* consumer;
        WantedInjection target;
    };
    class ForStep {
    public:
        ForStep(DIContainer& container, const TypeKey* consumer) : container(container), consumer(consumer) {}
        // For the argument of this name, or for all of the type that have no choice of their own.
        template <class T>
        WhenInjectingStep<T> WhenInjecting(std::string argumentName = {}) const {
            return {container, consumer, std::move(argumentName)};
        }

    private:
        DIContainer& container;
        const TypeKey* consumer;
    };
    template <class Consumer>
    ForStep For() {
        return {*this, &keyOf<Consumer>};
    }
    ForStep ForAll() { return {*this, nullptr}; }
    // Injects all of these objects for all consumers, under their classes and interfaces. These are the objects that
    // exist before the game's boot.
    void UseObjects(const BuildResults& objects);

    // ---- For developers

    std::string BuildDependencyGraphAsString() const;  // what nobody needed first, and below each what it needs
    std::size_t GetNumberOfCachedObjects() const { return graph.size(); }
    std::string GetListOfCachedObjectsAsString() const;  // with the milliseconds that each took
    std::string GetListOfRemainingSystemBuildersNotBooted() const;

private:
    // What a producer has made, or an object that was brought.
    struct ProductNode {
        const Producer* producer = nullptr;
        BuildResults instances;
        std::vector<std::shared_ptr<ProductNode>> dependencies;
        bool hasDependants = false, isResolvedExplicitly = false, isResolvedImplicitly = false;
        std::chrono::milliseconds constructionTime{};

        std::string FullName() const;
        std::string ToString() const;
        std::shared_ptr<void> GetInstance(const TypeKey& type) const;
    };
    struct Override {
        const TypeKey* typeToUse = nullptr;
        std::shared_ptr<ProductNode> object;
    };
    struct ResolveStep {
        const Producer* dependant;  // null for callers
        const WantedInjection& argument;
        const Producer* injected = nullptr;
    };

    std::shared_ptr<void> Resolve(const TypeKey& type, const TypeKey* dependant);
    std::shared_ptr<void> Get(const TypeKey& type) const;
    std::shared_ptr<ProductNode> Resolve(const WantedInjection& wanted, const Producer* dependant);
    std::shared_ptr<ProductNode> Construct(const Producer& producer);
    std::shared_ptr<ProductNode> FindNode(const Producer& producer) const;
    const Producer& ChooseProducer(const WantedInjection& wanted, const Producer* dependant) const;
    std::vector<const Producer*> FindProducers(const TypeKey& type) const;
    template <class Kind>
    Kind FindOverride(Kind Override::* kind, const WantedInjection& wanted, const Producer* dependant) const;
    void CheckStack(const Producer* dependant) const;
    std::string DumpStack() const;

    std::vector<Producer> producers;                                           // builders first
    std::map<std::pair<const TypeKey*, WantedInjection>, Override> overrides;  // by consumer, null for all
    std::vector<std::shared_ptr<ProductNode>> graph;                           // in the order in which they were made
    std::vector<ResolveStep> stack;                                            // what is being made, the oldest first
};

// Nobody makes what is needed, or has made none. Each text ends with the way that led there.
class ResolveException : public Error {
public:
    using Error::Error;
};
class ConstructionException final : public ResolveException {
public:
    using ResolveException::ResolveException;
};
class AmbiguityException final : public Error {
public:
    using Error::Error;
};
class CyclicDependencyException final : public Error {
public:
    using Error::Error;
};
