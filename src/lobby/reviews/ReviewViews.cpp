#include "lobby/reviews/ReviewViews.h"

#include "boot/ManagerRepository.h"
#include "inventory/IInventoryManager.h"
#include "lobby/ReviewManager.h"
#include "runtime/VantrelPlayerPrefs.h"

void UserReviewInteractionEvent::Describe(Description<UserReviewInteractionEvent>& type) {
    type.Extends<BasicEvent>().With(AnalyticsEvent{"userReviewInteraction"});
    type.Parameter("DidReview", &UserReviewInteractionEvent::didReview, requiredParameter)
        .Parameter("AskAgain", &UserReviewInteractionEvent::askAgain, requiredParameter);
}

// ---- The question

void AskForReviewView::Describe(Description<AskForReviewView>& type) {
    type.Extends<UIView>()
        .Field("checkBoxOn", &AskForReviewView::checkBoxOn)
        .Field("layoutAcceptanceReview", &AskForReviewView::layoutAcceptanceReview)
        .Field("layoutAskForReview", &AskForReviewView::layoutAskForReview);
    type.Message("Button5Clicked", &AskForReviewView::Button5Clicked)
        .Message("Button14Clicked", &AskForReviewView::Button14Clicked)
        .Message("DismissClicked", &AskForReviewView::DismissClicked)
        .Message("CheckboxClicked", &AskForReviewView::CheckboxClicked);
}

void AskForReviewView::ViewLoad(const ViewParameters&) {
    const bool asksWhetherLiked =
        ManagerRepository::Get<IConfigurationManager>()->GetConfig<ReviewConfig>()->Layout == 0;
    layoutAcceptanceReview->SetActive(asksWhetherLiked);
    layoutAskForReview->SetActive(!asksWhetherLiked);
    checkBoxOn->SetActive(false);
}

// ---- The reward

void ReviewRewardView::Describe(Description<ReviewRewardView>& type) {
    type.Extends<UIView>()
        .Field("rewardGrid", &ReviewRewardView::rewardGrid)
        .Message("RateNowButtonClicked", &ReviewRewardView::RateNowButtonClicked)
        .Message("RateLaterButtonClicked", &ReviewRewardView::RateLaterButtonClicked);
}

bool ReviewRewardView::WasGiven() { return VantrelPlayerPrefs::GetBool("ReviewManagerGotReward"); }
void ReviewRewardView::SetGiven() { VantrelPlayerPrefs::SetBool("ReviewManagerGotReward", true); }

void ReviewRewardView::ViewLoad(const ViewParameters&) {
    rewardGrid->GetInstance<SagaRewardGrid>()->Initialize({{InventoryItem::Coin, NUM_COINS}}, true);
}

void ReviewRewardView::RateNowButtonClicked() {
    if (WasGiven()) return;  // ignores a second tap
    ManagerRepository::Get<IInventoryManager>()->AddCoins(NUM_COINS, "review");
    SetGiven();
    fiber->Start(FlyCoins());
}

Routine ReviewRewardView::FlyCoins() {
    co_yield rewardGrid->GetInstance<SagaRewardGrid>()->Animate(false, false);
    Close(static_cast<int>(Result::ReviewNow));
}

// ---- Feedback

void FeedbackKeyboardView::Describe(Description<FeedbackKeyboardView>& type) {
    type.Extends<UIView>()
        .Field("keyboardHandler", &FeedbackKeyboardView::keyboardHandler)
        .Field("text", &FeedbackKeyboardView::text)
        .Field("placeholder", &FeedbackKeyboardView::placeholder);
    type.Message("PaperPressed", &FeedbackKeyboardView::PaperPressed)
        .Message("SendPressed", &FeedbackKeyboardView::SendPressed)
        .Message("CancelClicked", &FeedbackKeyboardView::CancelClicked);
}

void FeedbackKeyboardView::ViewWillAppear() {
    subscriptions.push_back(keyboardHandler->input.Subscribe([this](const std::string& typed) {
        text->SetText(typed);
        placeholder->SetActive(typed.empty());
    }));
    subscriptions.push_back(keyboardHandler->done.Subscribe([this](const std::string& message) { Send(message); }));
    subscriptions.push_back(keyboardHandler->cancelled.Subscribe(
        [this](const std::string&) { Close(static_cast<int>(Result::Cancelled)); }));
}

void FeedbackKeyboardView::Send(const std::string& message) {
    if (IsClosing()) return;
    MessageEntered.Raise(message);
    Close(static_cast<int>(Result::Entered));
}
