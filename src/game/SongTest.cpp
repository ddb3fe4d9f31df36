#include "game/TestBoots.h"
#include "presentation/SingingBand.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"

namespace {

// The whole game, in which a band sings one song over and over.
struct SongTestBoot final : Boot {
    using Boot::Boot;

    Handle<SingingBand> band;
    std::shared_ptr<MultiTrack> startWithTrack;  // null: the band stands there in silence
    std::vector<std::string> lineup{"red", "green", "blue", "yellow"};

protected:
    void BootCompleted() override { FiberCtrl::Pool().Run(StartBand()); }

private:
    Routine StartBand() {
        co_yield FiberHelper::Wait(0.1f);
        band->ConfigureSingers(false, lineup);
        if (!startWithTrack) co_return;
        band->SetMultiTrack(startWithTrack);
        band->StartSinging(true);
    }
};

using SongTest = RestartedGame<SongTestBoot>;

}  // namespace

TEST_F(SongTest, AnyFourSingTheTitle) {
    MakeBoot();
    boot->band = Resources::Clone("UI/Blocks/SingingBand").GetInTree<SingingBand>();
    boot->startWithTrack = MultiTrackDatabase::Instance().title;
    boot->Start();
    for (int i = 0; i < 60; ++i) application->Frame();
    std::vector<std::string> singers;
    for (const auto& slot : boot->band->Slots()) singers.push_back(slot->SingerId());
    EXPECT_EQ(singers, boot->lineup);
    EXPECT_TRUE(boot->band->AnySinging());
}
