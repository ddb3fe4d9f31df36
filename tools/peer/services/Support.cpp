// The help desk. It keeps a conversation for each player, and for each device on which nobody is signed in. Its staff
// answers after five seconds with what a letter asks for: "gift" brings one, "lost" the farthest game that the backup
// service has kept; anything else is thanked for.
//
// `support.json` in the peer's folder lets it write something else, to whoever asks next:
//
//   [{"body": "Ahoy!", "bodyTranslated": "Ahoi!", "context": "facebook_engagement_reward",
//     "attachments": [{"name": "Coin", "amount": 50}], "files": ["map.png"], "backup": true}]
//
// Everything may be left out; the files lie in the folder `files`. Other members of a letter, such as "createdAt", are
// written as they stand.
#include <algorithm>

#include "base/DateTime.h"
#include "base/Text.h"
#include "peer/Services.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"
#include "runtime/Random.h"

namespace {

constexpr std::int64_t secondsToReply = 5, secondsToUpload = 600;
constexpr std::size_t largestPicture = 10 << 20;
constexpr int unknownMessage = -404;
const std::string endpoints = "/game/v1/user-support-conversations/", pictures = "/pictures/";

Json::List& ListIn(Json& table, std::string_view member) {
    if (!table[member].AsList()) table.Set(member, Json::List());
    return *table[member].AsList();
}

std::string Write(std::int64_t time) { return DateTime::FromUnixSeconds(time).Format("yyyy-MM-dd'T'HH:mm:ss'.000Z'"); }

// ---- Letters

// What a letter doesn't have is null, and the database adds a member of its own.
Json MakeLetter(std::string_view sender, std::int64_t time) {
    return JsonTable{{"_id", MakeGuid()},
                     {"createdAt", Write(time)},
                     {"updatedAt", Write(time)},
                     {"sender", sender},
                     {"read", sender == "user"},
                     {"bodyTranslated", Json()},
                     {"context", Json()},
                     {"attachments", Json::List()},
                     {"fileAttachments", Json::List()},
                     {"backup", Json()},
                     {"__v", 0}};
}

Json MakeGift(std::string_view name, std::int64_t amount) {
    return JsonTable{{"name", name}, {"amount", amount}, {"claimed", false}};
}

// Returns the farthest game of all that are kept, as players who ask for a backup have usually begun anew.
Json FindBackup(const Json& kept, std::int64_t time) {
    const auto levelsOf = [](const Json& document) {
        return document["privateSettings"]["le"]["map"].AsInteger().value_or(-1);
    };
    Json farthest;
    for (const auto& [device, document] : kept["backups"].AsTable() ? *kept["backups"].AsTable() : JsonTable())
        if (farthest.IsNull() || levelsOf(document) > levelsOf(farthest)) farthest = document;
    if (farthest.IsNull()) return farthest;
    return JsonTable{{"state", "pending"}, {"data", farthest.Write()}, {"lastModified", Write(time)}};
}

Json AnswerTo(const std::string& text, const Json& kept, std::int64_t time) {
    Json letter = MakeLetter("support", time);
    letter.Set("senderName", "Captain");
    const std::string asked = Text::ToLower(text);
    if (asked.contains("gift")) {
        letter.Set("body", "Oh dear! Here is a new one, and a little extra.");
        letter.Set("attachments", Json::List{MakeGift("Coin", 100), MakeGift("BoosterShield", 3)});
    } else if (asked.contains("lost")) {
        const Json backup = FindBackup(kept, time);
        letter.Set("body", backup.IsNull() ? "We have looked everywhere, but found no game of yours."
                                           : "We have found your game! Do you want it back?");
        if (!backup.IsNull()) letter.Set("backup", backup);
    } else {
        letter.Set("body", "Thank you for your letter!");
        letter.Set("bodyTranslated", "Danke für deinen Brief!");
    }
    return letter;
}

Json WriteAsTold(const Json& told, const CloudCall& call) {
    Json letter = MakeLetter("support", call.now);
    letter.Set("senderName", "Captain");
    for (const auto& [member, value] : *told.AsTable()) letter.Set(member, value);
    if (const Json::List* const gifts = told["attachments"].AsList()) {
        letter.Set("attachments", Json::List());
        for (const Json& gift : *gifts)
            ListIn(letter, "attachments")
                .push_back(MakeGift(gift["name"].ToText(), gift["amount"].AsInteger().value_or(1)));
    }
    for (const Json& file : told["files"].AsList() ? *told["files"].AsList() : Json::List()) {
        const std::string name = file.ToText();
        const std::string type = name.ends_with(".pdf")   ? "application/pdf"
                                 : name.ends_with(".mp4") ? "video/mp4"
                                 : name.ends_with(".jpg") ? "image/jpeg"
                                                          : "image/png";
        ListIn(letter, "fileAttachments")
            .push_back(JsonTable{{"url", "https://" + call.host + "/files/" + name}, {"fileType", type}});
    }
    letter.Set("backup", told["backup"] == Json(true) ? FindBackup(call.kept, call.now) : Json());
    return letter;
}

// ---- Conversations

class Desk {
public:
    explicit Desk(CloudCall& call)
        : call(call),
          conversation(
              TableIn(TableIn(call.kept, "support"), call.userId.empty() ? "device " + call.deviceUid : call.userId)) {
        conversation.Set("device", call.deviceUid);
        if (const auto file = call.folder / "support.json"; Files::Exists(file)) {
            const Json told = ReadWritten(file);
            Files::Delete(file);
            for (const Json& letter : told.AsList() ? *told.AsList() : Json::List{told})
                if (letter.AsTable()) Letters().push_back(WriteAsTold(letter, call));
        }
        SendLetters(call.kept, call.now);
    }

    Json GetAll() { return JsonTable{{"messages", Letters()}}; }

    Json CheckUnread() {
        Json::List unread;
        std::ranges::copy_if(Letters(), std::back_inserter(unread),
                             [](const Json& letter) { return letter["read"] == Json(false); });
        const auto count = static_cast<std::int64_t>(unread.size());
        return JsonTable{{"messages", std::move(unread)}, {"unread", count}};
    }

    Json SetRead() {
        for (Json& letter : Letters()) letter.Set("read", true);
        return JsonTable();
    }

    Json Submit() {
        const Json& told = call.body["message"];
        if (!told["body"].AsText()) return Refuse(-7, "There is no letter");
        Json letter = MakeLetter("user", call.now);
        for (const char* const member : {"body", "senderName", "senderEmail", "context", "fileAttachments"})
            if (!told[member].IsNull()) letter.Set(member, told[member]);
        conversation.Set("player", told["meta"]);  // describes the player's situation, which only the staff sees
        Letters().push_back(letter);
        if (told["context"].IsNull())
            ListIn(conversation, "coming")
                .push_back(AnswerTo(told["body"].ToText(), call.kept, call.now + secondsToReply));
        return JsonTable{{"_id", letter["_id"]}, {"conversationId", IdOf("conversation", call.userId)}};
    }

    // Claims gifts, and returns only those that this call has claimed. Without a letter's id it claims everything of
    // all letters.
    Json Claim(const Json& messageId, const Json::List* names) {
        Json::List claimed;
        bool isKnown = messageId.IsNull();
        for (Json& letter : Letters()) {
            if (!messageId.IsNull() && letter["_id"] != messageId) continue;
            isKnown = true;
            for (Json& gift : ListIn(letter, "attachments")) {
                if (gift["claimed"] == Json(true) || (names && !std::ranges::count(*names, gift["name"]))) continue;
                gift.Set("claimed", true);
                claimed.push_back(gift);
            }
        }
        if (!isKnown) return Refuse(unknownMessage, "There is no such letter");
        return JsonTable{{"claimedAttachments", std::move(claimed)}};
    }

    Json SetBackup(std::string_view state) {
        for (Json& letter : Letters()) {
            if (letter["_id"] != call.body["messageId"] || letter["backup"].IsNull()) continue;
            TableIn(letter, "backup").Set("state", state);
            return JsonTable();
        }
        return Refuse(unknownMessage, "There is no such letter with a saved game");
    }

private:
    Json::List& Letters() { return ListIn(conversation, "messages"); }

    CloudCall& call;
    Json& conversation;
};

// ---- Pictures: the backend signs a form, with which the storage takes a file from anybody

Json MakeForm(const PeerServices& services, const CloudCall& call) {
    const std::string key = IdOf("pictures", call.userId.empty() ? call.deviceUid : call.userId);
    const std::string policy =
        Codecs::ToBase64(Json(JsonTable{{"expiration", call.now + secondsToUpload}, {"key", key}}).Write());
    const JsonTable form{{"AWSAccessKeyId", "peer"},
                         {"policy", policy},
                         {"signature", services.SecretOf("pictures " + policy)},
                         {"acl", "public-read"},
                         {"Cache-Control", "max-age=31536000"},
                         {"key", key}};
    return JsonTable{{"result", JsonTable{{"postUrl", "https://" + call.host + pictures}, {"partialRequest", form}}}};
}

PeerAnswer RefusePicture(std::string_view code, std::string_view message) {
    return {.file = fmt::format("<Error><Code>{}</Code><Message>{}</Message></Error>", code, message),
            .status = 403,
            .headers = {{"Content-Type", "application/xml"}}};
}

PeerAnswer TakePicture(const PeerServices& services, const PeerRequest& request) {
    auto form = ReadForm(request);
    const std::string &key = form["key"], &picture = form["file"];
    const Json policy = Json::Parse(Codecs::FromBase64(form["policy"]).value_or("null"));
    if (!Codecs::AreEqual(services.SecretOf("pictures " + form["policy"]), form["signature"]))
        return RefusePicture("SignatureDoesNotMatch", "The signature is wrong.");
    if (policy["expiration"].AsInteger().value_or(0) < services.Now())
        return RefusePicture("AccessDenied", "The policy has expired.");
    if (!key.starts_with(policy["key"].ToText() + "_") || key.find_first_of("/\\") != std::string::npos)
        return RefusePicture("AccessDenied", "This key isn't allowed.");
    if (picture.size() > largestPicture) return RefusePicture("EntityTooLarge", "This picture is too large.");
    if (!picture.starts_with("\x89PNG")) return RefusePicture("InvalidRequest", "This is no picture.");
    if (request.isServed) Files::Write(services.folder / "pictures" / key, picture);
    return {.status = 204};
}

}  // namespace

void SendLetters(Json& kept, std::int64_t now) {
    const JsonTable conversations = kept["support"].AsTable() ? *kept["support"].AsTable() : JsonTable();
    for (const auto& [owner, shared] : conversations) {
        Json conversation = shared;  // this copy shares its table with the original
        Json::List& coming = ListIn(conversation, "coming");
        const auto isWritten = [&](const Json& letter) { return letter["createdAt"].ToText() <= Write(now); };
        for (const Json& letter : coming) {
            if (!isWritten(letter)) continue;
            ListIn(conversation, "messages").push_back(letter);
            // The push service knows the device under this name, which the game derives in the same way.
            const std::string device = Codecs::ToHex(Codecs::Sha256("push " + conversation["device"].ToText()));
            ListIn(TableIn(kept, "push"), "messages")
                .push_back(
                    JsonTable{{"title", "Dabbleroo"},
                              {"body", "The help desk has written to you."},
                              {"player", IdOf("push", device)},
                              {"additionalData", JsonTable{{"event", "newSupportMessage"}, {"unreadMessages", 1}}}});
        }
        std::erase_if(coming, isWritten);
    }
}

void AddSupport(PeerServices& services) {
    const auto add = [&](const char* endpoint, Json (*answer)(Desk& desk, const Json& body)) {
        services.OnCloud(endpoints + endpoint, Signer::Device, [answer](CloudCall& call) {
            Desk desk(call);
            return answer(desk, call.body);
        });
    };
    add("get-all", [](Desk& desk, const Json&) { return desk.GetAll(); });
    add("check-unread", [](Desk& desk, const Json&) { return desk.CheckUnread(); });
    add("set-conversation-read", [](Desk& desk, const Json&) { return desk.SetRead(); });
    add("submit", [](Desk& desk, const Json&) { return desk.Submit(); });
    add("claim-all-attachments", [](Desk& desk, const Json&) { return desk.Claim({}, nullptr); });
    add("claim-attachments", [](Desk& desk, const Json& body) {
        const Json::List none;
        const Json::List* const names = body["attachmentNames"].AsList();
        return desk.Claim(body["messageId"].ToText(), names ? names : &none);
    });
    add("apply-backup", [](Desk& desk, const Json&) { return desk.SetBackup("applied"); });
    add("dismiss-backup", [](Desk& desk, const Json&) { return desk.SetBackup("dismissed"); });
    services.OnCloud(endpoints + "generate-partial-upload-request", Signer::Device,
                     [&services](CloudCall& call) { return MakeForm(services, call); });

    services.On(pictures, [&services](const PeerRequest& request, Json&) -> PeerAnswer {
        if (request.method == "POST") return TakePicture(services, request);
        const std::string name = request.path.substr(pictures.size());
        // Looks the name up in the folder's list, so that no path can lead out of the folder.
        for (const auto& file : Files::List(services.folder / "pictures")) {
            if (file.filename() == name) return {.file = Files::Read(file), .headers = {{"Content-Type", "image/png"}}};
        }
        return {.status = 404};
    });
}
