#include "ads/Placements.h"

#include <gtest/gtest.h>

#include "ads/PlacementSystemBuilder.h"
#include "base/Errors.h"
#include "engine/scene/Scene.h"
#include "runtime/FiberHelper.h"
#include "runtime/RunToEnd.h"

namespace {

std::string whatRan;

class TestView final : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>(); }
};

struct Popup final : IPlacementRunnableNoBreak {
    std::string name;
    bool showsView;
    explicit Popup(std::string name, bool showsView = false) : name(std::move(name)), showsView(showsView) {}
    std::string ID() const override { return name; }
    Routine Run(std::shared_ptr<IPlacementViewMediator> views) override {
        if (showsView) {
            SceneObject& object = SceneObject::Create("view");
            object.Add<UIElement>();
            views->ShowViewInstance(object.Add<TestView>(), {});
        }
        whatRan += name;
        co_yield NextFrame{};
    }
};
struct Breaker final : IPlacementRunnableCanBreak {
    std::string ID() const override { return "x"; }
    Routine Run(std::shared_ptr<IPlacementViewMediator>, EnumeratorResult<bool> breakFlow) override {
        whatRan += "x";
        breakFlow.value = true;
        co_yield NextFrame{};
    }
};

struct PlacementsTest : testing::Test {
    PlacementsTest() { whatRan.clear(); }

    void Build(std::string_view config) {
        system =
            PlacementSystemBuilder(
                {std::make_shared<ConfigurationRepository>(fmt::format(R"({{"Placements":{}}})", config)), analytics})
                .Build();
        for (const char* name : {"a", "b", "c"})
            system.placementRunnableRegistry->RegisterRunnable(std::make_shared<Popup>(name, name[0] == 'b'));
        system.placementRunnableRegistry->RegisterRunnable(
            std::make_shared<Popup>("d"), PlacementIdentifier::SessionStart, PlacementBehavior::Unskippable);
        system.placementRunnableRegistry->RegisterRunnable(std::make_shared<Breaker>());
    }
    std::string Run(Routine routine) {
        RunToEnd(std::move(routine));
        return std::exchange(whatRan, {});
    }

    Scene scene;
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    PlacementSystem system;
};

}  // namespace

TEST_F(PlacementsTest, RunWhatTheConfigurationSaysUntilEnoughViewsWereShown) {
    Build(R"({"SessionStart":{"ViewLimit":1,"Unskippable":[{"ID":"a","Enabled":true},{"ID":"c"}],
              "Skippable":[{"ID":"nobody","Enabled":true},{"ID":"a","Enabled":true},{"ID":"b","Enabled":true},{"ID":"a","Enabled":true}]},"PreAnimateAvatar":{}})");
    UIViewManager::CreateInstance();
    EXPECT_EQ(Run(system.placementRunner->Run(PlacementIdentifier::SessionStart)), "adab");
    EXPECT_EQ(Run(system.placementRunner->Run(PlacementIdentifier::PreAnimateAvatar)), "");
    EXPECT_TRUE(analytics->events.empty());
    EXPECT_EQ(Run(system.placementRunner->Run(PlacementIdentifier::PostAnimateAvatar)), "");
    EXPECT_EQ(analytics->events.at(0).parameters["errorName"].ToText(), "PlacementsError");
    EXPECT_THROW(system.placementRunnableRegistry->RegisterRunnable(std::make_shared<Popup>("a")), Error);
}

TEST_F(PlacementsTest, ARunnableBreaksTheFlowOnlyWhereItMay) {
    Build(
        R"({"SessionStart":{"Unskippable":[{"ID":"x","Enabled":true},{"ID":"a","Enabled":true}],"Skippable":[{"ID":"c","Enabled":true}]}})");
    EnumeratorResult<bool> wasFlowBroken;
    EXPECT_EQ(Run(system.placementRunner->Run(PlacementIdentifier::SessionStart, wasFlowBroken)), "x");
    EXPECT_TRUE(wasFlowBroken.value);
    EXPECT_EQ(Run(system.placementRunner->Run(PlacementIdentifier::SessionStart)), "adc");
    EXPECT_EQ(analytics->events.at(0).parameters["errorName"].ToText(), "PlacementRunnableTypeMismatch");
}
