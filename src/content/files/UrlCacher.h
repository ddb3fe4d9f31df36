#pragma once

#include <set>

#include "analytics/Analytics.h"
#include "cloud/client/VantrelRequest.h"
#include "content/UrlCaching.h"

class UrlCacher final : public IUrlCacher {
public:
    UrlCacher(std::shared_ptr<IAnalytics> analytics, std::shared_ptr<IWebRequestFactory> web,
              const std::filesystem::path& cacheFolder, std::string domain, std::size_t largestFile = 256 << 20);

    Routine Cache(std::string url, EnumeratorResult<bool> isSuccessful) override;
    bool IsCached(const std::string& url) const override {
        return held.contains(GetCachePath(url).filename().string());
    }
    std::filesystem::path GetCachePath(const std::string& url) const override;
    std::vector<std::filesystem::path> GetAllCached() const override;
    void Delete(const std::filesystem::path& path) override;
    std::shared_ptr<Texture> LoadTextureFromCache(const std::string& url) const override;

private:
    void ReportError(const std::string& url, std::string name, std::string message) const;

    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<IWebRequestFactory> web;
    std::string domain;
    std::filesystem::path folder;
    std::size_t largestFile;
    std::set<std::string> held;  // the names of the files, which are asked for at every turn
};

class UrlCacherFactory final : public IUrlCacherFactory {
public:
    UrlCacherFactory(std::shared_ptr<IAnalytics> analytics, std::shared_ptr<IWebRequestFactory> web,
                     std::filesystem::path cacheFolder)
        : analytics(std::move(analytics)), web(std::move(web)), cacheFolder(std::move(cacheFolder)) {}
    std::shared_ptr<IUrlCacher> Create(std::string domain, std::size_t largestFile) override {
        return std::make_shared<UrlCacher>(analytics, web, cacheFolder, std::move(domain), largestFile);
    }

private:
    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<IWebRequestFactory> web;
    std::filesystem::path cacheFolder;
};
