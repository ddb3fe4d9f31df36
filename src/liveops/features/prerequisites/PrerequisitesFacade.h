#pragma once

#include <functional>

#include "analytics/Analytics.h"
#include "liveops/features/IPrerequisites.h"
#include "liveops/features/prerequisites/CachedPrerequisites.h"
#include "runtime/Fiber.h"

class PrerequisitesFacade final : public IPrerequisites {
public:
    PrerequisitesFacade(std::shared_ptr<IAnalytics> analytics, std::shared_ptr<IVantrelDateTime> clock,
                        TimeSpan expirationTime)
        : analytics(std::move(analytics)), cached(std::move(clock)), expirationTime(expirationTime) {}

    void Register(std::shared_ptr<IPrerequisitesProvider> provider) override;
    void Register(std::shared_ptr<IPrerequisiteChecker> checker) override;
    bool IsPrerequisitesFulfilledForContext(std::string_view context) const override;
    Routine ResolvePrerequisites() override;

protected:
    std::any LoadAnyAsset(const Prerequisite& prerequisite) override;

private:
    using List = std::vector<std::shared_ptr<Prerequisite>>;
    // Everything that the providers ask for, with all dependencies. Each is listed once, and those of one class stand
    // together.
    List Collect(const std::function<List(const IPrerequisitesProvider&)>& ask) const;
    const IPrerequisiteChecker& CheckerOf(const Prerequisite& prerequisite) const;
    bool IsFulfilled(const Prerequisite& prerequisite) const;
    bool AreDependenciesFulfilled(const Prerequisite& prerequisite) const;
    void DeleteUnused();

    std::shared_ptr<IAnalytics> analytics;
    CachedPrerequisites cached;
    TimeSpan expirationTime;
    std::vector<std::shared_ptr<IPrerequisitesProvider>> providers;
    std::vector<std::shared_ptr<IPrerequisiteChecker>> checkers;
};
