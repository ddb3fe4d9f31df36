#include "liveops/surveys/SurveyData.h"

#include <algorithm>

#include "platform/L.h"
#include "runtime/JsonSerializer.h"

bool SurveyMetaData::HasQuestions() const {
    return std::ranges::any_of(Groups, [](const SurveyGroupData& group) { return !group.Questions.empty(); });
}

std::string SurveyLocalizationData::GetAnswerButtonText(const SurveyAnswerData& answer) {
    if (answer.Answer == "Disagree") return L::Get("Disagree");
    if (answer.Answer == "Neither agree nor disagree") return L::Get("Neither agree nor disagree");
    if (answer.Answer == "Agree") return L::Get("Agree");
    return answer.Answer;
}
std::string SurveyLocalizationData::GetNextButtonText() { return L::Get("Next"); }
std::string SurveyLocalizationData::GetFinishButtonText() { return L::Get("Finish"); }

std::string SurveyResultData::GetAnswersAsJSON() const {
    return JsonSerializer::ObjectToHashtable(AnswerResults).ToText();
}
