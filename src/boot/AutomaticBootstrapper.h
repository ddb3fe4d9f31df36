#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "boot/BuildResults.h"
#include "boot/InjectionConfiguration.h"

// What the bootstrapper knows of a builder class.
struct BuilderInfo {
    const TypeKey *type, *system;
    std::span<const TypeKey* const> needs;
    std::vector<const TypeKey*> offers;
    void (*build)(std::span<const std::shared_ptr<void>> services, BuildResults& results);
};
// Stands beside each builder, where all that it needs is known: `template BuilderInfo BuilderOf<ShopSystemBuilder>();`
// with boot/BuilderOf.h. So the list of all builders takes their names only.
template <class Builder>
BuilderInfo BuilderOf();

// Some builders can never be built. The text lists what nobody offers, and who needs it.
class BootstrapException : public Error {
public:
    using Error::Error;
};

// Builds all modules: each builder as soon as everything that it needs is there. One that has to wait goes to the end
// of the queue.
class AutomaticBootstrapper {
public:
    static constexpr int maxIterations = 10000;

    InjectionConfiguration configuration;

    void AddSystemBuilders(std::vector<BuilderInfo> builders);
    // An object that exists before anything is built, under its class, with the interfaces that it serves.
    template <class T, class... Interfaces>
    void AddBuildResult(std::shared_ptr<T> object) {
        results.Add<T, Interfaces...>(std::move(object));
    }

    const BuildResults& Boot(const std::function<void(float progress)>& onProgress = {});
    const BuildResults& GetBuildResults() const { return results; }
    BuildResults& GetBuildResults() { return results; }  // for who builds in its place
    const std::vector<const TypeKey*>& GetOrderAfterBuild() const { return order; }

    // Tells what keeps these builders from being built, root causes only, without building anything.
    std::string ReportMissing(const std::vector<BuilderInfo>& waiting) const;

private:
    std::vector<std::shared_ptr<void>> FindServices(const BuilderInfo& builder) const;
    std::shared_ptr<void> FindService(const BuilderInfo& builder, const TypeKey& need, int occurrence) const;

    std::vector<BuilderInfo> builders;
    BuildResults results;
    std::vector<const TypeKey*> order;
};
