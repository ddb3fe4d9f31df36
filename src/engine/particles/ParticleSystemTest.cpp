#include "engine/particles/ParticleSystem.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/assets/XmlReader.h"
#include "engine/scene/Scene.h"

namespace {

struct ParticleSystemTest : testing::Test {
    ParticleSystem& Make(const std::string& attributes, const std::string& rest = "") {
        Log::Capture log;
        XmlReader reader("Sparks.xml",
                         "<Object><ParticleSystem " + attributes + ">" + rest + "</ParticleSystem></Object>");
        tree = reader.ReadTree();
        reader.ReadTreeFields();
        EXPECT_EQ(log.Text(), "");
        return SceneObject::Clone(*tree).Need<ParticleSystem>();
    }
    Scene scene;
    std::shared_ptr<SceneObject> tree;
};

}  // namespace

TEST_F(ParticleSystemTest, EmitsWhilePlayingAndLetsTheRestFlyOn) {
    auto& sparks = Make(R"(rate="20" duration="1" startDelay="0.5" lifetime="0.5" playOnStart="false")",
                        R"(<bursts time="0.75" count="7"/>)");
    const auto run = [&](float seconds) {
        for (float time = 0; time < seconds - 0.01f; time += 0.0625f) scene.Frame(0.0625f);
    };
    run(1);
    EXPECT_FALSE(sparks.IsPlaying());
    sparks.Play();
    run(0.5f);
    EXPECT_EQ(sparks.LiveCount(), 0);
    run(0.25f);
    EXPECT_EQ(sparks.LiveCount(), 5);
    sparks.SetEmission(false);
    run(0.25f);
    EXPECT_EQ(sparks.LiveCount(), 5);
    sparks.SetEmission(true);
    run(0.25f);
    EXPECT_EQ(sparks.LiveCount(), 12);
    run(0.25f);
    EXPECT_TRUE(sparks.IsPlaying());
    run(0.5f);
    EXPECT_FALSE(sparks.IsPlaying());
    EXPECT_TRUE(sparks.Get<MeshRenderer>()->mesh->vertices.empty());
}

TEST_F(ParticleSystemTest, LoopsWithItsBurstsAndStops) {
    auto& sparks = Make(R"(rate="0" duration="0.5" loop="true" lifetime="10")", R"(<bursts count="3"/>)");
    for (int i = 0; i < 16; ++i) scene.Frame(0.0625f);
    EXPECT_EQ(sparks.LiveCount(), 6);
    sparks.Stop();
    for (int i = 0; i < 16; ++i) scene.Frame(0.0625f);
    EXPECT_EQ(sparks.LiveCount(), 6);
    sparks.Clear();
    EXPECT_FALSE(sparks.IsPlaying());
}

TEST_F(ParticleSystemTest, StaysWhereItWasScatteredWhenItsObjectMoves) {
    for (const bool isLocal : {false, true}) {
        auto& sparks = Make(fmt::format(R"(space="{}" rate="0" speed="0" size="2" lifetime="10" colors="#FF0000")",
                                        isLocal ? "Local" : "World"),
                            R"(<bursts count="1"/>)");
        sparks.Owner().SetPosition({10, 0, 5});
        sparks.Owner().SetLocalScale(2);
        scene.Frame();
        sparks.Owner().SetPosition({30, 0, 5});
        scene.Frame();
        const auto& mesh = *sparks.Get<MeshRenderer>()->mesh;
        const vec3 corner = sparks.Owner().PointToWorld(mesh.vertices.at(2));
        EXPECT_NEAR(glm::distance(corner, vec3(isLocal ? 32 : 12, 2, 5)), 0, 1e-4f) << corner.x;
        EXPECT_EQ(mesh.colors[0], (Color{1, 0, 0, 1}));
        sparks.Owner().Destroy();
    }
}
