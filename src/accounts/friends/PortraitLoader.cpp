#include "accounts/friends/PortraitLoader.h"

#include <fmt/format.h>

#include <algorithm>

#include "accounts/FacebookPortraitsSystemBuilder.h"
#include "boot/BuilderOf.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"
#include "runtime/VantrelLogger.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr std::string_view weekName = "portraitsCacheId";
constexpr std::size_t largestPicture = 4 << 20;

// Counts the weeks since the first of January 2013.
int WeekOf(DateTime date) {
    return static_cast<int>((date - DateTime::Of(2013, 1, 1)).ticks / TimeSpan::FromDays(7).ticks);
}

}  // namespace

// ---- The cache

// The id of a friend may come from anywhere, so it only names a file when it is a number.
std::filesystem::path PortraitCache::FileOf(const std::string& facebookId) const {
    const bool isNumber = facebookId.size() <= 40 &&
                          std::ranges::all_of(facebookId, [](char letter) { return letter >= '0' && letter <= '9'; });
    return folder / ("p" + (isNumber ? facebookId : Codecs::ToHex(Codecs::Sha256(facebookId))));
}

std::shared_ptr<Texture> PortraitCache::Find(const std::string& facebookId) {
    if (const auto known = portraits.find(facebookId); known != portraits.end()) return known->second;
    const auto file = FileOf(facebookId);
    const auto bytes = Files::Exists(file) ? Files::Read(file) : std::nullopt;
    if (!bytes) return nullptr;
    const auto portrait = std::make_shared<Texture>();
    if (portrait->Decode(*bytes)) return portraits[facebookId] = portrait;
    Files::Delete(file);  // damaged
    return nullptr;
}

std::shared_ptr<Texture> PortraitCache::Add(const std::string& facebookId, const std::string& bytes) {
    const auto portrait = std::make_shared<Texture>();
    if (!portrait->Decode(bytes)) return nullptr;
    portraits[facebookId] = portrait;
    ForgetOtherWeeks();
    Files::Write(FileOf(facebookId), bytes);
    return portrait;
}

void PortraitCache::ForgetOtherWeeks() {
    const int week = WeekOf(clock->UtcNow()), kept = VantrelPlayerPrefs::GetInt(weekName);
    if (week == kept) return;
    VantrelLogger::Debug("FacebookPortraits", [&] {
        return fmt::format("Clearing FB disk cache. Had cacheId {}. New cacheId is {}", kept, week);
    });
    Files::Delete(folder);
    VantrelPlayerPrefs::SetInt(weekName, week);
}

void PortraitCache::ForgetAll() {
    portraits.clear();
    Files::Delete(folder);
}

// ---- Loading

PortraitLoader::PortraitLoader(std::shared_ptr<ISocialGraph> graph, std::shared_ptr<IVantrelRequest> requests,
                               IApplicationLifeCycleEvents& lifeCycle, std::shared_ptr<IAccount> given,
                               PortraitCache kept)
    : graph(std::move(graph)), requests(std::move(requests)), account(std::move(given)), cache(std::move(kept)) {
    booted = lifeCycle.bootCompleted.Subscribe([this] { cache.ForgetOtherWeeks(); });
    resumed = lifeCycle.applicationWillEnterForeground.Subscribe([this] { cache.ForgetOtherWeeks(); });
    // The cache holds pictures of the player and his friends, so it is emptied for the next player.
    userChanged = account->userChanged.Subscribe([this](const std::optional<CloudUser>&) {
        cache.ForgetAll();
        faceless.clear();
    });
}

Routine PortraitLoader::LoadPortrait(std::string facebookId, Callback callback) {
    EnumeratorResult<std::shared_ptr<Texture>> portrait;
    portrait.value = cache.Find(facebookId);
    if (!portrait.value && !faceless.contains(facebookId)) {
        // One after the other: a map full of friends must not hold up the requests that the player waits for.
        while (!turn.expired()) co_yield NextFrame{};
        const auto own = std::make_shared<bool>();
        turn = own;
        portrait.value = cache.Find(facebookId);  // a friend may have sent several letters
        if (!portrait.value && !faceless.contains(facebookId)) co_yield Fetch(facebookId, portrait);
    }
    if (!callback) co_return;
    if (portrait.value)
        callback({}, portrait.value);
    else
        callback("Error loading portrait", nullptr);
}

Routine PortraitLoader::Fetch(std::string facebookId, EnumeratorResult<std::shared_ptr<Texture>> portrait) {
    const auto player = [this] { return account->HasValidCloudUser() ? account->GetCloudUser()->cloudId : ""; };
    const std::string asker = player();
    const EnumeratorResult<PortraitAnswer> place;
    co_yield graph->LoadPortraitData(facebookId, place);
    // Every map and every list shows the same friends. Those without a picture would hold up the faces of the others.
    if (place.value.isSilhouette || place.value.isMissing) faceless.insert(facebookId);
    if (!place.value.DidCompleteWithoutError() || place.value.isSilhouette) co_return;
    const EnumeratorResult<std::shared_ptr<IWebRequest>> answer;
    co_yield requests->Run({.url = place.value.url, .largestAnswer = largestPicture}, RequestPriority::Default, answer);
    if (answer.value && answer.value->Error().empty() && player() == asker)
        portrait.value = cache.Add(facebookId, answer.value->Text());
}

FacebookPortraitsSystem FacebookPortraitsSystemBuilder::Build() {
    const auto& [graph, requests, lifeCycle, system, account] = needed;
    return {std::make_shared<PortraitLoader>(
        graph, requests, *lifeCycle, account,
        PortraitCache(system->Facts().dataFolder / "fb_cache", std::make_shared<VantrelDateTime>()))};
}
template BuilderInfo BuilderOf<FacebookPortraitsSystemBuilder>();
