#include "levelplay/screen/hud/StarMeter.h"

#include <algorithm>

#include "engine/app/Time.h"
#include "runtime/FiberAnimation.h"

void StarMeter::Describe(Description<StarMeter>& type) {
    type.Extends<LevelComponent>()
        .Field("m_BarFill", &StarMeter::m_BarFill)
        .Field("m_BarFill1Star", &StarMeter::m_BarFill1Star)
        .Field("m_BarFill2Stars", &StarMeter::m_BarFill2Stars)
        .Field("m_BarFill3Stars", &StarMeter::m_BarFill3Stars)
        .Field("m_StarSprites", &StarMeter::m_StarSprites)
        .Field("m_StarPopCurve", &StarMeter::m_StarPopCurve);
}

void StarMeter::LevelBegins() {
    if (fullBar.width == 0) fullBar = m_BarFill->GetRectInLocalPos();
    currentNumStars = 0;
    for (const auto& star : m_StarSprites) star->SetAlpha(0);
    shownFill = 0;
    SetFill(0);
}

float StarMeter::FillOf(int points, int& stars) const {
    const auto thresholds = session->Level().StarThresholds();
    stars = static_cast<int>(std::ranges::count_if(thresholds, [&](int threshold) { return points >= threshold; }));
    if (stars >= std::ssize(thresholds)) return 1;
    const int previous = stars > 0 ? thresholds[static_cast<std::size_t>(stars - 1)] : 0,
              next = thresholds[static_cast<std::size_t>(stars)];
    const float fills[]{0, m_BarFill1Star, m_BarFill2Stars, m_BarFill3Stars};
    const float progress = static_cast<float>(points - previous) / static_cast<float>(next - previous);
    return fills[stars] + (fills[stars + 1] - fills[stars]) * std::clamp(progress, 0.0f, 1.0f);
}

void StarMeter::SetFill(float amount) {
    const float width = std::max(fullBar.height, fullBar.width * amount);
    m_BarFill->Owner().SetActive(amount > 0.005f);
    m_BarFill->SetLocalPosition({fullBar.x + width / 2, fullBar.Center().y});
    m_BarFill->SetSize({width, fullBar.height});
}

// The bar approaches the points quickly, but doesn't jump.
void StarMeter::Update() {
    LevelComponent::Update();
    if (!session) return;
    int stars = 0;
    const float fill = FillOf(session->Points(), stars);
    if (std::abs(fill - shownFill) > 0.0005f) {
        shownFill += (fill - shownFill) * std::min(1.0f, Time::Delta() * 8);
        SetFill(shownFill);
    }
    for (; currentNumStars < std::min(stars, static_cast<int>(m_StarSprites.size())); ++currentNumStars) {
        UISprite& star = *m_StarSprites[static_cast<std::size_t>(currentNumStars)];
        star.SetAlpha(1);
        star.Owner().SetLocalScale(0);
        Run(FiberAnimation::ScaleTransform(&star.Owner(), vec3(0), vec3(1), m_StarPopCurve, 0));
    }
}
