#include "liveops/features/prerequisites/PrerequisitesFacade.h"

#include <algorithm>
#include <ranges>

#include "base/Errors.h"
#include "base/TypeName.h"

namespace {

struct PrerequisiteEvent {
    std::string prerequisiteId, prerequisiteResolverId;
    static void Describe(auto& type) {
        type.Parameter("PrerequisiteId", &PrerequisiteEvent::prerequisiteId)
            .Parameter("PrerequisiteResolverId", &PrerequisiteEvent::prerequisiteResolverId);
    }
};
constexpr char startedName[] = "prerequisiteResolvingStarted", completedName[] = "prerequisiteResolvingCompleted",
               failedName[] = "prerequisiteResolvingFailed", deletedName[] = "prerequisiteAssetDeleted";
template <const char* name>
struct NamedPrerequisiteEvent final : PrerequisiteEvent {
    static void Describe(auto& type) { type.template Extends<PrerequisiteEvent>().With(AnalyticsEvent{name}); }
};
template <const char* name>
void Report(IAnalytics& analytics, const std::string& prerequisite, std::string_view resolver) {
    analytics.LogEvent(NamedPrerequisiteEvent<name>{{prerequisite, std::string(resolver)}});
}

void AddWithDependencies(std::vector<std::shared_ptr<Prerequisite>>& all,
                         const std::shared_ptr<Prerequisite>& prerequisite) {
    all.push_back(prerequisite);
    for (const auto& dependency : prerequisite->GetDependencies()) AddWithDependencies(all, dependency);
}

bool IsSameClass(const Prerequisite& a, const Prerequisite& b) { return typeid(a) == typeid(b); }
bool AreSame(const Prerequisite& a, const Prerequisite& b) {
    return IsSameClass(a, b) && a.GetIdentifier() == b.GetIdentifier();
}

}  // namespace

void PrerequisitesFacade::Register(std::shared_ptr<IPrerequisitesProvider> provider) {
    providers.push_back(std::move(provider));
}

void PrerequisitesFacade::Register(std::shared_ptr<IPrerequisiteChecker> checker) {
    for (const auto& other : checkers) {
        if (other->PrerequisiteType() == checker->PrerequisiteType())
            Fail("{} and {} check the same class of prerequisites", other->GetId(), checker->GetId());
    }
    checkers.push_back(std::move(checker));
}

const IPrerequisiteChecker& PrerequisitesFacade::CheckerOf(const Prerequisite& prerequisite) const {
    for (const auto& checker : checkers) {
        if (checker->PrerequisiteType() == typeid(prerequisite)) return *checker;
    }
    Fail("No prerequisite resolver has been registered for prerequisite type {}", TypeName(typeid(prerequisite)));
}

bool PrerequisitesFacade::IsFulfilled(const Prerequisite& prerequisite) const {
    return CheckerOf(prerequisite).IsFulfilled(prerequisite);
}

bool PrerequisitesFacade::AreDependenciesFulfilled(const Prerequisite& prerequisite) const {
    return std::ranges::all_of(prerequisite.GetDependencies(), [this](const auto& dependency) {
        return IsFulfilled(*dependency) && AreDependenciesFulfilled(*dependency);
    });
}

PrerequisitesFacade::List PrerequisitesFacade::Collect(
    const std::function<List(const IPrerequisitesProvider&)>& ask) const {
    List all, unique;
    for (const auto& provider : providers) {
        for (const auto& prerequisite : ask(*provider)) AddWithDependencies(all, prerequisite);
    }
    for (const auto& prerequisite : all) {
        if (std::ranges::any_of(unique, [&](const auto& other) { return AreSame(*other, *prerequisite); })) continue;
        // Inserts it behind the last one of its class.
        const auto last = std::ranges::find_if(unique | std::views::reverse,
                                               [&](const auto& other) { return IsSameClass(*other, *prerequisite); });
        unique.insert(last == unique.rend() ? unique.end() : last.base(), prerequisite);
    }
    return unique;
}

bool PrerequisitesFacade::IsPrerequisitesFulfilledForContext(std::string_view context) const {
    return std::ranges::all_of(Collect([context](const IPrerequisitesProvider& provider) {
                                   return provider.GetPrerequisitesForContext(context);
                               }),
                               [this](const auto& prerequisite) { return IsFulfilled(*prerequisite); });
}

// Fetches each prerequisite whose dependencies are there. In the list it stands before the ones that it needs, so if
// these are new, too, it has its turn in the next run.
Routine PrerequisitesFacade::ResolvePrerequisites() {
    const List all = Collect([](const IPrerequisitesProvider& provider) { return provider.GetAllPrerequisites(); });
    for (const auto& prerequisite : all) {
        auto* resolver =
            dynamic_cast<IPrerequisiteResolver*>(const_cast<IPrerequisiteChecker*>(&CheckerOf(*prerequisite)));
        if (!resolver || IsFulfilled(*prerequisite) || !AreDependenciesFulfilled(*prerequisite)) continue;
        const std::string& id = prerequisite->GetIdentifier();
        Report<startedName>(*analytics, id, resolver->GetId());
        EnumeratorResult<bool> isSuccessful;
        co_yield resolver->Resolve(prerequisite, isSuccessful);
        if (isSuccessful.value) {
            Report<completedName>(*analytics, id, resolver->GetId());
            cached.AddObject(id, resolver->GetId());
        } else {
            Report<failedName>(*analytics, id, resolver->GetId());
        }
    }
    DeleteUnused();
}

// Deletes unused content through the resolver that has fetched it. Content whose resolver no longer exists stays,
// because nobody else knows how to delete it.
void PrerequisitesFacade::DeleteUnused() {
    for (const CachedPrerequisite& unused : cached.GetExpired(expirationTime)) {
        for (const auto& checker : checkers) {
            auto* resolver = dynamic_cast<IPrerequisiteResolver*>(checker.get());
            if (!resolver || resolver->GetId() != unused.ResolverId) continue;
            resolver->DeleteAsset(unused.PrerequisiteId);
            cached.RemoveObject(unused.PrerequisiteId, unused.ResolverId);
            Report<deletedName>(*analytics, unused.PrerequisiteId, unused.ResolverId);
        }
    }
}

std::any PrerequisitesFacade::LoadAnyAsset(const Prerequisite& prerequisite) {
    const auto* resolver = dynamic_cast<const IPrerequisiteResolver*>(&CheckerOf(prerequisite));
    if (!resolver || !resolver->IsFulfilled(prerequisite)) return {};
    cached.MarkLoaded(prerequisite.GetIdentifier(), resolver->GetId());
    return resolver->LoadAsset(prerequisite);
}
