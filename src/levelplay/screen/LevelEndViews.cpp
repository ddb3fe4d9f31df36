#include "levelplay/screen/LevelEndViews.h"

#include <algorithm>

#include "base/Text.h"
#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "engine/particles/ParticleSystem.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levelplay/screen/GameView.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"

// ---- Won

void LevelCompleteSlideInView::Describe(Description<LevelCompleteSlideInView>& type) {
    type.Extends<UIView>()
        .Field("particles", &LevelCompleteSlideInView::particles)
        .Field("duration", &LevelCompleteSlideInView::duration);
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
    for (float time = 0; time < duration && !wasTapped; time += Time::Delta()) co_yield NextFrame{};
    if (particles) particles->Stop();
    Close(0);
}

// ---- Lost

void LevelLostView::Describe(Description<LevelLostView>& type) {
    type.Extends<UIView>()
        .Field("message", &LevelLostView::message)
        .Field("row", &LevelLostView::row)
        .Field("hearts", &LevelLostView::hearts)
        .Field("fall", &LevelLostView::fall)
        .Field("duration", &LevelLostView::duration);
}

Routine LevelLostView::Show(Loss loss) {
    co_yield UIViewManager::Instance().ShowView<LevelLostView>(loss).WaitForClose();
}

void LevelLostView::ViewLoad(const ViewParameters&) {
    const Loss loss = Parameter<Loss>(0) ? *Parameter<Loss>(0) : Loss();
    SoundDatabase::Instance().levelFailed.Play();
    message->SetText(loss.catsLeft == 1 ? L::Get("One cat to go")
                                        : Text::Fill(L::Get("{0} cats to go"), {std::to_string(loss.catsLeft)}));
    heartsLeft = static_cast<std::size_t>(std::max(loss.heartsLeft.value_or(0), 0));
    // Who owns more than there is room for sees none fall.
    row->SetActive(loss.heartsLeft && heartsLeft < hearts.size());
    for (std::size_t i = 0; i < hearts.size(); ++i) hearts[i]->SetActive(i <= heartsLeft);
}

void LevelLostView::Update() { wasTapped |= Input::WentDown(0); }

Routine LevelLostView::Animate() {
    SceneObject* lost = row->IsActive() ? hearts[heartsLeft].Get() : nullptr;
    const vec3 place = lost ? lost->LocalPosition() : vec3(0);
    for (float time = 0; time < duration && !wasTapped; time += Time::Delta()) {
        if (lost) {
            lost->SetLocalPosition(place + vec3(0, fall.Evaluate(time), 0));
            lost->SetLocalAngle(0.1f * fall.Evaluate(time));
        }
        co_yield NextFrame{};
    }
    Close(0);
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
