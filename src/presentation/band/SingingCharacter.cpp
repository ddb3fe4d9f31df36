#include <algorithm>

#include "boot/ManagerRepository.h"
#include "engine/app/Time.h"
#include "engine/audio/AudioClip.h"
#include "presentation/SingingBand.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"

void SingingCharacter::Describe(Description<SingingCharacter>& type) {
    type.Extends<AudioAnalyser>()
        .Field("shadow", &SingingCharacter::shadow)
        .Field("squashStretchPivot", &SingingCharacter::squashStretchPivot)
        .Field("dropPivot", &SingingCharacter::dropPivot)
        .Field("notes", &SingingCharacter::notes)
        .Field("openCloseAnimName", &SingingCharacter::openCloseAnimName);
}

bool SingingCharacter::IsAnySoundOn() {
    if (!ManagerRepository::Has<IAudioManager>()) return true;
    const auto audio = ManagerRepository::Get<IAudioManager>();
    return audio->SoundEffectsActive() || audio->MusicActive();
}

// ---- Who sings, and what

void SingingCharacter::SetSinger(const std::string& id) {
    singerId = id;
    const SceneObject* prefab = SingerDatabase::Instance().LoadPrefabFromResources(id);
    if (!prefab) return;
    if (skeleton) skeleton->Owner().Destroy();
    SceneObject& puppet = SceneObject::Clone(*prefab, squashStretchPivot.Get());
    puppet.SetLocalPosition({0, 0, -1});
    puppet.SetLayerOfTree(Owner().Layer());
    skeleton = puppet.GetInTree<SkeletalAnimation>();
    shadow->Owner().SetActive(true);
    Play("Idle");
    MoveMouth(false);
}

void SingingCharacter::SetVoice(const MultiTrack& song, std::optional<MultiTrack::Voice> newVoice) {
    voice = std::move(newVoice);
    body.coolDownThreshold = mouth.coolDownThreshold = song.mouthThreshold;
    Source().SetClip(voice ? voice->clip : nullptr);
}

// ---- How it moves

void SingingCharacter::Play(std::string_view animation) {
    if (!skeleton || !skeleton->HasAnimation(animation)) return;
    const auto entry = skeleton->PlayAnimation(0, animation, true);
    entry->SetTime(entry->endTime * static_cast<float>(singerId.size() % 4) / 4);  // singers don't move in step
}

void SingingCharacter::MoveMouth(bool isOpen) {
    const bool wasOpen = std::exchange(isMouthOpen, isOpen);
    if (notes && isOpen && !wasOpen) notes->Play();
    if (!skeleton || !skeleton->HasAnimation(openCloseAnimName)) return;
    auto entry = skeleton->Current(1);
    if (!entry || entry->animation.name != openCloseAnimName) {
        entry = skeleton->PlayAnimation(1, openCloseAnimName, false);
        entry->timeScale = entry->mixDuration = 0;
    }
    entry->SetTime(isOpen ? entry->endTime : 0);
}

void SingingCharacter::SingingStarted() {
    isSinging = true;
    Play("Sway");
}

void SingingCharacter::SingingStopped() {
    isSinging = false;
    Play("Idle");
    MoveMouth(false);
    squashStretchPivot->SetLocalScale(1);
}

void SingingCharacter::SingingUpdated(float level) {
    if (!isSinging && IsAnySoundOn()) return;
    body.Feed(std::clamp(level * level * 5, 0.0f, 1.0f), Time::Delta());
    mouth.Feed(level, Time::Delta());
    const float stretch = std::clamp(body.value, 0.0f, 1.0f);
    squashStretchPivot->SetLocalScale({1 - 0.15f * stretch, 1 + 0.2f * stretch, 1});
    MoveMouth(isSinging && mouth.value > mouth.coolDownThreshold);
}

// ---- The fall

void SingingCharacter::SetShadowAlpha(float alpha) { shadow->SetAlpha(alpha); }
void SingingCharacter::HideShadow() { shadow->Owner().SetActive(false); }

Routine SingingCharacter::DropTo(vec3 place, Curve drop, Curve land) {
    const vec3 start = Owner().LocalPosition();
    dropPivot->SetLocalScale({0.8f, 1.2f, 1});
    SetShadowAlpha(0);
    if (voice) co_yield FiberHelper::Wait(voice->audioStartTime);
    Owner().SetActive(true);
    co_yield FiberAnimation::Animate(drop.Length(), drop, [this, start, place](float way) {
        Owner().SetLocalPosition(start + (place - start) * way);
    });
    SetShadowAlpha(1);
    co_yield FiberAnimation::Animate(land.Length(), land, [this](float squash) {
        dropPivot->SetLocalScale({1 + 0.5f * squash, 1 - 0.3f * squash, 1});
    });
}
