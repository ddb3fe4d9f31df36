#pragma once

#include <map>
#include <memory>
#include <string>

#include "content/UrlCaching.h"
#include "runtime/DateHelper.h"
#include "runtime/Fiber.h"
#include "runtime/Stored.h"

struct LimitedUrlCacherData {
    std::map<std::string, DateTime> cacheTimeStamps;  // when each address was used last
    static void Describe(auto& type) { type.Json("CacheTimeStamps", &LimitedUrlCacherData::cacheTimeStamps); }
};

// Keeps only so many files of a folder: a new one takes the place of that which was used longest ago. What others have
// put into the folder doesn't count.
class LimitedUrlCacher final : public std::enable_shared_from_this<LimitedUrlCacher> {
public:
    LimitedUrlCacher(std::shared_ptr<IUrlCacher> cacher, std::size_t limit, std::string_view storageKey,
                     std::shared_ptr<IVantrelDateTime> clock)
        : cacher(std::move(cacher)), limit(limit), data("CrossPromotion", storageKey), clock(std::move(clock)) {}

    // Downloads it, unless it is there, and is used now. While another download runs nothing happens: ask again later.
    void EnsureAssetIsCached(const std::string& url);
    bool IsCached(const std::string& url) const { return cacher->IsCached(url); }
    std::filesystem::path GetCachePath(const std::string& url) const { return cacher->GetCachePath(url); }
    void Delete(const std::string& url);

private:
    Routine Download(std::string url);
    void MarkAsUsed(const std::string& url);
    void RemoveLeastRecentlyUsed();

    std::shared_ptr<IUrlCacher> cacher;
    std::size_t limit;
    Stored<LimitedUrlCacherData> data;
    std::shared_ptr<IVantrelDateTime> clock;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};
