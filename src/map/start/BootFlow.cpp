#include "map/start/BootFlow.h"

#include "boot/RequestSwitch.h"
#include "engine/assets/Resources.h"
#include "map/MainMapFlow.h"
#include "map/start/IntroView.h"
#include "map/story/StoryFlow.h"
#include "runtime/FiberCtrl.h"
#include "ui/UIViewManager.h"

namespace {

// Reads the templates of the next screens while the player looks at the title or the story, one in each frame.
Routine ReadScreensAhead() {
    for (const char* screen : {"UI/GameView", "Map/MainMapSagaView", "Map/MainMapButtonsView",
                               "LevelPlaying/LevelStartView", "LevelPlaying/LevelResultView"}) {
        co_yield NextFrame{};
        Resources::LoadTemplate(screen);
    }
}

}  // namespace

// Shows the title, or the story to new players. Servers aren't asked before the map comes.
Routine BootFlow::Logic() {
    FiberCtrl::Pool().Run(ReadScreensAhead());
    RequestSwitch::Block();
    co_yield OnExit{RequestSwitch::Release};
    if (StoryFlow::StoryLevel().IsValid() && !StoryFlow::StoryLevel().IsCompleted()) {
        Flow::Enqueue(std::make_shared<StoryFlow>(services));
        co_return;
    }
    UIViewManager& views = UIViewManager::Instance();
    co_yield services.ClearScreen();
    views.FadeAndSwitchView<IntroView>(true);
    co_yield views.WaitForFadeDown();
    // The game goes on when the title is closed, by whomever. A quick player may tap before it is fully visible.
    const Handle<IntroView> title = views.FindView<IntroView>();
    bool isClosed = !title;
    const Subscription closed = title ? title->ViewClosed.Subscribe([&isClosed] { isClosed = true; }) : Subscription();
    co_yield views.WaitForFadeUp();
    while (title && !isClosed) co_yield NextFrame{};
    services.flowStack->Push(services.mainMapFlowFactory->CreateMainMapFlow());
}
