// The screens of a survey. All but the reward close with 1 when the survey goes on, and with 0 when it ends there.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/skeleton/SkeletalAnimation.h"
#include "inventory/HeldBars.h"
#include "liveops/surveys/SurveyData.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UILayouts.h"
#include "ui/UIView.h"
#include "ui/WidgetLooks.h"

class SurveyManager;

// Asks whether the player wants to take part. Shown with a SurveyIntroData and the manager.
class SurveyIntroView final : public UIView {
public:
    static void Describe(Description<SurveyIntroView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void Answer(const std::string& answer, bool goesOn);
    void OnCloseClicked() { Answer("Cancel", false); }

    Handle<UILabel> questionLabel;
    Handle<UIGridLayout> grid;
    Handle<UIInstantiator> positiveButtonInstantiator, negativeButtonInstantiator;
    std::array<Subscription, 2> clicks;  // no, yes
    std::shared_ptr<SurveyManager> surveyManager;
};

// A button that stays chosen.
class SurveyButton final : public Component {
public:
    static void Describe(Description<SurveyButton>& type);
    void Initialize(const std::string& text, std::function<void()> whenClicked);
    void SetLabelText(std::string text) { optionLabel->SetText(std::move(text)); }
    void SetActiveVisualsState(bool isActive);

private:
    Handle<UILabel> optionLabel;
    Subscription clicked;
};

// A statement, and what one may think of it.
class SurveyMultiOptionsView final : public Component {
public:
    static void Describe(Description<SurveyMultiOptionsView>& type);
    // `onChooseOption` gets each choice in the words of the survey, whatever the player's language. A later choice
    // replaces an earlier one.
    void Initialize(const SurveyQuestionData& question, std::function<void(const std::string& answer)> onChooseOption);

private:
    Handle<UILabel> statementLabel;
    Handle<UIGridLayout> surveyButtonsLayout;
    Handle<SceneObject> surveyButtonPrefab;
    std::vector<Handle<SurveyButton>> surveyButtons;
};

// Asks page after page, each when the one before it is answered. Shown with the groups and the manager.
class SurveyQuestionnaireView final : public UIView {
public:
    struct Page {
        std::string header, subheader;
        std::vector<SurveyQuestionData> questions;
    };
    // The questions of a group come in another order each time, and never share a page with those of another group.
    static std::vector<Page> MakePages(const std::vector<SurveyGroupData>& groups, std::size_t maxQuestionsPerPage);

    static void Describe(Description<SurveyQuestionnaireView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void ShowPage();
    void UpdateNextButton();
    void OnChooseOption(const SurveyQuestionData& question, const std::string& answer);
    void OnNextClicked();

    int maxQuestionsPerPage = 4;
    Handle<UILabel> titleLabel, descriptionLabel;
    Handle<SceneObject> surveyMultipleOptionContainer, surveyMultipleOptionPrefab;
    Handle<UIInstantiator> nextButtonInstantiator;
    Handle<UIFlowLayout> pageIndicatorLayout;
    Handle<SceneObject> pageIndicatorPrefab;

    std::vector<Page> pages;
    std::size_t currentPage = 0;
    std::vector<Handle<SurveyMultiOptionsView>> rows;
    std::vector<Handle<SpriteStateHandler>> pageIndicators;
    std::vector<std::pair<int, AnswerResultData>> answeredQuestions;  // by the question's id, as they were answered
    std::shared_ptr<SurveyManager> surveyManager;
};

// Thanks with a chest. What is in it, the player has already. Shown with a SurveyRewardData.
class SurveyRewardView final : public UIView {
public:
    static void Describe(Description<SurveyRewardView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillAppear() override { bars = HeldBars(*this, rewards); }
    void ViewWillDisappear() override { animationFiber->Terminate(), bars = {}; }

private:
    void Claim();
    Routine Open();

    Handle<UIInstantiator> claimButton;
    Handle<SkeletalAnimation> presentSkeleton;
    Handle<UILabel> label;
    float chestOpenAnimationDelay = 0.6f;
    bool claimed = false;
    std::vector<ItemAmount> rewards;
    HeldBars bars;
    std::shared_ptr<Fiber> animationFiber = Fiber::Of(*this);
};

void RegisterSurveyTypes();
