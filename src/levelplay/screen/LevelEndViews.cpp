#include "levelplay/screen/LevelEndViews.h"

#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "engine/particles/ParticleSystem.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levelplay/screen/GameView.h"
#include "presentation/SoundDatabase.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"

// ---- Won

void LevelCompleteSlideInView::Describe(Description<LevelCompleteSlideInView>& type) {
    type.Extends<UIView>().Field("particles", &LevelCompleteSlideInView::particles);
}

Routine LevelCompleteSlideInView::Show(Handle<GameView>) {
    co_yield UIViewManager::Instance().ShowView<LevelCompleteSlideInView>().WaitForClose();
}

// A tap that comes while it slides in counts, too.
void LevelCompleteSlideInView::Update() { wasTapped |= Input::WentDown(0); }

void LevelCompleteSlideInView::ViewWillAppear() {
    SoundDatabase::Instance().goalAchieved.Play();
    wasTapped = false;
}

Routine LevelCompleteSlideInView::Animate() {
    for (float time = 0; time < 2 && !wasTapped; time += Time::Delta()) co_yield NextFrame{};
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

void LevelFailedView::DismissClicked(UIEvent&) { Close(static_cast<int>(PostLevelPlayedAction::Exit)); }
void LevelFailedView::RetryButtonClicked(UIEvent&) { Close(static_cast<int>(PostLevelPlayedAction::Retry)); }
