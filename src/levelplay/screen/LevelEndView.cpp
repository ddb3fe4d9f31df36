#include "levelplay/screen/LevelEndView.h"

#include "presentation/EffectPool.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/AnimatedButton.h"

void LevelEndView::Describe(Description<LevelEndView>& type) {
    type.Extends<UIView>()
        .Field("title", &LevelEndView::title)
        .Field("text", &LevelEndView::text)
        .Field("button", &LevelEndView::button)
        .Field("stars", &LevelEndView::stars)
        .Field("starsParent", &LevelEndView::starsParent)
        .Field("sadParent", &LevelEndView::sadParent)
        .Field("starPopCurve", &LevelEndView::starPopCurve)
        .Message("ButtonClicked", &LevelEndView::ButtonClicked)
        .Message("CrossClicked", &LevelEndView::CrossClicked);
}

void LevelEndView::ViewLoad(const ViewParameters&) {
    if (const auto* value = Parameter<std::string>(0)) title->SetText(*value);
    if (const auto* value = Parameter<std::string>(1)) text->SetText(*value);
    // Without its template there is still the cross.
    const auto* caption = Parameter<std::string>(3);
    if (auto* titled = button->GetInstance<ButtonWithTitle>(); titled && caption) titled->SetTitle(*caption);
    const bool isWon = StarCount() >= 0;
    starsParent->SetActive(isWon);
    sadParent->SetActive(!isWon);
    for (const auto& star : stars) star->SetAlpha(0);
}

// Three for authors who look at the template.
int LevelEndView::StarCount() const {
    const int* count = Parameter<int>(2);
    return count ? *count : 3;
}

void LevelEndView::ViewDidAppear() { fiber->Start(ShowStars(StarCount())); }

Routine LevelEndView::ShowStars(int count) {
    if (count < 0) SoundDatabase::Instance().levelFailed.Play();
    for (int i = 0; i < std::min(count, static_cast<int>(stars.size())); ++i) {
        UISprite& star = *stars[static_cast<std::size_t>(i)];
        star.SetAlpha(1);
        SoundDatabase::Instance().levelResultStar.PlaySequential(i);
        EffectPool::Instance().SpawnEffect("CollectEffect", star.Owner().Position(), Owner().Layer());
        co_yield FiberAnimation::ScaleTransform(&star.Owner(), vec3(0), vec3(1), starPopCurve, 0);
    }
}
