#include <gtest/gtest.h>

#include <set>

#include "analytics/BasicEvent.h"
#include "liveops/surveys/SurveyManager.h"
#include "liveops/surveys/SurveyViews.h"
#include "runtime/JsonSerializer.h"

TEST(SurveyTest, GroupsNeverShareAPage) {
    std::vector<SurveyGroupData> groups{{"first", "", {}}, {"none", "", {}}, {"last", "", {}}};
    for (int i = 0; i < 9; ++i) groups[0].Questions.push_back({fmt::format("a{}", i), {}});
    for (int i = 0; i < 3; ++i) groups[2].Questions.push_back({fmt::format("b{}", i), {}});
    std::string sizes;
    std::set<std::string> asked;
    for (const auto& page : SurveyQuestionnaireView::MakePages(groups, 4)) {
        sizes += fmt::format("{}:{} ", page.header, page.questions.size());
        for (const auto& question : page.questions) asked.insert(question.Question);
    }
    EXPECT_EQ(sizes, "first:4 first:4 first:1 last:3 ");
    EXPECT_EQ(asked.size(), 12u);
}

TEST(SurveyTest, ReportsAnswersAsText) {
    SurveyResultData page;
    EXPECT_EQ(page.GetAnswersAsJSON(), "[]");
    page.AnswerResults = {{"Is it \"fun\"?", "Agree"}};
    EXPECT_EQ(Json::Parse(page.GetAnswersAsJSON()).AsList()->front()["question"].ToText(), "Is it \"fun\"?");
}

TEST(SurveyTest, ReportsWhoAnswers) {
    struct Analytics final : IAnalytics {
        void Log(const TypeInfo& type, void* event, Moment) override {
            isOfPlayer = type.Cast(event, TypeOf<BasicEvent>()) != nullptr;
        }
        void AddDecorator(const TypeInfo&, std::function<void(void*)>) override {}
        bool isOfPlayer = false;
    };
    const auto analytics = std::make_shared<Analytics>();
    SurveyManager(analytics, nullptr).SendPageAnswers(1, {{"Is it fun?", "Agree"}});
    EXPECT_TRUE(analytics->isOfPlayer) << "with the level that he has reached, and the like";
}

TEST(SurveyTest, MayComeWithoutAReward) {
    const auto survey = JsonSerializer::Decode<SurveyMetaData>(
        R"({"Name": "A", "Intro": {"Buttons": [{"Action": "later"}]}, "Groups": [{"Questions": []}, {"Questions": [{}]}]})");
    ASSERT_TRUE(survey);
    EXPECT_FALSE(survey->Reward);
    EXPECT_TRUE(survey->HasQuestions());
    EXPECT_FALSE(survey->Intro.Buttons[0].IsPositive());
}
