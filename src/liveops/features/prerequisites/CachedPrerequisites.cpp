#include "liveops/features/prerequisites/CachedPrerequisites.h"

#include <algorithm>
#include <ranges>

CachedPrerequisite* CachedPrerequisites::Find(const std::string& prerequisite, std::string_view resolver) {
    const auto found = std::ranges::find_if(state->CachedPrerequisites, [&](const CachedPrerequisite& cached) {
        return cached.PrerequisiteId == prerequisite && cached.ResolverId == resolver;
    });
    return found == state->CachedPrerequisites.end() ? nullptr : &*found;
}

void CachedPrerequisites::AddObject(const std::string& prerequisite, std::string_view resolver) {
    if (prerequisite.empty() || Find(prerequisite, resolver)) return;
    state->CachedPrerequisites.push_back({std::string(resolver), prerequisite, clock->UtcNow()});
    state.Save();
}

void CachedPrerequisites::MarkLoaded(const std::string& prerequisite, std::string_view resolver) {
    CachedPrerequisite* cached = Find(prerequisite, resolver);
    if (!cached) return AddObject(prerequisite, resolver);
    cached->LastLoaded = clock->UtcNow();
    state.Save();
}

void CachedPrerequisites::RemoveObject(const std::string& prerequisite, std::string_view resolver) {
    std::erase_if(state->CachedPrerequisites, [&](const CachedPrerequisite& cached) {
        return cached.PrerequisiteId == prerequisite && cached.ResolverId == resolver;
    });
    state.Save();
}

std::vector<CachedPrerequisite> CachedPrerequisites::GetExpired(TimeSpan expirationTime) {
    std::vector<CachedPrerequisite> expired;
    const DateTime now = clock->UtcNow();
    bool isChanged = false;
    for (CachedPrerequisite& cached : state->CachedPrerequisites | std::views::reverse) {
        isChanged |= PutRight(cached.LastLoaded, now);
        if (now - cached.LastLoaded > expirationTime) expired.push_back(cached);
    }
    if (isChanged) state.Save();
    return expired;
}
