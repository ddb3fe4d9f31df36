#pragma once

#include <vector>

#include "accounts/AppRequests.h"
#include "accounts/SocialAccount.h"
#include "analytics/Analytics.h"
#include "runtime/DateHelper.h"
#include "runtime/LocalStorage.h"

// Remembers until when each friend isn't to be asked again, for each type of request.
class Cooldowns final : public ICooldownRepository {
public:
    explicit Cooldowns(std::shared_ptr<IVantrelDateTime> clock) : clock(std::move(clock)) {}
    TimeSpan GetRemaining(SendableAppRequest request, const std::string& friendId) const override;
    // Starts the cooldown for these friends. One that ends later stays as it is.
    void Begin(SendableAppRequest request, const std::vector<std::string>& friendIds);
    void ForgetAll() {
        stored = {};
        storage.Delete();
    }

private:
    struct CooldownInfo {
        std::string AppRequestType, UserId;
        std::int64_t Timestamp = 0;  // its end, in ticks of a UTC date
        static void Describe(auto& type) {
            type.Json("appRequestType", &CooldownInfo::AppRequestType).Json("userId", &CooldownInfo::UserId);
            type.Json("timestamp", &CooldownInfo::Timestamp);
        }
    };
    struct StoredCooldowns {
        std::vector<CooldownInfo> Cooldowns;
        static void Describe(auto& type) { type.Json("cooldowns", &StoredCooldowns::Cooldowns); }
    };

    std::shared_ptr<IVantrelDateTime> clock;
    LocalStorageJSONObject<StoredCooldowns> storage{"FacebookRequests", "RequestCooldowns"};
    StoredCooldowns stored = storage.Load();
};

// Sends letters through the network's own dialog.
class AppRequestSender final : public IAppRequestSender, public std::enable_shared_from_this<AppRequestSender> {
public:
    AppRequestSender(std::shared_ptr<ISocialGraph> graph, std::shared_ptr<IFacebookCache> player,
                     std::shared_ptr<IAnalytics> analytics, std::shared_ptr<IAccount> account,
                     std::shared_ptr<Cooldowns> cooldowns)
        : graph(std::move(graph)),
          player(std::move(player)),
          analytics(std::move(analytics)),
          account(std::move(account)),
          cooldowns(std::move(cooldowns)) {}

    Routine SendRequest(SendableAppRequest request, std::vector<std::string> receivers,
                        EnumeratorResult<SocialAnswer> answer) override;

private:
    void ReportSent(const std::string& type, const SendRequestAnswer& answer);
    void ReportFailed(const std::string& type, const SocialAnswer& answer);

    std::shared_ptr<ISocialGraph> graph;
    std::shared_ptr<IFacebookCache> player;
    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<IAccount> account;
    std::shared_ptr<Cooldowns> cooldowns;
};
