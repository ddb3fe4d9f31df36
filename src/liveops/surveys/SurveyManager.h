#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "analytics/Analytics.h"
#include "liveops/surveys/SurveyData.h"
#include "runtime/Routine.h"

class IInventoryManager;

// Leads a player through a survey: whether he wants to take part, page after page, and what he gets for it. Each page
// is reported at once. The reward is given as soon as the last one is answered, and shown afterwards.
class SurveyManager : public std::enable_shared_from_this<SurveyManager> {
public:
    SurveyManager(std::shared_ptr<IAnalytics> analytics, std::shared_ptr<IInventoryManager> inventory)
        : analytics(std::move(analytics)), inventory(std::move(inventory)) {}

    // Asks the player. `end` is called once, when no more questions follow, whether he has taken part or not. Don't
    // show the survey again after that, because its reward may be given in the same moment. Without questions nothing
    // happens, and `end` isn't called.
    Routine StartSurvey(std::string surveyId, SurveyMetaData survey, std::function<void()> end);

    // For the views, while a survey is shown.
    void SendIntroAnswer(const std::string& question, const std::string& answer);
    void SendPageAnswers(int pageNumber, std::vector<AnswerResultData> answers);

private:
    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<IInventoryManager> inventory;
    SurveyResultData current;  // which survey, and the page that was reported last
};
