// The social network that players sign in with: its graph, which the game reads, and what stands behind the dialogs
// that the device shows. Its people answer: who is asked for a life or a key sends it after five seconds.
//
// `social.json` in the peer's folder lets something happen there; it is taken when the next request arrives:
//
//   {"letters": [{"from": "Rosa Marino", "to": ["Mia Berg"], "type": "life"}],
//    "declined": ["user_friends"],      what the next one who signs in doesn't allow
//    "ended": ["Mia Berg"]}             whose sessions end, on all devices
#include <algorithm>

#include "base/DateTime.h"
#include "base/Text.h"
#include "engine/assets/Resources.h"
#include "peer/Services.h"
#include "peer/services/People.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"
#include "runtime/Random.h"
#include "runtime/UrlHelper.h"

namespace {

constexpr std::int64_t secondsOfSession = 60 * 86400, secondsToAnswer = 5;
const std::string graph = "/v2.8/", faces = "/social/faces/";

const std::pair<std::string_view, std::string_view> gifts[] = {
    {"askforlives", "life"}, {"askforkey", "key"}, {"askforTournamentlives", "tournamentLife"}};

enum GraphError : int { UnknownRequest = 100, EndedSession = 190 };

Json ErrorAnswer(int code, std::string_view message) {
    return JsonTable{{"error", JsonTable{{"code", code}, {"message", message}}}};
}

std::vector<std::string> TextsOf(const Json& list) {
    std::vector<std::string> texts;
    for (const Json& entry : list.AsList() ? *list.AsList() : Json::List()) texts.push_back(entry.ToText());
    return texts;
}

bool Has(const std::vector<std::string>& texts, std::string_view text) { return std::ranges::count(texts, text) > 0; }

std::string FaceOf(const Person& person) {
    return std::string(person.face.empty() ? "Nobody" : person.face).append(".png");
}

// What the network knows, while it answers one request.
class Network {
public:
    Network(const PeerServices& services, Json& kept, const PeerRequest& request)
        : kept(kept), network(TableIn(kept, "socialNetwork")), now(services.Now()), host(request.Header("host")) {
        LetPeoplePlay(kept);
        const auto file = services.folder / "social.json";
        if (!Files::Exists(file)) return;
        const Json orders = ReadWritten(file);
        Files::Delete(file);
        for (const Json& letter : orders["letters"].AsList() ? *orders["letters"].AsList() : Json::List()) {
            std::vector<const Person*> receivers;  // also those who are no friends any more
            for (const std::string& name : TextsOf(letter["to"])) {
                if (const Person* receiver = FindPerson(name)) receivers.push_back(receiver);
            }
            if (const Person* sender = FindPerson(letter["from"].ToText())) Send(*sender, letter, std::move(receivers));
        }
        if (orders["declined"].AsList()) network.Set("declined", orders["declined"]);
        for (const std::string& name : TextsOf(orders["ended"])) {
            if (const Person* person = FindPerson(name)) EndSessions(*person);
        }
    }

    // ---- Behind the dialogs of the device

    // Returns the person who is signed in on the device. Each device has one of its own, unless the request names one.
    Json Who(const Json& asked) {
        const std::string device = asked["device"].ToText();
        Json& devices = TableIn(network, "devices");
        const Person* person = FindPerson((asked["person"].AsText() ? asked["person"] : devices[device]).ToText());
        if (asked["person"].AsText() && !person)
            return JsonTable{{"error", "Nobody here is called " + asked["person"].ToText()}};
        if (!person) person = &FindFree(*devices.AsTable());
        devices.Set(device, person->id);
        return JsonTable{{"id", person->id}, {"name", person->Name()}};
    }

    Json SignIn(const Json& asked) {
        const Person* person = FindPerson(asked["person"].ToText());
        if (!person) return JsonTable{{"error", "There is no such person"}};
        const auto declined = TextsOf(network["declined"]);
        network.AsTable()->Erase("declined");
        Json& permissions = TableIn(TableIn(network, "permissions"), person->id);
        for (const std::string& permission : TextsOf(asked["permissions"]))
            permissions.Set(permission, Has(declined, permission) ? "declined" : "granted");

        // As long as real ones, and with letters that mean something in addresses.
        const std::string token = fmt::format("{0}|{0}.{0}-{0}_{0}/{0}==", MakeGuid());
        const std::int64_t expires = now + secondsOfSession;
        TableIn(network, "sessions")
            .Set(IdOf("session", token), JsonTable{{"person", person->id}, {"expires", expires}});
        return JsonTable{{"token", token}, {"expires", expires}};
    }

    // Sends a letter to the friends that are asked for. With "isQuestion" it only returns who would get it.
    Json SendAsked(const Json& asked) {
        const Person* sender = WhoHas(asked["token"].ToText());
        if (!sender) return JsonTable{{"error", "The session has ended"}};
        std::vector<const Person*> receivers;
        const auto excluded = TextsOf(asked["exclude"]), filter = TextsOf(asked["filter"]);
        for (const Person* person : ReceiversOf(*sender, asked)) {
            if (Has(excluded, person->id)) continue;
            if (!filter.empty() && !Has(filter, IsPlaying(kept, *person) ? "app_users" : "app_non_users")) continue;
            receivers.push_back(person);
        }
        if (const auto most = asked["most"].AsInteger(); most && *most >= 0)
            receivers.resize(std::min(receivers.size(), static_cast<std::size_t>(*most)));
        if (receivers.empty()) return JsonTable{{"error", "There is no friend to send this to"}};
        if (asked["isQuestion"] != Json(true)) return Send(*sender, asked, receivers);
        Json::List names;
        for (const Person* person : receivers) names.emplace_back(person->Name());
        return JsonTable{{"names", std::move(names)}};
    }

    // ---- The graph

    Json Read(std::string_view address, const std::string& token) {
        const Person* me = WhoHas(token);
        if (!me) return ErrorAnswer(EndedSession, "The session has ended");
        const auto question = std::min(address.find('?'), address.size());
        const auto query = URLHelper::ParseQueryParams(address.substr(question));
        if (!query) return ErrorAnswer(UnknownRequest, "A field stands there twice");
        const auto valueOf = [&](const std::string& name) {
            return query->contains(name) ? query->at(name) : std::string();
        };
        const bool isDeleting = valueOf("method") == "DELETE";
        // The path is split before it is decoded, so that a slash in an id stays a part of the id.
        const auto path = Text::Split(address.substr(0, question), '/');
        const std::string first = URLHelper::UrlDecode(path[0]);
        const std::string_view second = path.size() > 1 ? path[1] : std::string_view();

        if (first == "me" && second.empty()) return Describe(*me, valueOf("fields"), true);
        if (first == "me" && second == "friends") return JsonTable{{"data", FriendsWhoPlay(*me, valueOf("fields"))}};
        if (first == "me" && second == "permissions") return isDeleting ? Leave(*me) : Permissions(*me);
        if (first == "me" && second == "apprequests") return JsonTable{{"data", LettersTo(*me)}};
        if (second == "picture") return Picture(first);
        if (second.empty() && isDeleting) return DeleteLetter(*me, first);
        return ErrorAnswer(UnknownRequest, "There is nothing at " + first);
    }

    Json ReadAll(const std::string& batch, const std::string& token) {
        const Json requests = Json::Parse(batch);
        if (!requests.AsList()) return ErrorAnswer(UnknownRequest, "The batch is no list");
        Json::List answers;
        for (const Json& request : *requests.AsList()) {
            const std::string address = request["relative_url"].ToText();
            const auto begin = address.starts_with(graph.substr(1)) ? graph.size() - 1 : 0;
            answers.push_back(
                JsonTable{{"code", 200}, {"body", Read(std::string_view(address).substr(begin), token).Write()}});
        }
        return answers;
    }

private:
    static const Person& FindFree(const JsonTable& devices) {
        const std::span<const Person> all = AllPeople();
        const auto free = std::ranges::find_if(all, [&](const Person& person) {
            return std::ranges::none_of(devices, [&](const auto& entry) { return entry.value == Json(person.id); });
        });
        return free == all.end() ? all[devices.Count() % all.size()] : *free;
    }
    const Person* WhoHas(const std::string& token) const {
        const Json& session = network["sessions"][IdOf("session", token)];
        return session["expires"].AsInteger().value_or(0) > now ? FindPerson(session["person"].ToText()) : nullptr;
    }
    bool IsSignedIn(const Person& person) const {
        const JsonTable* sessions = network["sessions"].AsTable();
        return sessions && std::ranges::any_of(*sessions, [&](const auto& session) {
                   return session.value["person"] == Json(person.id);
               });
    }
    void EndSessions(const Person& person) {
        JsonTable others;
        for (const auto& [token, session] : *TableIn(network, "sessions").AsTable()) {
            if (session["person"] != Json(person.id)) others[token] = session;
        }
        network.Set("sessions", std::move(others));
    }
    bool Allows(const Person& person, std::string_view permission) const {
        return network["permissions"][person.id][permission] == Json("granted");
    }

    Json Describe(const Person& person, const std::string& fields, bool isHimself) const {
        const JsonTable known{{"id", person.id},
                              {"name", person.Name()},
                              {"first_name", person.firstName},
                              {"last_name", person.lastName},
                              {"gender", person.gender},
                              {"installed", IsPlaying(kept, person)},
                              {"email", std::string(person.id) + "@example.com"}};
        JsonTable told;
        // What a person hasn't filled in is left out.
        for (const std::string_view field : Text::Split(fields.empty() ? "id,name" : fields, ',')) {
            const bool isHidden = field == "email" && !(isHimself && Allows(person, "email"));
            if (known.Contains(field) && !isHidden && *known.Find(field) != Json("")) told[field] = *known.Find(field);
        }
        return told;
    }
    Json::List FriendsWhoPlay(const Person& me, const std::string& fields) const {
        Json::List friends;
        for (const Person& person : AllPeople()) {
            if (Allows(me, "user_friends") && me.IsFriendOf(person) && IsPlaying(kept, person))
                friends.push_back(Describe(person, fields, false));
        }
        return friends;
    }

    Json Permissions(const Person& me) const {
        Json::List permissions;
        const JsonTable* stored = network["permissions"][me.id].AsTable();
        for (const auto& [name, status] : stored ? *stored : JsonTable())
            permissions.push_back(JsonTable{{"permission", name}, {"status", status}});
        return JsonTable{{"data", std::move(permissions)}};
    }
    Json Leave(const Person& me) {
        TableIn(network, "permissions").AsTable()->Erase(me.id);
        EndSessions(me);
        return JsonTable{{"success", true}};
    }

    Json Picture(const std::string& id) const {
        const Person* person = FindPerson(id);
        if (!person) return ErrorAnswer(UnknownRequest, "Nobody has this id");
        return JsonTable{{"data", JsonTable{{"url", fmt::format("https://{}{}{}?ext={}&hash=Ab/c.d==", host, faces,
                                                                FaceOf(*person), now)},
                                            {"is_silhouette", person->face.empty()}}}};
    }

    // Returns the friends whom the letter names, or all friends when it names none.
    static std::vector<const Person*> ReceiversOf(const Person& sender, const Json& letter) {
        const auto named = TextsOf(letter["to"]);
        std::vector<const Person*> receivers;
        for (const Person& person : AllPeople()) {
            const bool isMeant = named.empty() || Has(named, person.id) || Has(named, person.Name());
            if (isMeant && sender.IsFriendOf(person)) receivers.push_back(&person);
        }
        return receivers;
    }

    Json Send(const Person& sender, const Json& letter, std::vector<const Person*> receivers) {
        if (receivers.empty()) receivers = ReceiversOf(sender, letter);
        std::string data = letter["data"].AsText() ? *letter["data"].AsText() : "";
        if (letter["type"].AsText()) data = DataOf(sender, *letter["type"].AsText());
        const std::string request = TakeNumber();
        Json::List told;
        for (const Person* receiver : receivers) {
            Put(sender, *receiver, request, data, letter["message"].IsNull() ? "" : letter["message"].ToText(), now);
            told.emplace_back(receiver->id);
            Answer(*receiver, sender, Json::Parse(data.empty() ? "null" : data)["t"].ToText());
        }
        return JsonTable{{"request", request}, {"to", std::move(told)}};
    }
    // Returns the data of a request, in the form in which the game writes it.
    std::string DataOf(const Person& sender, std::string_view type) const {
        return Json(JsonTable{{"c", UserIdOf(kept, sender)}, {"t", type}, {"s", sender.firstName}}).Write();
    }
    std::string TakeNumber() {
        const std::int64_t number = network["lastRequest"].AsInteger().value_or(510000000);
        network.Set("lastRequest", number + 1);
        return std::to_string(number + 1);
    }
    void Put(const Person& sender, const Person& receiver, std::string_view request, std::string_view data,
             std::string_view message, std::int64_t time) {
        TableIn(network, "letters")
            .Set(fmt::format("{}_{}", request, receiver.id),
                 JsonTable{
                     {"from", sender.id}, {"to", receiver.id}, {"data", data}, {"message", message}, {"time", time}});
    }
    // Lets a person answer a request by himself, when nobody has signed in as him on this peer.
    void Answer(const Person& asked, const Person& asking, std::string_view type) {
        const auto gift = std::ranges::find(gifts, type, [](const auto& pair) { return pair.first; });
        if (gift == std::end(gifts) || IsSignedIn(asked) || !IsPlaying(kept, asked)) return;
        Put(asked, asking, TakeNumber(), DataOf(asked, gift->second), "With pleasure!", now + secondsToAnswer);
    }

    Json::List LettersTo(const Person& me) const {
        Json::List list;
        const JsonTable* letters = network["letters"].AsTable();
        for (const auto& [id, letter] : letters ? *letters : JsonTable()) {
            const std::int64_t time = letter["time"].AsInteger().value_or(0);
            const Person* sender = FindPerson(letter["from"].ToText());
            if (letter["to"] != Json(me.id) || time > now || !sender) continue;
            list.push_back(
                JsonTable{{"id", id},
                          {"created_time", DateTime::FromUnixSeconds(time).Format("yyyy-MM-ddTHH:mm:ss") + "+0000"},
                          {"data", letter["data"]},
                          {"message", letter["message"]},
                          {"from", JsonTable{{"id", sender->id}, {"name", sender->Name()}}},
                          {"to", JsonTable{{"id", me.id}, {"name", me.Name()}}}});
        }
        return list;
    }
    Json DeleteLetter(const Person& me, const std::string& id) {
        JsonTable& letters = *TableIn(network, "letters").AsTable();
        const Json* letter = letters.Find(id);
        if (!letter || (*letter)["to"] != Json(me.id)) return ErrorAnswer(UnknownRequest, "There is no such request");
        letters.Erase(id);
        return JsonTable{{"success", true}};
    }

    Json& kept;
    Json network;  // shares its table with the kept data
    const std::int64_t now;
    const std::string host;
};

PeerAnswer AnswerGraph(Network& network, const PeerRequest& request) {
    const bool isBatch = request.method == "POST";
    const auto fields = URLHelper::ParseQueryParams(isBatch ? request.body : request.query);
    const auto valueOf = [&](const std::string& name) {
        return fields && fields->contains(name) ? fields->at(name) : std::string();
    };
    const std::string token = valueOf("access_token");
    PeerAnswer answer;
    answer.body = isBatch ? network.ReadAll(valueOf("batch"), token)
                          : network.Read(request.path.substr(graph.size()) + "?" + request.query, token);
    if (!answer.body["error"].IsNull()) answer.status = 400;
    if (answer.body["error"]["code"] == Json(EndedSession))
        answer.headers["WWW-Authenticate"] = R"(Bearer error="invalid_token")";
    return answer;
}

}  // namespace

bool IsSessionOf(const Json& kept, std::string_view personId, std::string_view token, std::int64_t now) {
    const Json& session = kept["socialNetwork"]["sessions"][IdOf("session", token)];
    return session["person"] == Json(personId) && session["expires"].AsInteger().value_or(0) > now;
}

void AddSocialNetwork(PeerServices& services) {
    services.addresses["SOCIAL_URL"] = "https://127.0.0.1:PORT";

    const auto on = [&services](const std::string& path, PeerAnswer (*answer)(Network&, const PeerRequest&)) {
        services.On(path, [&services, answer](const PeerRequest& request, Json& kept) -> PeerAnswer {
            if (!request.isServed) return {.body = JsonTable()};
            Network network(services, kept, request);
            return answer(network, request);
        });
    };
    on(graph, &AnswerGraph);
    on("/social/who", [](Network& network, const PeerRequest& request) -> PeerAnswer {
        return {.body = network.Who(Json::Parse(request.body))};
    });
    on("/social/sign-in", [](Network& network, const PeerRequest& request) -> PeerAnswer {
        return {.body = network.SignIn(Json::Parse(request.body))};
    });
    on("/social/requests", [](Network& network, const PeerRequest& request) -> PeerAnswer {
        return {.body = network.SendAsked(Json::Parse(request.body))};
    });
    // These requests are only answered: the recording of all requests holds them.
    on("/social/events", [](Network&, const PeerRequest&) -> PeerAnswer { return {.body = JsonTable()}; });

    services.On(faces, [](const PeerRequest& request, Json&) -> PeerAnswer {
        const std::string name = request.path.substr(faces.size());
        if (std::ranges::find(AllPeople(), name, &FaceOf) == AllPeople().end()) return {.status = 404};
        return {.file = Resources::LoadBytes("Faces/" + name)};
    });
}
