#include "ads/promotion/RewardedVideos.h"

#include <cmath>

#include "analytics/BasicEvent.h"
#include "boot/ManagerRepository.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "engine/input/Input.h"
#include "engine/video/VideoPlayer.h"
#include "platform/L.h"
#include "presentation/IAudioManager.h"
#include "ui/Dialogs.h"
#include "ui/UIButton.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

using Advertisement = std::shared_ptr<ICrossPromotionAd>;

// In seconds. Who misses less of the end has watched a film; one that plays on for longer than it should has frozen.
constexpr double durationVariance = 5, videoTimeout = 10;

struct RewardedVideoPlayerErrorEvent : BasicEvent {
    std::string error;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"rewardedVideoPlayerErrorEvent"});
        type.Parameter("Error", &RewardedVideoPlayerErrorEvent::error);
    }
};

bool IsOpen(const Handle<RewardedVideoView>& view) { return view && !view->IsClosing(); }

UIView* TellOfAbortion(bool canWatchAgain) {
    UIView* const question = DialogViewProvider().ShowBasicDialogView(
        L::Get("Video aborted"), L::Get("The video was aborted, no reward will be given"), L::Get("Ok"),
        canWatchAgain ? L::Get("Watch again") : "");
    // The player may have ended the film with the back key. Pressing it again chooses the first button, and doesn't
    // start the film anew.
    bool isFirst = true;
    for (UIButton* button : question->Owner().GetAllInTree<UIButton>())
        button->clickOnEscapeKey = std::exchange(isFirst, false);
    return question;
}

}  // namespace

// ---- What is seen

void RewardedVideoView::Describe(Description<RewardedVideoView>& type) {
    type.Extends<UIView>()
        .Field("endCard", &RewardedVideoView::endCard)
        .Field("endScreen", &RewardedVideoView::endScreen)
        .Field("countDown", &RewardedVideoView::countDown)
        .Field("countDownLabel", &RewardedVideoView::countDownLabel)
        .Message("OnEndScreenDownloadClicked", &RewardedVideoView::OnEndScreenDownloadClicked);
}

VideoPlayer& RewardedVideoView::SetVideoPlaying() {
    endScreen->SetActive(false);
    film = &SceneObject::Create("Film", &Owner());
    auto& player = film->Add<VideoPlayer>();
    const auto audio = ManagerRepository::Find<IAudioManager>();
    player.isSilent = audio && !audio->SoundEffectsActive();
    endCard->Owner().SetActive(false);
    SetTimeRemaining(0);
    return player;
}

void RewardedVideoView::ShowVideo() {
    endCard->SetTexture(film->Need<VideoPlayer>().Picture());
    endCard->Owner().SetActive(true);
}

void RewardedVideoView::SetTimeRemaining(float seconds) {
    countDown->SetActive(seconds > 0);
    countDownLabel->SetText(std::to_string(static_cast<int>(std::ceil(seconds))));
}

void RewardedVideoView::SetVideoEnded() {
    if (film) film->Destroy();
    if (const auto* picture = Parameter<std::shared_ptr<Texture>>(2)) endCard->SetTexture(*picture);
    endCard->Owner().SetActive(true);
    SetTimeRemaining(0);
    endScreen->SetActive(true);
}

void RewardedVideoView::OnEndScreenDownloadClicked() {
    const auto* ad = Parameter<Advertisement>(0);
    const auto* placement = Parameter<AdGroupContext>(1);
    if (ad && placement) OpenPromotedGame(*ad, *placement);
}

// ---- What counts

bool RewardedVideoProvider::AreVideosEnabled() const {
    return availability->AreCrossPromotionAdsEnabled() && VideoPlayer::CanPlay();
}

Routine RewardedVideoProvider::ShowVideo(AdGroupContext placement, std::function<void()> videoStarted,
                                         std::function<void()> rewardEarned,
                                         std::function<void(VideoCompletedParameters)> videoCompleted) {
    const EnumeratorResult<TakenPromotion> taken;
    co_yield TakePromotion(channel, taken);
    const auto [ad, picture] = taken.value;
    if (!picture) co_return;

    const Handle<RewardedVideoView> view(
        &Resources::Clone("CrossPromotion/CrossPromotionVideoView").Need<RewardedVideoView>());
    const UIViewState shown = UIViewManager::Instance().ShowViewInstance(*view, {ad, placement, picture});
    const auto question = std::make_shared<Handle<UIView>>();
    // Whoever waits for the video may leave in the middle.
    co_yield OnExit{[view, question] {
        if (*question) (*question)->Close(0);
        if (view) view->Close(0);
    }};

    const EnumeratorResult<Playback> playback;
    while (IsOpen(view)) {
        co_yield Play(
            view, ad,
            [ad, placement, videoStarted] {
                ad->ReportAsShown(placement);
                videoStarted();
            },
            playback);
        if (playback.value.wasWatched) {
            rewardEarned();
            ad->ReportAsCompletedWatching(placement);
            break;
        }
        if (!IsOpen(view)) break;
        *question = TellOfAbortion(!playback.value.hasFailed);
        const EnumeratorResult<std::any> answer;
        co_yield DialogViewProvider().WaitForClosingResult(*question, answer);
        *question = nullptr;  // it may soon ask something else
        const int* button = std::any_cast<int>(&answer.value);
        if (!button || *button != 1) break;
    }
    co_yield shown.WaitForClose();
    ad->ReportAsClosed(placement);
    videoCompleted({playback.value.wasWatched, playback.value.didFreeze ? "xpromo-auto" : ""});
}

// It ends with the film, with an error, with the back key, or with the view.
Routine RewardedVideoProvider::Play(Handle<RewardedVideoView> view, std::shared_ptr<ICrossPromotionAd> ad,
                                    Callback onStarted, EnumeratorResult<Playback> result) {
    co_yield OnExit{[view] {
        UICamera::EnableInput();
        if (view) view->SetVideoEnded();
    }};
    UICamera::DisableInput();
    result.value = {};
    const Handle<VideoPlayer> player = &view->SetVideoPlaying();
    bool hasPlayed = false, hasEnded = false;
    const auto onEnded = player->ended.Subscribe([&] { hasEnded = true; });
    const auto onFailed = player->failed.Subscribe([&](const std::string& problem) {
        hasEnded = result.value.hasFailed = true;
        RewardedVideoPlayerErrorEvent event;
        event.error = fmt::format("Error during {}: '{}'.",
                                  hasPlayed ? "playback of video" : "preparation of video player", problem);
        analytics->LogEvent(std::move(event));
        ad->DeleteFiles();
    });
    player->Prepare(ad->GetVideoPath());
    onStarted();

    const double start = Time::RealTime(), duration = ad->GetVideoCreative().duration / 1000.0;
    double played = 0;
    while (!hasEnded && IsOpen(view)) {
        if (player->IsPlaying()) {
            view->SetTimeRemaining(player->Length() - player->Seconds());
            played += Time::Delta();
            if (played > duration + videoTimeout) {
                ad->ReportAsFrozen(player->Frame());
                result.value.didFreeze = true;
                break;
            }
            if (Input::WentUp(Key::Escape)) break;
        } else if (player->IsPrepared()) {
            view->ShowVideo();
            player->Play();
            hasPlayed = true;
        }
        co_yield NextFrame{};
    }
    const bool hasSeenTheEnd = hasEnded && !result.value.hasFailed;  // also of a film that is shorter than promised
    const double passed = Time::RealTime() - start;  // since the film was opened, not since it was first seen
    result.value.wasWatched = hasSeenTheEnd || (hasPlayed && passed >= duration - durationVariance);
}
