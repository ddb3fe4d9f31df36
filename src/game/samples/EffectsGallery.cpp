/*
 * Plays the effect templates on a stage, one after the other, with their names and numbers as a
 * title. ViewDidAppear collects the names and starts Show on a fiber, which spawns an effect
 * through Play and waits for its end. The arrows go through Choose, which moves the shared index
 * and starts Show anew. Update keeps a guide circling for the trails to follow.
 */
#include "game/samples/EffectsGallery.h"

#include <cmath>
#include <map>

#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "levels/PieceId.h"
#include "presentation/EffectPool.h"
#include "presentation/ParticleEffects.h"
#include "runtime/FiberHelper.h"

void EffectsGallery::Describe(Description<EffectsGallery>& type) {
    type.Extends<UIView>()
        .Field("title", &EffectsGallery::title)
        .Field("stage", &EffectsGallery::stage)
        .Field("target", &EffectsGallery::target)
        .Field("guide", &EffectsGallery::guide)
        .Message("Next", &EffectsGallery::Next)
        .Message("Previous", &EffectsGallery::Previous);
}

void EffectsGallery::ViewDidAppear() {
    constexpr std::string_view folder = "Effects/";
    names.clear();
    // The folder is cut off, so "Effects/AllSafe" becomes "AllSafe", the name under which the pool
    // and the table in Play know it.
    for (const std::string& path : Resources::ListTemplates(folder)) names.push_back(path.substr(folder.size()));
    // With no names the show must not start, since it indexes the list and divides by its size.
    if (!names.empty()) show->Start(Show());
}

void EffectsGallery::Update() {
    // A circle of radius 160, with one turn for about every 2.09 that the time advances (2 * pi /
    // 3).
    guide->SetLocalPosition(vec3(160 * std::cos(3 * Time::Now()), 160 * std::sin(3 * Time::Now()), 0));
}

void EffectsGallery::Choose(int steps) {
    if (names.empty()) return;
    wasChosen = true;
    // Adding the size first lets a step back wrap around: with 12 names, from 0 by -1, (0 + 12 -
    // 1) % 12 is 11.
    current = (current + names.size() + static_cast<std::size_t>(steps)) % names.size();
    show->Start(Show());
}

Routine EffectsGallery::Show() {
    // The step is taken after an effect has ended, and not at all once the player has chosen; then
    // the same index plays again.
    for (;; current = wasChosen ? current : (current + 1) % names.size()) {
        // A new choice can interrupt a running effect, whose remains are cleared before the next
        // one begins.
        EffectPool::Instance().TerminateAllRunningEffects();
        title->SetText(fmt::format("{} ({}/{})", names[current], current + 1, names.size()));
        Play(names[current]);
        co_yield EffectPool::Instance().WaitForNoEffectWithNamePlaying(names[current]);
        co_yield FiberHelper::Wait(0.5f);
    }
}

// Plays an effect with parameters like those that a level gives it.
void EffectsGallery::Play(const std::string& name) {
    const std::map<std::string, EffectParameters> parameters{
        {"AllSafe", {std::string("All cats safe!")}},
        {"BubblePopSmoke", {MatchFlag::Red}},
        {"CatPowerReadyEffect", {std::string("Cat power!"), MatchFlag::Red, target}},
        {"DriftingPoints", {std::string("10"), MatchFlag::Red}},
        {"CatsAtOnce", {std::string("4 at once!")}},
        {"FewBallsLeft", {std::string("5 left!")}},
        {"FlyingInk", {target, 10.0f}},
        {"FlyingMoves", {std::string("-2"), target}},
        {"FlyingPlusMoves", {std::string("+2"), target}},
        {"GreatPraise", {std::string("Fantastic!")}},
        {"NewColour", {std::string("New colour!")}},
        {"SummaryPoints", {std::string("30x2"), MatchFlag::Red, std::string("Nice!")}}};
    const auto known = parameters.find(name);
    // An effect that is not in the table gets empty parameters, so a new one that needs a text or
    // a target must be entered above.
    SpawnedEffect* effect = EffectPool::Instance().SpawnEffect(
        name, stage->Position(), Owner().Layer(), known == parameters.end() ? EffectParameters() : known->second);
    // Trails need something to follow and a duration of their own; for other effects the cast
    // gives null.
    if (auto* trail = dynamic_cast<ParticleTrailEffect*>(effect)) {
        trail->SetFollowObject(guide.Get());
        trail->SetDuration(2);
    }
}
