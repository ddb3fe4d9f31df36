#include "boot/AutomaticBootstrapper.h"

#include <algorithm>

void AutomaticBootstrapper::AddSystemBuilders(std::vector<BuilderInfo> added) {
    std::ranges::move(added, std::back_inserter(builders));
}

const BuildResults& AutomaticBootstrapper::Boot(const std::function<void(float)>& onProgress) {
    std::vector<BuilderInfo> waiting = builders;
    for (int turn = 1; !waiting.empty(); ++turn) {
        if (onProgress)
            onProgress(static_cast<float>(builders.size() - waiting.size()) / static_cast<float>(builders.size()));
        if (turn > maxIterations) throw BootstrapException(ReportMissing(waiting));

        const BuilderInfo next = waiting.front();
        waiting.erase(waiting.begin());
        const auto services = FindServices(next);
        if (std::ranges::find(services, nullptr) != services.end()) {
            waiting.push_back(next);
            continue;
        }
        order.push_back(next.type);
        next.build(services, results);
    }
    return results;
}

std::vector<std::shared_ptr<void>> AutomaticBootstrapper::FindServices(const BuilderInfo& builder) const {
    std::vector<std::shared_ptr<void>> services;
    for (std::size_t i = 0; i < builder.needs.size(); ++i) {
        const auto occurrence =
            std::count(builder.needs.begin(), builder.needs.begin() + static_cast<std::ptrdiff_t>(i), builder.needs[i]);
        services.push_back(FindService(builder, *builder.needs[i], static_cast<int>(occurrence)));
    }
    return services;
}

std::shared_ptr<void> AutomaticBootstrapper::FindService(const BuilderInfo& builder, const TypeKey& need,
                                                         int occurrence) const {
    int skip = occurrence;
    for (const auto& value : configuration.values) {
        if (value.builder != builder.type || value.type != &need || skip-- != 0) continue;
        if (value.object) return value.object;
    }
    skip = occurrence;
    for (const auto& choice : configuration.implementations) {
        if (choice.builder != builder.type || choice.abstraction != &need || skip-- != 0) continue;
        for (const BuildResults::Entry& entry : results.All()) {
            if (entry.object && *entry.actualType == *choice.type)
                return choice.convert({entry.object, entry.actualObject});
        }
        return nullptr;
    }
    if (const auto* exact = results.Find(need)) return exact->object;
    if (!need.isInterface) return nullptr;

    std::shared_ptr<void> found;
    int count = 0;
    for (const BuildResults::Entry& entry : results.All()) {
        for (const BuildResults::View& view : entry.views) {
            if (view.type == &need) found = view.convert(entry.object), ++count;
        }
    }
    if (count > 1) {
        Fail(
            "Found more than one build result implementing from type {} for usage as parameter for a {}. "
            "Use InjectionConfiguration to specify the type to use.",
            need.name, builder.type->name);
    }
    return found;
}

std::string AutomaticBootstrapper::ReportMissing(const std::vector<BuilderInfo>& waiting) const {
    std::string objects, systems;
    for (const BuilderInfo& builder : waiting) {
        const auto services = FindServices(builder);
        std::string missing;
        for (std::size_t i = 0; i < services.size(); ++i) {
            const TypeKey* need = builder.needs[i];
            // What another waiting builder would offer is no root cause.
            const bool isOffered = std::ranges::any_of(waiting, [&](const BuilderInfo& other) {
                return std::ranges::find(other.offers, need) != other.offers.end();
            });
            if (services[i] || isOffered) continue;
            objects += fmt::format("\t{}\n", need->name);
            missing += fmt::format("\t\t{}\n", need->name);
        }
        if (!missing.empty()) systems += fmt::format("\t{}, missing parameters:\n{}", builder.type->name, missing);
    }
    return "Failed booting. The following objects was not provided by any booted system, nor provided as "
           "initialization objects:\n" +
           objects + "The following systems failed booting due to these missing objects:\n" + systems;
}
