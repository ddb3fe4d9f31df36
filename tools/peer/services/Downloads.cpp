// Offers what lies in the peer's folder `files`: bundles, as `tools/bundle` puts them there, and single files.
#include <algorithm>

#include "base/DateTime.h"
#include "peer/Services.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"

namespace {

const std::string place = "/files/";

// A bundle "Main-1f2e.assetbundle" is offered under "Main": of several the newest.
std::map<std::string, std::filesystem::path> FindBundles(const std::filesystem::path& folder) {
    std::map<std::string, std::filesystem::path> bundles;
    for (const auto& file : Files::List(folder, "*.assetbundle")) {
        const std::string stem = file.stem().string();
        auto& newest = bundles[stem.substr(0, stem.rfind('-'))];
        std::error_code vanished;
        if (newest.empty() ||
            std::filesystem::last_write_time(newest, vanished) < std::filesystem::last_write_time(file, vanished))
            newest = file;
    }
    return bundles;
}

// Returns a number for this list of files. Another list has another number.
int VersionOf(const std::map<std::string, std::filesystem::path>& bundles) {
    std::string names;
    for (const auto& [name, file] : bundles) names += file.filename().string() + "\n";
    return std::stoi(Codecs::ToHex(Codecs::Sha1(names)).substr(0, 6), nullptr, 16) + 1;
}

}  // namespace

void AddDownloads(PeerServices& services) {
    services.addresses["AUTOMATIC_ASSETBUNDLES_HOST"] = "https://127.0.0.1:PORT";
    services.addresses["AUTOMATIC_ASSETBUNDLES_GAME_NAME"] = "files";

    // The game sends players to this page when they need a newer version.
    services.addresses["STORE_PAGE"] = "https://127.0.0.1:PORT/store";
    services.On("/store", [](const PeerRequest&, Json&) -> PeerAnswer { return {.file = "The newest game."}; });

    // These are the pages that players read before they accept them.
    services.addresses["LEGAL_SITE"] = "https://127.0.0.1:PORT";
    for (const auto& [path, title] :
         {std::pair("/legal/tos.html", "Terms of service"), std::pair("/legal/privacy.html", "Privacy policy")}) {
        services.On(path, [title](const PeerRequest&, Json&) -> PeerAnswer {
            return {.file = fmt::format("<!doctype html><title>{0}</title><h1>{0}</h1><p>Be kind to cats.</p>", title),
                    .headers = {{"Content-Type", "text/html; charset=utf-8"}}};
        });
    }

    services.On(place, [&services](const PeerRequest& request, Json&) -> PeerAnswer {
        const std::string name = request.path.substr(place.size());
        // Comparing names keeps a path like "../secret" from leading out of the folder.
        for (const auto& file : Files::List(services.folder / "files")) {
            if (file.filename() == name) return {.file = Files::Read(file)};
        }
        return {.status = 404};
    });

    services.OnCloud("/game/v1/asset-bundles/get", Signer::Device, [](CloudCall& call) -> Json {
        const auto bundles = FindBundles(call.folder / "files");
        const int version = VersionOf(bundles);
        if (call.body["version"].AsInteger() == version) return JsonTable{{"returnCode", 1}};
        JsonTable offered;
        for (const auto& [name, file] : bundles) {
            const std::string fileName = file.filename().string();
            offered[name] = JsonTable{{"URL", "https://" + call.host + place + fileName},
                                      {"Filename", fileName},
                                      {"UpdatedAt", DateTime::UtcNow().Format("yyyy-MM-dd")},
                                      {"ExternalId", file.stem().string()}};
        }
        return JsonTable{{"version", version}, {"assetBundles", std::move(offered)}};
    });
}
