#include "map/MapStreamer.h"

#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "map/MapTypes.h"
#include "runtime/Fiber.h"

namespace {

struct Dot final : MapDotBase {
    static void Describe(auto& type) { type.template Extends<MapDotBase>(); }
    bool IsUnlocked() const override { return true; }
    bool IsCompleted() const override { return false; }
    void UpdateUI() override {}
};

// Fifty dots, one every 100, on a map 5000 high that is seen through a window of 1000.
struct MapStreamerTest : testing::Test, IMapStreamerCollection {
    MapStreamerTest() {
        RegisterMapTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        SceneObject& dot = SceneObject::Create("Dot");
        dot.Add<Dot>();
        settings->endPieceTemplatePath =
            MapStreamerCollection().GetMapSettingsFromMapIdentifier("Main")->endPieceTemplatePath;
        settings->endPieceVisibleHeight = 400;
        settings->templates = {&dot};
        layout->totalContentSize = {640, 5000};
        for (int i = 0; i < 50; ++i) {
            const float y = 100 * static_cast<float>(i) + 50;
            layout->dotPositions.emplace_back(320, y);
            layout->mapElementData.push_back({"Dot", {320, y, 0}, vec3(1), 0, y + 30, y - 30, ""});
        }
    }
    MapStreamer& Open(std::optional<int> last) {
        SceneObject& object = SceneObject::Create("map");
        object.Add<UIElement>().SetSizeAndDoLayout({640, 1000});
        object.Add<UIScrollablePanel>().scrollAxis = ScrollAxis::Vertical;
        auto& streamer = object.Add<MapStreamer>();
        streamer.Initialize("Main", *this, last, [this](const MapElementData&) { return ++asked > 0; });
        scene.Frame();
        return streamer;
    }
    // Where those lie that are there.
    static std::pair<float, float> Reach(const MapStreamer& streamer) {
        std::pair<float, float> reach{1e9f, -1e9f};
        for (const auto& object : streamer.SpawnedContentRoot().Children()) {
            if (!object->Get<Dot>() || !object->IsActiveSelf()) continue;
            const float y = object->LocalPosition().y;
            reach = {std::min(reach.first, y), std::max(reach.second, y)};
        }
        return reach;
    }

    std::shared_ptr<MapViewSetup> GetMapViewSetupFromMapIdentifier(MapIdentifier) const override { return layout; }
    std::shared_ptr<MapSettings> GetMapSettingsFromMapIdentifier(MapIdentifier) const override { return settings; }
    void AddTheme(MapIdentifier, MapIdentifier) override {}
    void RemoveTheme(MapIdentifier) override {}

    Scene scene;
    std::shared_ptr<MapViewSetup> layout = std::make_shared<MapViewSetup>();
    std::shared_ptr<MapSettings> settings = std::make_shared<MapSettings>();
    int asked = 0;
};

}  // namespace

TEST_F(MapStreamerTest, OnlyWhatIsNearTheWindowIsThere) {
    MapStreamer& streamer = Open({});
    EXPECT_EQ(Reach(streamer), std::pair(50.0f, 1150.0f));
    asked = 0;
    streamer.FocusCameraOnLevel(30);
    EXPECT_EQ(Reach(streamer), std::pair(2350.0f, 3750.0f));
    EXPECT_EQ(asked, 15) << "nothing in between was made";
    streamer.ForceRespawn();
    EXPECT_EQ(Reach(streamer), std::pair(2350.0f, 3750.0f));
    EXPECT_EQ(streamer.DotPosition(-3).y, 50);
    EXPECT_EQ(streamer.DotPosition(99).y, 4950);
}

TEST_F(MapStreamerTest, WhoWaitsForTheCameraMayOutliveTheMap) {
    MapStreamer& streamer = Open({});
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(streamer.FocusCameraOnLevel(30, 1, {}));
    EXPECT_TRUE(fiber.Step());
    streamer.Owner().Destroy();
    scene.Frame();
    EXPECT_FALSE(fiber.Step());
}

TEST_F(MapStreamerTest, EndsBehindTheLastLevelThatIsOut) {
    MapStreamer& streamer = Open(4);
    EXPECT_EQ(streamer.ScrollPanel().TotalContentSize().y, 450 + 400);
    EXPECT_EQ(Reach(streamer), std::pair(50.0f, 450.0f));
}
