#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioDevice.h"
#include "engine/scene/Scene.h"
#include "presentation/SingingBand.h"

namespace {

// Four places for the cat choir, whose first voice sings at once and whose others join later.
struct BandTest : testing::Test {
    BandTest() {
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        band = &Resources::Clone("UI/Blocks/SingingBand").Need<SingingBand>();
        choir = Resources::Load<MultiTrack>("Songs/CatChoir");
    }

    void Play(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 60); ++i) {
            scene.Frame(1 / 60.0f);
            device.Frame(1 / 60.0f);
        }
    }
    std::string ClipOf(std::size_t slot) const {
        const auto clip = band->Slots()[slot]->Source().Clip();
        return clip ? clip->Name() : "";
    }

    AudioDevice device{AudioDevice::Output::Silent};
    Scene scene;
    Handle<SingingBand> band;
    std::shared_ptr<MultiTrack> choir;
};

}  // namespace

TEST_F(BandTest, DealsEachVoiceOnce) {
    band->ConfigureSingers(false);  // bass, alto, soprano, tenor
    band->SetMultiTrack(choir);
    EXPECT_EQ(ClipOf(0) + ClipOf(1) + ClipOf(2) + ClipOf(3), "CatChoirBassCatChoirAltoCatChoirSopranoCatChoirTenor");

    // Yellow and red want the same voice, so the second one takes the next that is left. Nobody knows a white singer.
    band->ConfigureSingers(false, {{"yellow", "red", "white"}});
    band->SetMultiTrack(choir);
    EXPECT_EQ(ClipOf(0) + ClipOf(1), "CatChoirAltoCatChoirBass");
    EXPECT_FALSE(band->Slots()[3]->Owner().IsActive());
}

TEST_F(BandTest, MouthsFollowTheirVoices) {
    band->ConfigureSingers(false);
    band->SetMultiTrack(choir);
    band->StartSinging(false);
    EXPECT_TRUE(band->AnySinging());
    std::array<int, 4> opened{};
    std::array<bool, 4> wasOpen{};
    const auto listen = [&](float seconds) {
        opened.fill(0);
        for (int frame = 0; frame < static_cast<int>(seconds * 60); ++frame) {
            Play(1 / 60.0f);
            for (std::size_t i = 0; i < 4; ++i) {
                const bool isOpen = band->Slots()[i]->IsMouthOpen();
                opened[i] += isOpen && !wasOpen[i];
                wasOpen[i] = isOpen;
            }
        }
    };
    listen(1.9f);
    EXPECT_GT(opened[0], 1);  // the bass begins alone
    EXPECT_EQ(opened[1] + opened[2] + opened[3], 0);
    listen(8.3f);
    listen(2);
    for (const int times : opened) EXPECT_GT(times, 0);
    band->StopSinging();
    listen(0.2f);
    for (const auto& singer : band->Slots()) EXPECT_FALSE(singer->IsMouthOpen());
}

TEST(SmoothingValueTest, HoldsAfterACrossing) {
    AudioAnalyser::SmoothingValue mouth{200, 0, 0.1f, 0.05f};
    mouth.Feed(0.5f, 1 / 60.0f);
    EXPECT_EQ(mouth.value, 0.5f);
    int frames = 0;
    for (; mouth.value > 0.1f; ++frames) mouth.Feed(0, 1 / 60.0f);
    EXPECT_GE(frames, 3);
    EXPECT_LE(frames, 5);
}
