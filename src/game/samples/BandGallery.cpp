/*
 * Puts a lineup of singers on stage, lets them drop in and sing, and draws their sound as a row of
 * lights. OthersClicked stops the band, configures it, picks a song and then starts Sing on the
 * show fiber, which is also what ends when the view goes. Update runs beside it and reads the
 * singers' output for the lights.
 */
#include "game/samples/BandGallery.h"

#include <cmath>

#include "platform/L.h"

void BandGallery::Describe(Description<BandGallery>& type) {
    type.Extends<UIView>()
        .Field("band", &BandGallery::band)
        .Field("names", &BandGallery::names)
        .Field("lights", &BandGallery::lights)
        .Message("OthersClicked", &BandGallery::OthersClicked)
        .Message("StopClicked", &BandGallery::StopClicked);
}

// The first lineup is that of the database, and each tap brings other singers.
void BandGallery::OthersClicked() {
    auto& singers = *band->GetInstance<SingingBand>();
    singers.StopSinging();
    std::vector<std::string> all;
    for (const SingerInfo& singer : SingerDatabase::Instance().singers) all.push_back(singer.id);
    // The exchange returns true just once and clears the flag in the same step, so later calls
    // take the other branch.
    if (std::exchange(isFirst, false))
        singers.ConfigureSingers(false);
    else
        singers.ConfigureSingers(true, all);
    singers.SetMultiTrack(MultiTrackDatabase::Instance().GetRandomVictorySong());
    std::string line;
    for (const auto& slot : singers.Slots()) line += (line.empty() ? "" : " · ") + slot->Info()->name;
    names->SetText(line);
    show->Start(Sing());
}

void BandGallery::StopClicked() { band->GetInstance<SingingBand>()->StopSinging(); }

Routine BandGallery::Sing() {
    auto& singers = *band->GetInstance<SingingBand>();
    // The height is half of the view plus 150, for a view 640 high 470. It is set before the
    // singing and the drop begin.
    singers.PrepareForDrop(Element().Size().y / 2 + 150);
    singers.StartSinging(true);
    co_yield singers.AnimateDropFromAbove();
}

void BandGallery::Update() {
    // The 256 samples match the size given to the FFT, and there is one level for each light,
    // however many the scene holds.
    std::vector<float> sum(256), voice(256), levels(lights->Children().size());
    for (const auto& slot : band->GetInstance<SingingBand>()->Slots()) {
        slot->Source().ReadOutput(voice);
        // The voices are added sample by sample, so the lights show the whole band and not one
        // singer.
        for (std::size_t i = 0; i < sum.size(); ++i) sum[i] += voice[i];
    }
    sound.AnalyzeInput(sum);
    sound.ReadBuffer(levels);
    for (std::size_t i = 0; i < levels.size(); ++i) {
        SceneObject& light = *lights->Children()[i];
        const float before = light.LocalScale().y, now = 0.12f + std::sqrt(levels[i]) * 0.5f;
        // A light jumps up at once but sinks by a tenth of the gap each frame. A level of 0.25
        // gives 0.12 + 0.5 * 0.5 = 0.37; if silence follows, the next height is 0.37 * 0.9 + 0.12
        // * 0.1 = 0.345. In silence it settles at 0.12 and so stays visible.
        light.SetLocalScale({1, now > before ? now : before * 0.9f + now * 0.1f, 1});
    }
}
