#include "map/start/BootFlow.h"

#include "boot/RequestSwitch.h"
#include "map/MainMapFlow.h"
#include "map/start/IntroView.h"
#include "ui/UIViewManager.h"

Routine BootFlow::Logic() {
    RequestSwitch::Block();
    co_yield OnExit{[] { RequestSwitch::Release(); }};
    UIViewManager& views = UIViewManager::Instance();
    if (views.GetTopLayerView()) co_yield views.FadeCameraFrontFill(1);
    services.EndRunningFlows();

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
