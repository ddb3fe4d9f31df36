#pragma once

#include <memory>
#include <string>

#include "inventory/LivesConfig.h"
#include "runtime/DateHelper.h"

class IConfigurationManager;

// When the player may send lives to his friends again. Without an interval in the configuration he never may.
class SendLivesAtStartManager {
public:
    explicit SendLivesAtStartManager(std::shared_ptr<IConfigurationManager> configuration,
                                     std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>());

    bool CanShowSendLivesAtStart() const;
    TimeSpan GetTimeToNextSendLives() const;  // below zero once it is over
    void ResetTimer();                        // the player has just sent some
    // Each player of this device has a pause of his own. Nobody is signed in at first.
    void SetPlayer(const std::string& mark);

private:
    TimeSpan Interval() const;

    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<IVantrelDateTime> clock;
    std::string place;  // where this player's time is stored
    DateTime lastTimeSent;
};
