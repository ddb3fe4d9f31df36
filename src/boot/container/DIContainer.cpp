/*
 * Makes objects on demand together with all they need. A request first looks for an object brought
 * from outside; otherwise a producer is chosen, and its node is taken from the graph or
 * constructed, which resolves the producer's own needs in the same way. A producer has at most one
 * node, so its objects are shared by all who need them. The stack holds the steps under way and
 * serves both to find cycles and to explain failures. A node enters the graph only after its
 * needs, an order the destructor relies on.
 */
#include "boot/DIContainer.h"

#include <algorithm>

#include "base/Lists.h"
#include "base/Text.h"
#include "base/TypeName.h"

namespace {

constexpr std::size_t maxDepth = 100;

// The name is empty for a null producer, which stands for a caller outside the container.
std::string_view NameOf(const DIContainer::Producer* producer) {
    return producer ? ShortName(producer->constructingType->name) : std::string_view();
}

}  // namespace

// Builders and classes become producers of one kind, builders first. Nodes and stack steps keep
// pointers to these producers and compare them by address, so the list must not change once
// something has been resolved.
DIContainer::DIContainer(const std::vector<BuilderInfo>& builders, std::vector<Producer> classes) {
    for (const BuilderInfo& builder : builders) {
        std::vector<WantedInjection> needs;
        for (const TypeKey* need : builder.needs) needs.push_back({need, {}});
        producers.push_back({builder.type, builder.system, true, std::move(needs), builder.offers, builder.build});
    }
    std::ranges::move(classes, std::back_inserter(producers));
}

// Nodes go in the reverse order of their making, so the container lets go of a service before it
// lets go of what that service needs.
DIContainer::~DIContainer() {
    while (!graph.empty()) graph.pop_back();
}

// Each object gets a node without a producer, set as the choice for all consumers under its type
// and under each of its views. If two objects share a view, the later one takes it. These nodes
// don't enter the graph, so Get and the lists don't show them.
void DIContainer::UseObjects(const BuildResults& objects) {
    for (const BuildResults::Entry& object : objects.All()) {
        const auto node = std::make_shared<ProductNode>();
        node->instances.Add(object);
        overrides[{nullptr, {object.type, {}}}] = {.object = node};
        for (const BuildResults::View& view : object.views) overrides[{nullptr, {view.type, {}}}] = {.object = node};
    }
}

// ---- Resolution

std::shared_ptr<void> DIContainer::Resolve(const TypeKey& type, const TypeKey* dependantType) {
    const Producer* dependant = nullptr;
    if (dependantType) {
        const auto found = FindProducers(*dependantType);
        if (found.empty()) Fail("nothing makes {}", dependantType->name);
        // If several producers offer the type, the one that constructs exactly this type is in
        // front.
        dependant = found.front();
    }
    // No argument name is known here, so a choice made for a named argument is not found, only one
    // made for the type.
    const WantedInjection wanted{&type, {}};
    const auto brought = FindOverride(&Override::object, wanted, dependant);
    return (brought ? brought : Resolve(wanted, dependant))->GetInstance(type);
}

// Makes nothing: it returns the first object in the graph, in order of making, that serves as this
// type.
std::shared_ptr<void> DIContainer::Get(const TypeKey& type) const {
    for (const auto& node : graph) {
        if (auto instance = node->GetInstance(type)) return instance;
    }
    Fail("No instance in DI cache for type {}", type.name);
}

std::shared_ptr<DIContainer::ProductNode> DIContainer::Resolve(const WantedInjection& wanted,
                                                               const Producer* dependant) {
    // This has to come before the push, since the new step would otherwise be found as its own
    // cycle. Two needs of one consumer don't clash, because the step of the first is gone before
    // the second starts.
    CheckStack(dependant);
    stack.push_back({dependant, wanted});
    // The step leaves the stack also after a failure, whose message has listed the whole stack by then.
    const std::unique_ptr<void, std::function<void(void*)>> end(this, [this](void*) { stack.pop_back(); });
    const Producer& producer = ChooseProducer(wanted, dependant);
    // From here on, messages name this producer instead of "<unresolved>".
    stack.back().injected = &producer;
    auto node = FindNode(producer);
    if (!node) node = Construct(producer);
    (dependant ? node->isResolvedImplicitly : node->isResolvedExplicitly) = true;
    return node;
}

// A dependant that is already on the stack as a dependant is being made further up. For Hen, which
// needs Egg, which needs Hen, the steps are (none, Hen), (Hen, Egg) and (Egg, Hen). Making Hen
// again then asks for Egg with Hen as dependant, and the chain reads "Hen --> Egg --> Hen". Calls
// from outside have no dependant and are checked for depth only.
void DIContainer::CheckStack(const Producer* dependant) const {
    const auto first = dependant ? std::ranges::find(stack, dependant, &ResolveStep::dependant) : stack.end();
    if (first != stack.end()) {
        std::string chain;
        for (auto step = first; step != stack.end(); ++step) chain += fmt::format("{} --> ", NameOf(step->dependant));
        throw CyclicDependencyException(fmt::format("{}{}\n{}", chain, NameOf(dependant), DumpStack()));
    }
    if (stack.size() > maxDepth) {
        throw ResolveException(
            fmt::format("Dependency depth exceeded {}. Suspicious behavior.\n{}", maxDepth, DumpStack()));
    }
}

const DIContainer::Producer& DIContainer::ChooseProducer(const WantedInjection& wanted,
                                                         const Producer* dependant) const {
    const TypeKey* chosen = FindOverride(&Override::typeToUse, wanted, dependant);
    const TypeKey& type = chosen ? *chosen : *wanted.type;
    const auto candidates = FindProducers(type);
    if (candidates.empty()) {
        throw ResolveException(
            fmt::format("Unable to resolve {} wanted by {}\n{}", ShortName(type.name), NameOf(dependant), DumpStack()));
    }
    // A chosen type is taken without asking about others, and the front is the producer of exactly
    // that class if there is one.
    if (chosen || candidates.size() == 1) return *candidates.front();

    // Among several candidates a single builder goes before any number of classes. With no
    // builder, or with two, the choice is left to the configuration. The iterator may be the end,
    // so it is read only after the count.
    const auto builder = std::ranges::find_if(candidates, &Producer::isBuilder);
    if (std::ranges::count_if(candidates, &Producer::isBuilder) == 1) return **builder;
    std::string names;
    for (const Producer* candidate : candidates) names += fmt::format("{}\n", candidate->constructingType->name);
    throw AmbiguityException(fmt::format("Multiple providers of {} wanted by {}: Possible candidates are:\n{}\n{}",
                                         ShortName(type.name), NameOf(dependant), names, DumpStack()));
}

// The producer that constructs the type itself is put in front and those that merely offer it
// follow in the order of registration. A producer that does both is listed once.
std::vector<const DIContainer::Producer*> DIContainer::FindProducers(const TypeKey& type) const {
    std::vector<const Producer*> found;
    for (const Producer& producer : producers) {
        if (producer.constructingType == &type)
            found.insert(found.begin(), &producer);
        else if (Contains(producer.offers, &type))
            found.push_back(&producer);
    }
    return found;
}

// Finds a choice of this kind: one for this consumer, or else one for all. A choice for the argument's name comes
// before one for its type.
template <class Kind>
Kind DIContainer::FindOverride(Kind Override::* kind, const WantedInjection& wanted, const Producer* dependant) const {
    // An entry for the name hides the one for the type even if it holds nothing of the kind asked
    // for. The result is then empty, and the search goes on with the choices for all consumers.
    const auto find = [&](const TypeKey* consumer) -> Kind {
        auto found = overrides.find({consumer, wanted});
        if (found == overrides.end()) found = overrides.find({consumer, {wanted.type, {}}});
        return found == overrides.end() ? Kind() : found->second.*kind;
    };
    const Kind own = dependant ? find(dependant->constructingType) : Kind();
    return own ? own : find(nullptr);
}

std::shared_ptr<DIContainer::ProductNode> DIContainer::FindNode(const Producer& producer) const {
    const auto found = std::ranges::find(graph, &producer, &ProductNode::producer);
    return found == graph.end() ? nullptr : *found;
}

std::shared_ptr<DIContainer::ProductNode> DIContainer::Construct(const Producer& producer) {
    const auto node = std::make_shared<ProductNode>();
    std::vector<std::shared_ptr<void>> injections;
    for (const WantedInjection& wanted : producer.injectionsNeeded) {
        // Objects are looked up before classes, so an object brought for all consumers goes before
        // a class chosen for just this one.
        const auto brought = FindOverride(&Override::object, wanted, &producer);
        const auto& from = node->dependencies.emplace_back(brought ? brought : Resolve(wanted, &producer));
        injections.push_back(from->GetInstance(*wanted.type));
        // Null is accepted only if it was brought on purpose. A producer may leave an object it
        // offers null, and that fails as soon as another producer needs it.
        if (injections.back() || brought) continue;
        throw ResolveException(fmt::format("[{} {}] is missing instance from {}\n{}", wanted.type->name, wanted.label,
                                           from->ToString(), DumpStack()));
    }
    // The needs are resolved by now, so the time covers this producer alone.
    const auto start = std::chrono::steady_clock::now();
    // Only the producer's own work is inside the try, so a failure among its needs passes up
    // unchanged and is not wrapped again at each level.
    try {
        producer.construct(injections, node->instances);
    } catch (const std::exception& error) {
        throw ConstructionException(fmt::format(
            "Resolver cannot construct {} wrapped by ({})\n\n--Exception Message--\n{}\n\n--Exception--\n{}: {}\n\n{}",
            NameOf(&producer), producer.isBuilder ? "AutoSystemBuilderProducer" : "ClassProducer", error.what(),
            TypeName(typeid(error)), error.what(), DumpStack()));
    }
    node->constructionTime =
        std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - start);
    // Reached only on success: a failed producer leaves no node, and the next request tries it
    // anew.
    node->producer = &producer;
    for (const auto& dependency : node->dependencies) dependency->hasDependants = true;
    return graph.emplace_back(node);
}

// The newest step comes first, so the text leads from the failure back to the request that began
// it, which has no dependant and is written as "Resolving ...".
std::string DIContainer::DumpStack() const {
    std::string text = "--Resolve Stack--:\n";
    for (auto step = stack.rbegin(); step != stack.rend(); ++step) {
        const std::string_view injected = step->injected ? NameOf(step->injected) : "<unresolved>";
        if (step->dependant) {
            text += fmt::format("{} [{} {}] <-- {}\n", NameOf(step->dependant), step->argument.type->name,
                                step->argument.label, injected);
        } else {
            text += fmt::format("Resolving {}\n", injected);
        }
    }
    return text;
}

// ---- What was made

std::shared_ptr<void> DIContainer::ProductNode::GetInstance(const TypeKey& type) const {
    for (const BuildResults::Entry& entry : instances.All()) {
        if (!entry.object) continue;
        if (entry.type == &type) return entry.object;
        for (const BuildResults::View& view : entry.views) {
            if (view.type == &type) return view.convert(entry.object);
        }
    }
    return nullptr;
}

// A made node is named after its product, such as the system and not its builder. A node without a
// producer takes the name of its first entry, so it must have one.
std::string DIContainer::ProductNode::FullName() const {
    if (producer) return std::string(producer->productType->name);
    const BuildResults::Entry& brought = instances.All().front();
    return brought.object ? TypeName(*brought.actualType) : "Null";
}

std::string DIContainer::ProductNode::ToString() const { return fmt::format("{} (Wrapped)", ShortName(FullName())); }

// Starts at the nodes nobody depends on and indents by two spaces a level. A shared node is
// written again under each consumer, and the recursion ends because CheckStack lets no cycle into
// the graph.
std::string DIContainer::BuildDependencyGraphAsString() const {
    std::string text;
    const auto print = [&text](const auto& self, const ProductNode& node, std::size_t depth) -> void {
        text += fmt::format("{}{}\n", std::string(2 * depth, ' '), node.ToString());
        for (const auto& dependency : node.dependencies) self(self, *dependency, depth + 1);
    };
    for (const auto& node : graph) {
        if (!node->hasDependants) print(print, *node, 0);
    }
    return text;
}

std::string DIContainer::GetListOfCachedObjectsAsString() const {
    // A copy is sorted, as the graph itself has to stay in the order of making.
    auto nodes = graph;
    std::ranges::sort(nodes, {}, [](const auto& node) { return Text::ToLower(node->FullName()); });
    std::string text;
    // A node that was both asked for from outside and needed by another producer gets the remark,
    // since it would have been made anyway.
    for (const auto& node : nodes) {
        text += fmt::format("{}\t{}\t{}\n", node->FullName(), node->constructionTime.count(),
                            node->isResolvedExplicitly && node->isResolvedImplicitly ? "Unneeded manual resolve" : "");
    }
    return text;
}

std::string DIContainer::GetListOfRemainingSystemBuildersNotBooted() const {
    std::string text;
    for (const Producer& producer : producers) {
        if (producer.isBuilder && !FindNode(producer)) text += fmt::format("\n{}", producer.constructingType->name);
    }
    return text;
}
