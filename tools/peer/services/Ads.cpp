// The maker's server of advertisements. It promotes three games that exist nowhere, or those in `games.json` in the
// peer's folder, which may be an empty list:
//
//   [{"name": "Moonpickle", "packageName": "com.vantrelgames.moonpickle", "art": "Snailoway"}]
//
// Their art was baked from assets/Art/Promotion: NAMEIcon.png, NAME.png, and NAME.mp4 for those that have a film.
#include "engine/assets/ProjectFolders.h"
#include "peer/Services.h"
#include "platform/StoreLauncher.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"
#include "runtime/Random.h"

namespace {

const std::string art = "/promotion/", store = "/store/";

struct Game {
    std::string name, packageName, art;
    static void Describe(auto& type) {
        type.Json("name", &Game::name).Json("packageName", &Game::packageName).Json("art", &Game::art);
    }
};

// Signed anew for each answer, as by real servers of files.
std::string Ticket() {
    return "?Expires=1799999999&v=1.2&Signature=Ab/c~d_e.f-" + MakeGuid() + std::string(200, 'g') + "==";
}

std::filesystem::path ArtFolder() { return FindAssetFolders().back().parent_path() / "promotion"; }

std::vector<Game> FindGames(const std::filesystem::path& folder) {
    const auto file = folder / "games.json";
    if (!Files::Exists(file))
        return {{"Crumbleduff", "com.vantrelgames.crumbleduff", "Crumbleduff"},
                {"Snailoway", "com.vantrelgames.snailoway", "Snailoway"},
                {"Prickelmoor", "com.vantrelgames.prickelmoor", "Prickelmoor"}};
    std::vector<Game> games;
    const Json written = ReadWritten(file);
    for (const Json& game : written.AsList() ? *written.AsList() : Json::List())
        games.push_back(JsonSerializer::HashtableToObject<Game>(game).value_or(Game()));
    return games;
}

Json Creative(const Game& game, const std::string& ending, const std::string& host) {
    const std::string file = game.art + ending;
    return JsonTable{{"id", IdOf("creative", file)},
                     {"url", "https://" + host + art + file + Ticket()},
                     {"name", file},
                     {"resolution", JsonTable{{"width", 1080}, {"height", 1920}}}};
}

Json TellOfAll(const std::vector<Game>& games, const std::string& host) {
    Json::List apps, hub;
    for (const Game& game : games) {
        apps.push_back(JsonTable{{"packageName", game.packageName}});
        hub.push_back(JsonTable{{"name", game.name},
                                {"packageName", game.packageName},
                                {"singularTrackerToken", game.art + "/hub"},
                                {"iconUrl", "https://" + host + art + game.art + "Icon.png" + Ticket()}});
    }
    return JsonTable{
        {"returnCode", 0},
        {"clientConfiguration",
         JsonTable{{"maxAdAge", 86400}, {"maxInterstitialAdsPerSession", 1}, {"maxRewardedAdsPerSession", 20}}},
        {"availableApps", std::move(apps)},
        {"hub", std::move(hub)}};
}

// Advertises the games in turn. With `withFilm`, only the games that have a film take part.
Json Promote(std::vector<Game> games, bool withFilm, const std::string& host, Json& kept) {
    if (withFilm)
        std::erase_if(games, [](const Game& game) { return !Files::Exists(ArtFolder() / (game.art + ".mp4")); });
    Json answer = JsonTable{{"returnCode", 0}};
    if (games.empty()) return answer;
    const std::int64_t turn = kept["ads"]["turn"].AsInteger().value_or(0);
    TableIn(kept, "ads").Set("turn", turn + 1);
    const Game& game = games[static_cast<std::size_t>(turn) % games.size()];
    answer.Set("requestId", IdOf("promotion", std::to_string(turn)));
    answer.Set("campaignId", IdOf("campaign", game.packageName));
    answer.Set("packageName", game.packageName);
    answer.Set("singularToken", game.art + "/advertisement");
    answer.Set("assetImage", JsonTable{{"portrait", Creative(game, ".png", host)}});
    if (withFilm) {
        Json film = Creative(game, ".mp4", host);
        film.Set("duration", 15000);
        answer.Set("assetVideo", JsonTable{{"portrait", std::move(film)}});
    }
    return answer;
}

}  // namespace

void AddAds(PeerServices& services) {
    // The game turns to this network when this server has nothing to show.
    services.addresses["AD_NETWORK"] = "pretended";
    services.addresses["AD_SERVER_URL"] = "https://127.0.0.1:PORT";
    services.addresses["STORE_GAMES"] = "https://127.0.0.1:PORT" + store;

    const auto on = [&services](const std::string& path, auto answer) {
        services.On(path, [&services, answer](const PeerRequest& request, Json& kept) -> PeerAnswer {
            const std::string signature =
                Codecs::ToHex(Codecs::HmacSha256(services.game.at("AD_SERVER_SECRET"), request.path + request.body));
            if (request.Header("x-vantrel-secret-id") != "vantrel" || request.Header("x-client") != "true" ||
                !Codecs::AreEqual(signature, request.Header("x-vantrel-signature")))
                return {.body = Refuse(-10, "The signature is wrong")};
            if (!request.isServed) return {.body = JsonTable{{"returnCode", 0}}};
            return {.body = answer(FindGames(services.folder), request.Header("host"), kept)};
        });
    };
    on("/api/ad/config-v3",
       [](std::vector<Game> games, const std::string& host, Json&) { return TellOfAll(games, host); });
    on("/api/ad/interstitial/request-v3", [](std::vector<Game> games, const std::string& host, Json& kept) {
        return Promote(std::move(games), false, host, kept);
    });
    on("/api/ad/rewarded/request-v3", [](std::vector<Game> games, const std::string& host, Json& kept) {
        return Promote(std::move(games), true, host, kept);
    });

    services.On(art, [](const PeerRequest& request, Json&) -> PeerAnswer {
        // Looks the name up in the folder's list, so that no path can lead out of the folder.
        for (const auto& file : Files::List(ArtFolder())) {
            if (file.filename() == request.path.substr(art.size())) return {.file = Files::Read(file)};
        }
        return {.status = 404};
    });
    services.On(store, [&services](const PeerRequest& request, Json&) -> PeerAnswer {
        for (const Game& game : FindGames(services.folder)) {
            if (!IsPackageName(game.packageName) || request.path != store + game.packageName) continue;
            return {.file = fmt::format("<!doctype html><title>{0}</title><h1>{0}</h1><img src=\"{1}{2}Icon.png\">"
                                        "<p>This game exists nowhere. Isn't that a pity?</p>",
                                        game.name, art, game.art),
                    .headers = {{"Content-Type", "text/html; charset=utf-8"}}};
        }
        return {.status = 404};
    });
}
