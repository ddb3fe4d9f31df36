#include "liveops/surveys/SurveyViews.h"

#include <algorithm>

#include "base/TypeRegistry.h"
#include "inventory/RewardView.h"
#include "liveops/surveys/SurveyManager.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"
#include "ui/AnimatedButton.h"
#include "ui/UIViewManager.h"

void RegisterSurveyTypes() {
    TypeRegistry::Add(MakeTypeModule<SurveyIntroView, SurveyQuestionnaireView, SurveyMultiOptionsView, SurveyButton,
                                     SurveyRewardView>("surveys"));
}

// ---- Whether

void SurveyIntroView::Describe(Description<SurveyIntroView>& type) {
    type.Extends<UIView>()
        .Field("questionLabel", &SurveyIntroView::questionLabel)
        .Field("grid", &SurveyIntroView::grid)
        .Field("positiveButtonInstantiator", &SurveyIntroView::positiveButtonInstantiator)
        .Field("negativeButtonInstantiator", &SurveyIntroView::negativeButtonInstantiator)
        .Message("OnCloseClicked", &SurveyIntroView::OnCloseClicked);
}

void SurveyIntroView::ViewLoad(const ViewParameters&) {
    if (const auto* manager = Parameter<std::shared_ptr<SurveyManager>>(1)) surveyManager = *manager;
    const auto* intro = Parameter<SurveyIntroData>(0);
    if (!intro) return;
    questionLabel->SetText(intro->Text);
    for (const auto& place : {positiveButtonInstantiator, negativeButtonInstantiator}) place->Owner().SetActive(false);
    for (std::size_t i = 0; i < intro->Buttons.size(); ++i) {
        const SurveyButtonData& button = intro->Buttons[i];
        UIInstantiator& place = button.IsPositive() ? *positiveButtonInstantiator : *negativeButtonInstantiator;
        place.Owner().SetActive(true);
        place.Owner().SetName(fmt::format("{}_{}", i, button.Label));  // the grid goes by the names
        auto& shown = *place.GetInstance<ButtonWithTitle>();
        shown.SetTitle(button.Label);
        clicks[button.IsPositive()] =
            shown.Button().clicked.Subscribe([this, button](UIButton&) { Answer(button.Label, button.IsPositive()); });
    }
    grid->numColums = static_cast<int>(std::max<std::size_t>(intro->Buttons.size(), 1));
    grid->Layout();
}

void SurveyIntroView::Answer(const std::string& answer, bool goesOn) {
    surveyManager->SendIntroAnswer(questionLabel->Text(), answer);
    Close(goesOn ? 1 : 0);
}

// ---- One question

void SurveyButton::Describe(Description<SurveyButton>& type) {
    type.Extends<Component>().Field("optionLabel", &SurveyButton::optionLabel);
}

void SurveyButton::Initialize(const std::string& text, std::function<void()> whenClicked) {
    SetLabelText(text);
    SetActiveVisualsState(false);
    clicked = Owner().Need<UIButton>().clicked.Subscribe([whenClicked](UIButton&) { whenClicked(); });
}

void SurveyButton::SetActiveVisualsState(bool isActive) {
    if (auto* picture = Owner().GetInTree<SpriteStateHandler>(true)) picture->SetState(isActive);
    if (auto* font = Owner().GetInTree<FontStyleStateHandler>(true)) font->SetState(isActive);
}

void SurveyMultiOptionsView::Describe(Description<SurveyMultiOptionsView>& type) {
    type.Extends<Component>()
        .Field("statementLabel", &SurveyMultiOptionsView::statementLabel)
        .Field("surveyButtonsLayout", &SurveyMultiOptionsView::surveyButtonsLayout)
        .Field("surveyButtonPrefab", &SurveyMultiOptionsView::surveyButtonPrefab);
}

void SurveyMultiOptionsView::Initialize(const SurveyQuestionData& question,
                                        std::function<void(const std::string& answer)> onChooseOption) {
    statementLabel->SetText(question.Question);
    while (surveyButtons.size() < question.Answers.size()) {
        SceneObject& button = SceneObject::Clone(*surveyButtonPrefab, &surveyButtonsLayout->Owner());
        button.SetName(fmt::format("SurveyButton{}", surveyButtons.size()));
        button.SetLayerOfTree(Owner().Layer());
        surveyButtons.emplace_back(&button.Need<SurveyButton>());
    }
    for (std::size_t i = 0; i < surveyButtons.size(); ++i) {
        const bool isUsed = i < question.Answers.size();
        surveyButtons[i]->Owner().SetActive(isUsed);
        if (!isUsed) continue;
        surveyButtons[i]->Initialize(SurveyLocalizationData::GetAnswerButtonText(question.Answers[i]),
                                     [this, i, onChooseOption, answer = question.Answers[i].Answer] {
                                         for (std::size_t other = 0; other < surveyButtons.size(); ++other)
                                             surveyButtons[other]->SetActiveVisualsState(other == i);
                                         onChooseOption(answer);
                                     });
    }
    surveyButtonsLayout->numColums = static_cast<int>(std::max<std::size_t>(question.Answers.size(), 1));
    surveyButtonsLayout->Layout();
}

// ---- All questions

void SurveyQuestionnaireView::Describe(Description<SurveyQuestionnaireView>& type) {
    type.Extends<UIView>()
        .Field("maxQuestionsPerPage", &SurveyQuestionnaireView::maxQuestionsPerPage)
        .Field("titleLabel", &SurveyQuestionnaireView::titleLabel)
        .Field("descriptionLabel", &SurveyQuestionnaireView::descriptionLabel)
        .Field("surveyMultipleOptionContainer", &SurveyQuestionnaireView::surveyMultipleOptionContainer)
        .Field("surveyMultipleOptionPrefab", &SurveyQuestionnaireView::surveyMultipleOptionPrefab)
        .Field("nextButtonInstantiator", &SurveyQuestionnaireView::nextButtonInstantiator)
        .Field("pageIndicatorLayout", &SurveyQuestionnaireView::pageIndicatorLayout)
        .Field("pageIndicatorPrefab", &SurveyQuestionnaireView::pageIndicatorPrefab)
        .Message("OnNextClicked", &SurveyQuestionnaireView::OnNextClicked)
        .Message("OnCloseClicked", &UIView::CloseWith<0>);
}

std::vector<SurveyQuestionnaireView::Page> SurveyQuestionnaireView::MakePages(
    const std::vector<SurveyGroupData>& groups, std::size_t maxQuestionsPerPage) {
    std::vector<Page> pages;
    for (const SurveyGroupData& group : groups) {
        auto questions = group.Questions;
        Shuffle(questions);
        for (std::size_t i = 0; i < questions.size(); ++i) {
            if (i % maxQuestionsPerPage == 0) pages.push_back({group.Header, group.Subheader, {}});
            questions[i].Id = static_cast<int>(i);
            pages.back().questions.push_back(questions[i]);
        }
    }
    return pages;
}

void SurveyQuestionnaireView::ViewLoad(const ViewParameters&) {
    if (const auto* manager = Parameter<std::shared_ptr<SurveyManager>>(1)) surveyManager = *manager;
    const auto* groups = Parameter<std::vector<SurveyGroupData>>(0);
    if (!groups) return;
    pages = MakePages(*groups, static_cast<std::size_t>(std::max(maxQuestionsPerPage, 1)));
    for (std::size_t i = 0; i < pages.size() && pages.size() > 1; ++i) {
        SceneObject& dot = SceneObject::Clone(*pageIndicatorPrefab, &pageIndicatorLayout->Owner());
        dot.SetName(fmt::format("Dot{:02}", i));
        dot.SetLayerOfTree(Owner().Layer());
        pageIndicators.emplace_back(&dot.Need<SpriteStateHandler>());
    }
    pageIndicatorLayout->Layout();
    if (!pages.empty()) ShowPage();
}

void SurveyQuestionnaireView::ShowPage() {
    const Page& page = pages[currentPage];
    auto& next = *nextButtonInstantiator->GetInstance<ButtonWithTitle>();
    next.SetTitle(currentPage + 1 == pages.size() ? SurveyLocalizationData::GetFinishButtonText()
                                                  : SurveyLocalizationData::GetNextButtonText());
    if (!pageIndicators.empty()) pageIndicators[currentPage]->SetState(true);
    titleLabel->SetText(page.header);
    descriptionLabel->SetText(page.subheader);
    answeredQuestions.clear();
    UpdateNextButton();

    while (rows.size() < page.questions.size()) {
        SceneObject& row = SceneObject::Clone(*surveyMultipleOptionPrefab, surveyMultipleOptionContainer.Get());
        row.SetName(fmt::format("Statement{:02}", rows.size()));
        row.SetLayerOfTree(Owner().Layer());
        rows.emplace_back(&row.Need<SurveyMultiOptionsView>());
    }
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const bool isUsed = i < page.questions.size();
        rows[i]->Owner().SetActive(isUsed);
        if (!isUsed) continue;
        const SurveyQuestionData& question = page.questions[i];
        rows[i]->Initialize(question,
                            [this, &question](const std::string& answer) { OnChooseOption(question, answer); });
    }
    surveyMultipleOptionContainer->Need<UILayout>().Layout();
}

void SurveyQuestionnaireView::OnChooseOption(const SurveyQuestionData& question, const std::string& answer) {
    const auto earlier =
        std::ranges::find(answeredQuestions, question.Id, [](const auto& entry) { return entry.first; });
    if (earlier == answeredQuestions.end())
        answeredQuestions.emplace_back(question.Id, AnswerResultData{question.Question, answer});
    else
        earlier->second.Answer = answer;
    UpdateNextButton();
}

// The player can go on when he has answered all that has answers.
void SurveyQuestionnaireView::UpdateNextButton() {
    const auto toAnswer = std::ranges::count_if(
        pages[currentPage].questions, [](const SurveyQuestionData& question) { return !question.Answers.empty(); });
    const bool isActive = std::ssize(answeredQuestions) == toAnswer;
    auto& next = *nextButtonInstantiator->GetInstance<ButtonWithTitle>();
    next.SetDisabled(!isActive);
    next.SetBackground(isActive ? "button-green" : "button-grey");
}

void SurveyQuestionnaireView::OnNextClicked() {
    std::vector<AnswerResultData> answers;
    for (const auto& [id, answer] : answeredQuestions) answers.push_back(answer);
    surveyManager->SendPageAnswers(static_cast<int>(++currentPage), std::move(answers));
    if (currentPage == pages.size())
        Close(1);
    else
        ShowPage();
}

// ---- Thanks

void SurveyRewardView::Describe(Description<SurveyRewardView>& type) {
    type.Extends<UIView>()
        .Field("claimButton", &SurveyRewardView::claimButton)
        .Field("presentSkeleton", &SurveyRewardView::presentSkeleton)
        .Field("label", &SurveyRewardView::label)
        .Field("chestOpenAnimationDelay", &SurveyRewardView::chestOpenAnimationDelay)
        .Message("Claim", &SurveyRewardView::Claim);
}

void SurveyRewardView::ViewLoad(const ViewParameters&) {
    const auto* reward = Parameter<SurveyRewardData>(0);
    if (!reward) return;
    rewards = reward->Items;
    label->SetText(L::Get(reward->Text));
    SoundDatabase::Instance().rewardChestOpen.Play();
    presentSkeleton->PlayAnimation(0, "Claim", true);
}

void SurveyRewardView::Claim() {
    if (std::exchange(claimed, true)) return;
    auto& button = *claimButton->GetInstance<ButtonWithTitle>();
    button.SetDisabled(true);
    button.SetBackground("button-grey");
    animationFiber->Start(Open());
}

Routine SurveyRewardView::Open() {
    presentSkeleton->PlayAnimation(0, "opening", false);
    presentSkeleton->AddAnimationInQueue(0, "open cycle", true);
    co_yield FiberHelper::Wait(chestOpenAnimationDelay);
    co_yield UIViewManager::Instance().ShowView<GenericRewardGridView>(rewards).WaitForClose();
    Close(1);
}
