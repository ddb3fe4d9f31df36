// Asks players now and then whether they like the game. Those who love it are led to the store and get a few coins, and
// others may write what is missing. `ReviewConfig` can switch all of this off.
#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "cloud/client/RequestFactory.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"
#include "runtime/DateHelper.h"
#include "runtime/Routine.h"
#include "support/SupportUser.h"

struct ReviewConfig {
    int AskForReviewEveryNthRun = -1;  // below 0: never
    int AskForReviewMinInterval = 0;   // seconds between two questions
    int Layout = 0;                    // 0 asks whether the player likes the game, anything else for stars

    static void Describe(auto& type) {
        type.With(ConfigProvider{"ReviewConfig"})
            .Json("AskForReviewEveryNthRun", &ReviewConfig::AskForReviewEveryNthRun)
            .Json("AskForReviewMinInterval", &ReviewConfig::AskForReviewMinInterval)
            .Json("Layout", &ReviewConfig::Layout);
    }
};

class ReviewManager final {
public:
    // A player who has answered is asked again when there is a new version of the game.
    ReviewManager(std::shared_ptr<IConfigurationManager> configuration, std::shared_ptr<IAnalytics> analytics,
                  std::shared_ptr<RequestFactory> requests, std::shared_ptr<UserSupport::IUser> user,
                  std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>());

    // Counts a run of the game. When it is time to ask the player, the whole conversation takes place.
    Routine MarkRun(EnumeratorResult<bool> didShow);
    bool WillAsk() const;  // whether the next run would ask the player if it were counted now

private:
    bool CountRun();
    Routine Ask();
    Routine AskForFeedback();
    Routine SubmitFeedback(std::string message);

    ConfigGetter<ReviewConfig> config;
    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<RequestFactory> requests;
    std::shared_ptr<UserSupport::IUser> user;
    std::shared_ptr<IVantrelDateTime> clock;
};

// Each time the player comes back to the game is a run. He is asked on the map, when it is his turn there.
std::shared_ptr<IMapPopup> MakeReviewPopup(const std::shared_ptr<ReviewManager>& manager);
