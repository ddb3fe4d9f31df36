#include "map/start/BootFlow.h"

#include "boot/RequestSwitch.h"
#include "map/MainMapFlow.h"
#include "map/start/IntroView.h"
#include "map/story/StoryFlow.h"
#include "ui/UIViewManager.h"

Routine BootFlow::Logic() {
    RequestSwitch::Block();
    co_yield OnExit{[] { RequestSwitch::Release(); }};
    if (StoryFlow::StoryLevel().IsValid() && !StoryFlow::StoryLevel().IsCompleted()) {
        Flow::Enqueue(std::make_shared<StoryFlow>(services));
        co_return;
    }
    UIViewManager& views = UIViewManager::Instance();
    co_yield services.ClearScreen();
    views.FadeAndSwitchView<IntroView>(true);
    co_yield views.WaitForFadeDown();
    co_yield views.WaitForFadeUp();
    // Whoever closes the title leads on too.
    if (const Handle<IntroView> title = views.FindView<IntroView>()) {
        bool isClosed = false;
        const Subscription closed = title->ViewClosed.Subscribe([&isClosed] { isClosed = true; });
        while (title && !isClosed) co_yield NextFrame{};
    }
    services.flowStack->Push(services.mainMapFlowFactory->CreateMainMapFlow());
}
