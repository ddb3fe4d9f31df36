#include "map/story/StoryIntroView.h"

#include <algorithm>

#include "accounts/Authentication.h"
#include "boot/ManagerRepository.h"
#include "levels/IMainProgression.h"
#include "map/start/IntroView.h"
#include "map/story/StoryLevel.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "ui/AnimatedButton.h"
#include "ui/UIViewManager.h"

void StoryIntroView::Describe(Description<StoryIntroView>& type) {
    type.Extends<UIView>()
        .Field("shed", &StoryIntroView::shed)
        .Field("gearingUp", &StoryIntroView::gearingUp)
        .Field("ready", &StoryIntroView::ready)
        .Field("shooting", &StoryIntroView::shooting)
        .Field("foiled", &StoryIntroView::foiled)
        .Field("strips", &StoryIntroView::strips)
        .Field("title", &StoryIntroView::title)
        .Field("playButton", &StoryIntroView::playButton)
        .Field("skipButton", &StoryIntroView::skipButton)
        .Field("levelSkipButton", &StoryIntroView::levelSkipButton)
        .Field("caption", &StoryIntroView::caption)
        .Field("captionText", &StoryIntroView::captionText)
        .Field("shield", &StoryIntroView::shield)
        .Field("signInButton", &StoryIntroView::signInButton)
        .Message("PlayClicked", &StoryIntroView::PlayClicked)
        .Message("SignInClicked", &StoryIntroView::SignInClicked)
        .Message("SkipClicked", &StoryIntroView::SkipClicked)
        .Message("ShieldPressed", &StoryIntroView::ShieldPressed);
}

void StoryIntroView::ViewLoad(const ViewParameters&) {
    session = NeedParameter<std::shared_ptr<LevelSession>>(0);
    GameView::SetMusic(&SoundDatabase::Instance().tutorialMusic);
    for (const auto& hidden :
         {gearingUp, ready, shooting, foiled, playButton, signInButton, skipButton, levelSkipButton, caption})
        hidden->SetActive(false);
}

void StoryIntroView::ViewDidDisappear() {
    fiber.Terminate();
    CloseLevel();
    GameView::SetMusic(nullptr);
}

// When the player taps a picture, the button that leads on draws attention to itself.
void StoryIntroView::ShieldPressed() {
    auto* skip = skipButton->GetInTree<AnimatedButton>();
    if (skip && skip->IsActive()) skip->PlayAppearAnim(0);
}

// ---- From one part to the next

Routine StoryIntroView::Tell() {
    co_yield WaitForPlay();
    co_yield UnlessSkipped(FiberHelper::RunSerial(
        {ShowShed(), ShowGearingUp(),
         ShowPicture(ready, &SoundDatabase::Instance().storyScene02, L::Get("The crew is ready. Cast off!")),
         ShowPicture(shooting, &SoundDatabase::Instance().storyScene03,
                     L::Get("Three of one colour, and the bubbles burst!"))}));
    co_yield Cover();
    isSkipped = false;

    co_yield UnlessSkipped(PlayLevel());
    co_yield Cover();
    CloseLevel();
    if (!isSkipped)
        co_yield UnlessSkipped(
            ShowPicture(foiled, &SoundDatabase::Instance().storyScene04,
                        L::Get("Baron Puff is out of breath. But he has hidden many more kittens!")));
    co_yield Cover();
    Close(static_cast<int>(isSkipped ? Skipped : Told));
}

Routine StoryIntroView::UnlessSkipped(Routine part) {
    return FiberHelper::RunWhile(std::move(part), [this] { return !isSkipped; });
}

// Fills the screen, and hides the last part behind that.
Routine StoryIntroView::Cover() {
    if (UIViewManager::Instance().FrontFill() < 1) co_yield UIViewManager::Instance().FadeCameraFrontFill(1, 0.2f);
    for (const auto& shown : {shed, gearingUp, ready, shooting, foiled, skipButton, levelSkipButton, caption})
        shown->SetActive(false);
    if (sound) sound->FadeAway(0.2f);
}

void StoryIntroView::Say(const std::string& text) {
    captionText->SetText(text);
    caption->SetActive(true);
}

// ---- The pictures

namespace {

// The puppets of a picture play its scene side by side. Tells how long it takes.
float PlayScene(const SceneObject& picture) {
    float duration = 0;
    for (SkeletalAnimation* puppet : picture.GetAllInTree<SkeletalAnimation>()) {
        if (!puppet->HasAnimation(picture.Name())) continue;
        duration = std::max(duration, puppet->PlayAnimation(0, picture.Name(), false)->endTime);
    }
    return duration;
}

}  // namespace

Routine StoryIntroView::WaitForPlay() {
    co_yield UIViewManager::Instance().FadeCameraFrontFill(0);
    co_yield FiberHelper::Wait(0.5f, FiberHelper::WaitFlag::StopOnMouseDown);
    playButton->SetActive(true);
    signInButton->SetActive(Authentication::IsOfferedToNewPlayer());
    while (!isPlayClicked) {
        if (UIViewManager::Instance().IsEscapeKeyDownAndAvailable(Owner().Layer()))
            FiberCtrl::Pool().Run(IntroView::AskToQuit());
        co_yield NextFrame{};
    }
    SoundDatabase::Instance().menuStab.Play();
    playButton->SetActive(false);
    signInButton->SetActive(false);
    title->SetActive(false);
    skipButton->SetActive(true);
    co_yield FiberHelper::Wait(0.4f);  // the story's first sound doesn't begin in that of the button
}

void StoryIntroView::SignInClicked() { FiberCtrl::Pool().Run(SignInAndSkip(this)); }

Routine StoryIntroView::SignInAndSkip(Handle<StoryIntroView> story) {
    const EnumeratorResult<AuthenticationResult> result;
    co_yield Authentication::Run(result);
    if (!story || !result.value.Succeeded) co_return;
    story->signInButton->SetActive(false);
    if (ManagerRepository::Get<IMainProgression>()->GetFarthestUnlockedLevelHumanNumber() > 1)
        story->Close(static_cast<int>(Skipped));
}

Routine StoryIntroView::ShowShed() {
    Say(L::Get("Baron Puff has caught all kittens in his bubbles!"));
    Play(SoundDatabase::Instance().storyIntro);
    co_yield FiberHelper::Wait(PlayScene(*shed) + 0.3f);
    co_yield Cover();
}

Routine StoryIntroView::ShowGearingUp() {
    gearingUp->SetActive(true);
    skipButton->SetActive(true);
    for (const auto& strip : strips) strip->Owner().SetActive(false);
    Play(SoundDatabase::Instance().storyScene01);
    co_yield UIViewManager::Instance().FadeCameraFrontFill(0, 0.1f);
    for (std::size_t i = 0; i < strips.size(); ++i) {
        strips[i]->Owner().SetActive(true);
        co_yield FiberHelper::Wait(strips[i]->PlayAnimation(0, std::to_string(i + 1), false, true)->endTime);
    }
    co_yield FiberHelper::Wait(1);
    co_yield Cover();
}

Routine StoryIntroView::ShowPicture(Handle<SceneObject> picture, SoundDefinition* sceneSound, std::string text) {
    picture->SetActive(true);
    skipButton->SetActive(true);
    Say(text);
    Play(*sceneSound);
    const float duration = PlayScene(*picture);
    co_yield UIViewManager::Instance().FadeCameraFrontFill(0, 0.2f);
    co_yield FiberHelper::Wait(duration + 0.5f);
    co_yield Cover();
}

// ---- The level

Routine StoryIntroView::PlayLevel() {
    UIViewManager& views = UIViewManager::Instance();
    level = views.ShowView<GameView>(session, GameView::LedByOthers{}).View();
    level->gameHud->pauseButton->SetActive(false);
    level->DisablePointsEffects();
    views.MoveLayerToTop(*views.GetViewLayerWithView(*this));
    Play(SoundDatabase::Instance().storyLevelIntro);
    StoryLevel::LookAtKitten(*level);
    views.StartFadeUp(0.1f);
    co_yield StoryLevel::BubblesRise(level);
    level->StartStartupSequence();
    levelSkipButton->SetActive(true);
    shield->SetActive(false);
    co_yield StoryLevel::WaitForRescue(level);
    shield->SetActive(true);
    GameView::SetMusic(nullptr);
    SoundDatabase::Instance().victoriousMotif.Play();
    co_yield StoryLevel::LookAtCaptain(level);
    co_yield FiberHelper::Wait(0.25f);
}

void StoryIntroView::CloseLevel() {
    UIViewLayer* layer = level ? UIViewManager::Instance().GetViewLayerWithView(*level) : nullptr;
    if (layer) layer->CloseInstantly();
    level = nullptr;
}
