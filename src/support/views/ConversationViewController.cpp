#include "support/views/ConversationViewController.h"

#include <algorithm>

#include "base/Text.h"
#include "engine/device/PictureChooser.h"
#include "platform/L.h"
#include "support/views/PictureViewController.h"
#include "support/views/SupportDialogs.h"
#include "support/views/ViewControllers.h"
#include "ui/Dialogs.h"
#include "ui/RunBehind.h"

namespace UserSupport {

namespace {

void StartUnlessItRuns(Fiber& fiber, Routine routine, std::source_location place = std::source_location::current()) {
    if (fiber.IsTerminated()) fiber.Start(std::move(routine), place);
}

}  // namespace

std::string GetNetworkErrorText() {
    return L::Get(
        "It was not possible to complete the request at this time, please check your internet connection or try again "
        "later.");
}

Routine ConversationViewController::Run() {
    const auto shown = UIViewManager::Instance().ShowView<ConversationView>(services.user, services.pictures);
    view = shown.View();
    view->AllowPictures(PictureChooser::IsAvailable());
    view->RenderMessages(services.conversations->GetMessages());
    found = view->PutBackLetters();
    if (found.empty()) found = Text::Trim(view->WrittenText());  // a letter that came back may have a space behind it

    const auto start = [](Routine routine) { FiberCtrl::Pool().Run(std::move(routine), true); };
    const Subscription subscriptions[]{
        services.conversations->Loaded.Subscribe([this, start] {
            if (!view) return;
            const std::vector<Message>& letters = services.conversations->GetMessages();
            view->RenderMessages(letters);
            DropWhatHasArrived();
            StartUnlessItRuns(*offeringGifts, OfferGifts(false));
            // Letters that came with the answer to another request aren't marked as read yet.
            if (loading->IsTerminated() && !std::ranges::all_of(letters, &Message::IsRead)) start(SetRead());
        }),
        services.pushNotifications->NotificationReceived.Subscribe([this] { LoadNews(); }),
        services.unreadMessages->NewMessagesAvailable.Subscribe([this] {
            if (services.unreadMessages->GetNumberOfUnreadMessagesAvailableOnServer() > 0) LoadNews();
        }),
        view->SubmitMessage.Subscribe([this, start](const std::string& letter) { start(Send(letter)); }),
        view->AttachmentClicked.Subscribe([this] { StartUnlessItRuns(*offeringGifts, OfferGifts(true)); }),
        view->BackupClicked.Subscribe([this, start] { start(OfferBackup()); }),
        view->ImageSelectorClicked.Subscribe(
            [this, start] { start(std::make_shared<PictureViewController>(services)->Run()); })};
    LoadNews();
    co_yield shown.WaitForClose();
}

// ---- Requests

// Loads new letters. If a load is running already, another one follows it.
void ConversationViewController::LoadNews() {
    hasNews = true;
    if (view) StartUnlessItRuns(*loading, Load());
}

Routine ConversationViewController::Load() {
    const EnumeratorResult<RequestResult> loaded, read;
    do {
        hasNews = false;
        co_yield Ask(services.requests->LoadMessages(loaded), loaded);
        if (!loaded.value.wasSuccessful) co_return;  // he would be told twice, since a silent server takes its time
        co_yield Ask(services.requests->SetRead(read), read);
        // Letters that can't be marked as read are news again each time.
    } while (hasNews && read.value.wasSuccessful && view);
}

Routine ConversationViewController::SetRead() {
    const EnumeratorResult<RequestResult> result;
    co_yield Ask(services.requests->SetRead(result), result);
}

Routine ConversationViewController::Ask(Routine request, EnumeratorResult<RequestResult> result) {
    co_yield OnExit{[view = view] {
        if (view) view->HideLoadingIndicator();
    }};
    if (view) view->ShowLoadingIndicator();
    co_yield request;
    if (!result.value.wasSuccessful) StartUnlessItRuns(*tellingOfFailure, TellOfFailure());
    // The player may have got gifts whose answers were lost before.
    if (!result.value.gifts.empty() && view) FiberCtrl::Pool().Run(Celebrate(result.value.gifts), true);
}

// Tells the player that a request has failed. Several may fail at once for the same reason, so he is told once.
Routine ConversationViewController::TellOfFailure() {
    if (!view || view->IsClosing()) co_return;
    co_yield DialogViewProvider()
        .ShowMessageBox(L::Get("Oh no!"), GetNetworkErrorText(), L::Get("OK"), {})
        .WaitForClose();
}

// ---- A letter

Routine ConversationViewController::Send(std::string letter) {
    services.user->BeginSending(letter);
    const EnumeratorResult<bool> isKnown;
    if (view && services.user->Name().empty()) view->HideKeyboard();
    co_yield AskForName(services.user, isKnown);
    const EnumeratorResult<RequestResult> result;
    if (isKnown.value) co_yield Ask(services.requests->SubmitMessage(letter, {}, result), result);
    services.user->EndSending(letter, result.value.wasSubmitted);
}

// A letter may have arrived although the game was closed before it heard of that. The player then finds it among his
// letters, and needn't send it again.
void ConversationViewController::DropWhatHasArrived() {
    const std::vector<Message>& letters = services.conversations->GetMessages();
    const auto last = std::ranges::find_if(letters.rbegin(), letters.rend(), &Message::IsFromPlayer);
    if (found.empty() || last == letters.rend() || last->body != found) return;
    const std::string& written = view->WrittenText();
    if (written == found)
        view->SetWrittenText({});
    else if (written.starts_with(found + " "))
        view->SetWrittenText(written.substr(found.size() + 1));
    found.clear();
}

Routine AskForName(std::shared_ptr<IUser> user, EnumeratorResult<bool> isKnown) {
    if (user->Name().empty()) {
        const auto question = UIViewManager::Instance().ShowView<UserInformationInputView>();
        co_yield question.WaitForClose();
        if (const auto* name = std::any_cast<std::string>(&question.ClosingResult())) user->SetName(*name);
    }
    isKnown.value = !user->Name().empty();
}

// ---- Presents

// Offers the gifts of a letter when it comes, or when the player asks for them. While he is writing or looking at
// another view, this waits.
Routine ConversationViewController::OfferGifts(bool isAskedFor) {
    const auto isBusy = [this] {
        return view->IsWriting() || UIViewManager::Instance().GetTopLayerView() != view.Get();
    };
    while (view && !view->IsClosing() && isBusy()) co_yield NextFrame{};
    const std::vector<Message> letters = services.conversations->GetMessagesWithGifts();
    if (!view || view->IsClosing() || letters.empty()) co_return;
    const std::string& newest = letters.back().id;
    if (!isAskedFor && lastOffered == newest) co_return;
    lastOffered = newest;
    const auto question = UIViewManager::Instance().ShowView<ClaimView>();
    co_yield question.WaitForClose();
    if (question.ClosingNumber() == isConfirmed)
        co_yield ClaimGifts(services.requests, services.conversations->GetMessagesWithGifts());
}

Routine ClaimGifts(std::shared_ptr<IConversationRequests> requests, std::vector<Message> letters) {
    const EnumeratorResult<RequestResult> result;
    const UIViewState waiting = DialogViewProvider().ShowProgressView(L::Get("Please wait"));
    co_yield RunBehind(waiting.View(), requests->Claim(std::move(letters), result));
    co_yield waiting.WaitForClose();
    if (!result.value.gifts.empty()) {
        co_yield Celebrate(result.value.gifts);
        co_return;
    }
    const auto tell = [](std::string title, std::string text) {
        return DialogViewProvider().ShowMessageBox(std::move(title), std::move(text), L::Get("OK"), {}).WaitForClose();
    };
    if (!result.value.wasSuccessful)
        co_yield tell(L::Get("Oh no!"), GetNetworkErrorText());
    else if (result.value.areSomeKept)
        co_yield tell(L::Get("Your present"), L::Get("It is yours! We keep it for you until you can use it."));
    else
        co_yield tell(L::Get("Your present"), L::Get("You have it already"));  // another device has claimed it
}

// ---- A saved game

Routine ConversationViewController::OfferBackup() {
    const std::optional<Message> letter = services.conversations->GetPendingBackup();
    if (!letter) co_return;
    const std::optional<BackupSummary> saved = services.backups->GetNewBackupSummary(*letter);
    bool isPossible = saved && services.backups->CanRestore();
    if (isPossible) {
        const auto comparison = UIViewManager::Instance().ShowView<BackupDialogueView>(
            services.backups->GetCurrentUserSettingsDetails(), *saved, letter->GetBackup()->GetPrettyFormattedDate());
        co_yield comparison.WaitForClose();
        if (comparison.ClosingNumber() != isConfirmed) co_return;
        isPossible = services.backups->CanRestore();
    }
    if (!isPossible) {
        co_yield DialogViewProvider()
            .ShowMessageBox(L::Get("Restoring backup failed!"),
                            saved ? L::Get("The saved game can't be restored right now. Please try again later.")
                                  : L::Get("The saved game is damaged. Please write to us again."),
                            L::Get("OK"), {})
            .WaitForClose();
        const EnumeratorResult<RequestResult> result;
        if (!saved) co_yield Ask(services.requests->BackupDismissed(*letter, result), result);
        co_return;
    }
    services.backups->ReportChoice(*letter);
    const auto notice = DialogViewProvider().ShowMessageBox(
        L::Get("Restoring!"), L::Get("The application will now close. Please relaunch the application"), L::Get("OK"),
        {});
    co_yield notice.WaitForClose();
    if (notice.ClosingNumber() == 0) services.backups->Restore(*letter);
}

}  // namespace UserSupport
