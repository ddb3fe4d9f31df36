// The maker's own server of advertisements, which promotes our games in each other. It is no part of the game's
// backend: its requests are signed with a secret of their own, and nobody repeats them.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "analytics/Analytics.h"
#include "cloud/client/VantrelRequest.h"
#include "content/DeviceTier.h"
#include "platform/SystemInfo.h"
#include "runtime/JsonSerializer.h"

enum class AdType : int { Interstitial = 0, Rewarded = 1 };

struct AdServerResponse {
    bool isSuccessful = false;  // also when the server has nothing to give
    Json payload;               // null when it has nothing
};

class AdServer {
public:
    struct Address {
        std::string url, secret;
    };
    AdServer(Address address, std::shared_ptr<IVantrelRequest> requests, std::shared_ptr<IDeviceTier> deviceTier,
             std::shared_ptr<ISystemInfo> system, std::shared_ptr<IAnalytics> analytics);

    // Limits, the games that it knows, and those of the hub.
    Routine CrossPromotionAdConfig(EnumeratorResult<AdServerResponse> response) const;
    // An advertisement. The server leaves out what is installed.
    Routine CrossPromotionAd(AdType type, std::vector<std::string> installedGames, int userProgress,
                             EnumeratorResult<AdServerResponse> response) const;

    // What came as the record that it stands for. One that says that it is of no use is reported, and is nothing.
    template <class Record>
    std::optional<Record> Read(const AdServerResponse& response) const {
        auto record = JsonSerializer::HashtableToObject<Record>(response.payload);
        if constexpr (requires { record->IsValid(); }) {
            if (record && !record->IsValid()) {
                ReportError(response.payload);
                return std::nullopt;
            }
        }
        return record;
    }

    // In hexadecimal digits. The path of the request belongs to what is signed.
    static std::string Sign(std::string_view secret, std::string_view path, std::string_view body);

private:
    Routine Ask(std::string path, Json body, EnumeratorResult<AdServerResponse> response) const;
    void ReportError(const Json& answer) const;

    Address address;
    std::shared_ptr<IVantrelRequest> requests;
    std::shared_ptr<IDeviceTier> deviceTier;
    std::shared_ptr<ISystemInfo> system;
    std::shared_ptr<IAnalytics> analytics;
};
