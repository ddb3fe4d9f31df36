// Pictures and other single files from the web that the game keeps: each module in a folder of its own, its domain.
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/render/Texture.h"
#include "runtime/Routine.h"

class IUrlCacher {
public:
    virtual ~IUrlCacher() = default;
    virtual Routine Cache(std::string url, EnumeratorResult<bool> isSuccessful) = 0;  // only over https
    virtual bool IsCached(const std::string& url) const = 0;
    virtual std::filesystem::path GetCachePath(const std::string& url) const = 0;
    virtual std::vector<std::filesystem::path> GetAllCached() const = 0;
    virtual void Delete(const std::filesystem::path& path) = 0;
    // A single transparent pixel when it isn't there, or is no picture. The next start may download it anew.
    virtual std::shared_ptr<Texture> LoadTextureFromCache(const std::string& url) const = 0;
};

class IUrlCacherFactory {
public:
    virtual ~IUrlCacherFactory() = default;
    // For a domain such as "CrossPromotion/Texture". A file that is larger isn't kept.
    virtual std::shared_ptr<IUrlCacher> Create(std::string domain, std::size_t largestFile = 256 << 20) = 0;
};
