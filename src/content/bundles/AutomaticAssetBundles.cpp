#include "content/AutomaticAssetBundles.h"

#include <algorithm>
#include <map>

#include "base/Errors.h"
#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "content/AutomaticAssetBundlesSystemBuilder.h"
#include "content/bundles/AssetBundleUrlDatabase.h"

namespace {

// The same on every device, since it is stored.
std::uint32_t HashOf(std::string_view text) {
    std::uint32_t halves[] = {352654597, 352654597};
    int i = 0;
    for (const char16_t unit : Text::ToUtf16(text)) {
        halves[i % 2] = (halves[i % 2] * 33) ^ unit;
        ++i;
    }
    return halves[0] + halves[1] * 1566083941;
}

std::string FileFriendly(std::string_view text) {
    std::string name(text);
    for (char& letter : name) {
        const bool isKept =
            std::isalnum(static_cast<unsigned char>(letter)) || static_cast<unsigned char>(letter) > 127;
        if (!isKept) letter = '_';
    }
    return name;
}

class AutomaticAssetBundles final : public IDownloadRequestFactory, public IExistenceQuerier {
public:
    AutomaticAssetBundles(std::shared_ptr<IAssetBundleDownloader> downloader, std::string address)
        : downloader(std::move(downloader)), address(std::move(address)) {
        for (const auto& entry : AssetBundleUrlDatabase::Instance().entries) {
            if (!entries.emplace(AssetIdentifier{entry.id, entry.tags}.GetHashCode(), entry).second)
                Fail("two automatic bundles have the id '{}'", entry.id);
        }
    }

    std::shared_ptr<IDownloadRequest> CreateRequest(const AssetIdentifier& identifier) override;
    bool DoesAssetBundleExist(const AssetIdentifier& identifier) const override {
        return entries.contains(identifier.GetHashCode());
    }
    bool IsAssetBundleCached(const AssetIdentifier& identifier) const override {
        return downloader->IsAssetBundleCached(EntryOf(identifier).filename);
    }

private:
    const AssetBundleUrlDatabase::Entry& EntryOf(const AssetIdentifier& identifier) const {
        const auto found = entries.find(identifier.GetHashCode());
        if (found == entries.end()) Fail("No entry found in any database for asset ID {}", identifier.Id);
        return found->second;
    }

    std::shared_ptr<IAssetBundleDownloader> downloader;
    std::string address;
    std::map<int, AssetBundleUrlDatabase::Entry> entries;
};

class DownloadRequest final : public IDownloadRequest {
public:
    DownloadRequest(std::shared_ptr<IAssetBundleDownloader> downloader, std::string url, std::string id, bool isBuiltIn)
        : downloader(std::move(downloader)), url(std::move(url)), id(std::move(id)), isBuiltIn(isBuiltIn) {}

    Routine Download(EnumeratorResult<DownloadResult> result, std::function<void(float)> onProgress) override {
        if (onProgress) onProgress(0);
        if (isBuiltIn)
            co_yield downloader->UnpackBuiltIn(url, result);
        else
            co_yield downloader->DownloadAssetBundle(url, result, onProgress, id);
    }

private:
    std::shared_ptr<IAssetBundleDownloader> downloader;
    std::string url, id;
    bool isBuiltIn;
};

std::shared_ptr<IDownloadRequest> AutomaticAssetBundles::CreateRequest(const AssetIdentifier& identifier) {
    const auto& entry = EntryOf(identifier);
    return std::make_shared<DownloadRequest>(downloader, entry.isBuiltIn ? entry.filename : address + entry.filename,
                                             identifier.GetFilenameId(), entry.isBuiltIn);
}

}  // namespace

bool AssetIdentifier::IsValid() const {
    return !Id.empty() && std::ranges::none_of(Tags, [](const std::string& tag) { return tag.empty(); });
}

int AssetIdentifier::GetHashCode() const {
    std::uint32_t hash = HashOf(Id);
    for (const std::string& tag : Tags) hash ^= HashOf(tag);
    return static_cast<int>(hash);
}

std::string AssetIdentifier::GetFilenameId() const {
    std::string name = FileFriendly(Id);
    std::vector<std::string> sorted = Tags;
    std::ranges::sort(sorted);
    for (const std::string& tag : sorted) name += "-" + FileFriendly(tag);
    return name;
}

AutomaticAssetBundlesSystem AutomaticAssetBundlesSystemBuilder::Build() {
    const auto& [downloader, constants] = needed;
    const auto bundles = std::make_shared<AutomaticAssetBundles>(
        downloader, constants->GetConstantValue("AUTOMATIC_ASSETBUNDLES_HOST") + "/" +
                        constants->GetConstantValue("AUTOMATIC_ASSETBUNDLES_GAME_NAME") + "/");
    return {bundles, bundles};
}
template BuilderInfo BuilderOf<AutomaticAssetBundlesSystemBuilder>();
