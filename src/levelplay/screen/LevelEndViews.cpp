#include "levelplay/screen/LevelEndViews.h"

#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levelplay/screen/GameView.h"
#include "presentation/SoundDatabase.h"
#include "ui/UIViewManager.h"

// ---- Won

Routine LevelCompleteSlideInView::Show(Handle<GameView>) {
    co_yield UIViewManager::Instance().ShowView<LevelCompleteSlideInView>().WaitForClose();
}

void LevelCompleteSlideInView::ViewWillAppear() { SoundDatabase::Instance().goalAchieved.Play(); }

// A tap counts even while the view is still sliding in.
void LevelCompleteSlideInView::Update() { wasTapped |= Input::WentDown(0); }

Routine LevelCompleteSlideInView::Animate() {
    constexpr float duration = 2;
    for (float time = 0; time < duration && !wasTapped; time += Time::Delta()) co_yield NextFrame{};
    if (particles) particles->Stop();
    Close(0);
}

// ---- Lost

void LevelFailedView::Describe(Description<LevelFailedView>& type) {
    type.Extends<UIView>()
        .Field("piggyBankCollector", &LevelFailedView::piggyBankCollector)
        .Message("DismissClicked", &LevelFailedView::DismissClicked)
        .Message("RetryButtonClicked", &LevelFailedView::RetryButtonClicked);
}

void LevelFailedView::ViewLoad(const ViewParameters&) {
    GameView::SetMusic(nullptr);
    SoundDatabase::Instance().levelFailed.Play();
    if (const auto* lost = UIViewManager::Instance().FindView<GameView>())
        piggyBankCollector->Activate(lost->Session().Services());
}

void LevelFailedView::DismissClicked() { Close(static_cast<int>(PostLevelPlayedAction::Exit)); }
void LevelFailedView::RetryButtonClicked() { Close(static_cast<int>(PostLevelPlayedAction::Retry)); }
