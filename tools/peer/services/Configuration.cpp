#include "peer/Services.h"

// Serves what lies in the peer's folder: `configuration.json`, a whole document as the game's own, whose "Version" must
// be higher than that of the game; and `ab-tests.json`, a list of tests.
void AddConfiguration(PeerServices& services) {
    services.OnCloud("/game/v3/configuration/get", Signer::Device, [](CloudCall& call) -> Json {
        const Json document = ReadWritten(call.folder / "configuration.json");
        if (document["Version"].AsNumber().value_or(0) > call.body["version"].AsNumber().value_or(0))
            return JsonTable{{"configuration", document}};
        return JsonTable{{"returnCode", 1}};
    });

    services.OnCloud("/game/v1/ab-tests/get", Signer::Device, [](CloudCall& call) -> Json {
        const Json all = ReadWritten(call.folder / "ab-tests.json");
        const Json::List* supported = call.body["supportedHashes"].AsList();
        Json::List tests;
        for (const Json& test : all.AsList() ? *all.AsList() : Json::List()) {
            if (supported && std::ranges::count(*supported, test["definitionHash"]) > 0) tests.push_back(test);
        }
        return JsonTable{{"tests", std::move(tests)}};
    });
}
