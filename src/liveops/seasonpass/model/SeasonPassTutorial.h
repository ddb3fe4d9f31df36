#pragma once

#include "liveops/seasonpass/SeasonPassProgression.h"
#include "presentation/ViewTutorials.h"

// The guided tour through the track.
class SeasonPassTutorialStatusQuerier final {
public:
    SeasonPassTutorialStatusQuerier(std::shared_ptr<SeasonPassFeatureHandler> handler,
                                    std::shared_ptr<SeasonPassActivation> activation,
                                    std::shared_ptr<SeasonPassProgression> progression,
                                    std::shared_ptr<IConfigurationManager> configuration,
                                    std::shared_ptr<ITutorialPersistence> persistence)
        : handler(std::move(handler)),
          activation(std::move(activation)),
          progression(std::move(progression)),
          config(std::move(configuration)),
          persistence(std::move(persistence)) {}

    bool HasSeenTutorial() const;  // also true when the tour can't run any more
    bool CanRunTutorial() const;

private:
    std::shared_ptr<SeasonPassFeatureHandler> handler;
    std::shared_ptr<SeasonPassActivation> activation;
    std::shared_ptr<SeasonPassProgression> progression;
    ConfigGetter<SeasonPassConfig> config;
    std::shared_ptr<ITutorialPersistence> persistence;  // may be null
};

// Registers the condition "SeasonPassTutorial" under which it may begin.
void AddSeasonPassTutorialCondition(std::shared_ptr<SeasonPassTutorialStatusQuerier> status,
                                    ITutorialConditionRegistry& conditions);
