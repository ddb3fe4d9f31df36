#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "base/Log.h"
#include "base/TypeRegistry.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "presentation/EffectPool.h"
#include "presentation/ParticleEffects.h"
#include "presentation/unused/EngineObjectPool.h"

namespace {

// Runs for as many frames as it is told.
class Puff : public SpawnedEffect {
public:
    static void Describe(auto& type) { type.template Extends<SpawnedEffect>().Field("counted", &Puff::isCounted); }
    bool SpawnCountingEnabled() const override { return isCounted; }
    static inline std::string diary;
    bool isCounted = true;

protected:
    void EffectStarted(const EffectParameters&) override { diary += "started "; }
    void EffectEnded() override { diary += "ended "; }
    Routine AnimationLogic(EffectParameters parameters) override {
        for (int i = 0; i < Parameter<int>(parameters, 0); ++i) co_yield NextFrame{};
    }
};

struct EffectsTest : testing::Test {
    EffectsTest() {
        TypeRegistry::Add(MakeTypeModule<Puff>("effects test"));
        std::filesystem::create_directories(folder / "Effects");
        Write("Puff", R"(<Object><Puff PrewarmAmount="2"/></Object>)");
        Write("Bird", R"(<Object><Puff counted="false"/></Object>)");
        Write(
            "Sparks",
            R"(<Object><ParticleEffect particles="@."/><ParticleSystem startDelay="0.25" duration="0.5" lifetime="0.1 0.25"/></Object>)");
        Write(
            "Trail",
            R"(<Object><ParticleTrailEffect emissionDuration="0.5"/><ParticleSystem loop="true" rate="32" lifetime="0.25"/></Object>)");
        Resources::SetFolders({folder});
        pool.Preload();
        Puff::diary.clear();
    }
    ~EffectsTest() override { pool.TerminateAllRunningEffects(); }
    void Write(const std::string& name, const std::string& text) const {
        std::ofstream(folder / "Effects" / (name + ".xml")) << text;
    }
    void Run(int frames) {
        for (int i = 0; i < frames; ++i) scene.Frame(0.0625f);
    }

    const std::filesystem::path folder = testing::TempDir() + "effects";
    Scene scene;
    EffectPool& pool = EffectPool::Instance();
};

}  // namespace

TEST_F(EffectsTest, ComeFromThePoolAndGoBackToIt) {
    EXPECT_FALSE(pool.SpawnEffect("Nothing", vec3(0), 0));
    std::vector<SpawnedEffect*> puffs;
    for (int i = 0; i < 3; ++i) {
        puffs.push_back(pool.SpawnEffect("Puff", {1, 2, 99}, 5, {3}));
        EXPECT_NEAR(puffs.back()->Owner().Position().z, -10 - 0.1f * static_cast<float>(i), 1e-5f);
    }
    EXPECT_EQ(puffs[0]->Owner().Layer(), 5);
    int finished = 0;
    puffs[0]->onFinished = [&] { ++finished; };
    puffs[1]->onFinished = [&] { ++finished; };
    EXPECT_EQ(Puff::diary, "started started started ");
    puffs[1]->Terminate();
    EXPECT_FALSE(puffs[1]->Owner().IsActive());
    EXPECT_EQ(pool.SpawnEffect("Puff", vec3(0), 0, {100}), puffs[1]);
    const auto waiting = Fiber::Run(pool.WaitForNoEffectWithNamePlaying("Puff"));
    Run(4);
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(Puff::diary, "started started started started ended ended ");
    EXPECT_TRUE(pool.AnyEffectsPlaying());
    pool.TerminateAllRunningEffects();
    EXPECT_FALSE(pool.AnyEffectsPlaying());
    Run(1);
    EXPECT_TRUE(waiting->IsTerminated());
}

TEST_F(EffectsTest, CountOnlyWhatTheLevelWaitsFor) {
    // An effect that ends in its first step isn't left in the list. `onFinished`, which is set after that, must not be
    // called for the next effect.
    pool.SpawnEffect("Puff", vec3(0), 0)->onFinished = [] { ADD_FAILURE(); };
    pool.SpawnEffect("Puff", vec3(0), 0);
    EXPECT_FALSE(pool.AnyEffectsPlaying());
    EXPECT_TRUE(Fiber::Run(pool.WaitForNoEffectWithNamePlaying("Puff"))->IsTerminated());
    pool.SpawnEffect("Bird", vec3(0), 0, {100});
    EXPECT_FALSE(pool.AnyEffectsPlaying());
    EXPECT_FALSE(Fiber::Run(pool.WaitForNoEffectWithNamePlaying("Bird"))->IsTerminated());
    EXPECT_EQ(pool.SpawnEffect("Puff", vec3(0), 0, {100})->Owner().Position().z, -10);
}

TEST_F(EffectsTest, GoWithWhatTheyWereHungOn) {
    SceneObject& bubble = SceneObject::Create("Bubble");
    auto* puff = pool.SpawnEffect("Puff", vec3(0), 0, {100});
    puff->Owner().SetParent(&bubble);
    const auto named = Fiber::Run(pool.WaitForNoEffectWithNamePlaying("Puff")),
               finished = Fiber::Run(puff->WaitUntilFinished());
    Run(2);
    EXPECT_TRUE(pool.AnyEffectsPlaying());
    bubble.Destroy();
    Run(2);
    EXPECT_FALSE(pool.AnyEffectsPlaying());
    EXPECT_TRUE(named->IsTerminated() && finished->IsTerminated());
    EXPECT_TRUE(pool.SpawnEffect("Puff", vec3(0), 0, {100}));
}

TEST_F(EffectsTest, ThatAreMissingAreNamedOnce) {
    Log::Capture log;
    for (int i = 0; i < 2; ++i) EXPECT_FALSE(pool.SpawnEffect("Puf", vec3(0), 0));
    EXPECT_EQ(log.Text(), "warning: there is no effect 'Puf'\n");
}

TEST_F(EffectsTest, OfParticlesLastAsLongAsTheirParticles) {
    auto* sparks = pool.SpawnEffect("Sparks", vec3(0), 0);
    Run(15);
    EXPECT_TRUE(sparks->Owner().IsActive());
    Run(2);
    EXPECT_FALSE(sparks->Owner().IsActive());

    SceneObject& leader = SceneObject::Create("Leader");
    leader.SetPosition({100, 0, 0});
    auto* trail = dynamic_cast<ParticleTrailEffect*>(pool.SpawnEffect("Trail", vec3(0), 0));
    trail->SetFollowObject(&leader);
    Run(5);
    EXPECT_EQ(trail->Owner().Position().x, 100);
    EXPECT_GT(trail->Get<ParticleSystem>()->LiveCount(), 0);
    Run(5);
    EXPECT_TRUE(pool.AnyEffectsPlaying());
    Run(6);
    EXPECT_FALSE(pool.AnyEffectsPlaying());
}

TEST_F(EffectsTest, AppearAgainAndAgainWhileTheirSpawnerIsEnabled) {
    SceneObject& place = SceneObject::Create("Place");
    place.SetPosition({7, 8, 9});
    auto& spawner = place.Add<EffectSpawner>();
    void* self = &spawner;
    *static_cast<std::vector<EffectSpawner::Spawner>*>(
        TypeOf<EffectSpawner>().FindMember(&TypeInfo::fields, "spawners", self)->In(self)) = {
        {"Trail", &place, 0.25f, 0.25f}};
    int spawned = 0;
    const Subscription counting = pool.EffectSpawned.Subscribe([&](const std::string&, SpawnedEffect&) { ++spawned; });
    Run(12);
    EXPECT_EQ(spawned, 2);
    spawner.SetEnabled(false);
    EXPECT_FALSE(pool.AnyEffectsPlaying());
    Run(12);
    EXPECT_EQ(spawned, 2);
    spawner.SetEnabled(true);
    Run(6);
    EXPECT_EQ(spawned, 3);
}

TEST_F(EffectsTest, ObjectPoolsMakeTheirCopiesInBatches) {
    const auto original = SceneObject::MakeTemplate("Column");
    EngineObjectPool columns(*original, 3);
    {
        std::vector<ScopedPoolInstance> used;
        for (int i = 0; i < 4; ++i) used.emplace_back(columns);
        EXPECT_EQ(columns.Available(), 2);
        SceneObject* last = used.back().Instance();
        last->SetLocalScale(5);
        used.back().Dispose();
        used.back().Dispose();
        EXPECT_EQ(columns.Available(), 3);
        EXPECT_EQ(&columns.Instantiate(), last);
        EXPECT_EQ(last->LocalScale(), vec3(1));
    }
    EXPECT_EQ(columns.Available(), 5);
    columns.Destroy();
    EXPECT_EQ(columns.Available(), 0);
}
