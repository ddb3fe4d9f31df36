#include "peer/Services.h"
#include "runtime/Codecs.h"

namespace {

// The parts of a form by their names.
std::map<std::string, std::string> ReadForm(const PeerRequest& request) {
    std::map<std::string, std::string> parts;
    const std::string type = request.Header("content-type");
    const auto mark = type.find("boundary=");
    if (mark == std::string::npos) return parts;
    const std::string boundary = "--" + type.substr(mark + 9);
    for (auto begin = request.body.find(boundary); begin != std::string::npos;) {
        begin += boundary.size();
        const auto end = request.body.find("\r\n" + boundary, begin);
        if (end == std::string::npos) break;
        const std::string part = request.body.substr(begin, end - begin);
        const auto content = part.find("\r\n\r\n"), name = part.find(" name=\"");
        if (content != std::string::npos && name < content)
            parts[part.substr(name + 7, part.find('"', name + 7) - name - 7)] = part.substr(content + 4);
        begin = end + 2;
    }
    return parts;
}

}  // namespace

// Keeps the last copy of each device's settings.
void AddBackup(PeerServices& services) {
    services.addresses["USER_SETTINGS_BACKUP_URL"] = "https://127.0.0.1:PORT/backup";

    services.On("/backup/save", [&services](const PeerRequest& request, Json& kept) -> PeerAnswer {
        constexpr int badForm = 10, badSignature = -7;
        auto form = ReadForm(request);
        if (!form.contains("deviceUid") || form["game"] != services.game.at("GAME_ID") ||
            !form.contains("userSettings"))
            return {Refuse(badForm, "The form isn't whole")};
        const Json isSigned(JsonTable{{"deviceUid", form["deviceUid"]},
                                      {"game", form["game"]},
                                      {"userSettings", Codecs::ToBase64(form["userSettings"])}});
        const std::string signature =
            Codecs::ToHex(Codecs::HmacSha256(services.game.at("HMAC_SIGNATURE_SECRET"), isSigned.Write()));
        if (!Codecs::AreEqual(signature, request.Header("x-vantrel-backup-signature")))
            return {Refuse(badSignature, "The signature is wrong")};
        const Json document = Json::Parse(Codecs::Gunzip(form["userSettings"]).value_or("null"));
        if (!document.AsTable()) return {Refuse(badForm, "The settings can't be read")};
        if (request.isServed) TableIn(kept, "backups").Set(form["deviceUid"], document);
        return {JsonTable{{"returnCode", 0}}};
    });
}
