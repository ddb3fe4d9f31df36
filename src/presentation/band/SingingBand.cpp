#include "presentation/SingingBand.h"

#include <algorithm>
#include <set>

#include "base/Text.h"
#include "engine/audio/AudioClip.h"
#include "runtime/FiberHelper.h"
#include "ui/UILayouts.h"

// ---- Who there is

void SingerInfo::Describe(Description<SingerInfo>& type) {
    type.Field("id", &SingerInfo::id)
        .Field("name", &SingerInfo::name)
        .Field("description", &SingerInfo::description)
        .Field("preferredVoice", &SingerInfo::preferredVoice);
}

void SingerDatabase::Describe(Description<SingerDatabase>& type) {
    type.Extends<Asset>().Field("singers", &SingerDatabase::singers).Field("defaultBand", &SingerDatabase::defaultBand);
}

const SingerInfo* SingerDatabase::FindInfo(std::string_view id) const {
    const auto found = std::ranges::find(singers, id, &SingerInfo::id);
    return found == singers.end() ? nullptr : &*found;
}

SceneObject* SingerDatabase::LoadPrefabFromResources(const std::string& id) const {
    return FindInfo(id) ? Resources::LoadTemplate("SingerPrefabs/singer_" + id) : nullptr;
}

std::string SingerDatabase::GetMissingBandMember() const {
    for (const char* name : {"Pink", "Red", "Green", "Blue", "Yellow"}) {
        if (std::ranges::find(defaultBand, Text::ToLower(name)) == defaultBand.end()) return name;
    }
    return "Red";
}

// ---- Who sings what

VoiceAssigner::VoiceAssigner(const MultiTrack& song) {
    for (std::size_t type = 0; type < std::min(song.voices.size(), voiceCount); ++type) {
        if (song.voices[type].clip) available[type] = song.voices[type];
    }
}

std::optional<MultiTrack::Voice> VoiceAssigner::GrabVoice(VoiceType preferred) {
    for (std::size_t i = 0; i < voiceCount; ++i) {
        auto& voice = available[(static_cast<std::size_t>(preferred) + i) % voiceCount];
        if (voice) return std::exchange(voice, std::nullopt);
    }
    return std::nullopt;
}

// ---- The band

void SingingBand::Describe(Description<SingingBand>& type) {
    type.Extends<Component>()
        .Field("dropCurve", &SingingBand::dropCurve)
        .Field("landCurve", &SingingBand::landCurve)
        .Field("slotInstantiators", &SingingBand::slotInstantiators);
}

void SingingBand::Created() {
    if (!Get<AudioSource>()) accompaniment = &Owner().Add<AudioSource>();
}

const std::vector<Handle<SingingCharacter>>& SingingBand::Slots() {
    if (slots.empty()) {
        for (const auto& slot : slotInstantiators) slots.emplace_back(slot->GetInstance<SingingCharacter>());
    }
    return slots;
}

void SingingBand::ConfigureSingers(bool randomize, std::optional<std::vector<std::string>> lineup) {
    auto singers = lineup ? std::move(*lineup) : SingerDatabase::Instance().GetDefaultBand();
    if (randomize) Shuffle(singers);
    float width = 0;
    for (std::size_t i = 0; i < Slots().size(); ++i) {
        const bool isUsed = i < singers.size();
        slotInstantiators[i]->Owner().SetActive(isUsed);
        if (!isUsed) continue;
        slots[i]->SetSinger(singers[i]);
        width += GetElementSize(slotInstantiators[i]->Owner()).x;
    }
    if (auto* grid = Get<UIGridLayout>()) grid->numColums = static_cast<int>(singers.size());
    if (auto* element = Get<UIElement>()) element->SetSizeAndDoLayout({width, element->Size().y});
}

void SingingBand::SetMultiTrack(std::shared_ptr<MultiTrack> newSong) {
    song = std::move(newSong);
    VoiceAssigner voices(*song);
    auto sorted = Slots();
    std::erase_if(sorted, [](const auto& slot) { return !slot->Info(); });
    std::ranges::stable_sort(sorted, std::greater(), [](const auto& slot) { return slot->Info()->preferredVoice; });
    for (const auto& slot : sorted) slot->SetVoice(*song, voices.GrabVoice(slot->Info()->preferredVoice));

    // If two singers have the same recording, only one of them is heard. Together they would just be louder.
    std::set<const AudioClip*> heard;
    for (const auto& slot : slots) slot->Source().SetVolume(heard.insert(slot->Source().Clip().get()).second ? 1 : 0);
    if (accompaniment) accompaniment->SetClip(song->backgroundAudio);
}

void SingingBand::StartSinging(bool looping) {
    for (const auto& slot : Slots()) {
        if (slot->Owner().IsActive()) slot->StartSinging(looping);
    }
    if (accompaniment && SingingCharacter::IsAnySoundOn()) {
        accompaniment->SetLoops(looping);
        accompaniment->Play();
    }
    // All voices begin at the same place of the song.
    const int frame = slots.front()->Source().Frame();
    for (std::size_t i = 1; i < slots.size(); ++i) slots[i]->Source().SetFrame(frame);
    if (accompaniment) accompaniment->SetFrame(frame);
}

void SingingBand::StopSinging() {
    for (const auto& slot : Slots()) slot->StopSinging();
    if (accompaniment) accompaniment->Stop();
}

bool SingingBand::AnySinging() const {
    return std::ranges::any_of(Owner().GetAllInTree<SingingCharacter>(true),
                               [](const auto* singer) { return singer->Source().IsPlaying(); });
}

void SingingBand::PrepareForDrop(float height) {
    places.clear();
    for (const auto& slot : Slots()) {
        SceneObject& object = slot->Owner();
        places.push_back(object.LocalPosition());
        object.SetPosition({object.Position().x, height, object.Position().z});
        slot->SetShadowAlpha(0);
    }
}

Routine SingingBand::AnimateDropFromAbove() {
    std::vector<Routine> drops;
    for (std::size_t i = 0; i < places.size(); ++i) drops.push_back(slots[i]->DropTo(places[i], dropCurve, landCurve));
    co_yield FiberHelper::RunParallel(std::move(drops));
}
