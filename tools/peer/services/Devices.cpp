#include "peer/Services.h"

void AddDevices(PeerServices& services) {
    services.addresses["CLOUD_URL"] = "https://127.0.0.1:PORT";

    // A device that sends a new description keeps its id.
    services.OnCloud("/devices/v1/create-or-update", Signer::Device, [](CloudCall& call) -> Json {
        const Json& told = call.body["device"];
        if (told["uid"] != Json(call.deviceUid)) return Refuse(-7, "The device isn't the one of the context");
        Json& device = TableIn(TableIn(call.kept, "devices"), call.deviceUid);
        for (const auto& [key, value] : *told.AsTable()) device.Set(key, value);

        const std::string installId = IdOf("install", call.deviceUid);
        call.headers["x-vantrel-install-id"] = installId;
        return JsonTable{{"device", JsonTable{{"_id", IdOf("device", call.deviceUid)},
                                              {"installId", installId},
                                              {"pushEnabled", device["pushEnabled"]},
                                              {"countryCode", "DK"}}}};
    });
}
