#include "map/start/BootFlow.h"

#include "engine/assets/Resources.h"
#include "map/MainMapFlow.h"
#include "map/start/IntroView.h"
#include "map/story/StoryFlow.h"
#include "runtime/FiberCtrl.h"
#include "ui/UIViewManager.h"

namespace {

// What the player sees next is read while he looks at the title or the story, one screen with each frame.
Routine ReadScreensAhead() {
    for (const char* screen : {"UI/GameView", "Map/MainMapSagaView", "Map/MainMapButtonsView",
                               "LevelPlaying/LevelStartView", "LevelPlaying/LevelResultView"}) {
        co_yield NextFrame{};
        Resources::LoadTemplate(screen);
    }
}

}  // namespace

// Servers are asked meanwhile, so that the map shows at once what the player has reached on another device.
Routine BootFlow::Logic() {
    FiberCtrl::Pool().Run(ReadScreensAhead());
    if (StoryFlow::StoryLevel().IsValid() && !StoryFlow::StoryLevel().IsCompleted()) {
        Flow::Enqueue(std::make_shared<StoryFlow>(services));
        co_return;
    }
    UIViewManager& views = UIViewManager::Instance();
    co_yield services.ClearScreen();
    views.FadeAndSwitchView<IntroView>(true);
    co_yield views.WaitForFadeDown();
    // Whoever closes the title leads on too. A quick player taps before it is all bright.
    const Handle<IntroView> title = views.FindView<IntroView>();
    bool isClosed = !title;
    const Subscription closed = title ? title->ViewClosed.Subscribe([&isClosed] { isClosed = true; }) : Subscription();
    co_yield views.WaitForFadeUp();
    while (title && !isClosed) co_yield NextFrame{};
    services.flowStack->Push(services.mainMapFlowFactory->CreateMainMapFlow());
}
