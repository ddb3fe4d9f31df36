#pragma once

#include <memory>
#include <string>
#include <vector>

#include "runtime/DateHelper.h"
#include "runtime/Stored.h"

// What the resolvers have fetched onto this device, and when somebody used it last.
struct CachedPrerequisite {
    std::string ResolverId, PrerequisiteId;
    DateTime LastLoaded;

    static void Describe(auto& type) {
        type.Json("resolverId", &CachedPrerequisite::ResolverId)
            .Json("prerequisiteId", &CachedPrerequisite::PrerequisiteId)
            .Json("lastLoaded", &CachedPrerequisite::LastLoaded);
    }
};
struct CachedPrerequisitePersistableState {
    std::vector<CachedPrerequisite> CachedPrerequisites;
    static void Describe(auto& type) {
        type.With(JsonType{"cachedPrerequisitePersistableState"})
            .Json("cachedPrerequisites", &CachedPrerequisitePersistableState::CachedPrerequisites);
    }
};

class CachedPrerequisites {
public:
    explicit CachedPrerequisites(std::shared_ptr<IVantrelDateTime> clock) : clock(std::move(clock)) {}

    void AddObject(const std::string& prerequisite, std::string_view resolver);
    void MarkLoaded(const std::string& prerequisite, std::string_view resolver);
    void RemoveObject(const std::string& prerequisite, std::string_view resolver);
    // What nobody has used for longer than this time, the last added first.
    std::vector<CachedPrerequisite> GetExpired(TimeSpan expirationTime);

private:
    CachedPrerequisite* Find(const std::string& prerequisite, std::string_view resolver);

    std::shared_ptr<IVantrelDateTime> clock;
    Stored<CachedPrerequisitePersistableState> state{"Prerequisites", "State"};
};
