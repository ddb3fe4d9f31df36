#include "levelplay/boosters/CookieJar.h"

#include <algorithm>
#include <numeric>

#include "levelplay/session/LevelVisuals.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"

void CookieJar::Describe(Description<CookieJar>& type) {
    type.Extends<Component>()
        .Field("cookieArea", &CookieJar::cookieArea)
        .Field("lid", &CookieJar::lid)
        .Field("lidTarget", &CookieJar::lidTarget)
        .Field("scaleCurve", &CookieJar::scaleCurve)
        .Field("lidCurve", &CookieJar::lidCurve);
}

void CookieJarBoosterLogic::Describe(Description<CookieJarBoosterLogic>& type) {
    type.Extends<BoosterLogic>()
        .Field("jar", &CookieJarBoosterLogic::jar)
        .Field("giveCookiesDuration", &CookieJarBoosterLogic::giveCookiesDuration);
}

// ---- Who gets how many

CookieJarBoosterLogic::Powers CookieJarBoosterLogic::PowersToFeed(LevelSession& session) const {
    Powers powers = session.Powers().AvailablePowers();
    Shuffle(powers);
    return powers;
}

std::vector<int> CookieJarBoosterLogic::CookiesToGive(const Powers& powers) const {
    std::vector<int> counts;
    int count = powers.empty() ? 0 : powers.front()->MaxValue / 2 + 1;
    for (std::size_t i = 0; i < powers.size(); ++i, count /= 2) counts.push_back(count);
    return counts;
}

std::vector<int> CookieJarFillUpBoosterLogic::CookiesToGive(const Powers& powers) const {
    std::vector<int> counts;
    for (const GamePowers::Power* power : powers) counts.push_back(power->MaxValue - power->Value());
    return counts;
}

// ---- The jar

Routine CookieJarBoosterLogic::Logic(std::shared_ptr<LevelSession> session) {
    const Powers powers = PowersToFeed(*session);
    const auto counts = CookiesToGive(powers);
    if (std::accumulate(counts.begin(), counts.end(), 0) == 0) co_return;
    co_yield OnExit{[this] { RemoveCookies(); }};
    // Cookies from the jar start where they lie, and stay in front of it.
    const Subscription cookieWay =
        PowerSlot::CustomMovementPositions.Subscribe([](PowerSlot::CookieMovementPositions& way) {
            way.startPos = way.startWorldPosition;
            way.endPos.z = way.startWorldPosition.z;
        });
    for (std::size_t i = 0; i < powers.size(); ++i) {
        for (int count = 0; count < counts[i]; ++count) CreateCookie(*powers[i]);
    }
    LayOutCookies();

    const Handle<CookieJar> drawn = &Jar();
    co_yield FiberAnimation::ScaleTransform(&jar->Owner(), vec3(0.001f), vec3(1), drawn->scaleCurve, 0);
    co_yield FiberAnimation::MoveLocalTransform(drawn->lid, vec3(0), drawn->lidTarget->LocalPosition(), drawn->lidCurve,
                                                0);
    const float pause = giveCookiesDuration / static_cast<float>(cookies.size());
    std::ranges::reverse(cookies);
    for (std::size_t i = 0; i < cookies.size(); ++i) {
        const auto [cookie, power] = cookies[i];
        power->AddValue(1, power->Color, cookie->Position());
        cookie->SetActive(false);
        co_yield FiberHelper::Wait(pause);
    }
    drawn->lid->SetActive(false);
    co_yield FiberAnimation::ScaleTransform(&jar->Owner(), vec3(1), vec3(0), Curve::EaseInOut(0, 0, 1, 1), 0.2f);
}

void CookieJarBoosterLogic::CreateCookie(GamePowers::Power& power) {
    const LevelVisuals& visuals = LevelVisuals::Instance();
    SceneObject* area = &Jar().cookieArea->Owner();
    SceneObject& cookie = visuals.collectTemplate ? SceneObject::Clone(*visuals.collectTemplate, area)
                                                  : SceneObject::Create("Cookie", area);
    cookie.SetLayerOfTree(Owner().Layer());
    if (auto* sprite = cookie.GetInTree<UISprite>())
        sprite->SetSpriteName(visuals.GetCollectSpriteForColor(power.Color));
    cookies.push_back({&cookie, &power});
}

// Lays the cookies out in rows of four, from the bottom of the jar up.
void CookieJarBoosterLogic::LayOutCookies() {
    const vec2 size = Jar().cookieArea->Size();
    for (std::size_t i = 0; i < cookies.size(); ++i) {
        const vec2 share(0.125f + static_cast<float>(i % 4) * 0.25f, static_cast<float>(i / 4) * 0.11f);
        cookies[i].t->SetLocalPosition({(share - 0.5f) * size, -0.01f * static_cast<float>(i)});
    }
}

void CookieJarBoosterLogic::RemoveCookies() {
    for (const Cookie& cookie : cookies) {
        if (cookie.t) cookie.t->Destroy();
    }
    cookies.clear();
}

// ---- For one cat

CookieJarBoosterLogic::Powers TutorialFreeInstaFillBoosterLogic::PowersToFeed(LevelSession& session) const {
    Powers powers = session.Powers().AvailablePowers();
    std::erase_if(powers, [&](const GamePowers::Power* power) { return power != session.PurchasedPower; });
    return powers;
}

// The cat may have become full by herself while the player decided. She needs no cookies then, but he has paid, so she
// is let loose all the same.
Routine TutorialFreeInstaFillBoosterLogic::Logic(std::shared_ptr<LevelSession> session) {
    co_yield CookieJarFillUpBoosterLogic::Logic(session);
    if (auto* power = std::exchange(session->PurchasedPower, nullptr)) power->Activate();
}
