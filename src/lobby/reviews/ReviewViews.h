#pragma once

#include <string>

#include "analytics/BasicEvent.h"
#include "inventory/SagaRewardGrid.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/TextInput.h"
#include "ui/UIView.h"

struct UserReviewInteractionEvent final : BasicEvent {
    static void Describe(Description<UserReviewInteractionEvent>& type);
    bool didReview = false, askAgain = false;
};

// Whether the player likes the game.
class AskForReviewView final : public UIView {
public:
    enum class Answer { FiveStars, FourOrLess, Exit };
    struct Result {  // what it closes with
        Answer answer = Answer::Exit;
        bool dontAskAgain = false;
    };
    static void Describe(Description<AskForReviewView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void Finish(Answer answer) { Close(Result{answer, checkBoxOn->IsActiveSelf()}); }
    void Button5Clicked() { Finish(Answer::FiveStars); }
    void Button14Clicked() { Finish(Answer::FourOrLess); }
    void DismissClicked() { Finish(Answer::Exit); }
    void CheckboxClicked() { checkBoxOn->SetActive(!checkBoxOn->IsActiveSelf()); }

    Handle<SceneObject> checkBoxOn, layoutAcceptanceReview, layoutAskForReview;
};

// A few coins for a review, once on each device.
class ReviewRewardView final : public UIView {
public:
    static constexpr int NUM_COINS = 5;
    enum class Result : int { ReviewNow = 0, ReviewLater = 1 };
    static void Describe(Description<ReviewRewardView>& type);

    static bool WasGiven();
    static void SetGiven();

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void Destroyed() override { fiber->Terminate(); }

private:
    void RateNowButtonClicked();
    void RateLaterButtonClicked() { Close(static_cast<int>(Result::ReviewLater)); }
    Routine FlyCoins();

    Handle<UIInstantiator> rewardGrid;  // the block RewardGrid
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

// The player writes what he thinks.
class FeedbackKeyboardView final : public UIView {
public:
    enum class Result : int { Entered = 0, Cancelled = 1 };
    static void Describe(Description<FeedbackKeyboardView>& type);

    Event<const std::string&> MessageEntered;

protected:
    void ViewWillAppear() override;
    void ViewDidAppear() override { keyboardHandler->Show({}); }

private:
    void PaperPressed() { keyboardHandler->Show(keyboardHandler->GetInput()); }
    void SendPressed() { Send(keyboardHandler->GetInput()); }
    void CancelClicked() { Close(static_cast<int>(Result::Cancelled)); }
    void Send(const std::string& message);

    Handle<KeyboardHandler> keyboardHandler;
    Handle<UILabel> text;
    Handle<SceneObject> placeholder;
    std::vector<Subscription> subscriptions;
};
