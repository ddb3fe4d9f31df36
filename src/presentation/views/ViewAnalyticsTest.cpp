#include "presentation/ViewAnalytics.h"

#include <gtest/gtest.h>

#include "engine/scene/Scene.h"
#include "platform/ActivityManager.h"

namespace {

class WatchedView : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>(); }
};

}  // namespace

TEST(ViewAnalytics, CountsTheSecondsThatThePlayerLooked) {
    Scene scene;
    UIViewManager& manager = UIViewManager::CreateInstance();
    const auto analytics = std::make_shared<AnalyticsMemory>();
    double now = 100;
    const ViewReporterRepository reports(manager, analytics, [&] { return now; });
    const auto prefab = SceneObject::MakeTemplate("Shop");
    prefab->Add<UIElement>().SetSize({640, 960});
    prefab->Add<WatchedView>();

    // `focus` lists how many seconds pass before each change of the focus, and `rest` how many before the view is
    // closed.
    struct Case {
        std::vector<std::pair<double, bool>> focus;
        double rest;
        int seconds;
    };
    const Case cases[] = {
        {{}, 11, 11},
        {{{2, false}, {4, true}}, 4, 6},
        {{{2, false}}, 5, 2},            // closed while the player looks at another window
        {{{3, true}}, 4, 4},             // that was before it was shown
        {{{1, true}, {1, true}}, 9, 11}  // nobody had looked away
    };
    for (const Case& each : cases) {
        const UIViewState view = manager.ShowViewFromPrefab(*prefab->Get<WatchedView>(),
                                                            {0.5, "a", true, UIAutoSizing::LeftAnchor, Name("Coin")});
        for (const auto& [seconds, isFocused] : each.focus) {
            now += seconds;
            ActivityManager::onWindowFocusChangedEvent.Raise(isFocused);
        }
        now += each.rest;
        view.View()->Close();
        const auto& [name, parameters] = analytics->events.back();
        EXPECT_EQ(name, "viewClosed");
        EXPECT_EQ(parameters["SecondsOpen"], Json(each.seconds));
        EXPECT_EQ(parameters["ViewParams"], Json("0.5,a,True,LeftAnchor,Coin"));
        scene.Frame();
    }
}
