#include "map/start/IntroView.h"

#include "accounts/Authentication.h"
#include "boot/RequestSwitch.h"
#include "engine/app/Application.h"
#include "levelplay/screen/GameView.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "ui/Dialogs.h"

void IntroView::Describe(Description<IntroView>& type) {
    type.Extends<UIView>().Field("button", &IntroView::button).Field("signInButton", &IntroView::signInButton);
    type.Message("StartGame", &IntroView::StartGame).Message("SignInClicked", &IntroView::SignInClicked);
}

void IntroView::ViewLoad(const ViewParameters&) { GameView::SetMusic(&SoundDatabase::Instance().startScreenMusic); }

void IntroView::ViewWillAppear() {
    button->SetActive(false);
    signInButton->SetActive(false);
}

void IntroView::ViewDidDisappear() {
    fiber.Terminate();
    GameView::SetMusic(nullptr);
}

Routine IntroView::ShowButton() {
    co_yield FiberHelper::Wait(1, FiberHelper::WaitFlag::StopOnMouseDown);
    button->SetActive(true);
    signInButton->SetActive(Authentication::IsOfferedToNewPlayer());
}

void IntroView::SignInClicked() { FiberCtrl::Pool().Run(SignInAndStart(this)); }

Routine IntroView::SignInAndStart(Handle<IntroView> title) {
    RequestSwitch::Release();
    co_yield OnExit{RequestSwitch::Block};
    const EnumeratorResult<AuthenticationResult> result;
    co_yield Authentication::Run(result);
    if (!title || !result.value.Succeeded) co_return;
    title->signInButton->SetActive(false);
    title->Start();
}

void IntroView::Start() {
    SoundDatabase::Instance().menuStab.Play();
    GameView::SetMusic(nullptr);
    ViewClosed.Raise();
}

void IntroView::Update() {
    fiber.Step();
    if (UIViewManager::Instance().IsEscapeKeyDownAndAvailable(Owner().Layer())) FiberCtrl::Pool().Run(AskToQuit());
}

Routine IntroView::AskToQuit() {
    const UIViewState question = DialogViewProvider().ShowMessageBox(
        L::Get("Quit Game"), L::Get("Do you want to quit playing Dabbleroo?"), L::Get("Quit"), L::Get("Cancel"));
    co_yield question.WaitForClose();
    if (question.ClosingNumber() == 0) Application::Current().Quit();
}
