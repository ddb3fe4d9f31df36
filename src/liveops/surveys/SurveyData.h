// What a survey asks, as it is written where live events are scheduled, and what is reported of it. Questions and
// statements are written in the player's language; only the fixed words are translated here.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "inventory/InventoryItem.h"
#include "runtime/Json.h"

struct SurveyButtonData {
    static constexpr std::string_view actionContinue = "continue", actionCancel = "cancel";
    std::string Label, Action;
    bool IsPositive() const { return Action == actionContinue; }
    static void Describe(auto& type) {
        type.Json("Label", &SurveyButtonData::Label).Json("Action", &SurveyButtonData::Action);
    }
};

struct SurveyIntroData {
    std::string Text;
    std::vector<SurveyButtonData> Buttons;
    static void Describe(auto& type) {
        type.Json("Text", &SurveyIntroData::Text).Json("Buttons", &SurveyIntroData::Buttons);
    }
};

struct SurveyAnswerData {
    std::string Answer;  // "Disagree", "Neither agree nor disagree", "Agree"
    static void Describe(auto& type) { type.Json("Answer", &SurveyAnswerData::Answer); }
};

struct SurveyQuestionData {
    std::string Question;
    std::vector<SurveyAnswerData> Answers;
    int Id = 0;  // its place among those that are shown
    static void Describe(auto& type) {
        type.Json("Question", &SurveyQuestionData::Question).Json("Answers", &SurveyQuestionData::Answers);
    }
};

struct SurveyGroupData {
    std::string Header, Subheader;
    std::vector<SurveyQuestionData> Questions;
    static void Describe(auto& type) {
        type.Json("Header", &SurveyGroupData::Header).Json("Subheader", &SurveyGroupData::Subheader);
        type.Json("Questions", &SurveyGroupData::Questions);
    }
};

struct SurveyRewardData {
    std::string Text;
    std::vector<ItemAmount> Items;
    static void Describe(auto& type) {
        type.Json("Text", &SurveyRewardData::Text).Json("Items", &SurveyRewardData::Items);
    }
};

struct SurveyMetaData {
    std::string Name;  // for those who evaluate it
    SurveyIntroData Intro;
    std::vector<SurveyGroupData> Groups;
    std::optional<SurveyRewardData> Reward;
    bool HasQuestions() const;
    static void Describe(auto& type) {
        type.Json("Name", &SurveyMetaData::Name).Json("Intro", &SurveyMetaData::Intro);
        type.Json("Groups", &SurveyMetaData::Groups).Json("Reward", &SurveyMetaData::Reward);
    }
};

// The words of every survey, in the player's language. Others are shown as they are.
namespace SurveyLocalizationData {

std::string GetAnswerButtonText(const SurveyAnswerData& answer);
std::string GetNextButtonText();
std::string GetFinishButtonText();

}  // namespace SurveyLocalizationData

struct AnswerResultData {
    std::string Question, Answer;
    static void Describe(auto& type) {
        type.Json("question", &AnswerResultData::Question).Json("answer", &AnswerResultData::Answer);
    }
};

// The answers of one page. Page 0 is whether the player wants to take part.
struct SurveyResultData {
    std::string SurveyId, SurveyName;
    int PageNumber = 0;
    std::vector<AnswerResultData> AnswerResults;
    std::string GetAnswersAsJSON() const;
};
