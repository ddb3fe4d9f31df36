#include "levelplay/screen/LevelEndView.h"

#include "levels/PieceId.h"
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
        .Field("missingCat", &LevelEndView::missingCat)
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
    ShowMissingCats();
}

// In a row around the place of the template; many of them move together.
void LevelEndView::ShowMissingCats() {
    for (const auto& cat : std::exchange(missingCats, {})) cat->Destroy();
    const auto* colors = Parameter<std::vector<MatchFlag>>(4);
    if (!colors || colors->empty()) return;
    const SceneObject& original = missingCat->Owner();
    const auto count = static_cast<float>(colors->size());
    const float distance = std::min(missingCat->Size().x * 1.05f, 400 / count);
    float x = -distance * (count - 1) / 2;
    for (const MatchFlag color : *colors) {
        SceneObject& cat = SceneObject::Clone(original, original.Parent());
        cat.SetActive(true);
        cat.SetLocalPosition(original.LocalPosition() + vec3(x, 0, 0));
        cat.Need<UISprite>().SetSpriteName("goal" + color.Text());
        missingCats.emplace_back(&cat);
        x += distance;
    }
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
