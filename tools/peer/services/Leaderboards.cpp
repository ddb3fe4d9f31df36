#include <algorithm>

#include "peer/Services.h"

namespace {

Json ScoreOf(const std::string& userId, std::int64_t leaderboard, std::int64_t score) {
    return JsonTable{{"userId", userId}, {"leaderboard", leaderboard}, {"score", score}};
}

}  // namespace

// Each player has one score on each leaderboard, his best.
void AddLeaderboards(PeerServices& services) {
    services.OnCloud("/game/v1/leaderboards/submit", Signer::User, [](CloudCall& call) -> Json {
        const Json& told = call.body["score"];
        const auto leaderboard = told["leaderboard"].AsInteger(), score = told["score"].AsInteger();
        if (!leaderboard || !score) return Refuse(-7, "There is no score");
        Json& scores = TableIn(TableIn(call.kept, "scores"), std::to_string(*leaderboard));
        const std::int64_t best = std::max(*score, scores[call.userId].AsInteger().value_or(*score));
        scores.Set(call.userId, best);
        return JsonTable{{"score", ScoreOf(call.userId, *leaderboard, best)}};
    });

    // Returns the scores of the player and his friends, the highest first.
    services.OnCloud("/game/v1/leaderboards/get", Signer::User, [](CloudCall& call) -> Json {
        const auto leaderboard = call.body["leaderboard"].AsInteger();
        if (!leaderboard) return Refuse(-7, "There is no leaderboard");
        const Json& scores = call.kept["scores"][std::to_string(*leaderboard)];
        std::vector<std::string> players = FriendsOf(call.kept, call.userId);
        players.push_back(call.userId);
        Json::List list;
        for (const std::string& id : players) {
            if (const auto score = scores[id].AsInteger()) list.push_back(ScoreOf(id, *leaderboard, *score));
        }
        std::ranges::stable_sort(list, std::greater(), [](const Json& entry) { return entry["score"].AsInteger(); });
        return JsonTable{{"scores", JsonTable{{std::to_string(*leaderboard), std::move(list)}}}};
    });
}
