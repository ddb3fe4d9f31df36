#include "liveops/surveys/SurveyManager.h"

#include "analytics/BasicEvent.h"
#include "inventory/IInventoryManager.h"
#include "liveops/surveys/SurveyViews.h"
#include "ui/UIViewManager.h"

namespace {

struct SurveyResults : BasicEvent {
    std::string surveyId, surveyName;
    int surveyPage = 0;
    std::string surveyAnswers;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>()
            .With(AnalyticsEvent{"surveyResults"})
            .Parameter("surveyId", &SurveyResults::surveyId)
            .Parameter("surveyName", &SurveyResults::surveyName);
        type.Parameter("surveyPage", &SurveyResults::surveyPage)
            .Parameter("surveyAnswers", &SurveyResults::surveyAnswers);
    }
};

}  // namespace

Routine SurveyManager::StartSurvey(std::string surveyId, SurveyMetaData survey, std::function<void()> end) {
    if (!survey.HasQuestions()) co_return;
    const auto keptAlive = shared_from_this();
    UIViewManager& views = UIViewManager::Instance();
    current = {surveyId, survey.Name, 0, {}};
    const auto intro = views.ShowView<SurveyIntroView>(survey.Intro, keptAlive);
    co_yield intro.WaitForClose();
    bool hasFinished = false;
    if (intro.ClosingNumber() == 1) {
        const auto questions = views.ShowView<SurveyQuestionnaireView>(survey.Groups, keptAlive);
        co_yield questions.WaitForClose();
        hasFinished = questions.ClosingNumber() == 1;
    }
    end();
    if (!hasFinished || !survey.Reward) co_return;
    survey.Reward->Items = ItemPackageExtensions::GetGifts(std::move(survey.Reward->Items));
    if (survey.Reward->Items.empty()) co_return;
    if (inventory->AddPresent(surveyId, survey.Reward->Items, "Survey"))
        co_yield views.ShowView<SurveyRewardView>(*survey.Reward).WaitForClose();
}

void SurveyManager::SendIntroAnswer(const std::string& question, const std::string& answer) {
    SendPageAnswers(0, {{question, answer}});
}

void SurveyManager::SendPageAnswers(int pageNumber, std::vector<AnswerResultData> answers) {
    current.PageNumber = pageNumber;
    current.AnswerResults = std::move(answers);
    analytics->LogEvent(
        SurveyResults{{}, current.SurveyId, current.SurveyName, current.PageNumber, current.GetAnswersAsJSON()});
}
