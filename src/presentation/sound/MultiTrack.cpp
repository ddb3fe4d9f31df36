#include "presentation/MultiTrack.h"

#include "engine/audio/AudioClip.h"

void MultiTrack::Voice::Describe(Description<Voice>& type) {
    type.Field("clip", &Voice::clip).Field("audioStartTime", &Voice::audioStartTime);
}

void MultiTrack::Describe(Description<MultiTrack>& type) {
    type.Extends<Asset>()
        .Field("id", &MultiTrack::id)
        .Field("voices", &MultiTrack::voices)
        .Field("backgroundAudio", &MultiTrack::backgroundAudio)
        .Field("mouthThreshold", &MultiTrack::mouthThreshold);
}

void MultiTrackDatabase::MultiTrackEntry::Describe(Description<MultiTrackEntry>& type) {
    type.Field("track", &MultiTrackEntry::track).Field("probability", &MultiTrackEntry::probability);
}

void MultiTrackDatabase::Describe(Description<MultiTrackDatabase>& type) {
    type.Extends<Asset>()
        .Field("title", &MultiTrackDatabase::title)
        .Field("victoryMultiTracks", &MultiTrackDatabase::victoryMultiTracks);
}

std::shared_ptr<MultiTrack> MultiTrackDatabase::GetRandomVictorySong() {
    if (victorySongPool.Count() == 0) {
        for (const MultiTrackEntry& entry : victoryMultiTracks) victorySongPool.Add(entry.probability, entry.track);
    }
    return victorySongPool.PickRandomItem(true);
}
