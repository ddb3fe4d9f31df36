#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/Random.h"
#include "runtime/SingletonAsset.h"

class AudioClip;

enum class VoiceType : int { Soprano = 0, Tenor = 1, Alto = 2, Bass = 3, Alternate_Big = 4, Alternate_Small = 5 };

// A song for several singers, with a recording for each. All are as long as the song, so that they stay together.
class MultiTrack : public Asset {
public:
    struct Voice {
        static void Describe(Description<Voice>& type);
        std::shared_ptr<AudioClip> clip;  // null: the song lacks this voice
        float audioStartTime = 0;         // seconds until it is first heard
    };

    static void Describe(Description<MultiTrack>& type);

    std::string id;
    std::vector<Voice> voices;  // by VoiceType
    std::shared_ptr<AudioClip> backgroundAudio;
    float mouthThreshold = 0.1f;  // the level from which on a mouth is open
};

// All songs of this kind.
class MultiTrackDatabase : public SingletonAsset<MultiTrackDatabase> {
public:
    static constexpr std::string_view resourcePath = "MultiTrackDatabase";

    struct MultiTrackEntry {
        static void Describe(Description<MultiTrackEntry>& type);
        std::shared_ptr<MultiTrack> track;
        float probability = 1;  // a weight
    };

    static void Describe(Description<MultiTrackDatabase>& type);

    // Chooses a song at random. Each comes once before any is repeated. Null when there are none.
    std::shared_ptr<MultiTrack> GetRandomVictorySong();

    std::shared_ptr<MultiTrack> title;
    std::vector<MultiTrackEntry> victoryMultiTracks;

private:
    Lottery<std::shared_ptr<MultiTrack>> victorySongPool;
};
