#include "lobby/ReviewManager.h"

#include <charconv>

#include "base/Text.h"
#include "cloud/client/UserSupportRecords.h"
#include "lobby/reviews/ReviewViews.h"
#include "platform/L.h"
#include "platform/MapPopup.h"
#include "platform/SystemInfo.h"
#include "runtime/FiberCtrl.h"
#include "runtime/UrlHelper.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/Dialogs.h"

namespace {

constexpr std::string_view runsCount = "ReviewManagerRunsCount", lastAskTime = "ReviewManagerLastAskTime",
                           shouldAskAgain = "ReviewManagerShouldAskAgain", lastVersion = "ReviewManagerLastVersion";

// The time is stored as one number: the ticks, and above them a bit that marks UTC.
constexpr std::int64_t utcMark = std::int64_t{1} << 62;

DateTime GetLastAskTime() {
    const std::string stored = VantrelPlayerPrefs::GetString(lastAskTime, "0");
    std::int64_t number = 0;
    std::from_chars(stored.data(), stored.data() + stored.size(), number);
    return {number & (utcMark - 1), DateTime::Kind::Utc};
}
void SetLastAskTime(DateTime time) { VantrelPlayerPrefs::SetString(lastAskTime, std::to_string(time.ticks | utcMark)); }

}  // namespace

ReviewManager::ReviewManager(std::shared_ptr<IConfigurationManager> configuration,
                             std::shared_ptr<IAnalytics> analytics, std::shared_ptr<RequestFactory> requests,
                             std::shared_ptr<UserSupport::IUser> user, std::shared_ptr<IVantrelDateTime> clock)
    : config(std::move(configuration)),
      analytics(std::move(analytics)),
      requests(std::move(requests)),
      user(std::move(user)),
      clock(std::move(clock)) {
    const int version = SystemInfoHelper::Facts().versionCode;
    if (VantrelPlayerPrefs::GetInt(lastVersion, -1) == version) return;
    VantrelPlayerPrefs::SetInt(lastVersion, version);
    VantrelPlayerPrefs::SetInt(runsCount, 0);
    VantrelPlayerPrefs::SetBool(shouldAskAgain, true);
}

bool ReviewManager::WillAsk() const {
    const auto current = config.Get();
    const TimeSpan since = clock->UtcNow() - GetLastAskTime();
    const bool isRested = since > TimeSpan::FromSeconds(current->AskForReviewMinInterval) || since < TimeSpan();
    return current->AskForReviewEveryNthRun >= 0 && VantrelPlayerPrefs::GetBool(shouldAskAgain, true) &&
           VantrelPlayerPrefs::GetInt(runsCount) + 1 >= current->AskForReviewEveryNthRun && isRested;
}

// Counts this run, and tells whether the player is asked in it.
bool ReviewManager::CountRun() {
    if (config.Get()->AskForReviewEveryNthRun < 0) return false;
    const bool asks = WillAsk();
    VantrelPlayerPrefs::SetInt(runsCount, asks ? 0 : VantrelPlayerPrefs::GetInt(runsCount) + 1);
    if (asks) SetLastAskTime(clock->UtcNow());
    return asks;
}

Routine ReviewManager::MarkRun(EnumeratorResult<bool> didShow) {
    didShow.value = CountRun();
    if (didShow.value) co_yield Ask();
}

Routine ReviewManager::Ask() {
    const UIViewState question = UIViewManager::Instance().ShowView<AskForReviewView>();
    co_yield question.WaitForClose();
    AskForReviewView::Result result;  // stays unchanged if something other than the player closes the view
    if (const auto* answered = std::any_cast<AskForReviewView::Result>(&question.ClosingResult())) result = *answered;
    UserReviewInteractionEvent event;
    event.didReview = result.answer != AskForReviewView::Answer::Exit;
    event.askAgain = result.dontAskAgain;  // reports the state of the box, whose text says the opposite
    analytics->LogEvent(event);

    switch (result.answer) {
        case AskForReviewView::Answer::FiveStars:
            URLHelper::OpenURL("market://details?id=" + SystemInfoHelper::BundleIdentifier());
            VantrelPlayerPrefs::SetBool(shouldAskAgain, false);
            if (ReviewRewardView::WasGiven()) co_return;
            co_yield UIViewManager::Instance().ShowView<ReviewRewardView>().WaitForClose();
            ReviewRewardView::SetGiven();  // also set when the player has declined
            break;
        case AskForReviewView::Answer::FourOrLess:
            co_yield AskForFeedback();
            break;
        case AskForReviewView::Answer::Exit:
            VantrelPlayerPrefs::SetBool(shouldAskAgain, !result.dontAskAgain);
            break;
    }
}

// ---- What is missing

Routine ReviewManager::AskForFeedback() {
    const UIViewState question = DialogViewProvider().ShowMessageBox(
        L::Get("Feedback"), L::Get("We want to hear from you. What would it take to make Dabbleroo a 5 Star game?"),
        L::Get("Tell Us"), L::Get("Not Now"));
    co_yield question.WaitForClose();
    if (question.ClosingNumber() != 0) {
        VantrelPlayerPrefs::SetInt(runsCount, 0);
        co_return;
    }
    VantrelPlayerPrefs::SetBool(shouldAskAgain, false);
    const auto keyboard = UIViewManager::Instance().ShowView<FeedbackKeyboardView>();
    const Subscription entered = keyboard->MessageEntered.Subscribe(
        [this](const std::string& message) { FiberCtrl::Pool().Run(SubmitFeedback(message), true); });
    co_yield keyboard.WaitForClose();
    if (keyboard.ClosingNumber() != static_cast<int>(FeedbackKeyboardView::Result::Entered)) co_return;
    co_yield DialogViewProvider()
        .ShowMessageBox(L::Get("Thank you!"), L::Get("Thank you for your feedback!"), L::Get("OK"), {})
        .WaitForClose();
}

// What doesn't arrive waits at the help desk, where the player can send it again.
Routine ReviewManager::SubmitFeedback(std::string message) {
    if (Text::Trim(message).empty()) co_return;
    UserSupportMessageCreateDTO letter{.body = message, .context = "review"};
    if (std::string name = user->Name(); !name.empty()) letter.senderName = std::move(name);
    const auto request =
        requests->Make(CreateUserSupportConversationsSubmitRequest, {letter}, RequestPriority::Default);
    const auto writer = user;  // outlasts this object
    writer->BeginSending(message);
    co_yield request->Execute();
    writer->EndSending(message, request->GetResponse().WasSuccessful());
}

// ---- When

std::shared_ptr<IMapPopup> MakeReviewPopup(const std::shared_ptr<ReviewManager>& manager) {
    return std::make_shared<MapPopup>("ReviewPopup", [=](int, MapPopupFlow& flow) {
        if (manager->WillAsk())
            flow.AddPopup(manager->MarkRun({}));
        else
            flow.AddSilentAction([=] { FiberCtrl::Pool().Run(manager->MarkRun({}), true); });
    });
}
