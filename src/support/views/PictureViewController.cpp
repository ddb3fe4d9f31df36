#include "support/views/PictureViewController.h"

#include "engine/device/PictureChooser.h"
#include "platform/ActivityManager.h"
#include "platform/L.h"
#include "runtime/Random.h"
#include "support/views/ConversationViewController.h"
#include "support/views/ViewControllers.h"
#include "ui/Dialogs.h"

namespace UserSupport {

Routine PictureViewController::Run() {
    const auto shown = UIViewManager::Instance().ShowView<ImageUploadPreviewView>();
    view = shown.View();
    const Subscription subscriptions[]{view->Select.Subscribe([this] { FiberCtrl::Pool().Run(Choose(), true); }),
                                       view->Upload.Subscribe([this] { fiber->Start(Send()); })};
    co_yield shown.WaitForClose();
    fiber->Terminate();  // closing the view cancels the upload
}

Routine PictureViewController::Choose() {
    const EnumeratorResult<bool> isKnown;
    co_yield AskForName(services.user, isKnown);
    if (!isKnown.value) co_return;
    ActivityManager::PushIgnoreNextOnResumeEventIfNoNewIntent();
    PictureChooser::Choose(
        L::Get("Send a picture"),
        [self = shared_from_this()](const std::optional<std::filesystem::path>& file) {
            ActivityManager::PopIgnoreNextOnResumeEventIfNoNewIntent();
            if (file && self->view && !self->view->IsClosing()) self->fiber->Start(self->Read(*file));
        },
        [self = shared_from_this()] {
            if (self->view && !self->view->IsClosing())
                self->fiber->Start(self->Tell(L::Get("Pictures can't be chosen on this computer.")));
        });
}

Routine PictureViewController::Read(std::filesystem::path file) {
    const EnumeratorResult<std::optional<ChosenPicture>> chosen;
    view->ShowProgress(L::Get("One moment ..."));
    co_yield ReadPicture(std::move(file), chosen);
    if (!view) co_return;
    if (chosen.value) picture = chosen.value;
    if (picture)
        view->ShowPicture(picture->texture);
    else
        view->ShowChoice();
    if (!chosen.value) co_yield Tell(L::Get("Please choose a smaller picture, as PNG or JPEG."));
}

Routine PictureViewController::Send() {
    if (!picture) co_return;
    view->ShowProgress(L::Get("On its way ..."));
    const EnumeratorResult<UploadResult> uploaded;
    co_yield services.imageUploader->Upload(*picture, uploaded);
    const EnumeratorResult<RequestResult> submitted;
    if (uploaded.value.error.empty())
        co_yield services.requests->SubmitMessage(
            "This is a message containing an image link.",
            {{.url = uploaded.value.url, .fileType = "image/png", .fileName = picture->name + "-" + MakeGuid()}},
            submitted);
    if (!submitted.value.gifts.empty()) FiberCtrl::Pool().Run(Celebrate(submitted.value.gifts));
    if (!view) co_return;
    if (submitted.value.wasSubmitted) {
        view->Close(isConfirmed);
        co_return;
    }
    view->ShowPicture(picture->texture);  // shows the picture again, so that the player can try once more
    co_yield Tell(uploaded.value.error.empty() ? GetNetworkErrorText() : uploaded.value.error);
}

Routine PictureViewController::Tell(std::string problem) {
    co_yield DialogViewProvider().ShowMessageBox(L::Get("Oh no!"), std::move(problem), L::Get("OK"), {}).WaitForClose();
}

}  // namespace UserSupport
