#include "levelplay/screen/LevelEndViews.h"

#include <algorithm>

#include "base/Text.h"
#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levelplay/screen/GameView.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "ui/UIViewManager.h"

// A tap counts even while the view is still sliding in.
void LevelEndMoment::Update() { wasTapped |= Input::WentDown(0); }

Routine LevelEndMoment::Pass() {
    for (float time = 0; time < duration && !wasTapped; time += Time::Delta()) {
        Move(time);
        co_yield NextFrame{};
    }
    Close(0);
}

// ---- Won

Routine LevelCompleteSlideInView::Show(Handle<GameView>) {
    co_yield UIViewManager::Instance().ShowView<LevelCompleteSlideInView>().WaitForClose();
}

void LevelCompleteSlideInView::ViewWillAppear() { SoundDatabase::Instance().goalAchieved.Play(); }

// ---- Lost

void LevelLostView::Describe(Description<LevelLostView>& type) {
    type.Extends<LevelEndMoment>()
        .Field("message", &LevelLostView::message)
        .Field("row", &LevelLostView::row)
        .Field("hearts", &LevelLostView::hearts)
        .Field("fall", &LevelLostView::fall);
}

Routine LevelLostView::Show(Loss loss) {
    co_yield UIViewManager::Instance().ShowView<LevelLostView>(loss).WaitForClose();
}

void LevelLostView::ViewLoad(const ViewParameters&) {
    const Loss loss = Parameter<Loss>(0) ? *Parameter<Loss>(0) : Loss();
    SoundDatabase::Instance().levelFailed.Play();
    message->SetText(Text::Fill(L::Get("{0} {0|cat|cats} to go"), {std::to_string(loss.catsLeft)}));
    const auto heartsLeft = static_cast<std::size_t>(std::max(loss.heartsLeft.value_or(0), 0));
    for (std::size_t i = 0; i < hearts.size(); ++i) hearts[i]->SetActive(i <= heartsLeft);
    // When the player has more hearts than there is room for, none is shown.
    row->SetActive(loss.heartsLeft && heartsLeft < hearts.size());
    if (!row->IsActiveSelf()) return;
    lostHeart = hearts[heartsLeft];
    place = lostHeart->LocalPosition();
}

void LevelLostView::Move(float time) {
    if (!lostHeart) return;
    lostHeart->SetLocalPosition(place + vec3(0, fall.Evaluate(time), 0));
    lostHeart->SetLocalAngle(0.1f * fall.Evaluate(time));
}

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
