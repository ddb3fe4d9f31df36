// The push service: brings messages to all games that have registered.
//
// `push.json` in the peer's folder sends some; it is taken when a game asks next, which it does every 20 seconds:
//
//   [{"title": "Mia", "body": "Tea is ready!", "launchURL": "vantreldabbleroo://tea", "additionalData": {"cups": 2}}]
//
// What the help desk writes is told to its reader alone: such a message names its "player".
#include "peer/Services.h"
#include "runtime/Files.h"

namespace {

Json::List& Sent(const PeerServices& services, Json& kept) {
    Json& push = TableIn(kept, "push");
    if (!push["messages"].AsList()) push.Set("messages", Json::List());
    Json::List& sent = *push["messages"].AsList();
    if (const auto file = services.folder / "push.json"; Files::Exists(file)) {
        const Json written = ReadWritten(file);
        Files::Delete(file);
        if (const Json::List* messages = written.AsList()) sent.insert(sent.end(), messages->begin(), messages->end());
    }
    return sent;
}

}  // namespace

void AddPush(PeerServices& services) {
    services.addresses["PUSH_SERVICE_URL"] = "https://127.0.0.1:PORT/push/v1/";

    services.On("/push/v1/register", [&services](const PeerRequest& request, Json& kept) -> PeerAnswer {
        const Json asked = Json::Parse(request.body);
        const std::string device = asked["device"].ToText();
        if (asked["appId"] != Json(services.game.at("PUSH_SERVICE_APP_ID")) || device.empty()) return {.status = 403};
        const std::string playerId = IdOf("push", device);
        TableIn(TableIn(kept, "push"), "players").Set(playerId, true);
        return {.body = JsonTable{{"playerId", playerId},
                                  {"token", IdOf("push token", device)},
                                  {"n", static_cast<std::int64_t>(Sent(services, kept).size())}}};
    });

    // Sends the messages that came after the one with this number. A device that isn't known gets an empty answer, and
    // then registers anew.
    services.On("/push/v1/next", [&services](const PeerRequest& request, Json& kept) -> PeerAnswer {
        SendLetters(kept, services.Now());
        const Json::List& sent = Sent(services, kept);
        const Json asked = Json::Parse(request.body);
        if (kept["push"]["players"][asked["playerId"].ToText()].IsNull()) return {.body = JsonTable()};
        const auto after = std::clamp<std::int64_t>(asked["after"].AsInteger().value_or(0), 0, std::ssize(sent));
        Json::List messages(sent.begin() + after, sent.end());
        std::erase_if(messages, [&](const Json& message) {
            return message["player"].AsText() && message["player"] != asked["playerId"];
        });
        return {.body = JsonTable{{"n", static_cast<std::int64_t>(sent.size())}, {"messages", std::move(messages)}}};
    });
}
