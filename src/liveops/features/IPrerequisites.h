// Content that has to be on the device before something else can be used, by an identifier such as its URL. Providers
// say what there has to be; for each class of prerequisites one checker says whether it is there, and as a resolver
// fetches it.
#pragma once

#include <any>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/DateTime.h"
#include "runtime/Routine.h"

// Derive a class for each kind. The identifier tells its members apart.
class Prerequisite {
public:
    explicit Prerequisite(std::string identifier) : identifier(std::move(identifier)) {}
    virtual ~Prerequisite() = default;

    const std::string& GetIdentifier() const { return identifier; }
    // Adds something that must be fetched before this one. Dependencies must not form a circle.
    void AddDependency(std::shared_ptr<Prerequisite> prerequisite) { dependencies.push_back(std::move(prerequisite)); }
    const std::vector<std::shared_ptr<Prerequisite>>& GetDependencies() const { return dependencies; }

private:
    std::string identifier;
    std::vector<std::shared_ptr<Prerequisite>> dependencies;
};

// A file of the web, by its URL. Loaded as a picture.
class UrlCacherPrerequisite final : public Prerequisite {
public:
    using Prerequisite::Prerequisite;
};

class IPrerequisitesProvider {
public:
    virtual ~IPrerequisitesProvider() = default;
    virtual std::vector<std::shared_ptr<Prerequisite>> GetAllPrerequisites() const = 0;
    virtual std::vector<std::shared_ptr<Prerequisite>> GetPrerequisitesForContext(std::string_view context) const = 0;
};

class IPrerequisiteChecker {
public:
    virtual ~IPrerequisiteChecker() = default;
    virtual std::string_view GetId() const = 0;                  // stored with what it fetched: never change it
    virtual const std::type_info& PrerequisiteType() const = 0;  // the class that it knows
    virtual bool IsFulfilled(const Prerequisite& prerequisite) const = 0;
};

class IPrerequisiteResolver : public IPrerequisiteChecker {
public:
    virtual Routine Resolve(std::shared_ptr<Prerequisite> prerequisite, EnumeratorResult<bool> isSuccessful) = 0;
    virtual void DeleteAsset(const std::string& identifier) = 0;
    virtual std::any LoadAsset(const Prerequisite& prerequisite) const = 0;  // contains a shared pointer, or nothing
};

class IPrerequisites {
public:
    virtual ~IPrerequisites() = default;
    virtual void Register(std::shared_ptr<IPrerequisitesProvider> provider) = 0;
    virtual void Register(std::shared_ptr<IPrerequisiteChecker> checker) = 0;  // one for each class

    // Everything that this context needs is there; a context is the id of a feature, for instance.
    virtual bool IsPrerequisitesFulfilledForContext(std::string_view context) const = 0;
    // Fetches everything that is missing, one after another, and deletes what hasn't been loaded for a long time.
    virtual Routine ResolvePrerequisites() = 0;

    // What has been fetched; null when it isn't there, or is of another class.
    template <class T>
    std::shared_ptr<T> LoadAsset(const Prerequisite& prerequisite) {
        const std::any asset = LoadAnyAsset(prerequisite);
        const auto* found = std::any_cast<std::shared_ptr<T>>(&asset);
        return found ? *found : nullptr;
    }

protected:
    virtual std::any LoadAnyAsset(const Prerequisite& prerequisite) = 0;
};

// How long fetched content is kept when nobody uses it.
struct ExpirationConfiguration {
    TimeSpan AssetExpirationTime;
};
