#include "content/files/UrlCacher.h"

#include "base/Errors.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"

namespace {

struct UrlCachingEvent {
    std::string url, domain;
    static void Describe(auto& type) {
        type.Parameter("Url", &UrlCachingEvent::url).Parameter("Domain", &UrlCachingEvent::domain);
    }
};
constexpr char startedName[] = "urlCachingStarted", writeStartedName[] = "urlCachingWriteAllBytesStarted",
               writeCompletedName[] = "urlCachingWriteAllBytesCompleted";
template <const char* name>
struct PlainUrlCachingEvent final : UrlCachingEvent {
    static void Describe(auto& type) { type.template Extends<UrlCachingEvent>().With(AnalyticsEvent{name}); }
};
struct UrlCachingCompletedEvent final : UrlCachingEvent {
    int cachedFileSize = 0;
    static void Describe(auto& type) {
        type.template Extends<UrlCachingEvent>()
            .With(AnalyticsEvent{"urlCachingCompleted"})
            .Parameter("CachedFileSize", &UrlCachingCompletedEvent::cachedFileSize);
    }
};
struct UrlCachingErrorEvent final : UrlCachingEvent {
    std::string errorName, errorMessage;
    std::optional<std::string> exception;
    static void Describe(auto& type) {
        type.template Extends<UrlCachingEvent>()
            .With(AnalyticsEvent{"urlCachingError"})
            .Parameter("errorName", &UrlCachingErrorEvent::errorName)
            .Parameter("errorMessage", &UrlCachingErrorEvent::errorMessage)
            .Parameter("exception", &UrlCachingErrorEvent::exception);
    }
};

}  // namespace

UrlCacher::UrlCacher(std::shared_ptr<IAnalytics> analytics, std::shared_ptr<IWebRequestFactory> web,
                     const std::filesystem::path& cacheFolder, std::string given, std::size_t largestFile)
    : analytics(std::move(analytics)),
      web(std::move(web)),
      domain(std::move(given)),
      folder(cacheFolder / domain),
      largestFile(largestFile) {
    if (domain.contains(cacheFolder.string()))
        Fail("Please dont add Application.temporaryCachePath in the UrlCacher domain : {}", domain);
    for (const auto& file : Files::List(folder)) {
        std::error_code ignored;
        // A device that lost its power may keep a name without its content.
        if (std::filesystem::file_size(file, ignored) > 0) held.insert(file.filename().string());
    }
}

// The ending tells what is in the file. A question behind it stays part of it, as far as a name may be long.
std::filesystem::path UrlCacher::GetCachePath(const std::string& url) const {
    constexpr std::size_t longestEnding = 32;
    const std::size_t slash = url.rfind('/'), dot = url.rfind('.');
    const bool hasEnding = dot != url.npos && (slash == url.npos || dot > slash);
    return folder / (Codecs::CreateMd5(url) + (hasEnding ? url.substr(dot, longestEnding) : ""));
}

std::vector<std::filesystem::path> UrlCacher::GetAllCached() const {
    std::vector<std::filesystem::path> files;
    for (const std::string& name : held) files.push_back(folder / name);
    return files;
}

void UrlCacher::Delete(const std::filesystem::path& path) {
    if (held.erase(path.filename().string()) > 0) Files::Delete(folder / path.filename());
}

void UrlCacher::ReportError(const std::string& url, std::string name, std::string message) const {
    analytics->LogEvent(UrlCachingErrorEvent{{url, domain}, std::move(name), std::move(message), {}});
}

Routine UrlCacher::Cache(std::string url, EnumeratorResult<bool> isSuccessful) {
    isSuccessful.value = IsCached(url);
    if (isSuccessful.value) co_return;
    if (!url.starts_with("https://")) {
        ReportError(url, "IsValidUrl error", "URL not using HTTPS!");
        co_return;
    }
    analytics->LogEvent(PlainUrlCachingEvent<startedName>{{url, domain}});
    const auto request = web->CreateRequest({.url = url, .largestAnswer = largestFile});
    while (!request->IsDone()) co_yield NextFrame{};
    if (!request->Error().empty() || request->Text().empty()) {
        ReportError(url, "WWW Request error", request->Error().empty() ? "File is null" : request->Error());
        co_return;
    }
    analytics->LogEvent(UrlCachingCompletedEvent{{url, domain}, static_cast<int>(request->Text().size())});
    analytics->LogEvent(PlainUrlCachingEvent<writeStartedName>{{url, domain}});
    const auto path = GetCachePath(url);
    if (!Files::Write(path, request->Text())) {
        ReportError(url, "WriteAllBytes error", "Failed to write file to disk");
        co_return;
    }
    held.insert(path.filename().string());
    analytics->LogEvent(PlainUrlCachingEvent<writeCompletedName>{{url, domain}});
    isSuccessful.value = true;
}

std::shared_ptr<Texture> UrlCacher::LoadTextureFromCache(const std::string& url) const {
    const auto texture = std::make_shared<Texture>();
    const auto bytes = IsCached(url) ? Files::Read(GetCachePath(url)) : std::nullopt;
    // A server in trouble may have sent a page in place of the picture. It counts as held until the next start: so an
    // offer with it doesn't end before the player's eyes, and what is never a picture isn't downloaded all the time.
    if (bytes && !texture->Decode(*bytes)) Files::Delete(GetCachePath(url));
    return texture;
}
