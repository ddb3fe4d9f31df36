// Up to four singers in a row, who sing a song for several voices: each moves its mouth with its own voice. Who there
// is stands in SingerDatabase, how they look in SingerPrefabs.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/particles/ParticleSystem.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "presentation/AudioAnalyser.h"
#include "presentation/IAudioManager.h"
#include "presentation/MultiTrack.h"
#include "runtime/Routine.h"
#include "ui/Instantiator.h"
#include "ui/UIWidget.h"

struct SingerInfo {
    std::string id;  // a colour
    std::string name, description;
    VoiceType preferredVoice = VoiceType::Soprano;
    static void Describe(Description<SingerInfo>& type);
};

class SingerDatabase : public SingletonAsset<SingerDatabase> {
public:
    static constexpr std::string_view resourcePath = "SingerDatabase";
    static void Describe(Description<SingerDatabase>& type);

    const SingerInfo* FindInfo(std::string_view id) const;              // null when there is none
    SceneObject* LoadPrefabFromResources(const std::string& id) const;  // null for an unknown singer
    const std::vector<std::string>& GetDefaultBand() const { return defaultBand; }
    // Who of the five colours doesn't sing with the others: "Pink", "Red" ...
    std::string GetMissingBandMember() const;

    std::vector<SingerInfo> singers;
    std::vector<std::string> defaultBand;
};

// Deals the voices of a song, each once.
class VoiceAssigner {
public:
    explicit VoiceAssigner(const MultiTrack& song);
    // Takes the preferred voice, or the next one that is left. Nothing when all voices are taken.
    std::optional<MultiTrack::Voice> GrabVoice(VoiceType preferred);

private:
    static constexpr std::size_t voiceCount = 6;
    std::array<std::optional<MultiTrack::Voice>, voiceCount> available;
};

// One place of the band. Its puppet needs the animation "Singing", from a closed mouth to an open one, and may have
// "Sway" and "Idle", for while it sings and while it doesn't.
class SingingCharacter final : public AudioAnalyser {
public:
    static void Describe(Description<SingingCharacter>& type);

    void SetSinger(const std::string& id);  // an unknown id changes nothing
    const std::string& SingerId() const { return singerId; }
    const SingerInfo* Info() const { return SingerDatabase::Instance().FindInfo(singerId); }
    void SetVoice(const MultiTrack& song, std::optional<MultiTrack::Voice> voice);
    const std::optional<MultiTrack::Voice>& Voice() const { return voice; }

    void SetShadowAlpha(float alpha);
    void HideShadow();
    // Falls from where it is to a place, once its voice begins.
    Routine DropTo(vec3 place, Curve drop, Curve land);

    bool IsMouthOpen() const { return isMouthOpen; }
    static bool IsAnySoundOn();

protected:
    void SingingStarted() override;
    void SingingStopped() override;
    void SingingUpdated(float level) override;
    bool IsAudioEnabled() const override { return IsAnySoundOn(); }

private:
    void Play(std::string_view animation);
    void MoveMouth(bool isOpen);

    Handle<UIWidget> shadow;
    Handle<SceneObject> squashStretchPivot, dropPivot;
    Handle<ParticleSystem> notes;  // played each time that the mouth opens
    std::string openCloseAnimName = "Singing";

    std::string singerId;
    Handle<SkeletalAnimation> skeleton;
    std::optional<MultiTrack::Voice> voice;
    SmoothingValue body{5, 20, 0, 0}, mouth{200, 0, 0.1f, 0.05f};
    bool isSinging = false, isMouthOpen = false;
};

class SingingBand final : public Component {
public:
    static void Describe(Description<SingingBand>& type);

    // Puts singers into the places of the band. Without a lineup they come from the database.
    void ConfigureSingers(bool randomize, std::optional<std::vector<std::string>> lineup = {});
    void SetMultiTrack(std::shared_ptr<MultiTrack> song);
    const std::shared_ptr<MultiTrack>& Song() const { return song; }

    void StartSinging(bool looping);
    void StopSinging();
    bool AnySinging() const;

    // Lifts the singers to this height in the world, from which each falls when its voice begins. Call it after
    // SetMultiTrack.
    void PrepareForDrop(float height);
    Routine AnimateDropFromAbove();

    const std::vector<Handle<SingingCharacter>>& Slots();

protected:
    void Created() override;

private:
    // The fall from the height (0) to the place (1), and how much the singer is squashed on landing.
    Curve dropCurve, landCurve;
    std::vector<Handle<UIInstantiator>> slotInstantiators;
    std::vector<Handle<SingingCharacter>> slots;
    std::vector<vec3> places;
    Handle<AudioSource> accompaniment;
    std::shared_ptr<MultiTrack> song;
};
