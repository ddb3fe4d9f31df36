#include "accounts/FacebookLoginInfoView.h"

#include "accounts/views/PlatformButton.h"
#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "platform/L.h"
#include "presentation/SmallAnimations.h"
#include "ui/Dialogs.h"

void FacebookLoginInfoView::Describe(Description<FacebookLoginInfoView>& type) {
    type.Extends<UIView>()
        .Field("dialog", &FacebookLoginInfoView::dialog)
        .Field("connectButton", &FacebookLoginInfoView::connectButton)
        .Field("flowLayout", &FacebookLoginInfoView::flowLayout)
        .Field("cloudObject", &FacebookLoginInfoView::cloudObject)
        .Field("competeObject", &FacebookLoginInfoView::competeObject)
        .Field("inboxObject", &FacebookLoginInfoView::inboxObject)
        .Field("livesObject", &FacebookLoginInfoView::livesObject)
        .Field("cloudObjectIcon", &FacebookLoginInfoView::cloudObjectIcon)
        .Field("competeObjectIcon", &FacebookLoginInfoView::competeObjectIcon)
        .Field("inboxObjectIcon", &FacebookLoginInfoView::inboxObjectIcon)
        .Field("livesObjectIcon", &FacebookLoginInfoView::livesObjectIcon);
    type.Message("Dismiss", &UIView::CloseWith<0>).Message("Connect", &FacebookLoginInfoView::Connect);
}

void FacebookLoginInfoView::ViewLoad(const ViewParameters&) {
    const auto* context = Parameter<LoginContext>(0);
    Setup(context ? *context : LoginContext::Cloud);
    connectButton->GetInstance<PlatformButton>()->Initialize(AuthenticationType::Login, "facebook");
}

void FacebookLoginInfoView::Setup(LoginContext context) {
    struct Pitch {
        std::string title;
        Handle<SceneObject> object, icon;
    };
    const auto pitchOf = [&]() -> Pitch {
        switch (context) {
            case LoginContext::Friends:
                return {L::Get("Play with friends"), inboxObject, inboxObjectIcon};
            case LoginContext::Lives:
                return {L::Get("Ask for Lives"), livesObject, livesObjectIcon};
            case LoginContext::Compete:
                return {L::Get("Compete with your friends!"), competeObject, competeObjectIcon};
            case LoginContext::Inbox:
                return {L::Get("Inbox"), inboxObject, inboxObjectIcon};
            case LoginContext::Cloud:
                break;
        }
        return {Text::Fill(L::Get("Connect to\n{0}"), {Authentication::NameOfAccount("facebook")}), cloudObject,
                cloudObjectIcon};
    };
    const Pitch pitch = pitchOf();
    dialog->GetInstance<DialogFrame>()->SetTitle(pitch.title);
    pitch.object->SetName("0" + pitch.object->Name());  // the layout sorts by name
    flowLayout->Layout();
    pitch.icon->Add<ScalePulsator>().speed = 0.5f;
}

void FacebookLoginInfoView::Connect() {
    if (fiber->IsTerminated()) fiber->Start(DoFacebookLogin(this));
}

Routine FacebookLoginInfoView::DoFacebookLogin(Handle<FacebookLoginInfoView> view) {
    const EnumeratorResult<SignInOutcome> outcome;
    co_yield ManagerRepository::Get<IAccount>()->DoLogin("facebook", outcome);
    if (outcome.value == SignInOutcome::Succeeded && view) view->Close(1);
    if (outcome.value == SignInOutcome::Failed)
        UIViewManager::Instance().ShowView<MessageBoxView>(
            L::Get("Error"),
            L::Get("It was not possible to complete the request at this time, please try again later"));
}
