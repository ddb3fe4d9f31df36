#pragma once

#include <filesystem>
#include <map>
#include <set>

#include "accounts/Portraits.h"
#include "accounts/SocialGraph.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "cloud/client/VantrelRequest.h"
#include "cloud/sync/IAccount.h"
#include "runtime/DateHelper.h"

// Keeps the pictures that were fetched, in memory until the game ends, and on disk until the week does.
class PortraitCache {
public:
    PortraitCache(std::filesystem::path folder, std::shared_ptr<IVantrelDateTime> clock)
        : folder(std::move(folder)), clock(std::move(clock)) {}

    std::shared_ptr<Texture> Find(const std::string& facebookId);  // null when it has to be fetched
    // Null when the bytes are no picture. Then nothing is kept.
    std::shared_ptr<Texture> Add(const std::string& facebookId, const std::string& bytes);
    void ForgetOtherWeeks();
    void ForgetAll();

private:
    std::filesystem::path FileOf(const std::string& facebookId) const;

    std::filesystem::path folder;
    std::shared_ptr<IVantrelDateTime> clock;
    std::map<std::string, std::shared_ptr<Texture>> portraits;
};

class PortraitLoader final : public IPortraitLoader, public std::enable_shared_from_this<PortraitLoader> {
public:
    PortraitLoader(std::shared_ptr<ISocialGraph> graph, std::shared_ptr<IVantrelRequest> requests,
                   IApplicationLifeCycleEvents& lifeCycle, std::shared_ptr<IAccount> account, PortraitCache kept);
    Routine LoadPortrait(std::string facebookId, Callback callback) override;

private:
    Routine Fetch(std::string facebookId, EnumeratorResult<std::shared_ptr<Texture>> portrait);

    std::shared_ptr<ISocialGraph> graph;
    std::shared_ptr<IVantrelRequest> requests;
    std::shared_ptr<IAccount> account;
    PortraitCache cache;
    std::set<std::string> faceless;  // who has no picture; asked again after the next start
    std::weak_ptr<bool> turn;        // lives as long as a face is fetched
    Subscription booted, resumed, userChanged;
};
