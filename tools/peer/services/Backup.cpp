#include "peer/Services.h"
#include "runtime/Codecs.h"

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
