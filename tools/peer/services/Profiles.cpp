#include "peer/Services.h"

namespace {

// Returns the profile of the user who is signed in, or else that of the device.
Json& ProfileOf(CloudCall& call) {
    const std::string owner = call.userId.empty() ? "device " + call.deviceUid : "user " + call.userId;
    return (*TableIn(call.kept, "profiles").AsTable())[owner];
}

void Take(CloudCall& call, Json& profile) {
    for (const char* key : {"userName", "avatar", "publicData"}) {
        if (!call.body[key].IsNull()) profile.Set(key, call.body[key]);
    }
}

}  // namespace

void AddProfiles(PeerServices& services) {
    services.OnCloud("/profile/v1/get", Signer::Device, [](CloudCall& call) -> Json {
        if (const Json& profile = ProfileOf(call); !profile.IsNull()) return JsonTable{{"profile", profile}};
        return JsonTable();
    });
    services.OnCloud("/profile/v1/create", Signer::Device, [](CloudCall& call) -> Json {
        Json profile = JsonTable{{"_id", IdOf("profile", call.deviceUid + " " + call.userId)},
                                 {"country", "DK"},
                                 {"deviceId", IdOf("device", call.deviceUid)}};
        if (!call.userId.empty()) profile.Set("userId", call.userId);
        Take(call, profile);
        ProfileOf(call) = profile;
        return JsonTable{{"profile", profile}};
    });
    services.OnCloud("/profile/v1/update", Signer::Device, [](CloudCall& call) -> Json {
        Json& profile = ProfileOf(call);
        if (profile.IsNull()) return Refuse(-404, "There is no profile");
        Take(call, profile);
        return JsonTable{{"profile", profile}};
    });
}
