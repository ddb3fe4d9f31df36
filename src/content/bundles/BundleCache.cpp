#include "content/bundles/BundleCache.h"

#include <fmt/format.h>

#include "content/AssetBundle.h"
#include "content/BundleFile.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"
#include "runtime/Random.h"
#include "runtime/RunOnThread.h"

namespace {

constexpr const char* unfinished = ".part";
// Lies beside the files of each bundle, and isn't listed with them.
constexpr const char* measureFile = ".measure";

std::string Measure(const std::filesystem::path& bundle) {
    const auto files = Files::List(bundle, "*", true);
    std::uintmax_t bytes = 0;
    std::error_code ignored;
    for (const auto& file : files) bytes += std::filesystem::file_size(file, ignored);
    return fmt::format("{} files, {} bytes", files.size(), bytes);
}

void MarkAsUsed(const std::filesystem::path& bundle) {
    std::error_code ignored;
    std::filesystem::last_write_time(bundle, std::filesystem::file_time_type::clock::now(), ignored);
}

}  // namespace

BundleCache::BundleCache(std::filesystem::path given) : folder(std::move(given)) {
    // Deletes bundles that were only half unpacked when the game was killed.
    for (const auto& entry : Files::ListFolders(folder, std::string("*") + unfinished)) Files::Delete(entry);
    DeleteUnused();
    // A device that lost its power keeps names without their content. What isn't whole is fetched again.
    for (auto& bundle : Files::ListFolders(folder)) {
        if (Files::Read(bundle / measureFile) == Measure(bundle))
            bundles.insert(std::move(bundle));
        else
            Files::Delete(bundle);
    }
}

// Nobody says when a bundle has been replaced, but then it isn't loaded any more. They are compared with each other and
// not with the clock, which may be wrong. One that was loaded while the clock was ahead counts as used now.
void BundleCache::DeleteUnused() const {
    DateTime latest;
    const auto present = Files::ListFolders(folder);
    for (const auto& bundle : present) {
        if (Files::LastWriteTime(bundle) > DateTime::UtcNow()) MarkAsUsed(bundle);
        latest = std::max(latest, Files::LastWriteTime(bundle));
    }
    for (const auto& bundle : present) {
        if (latest - Files::LastWriteTime(bundle) > TimeSpan::FromDays(30)) Files::Delete(bundle);
    }
}

// The name comes from outside and may be anything.
std::filesystem::path BundleCache::FolderOf(const std::string& url) const {
    const std::string name = url.substr(url.rfind('/') + 1);
    return name.empty() ? std::filesystem::path() : folder / Codecs::CreateMd5(name);
}

std::shared_ptr<AssetBundle> BundleCache::Load(const std::string& url) {
    const auto place = FolderOf(url);
    if (!Files::Exists(place)) bundles.erase(place);  // somebody has made room on the device meanwhile
    if (!bundles.contains(place)) return nullptr;
    MarkAsUsed(place);
    auto& known = inUse[place];
    auto bundle = known.lock();
    if (!bundle) known = bundle = std::make_shared<AssetBundle>(place);
    return bundle;
}

Routine BundleCache::Store(std::string url, std::string packed, EnumeratorResult<std::string> error) {
    const auto place = FolderOf(url);
    if (place.empty()) {
        error.value = "its address names no file";
        co_return;
    }
    const auto outcome = std::make_shared<std::string>();
    co_yield RunOnThread([place, outcome, packed = std::move(packed)] {
        const std::filesystem::path part = place.string() + MakeGuid() + unfinished;  // others may fetch the same
        *outcome = BundleFile::Unpack(packed, part);
        std::error_code problem;
        if (outcome->empty()) {
            Files::Write(part / measureFile, Measure(part));
            std::filesystem::rename(part, place, problem);
            if (problem && !Files::Exists(place)) *outcome = "it can't be kept: " + problem.message();
        }
        if (!outcome->empty() || problem) Files::Delete(part);
    });
    if (outcome->empty()) bundles.insert(place);
    error.value = *outcome;
}
