#include "map/FlowFactory.h"

#include "map/start/BootFlow.h"
#include "map/story/StoryFlow.h"
#include "ui/UIViewManager.h"

std::shared_ptr<Flow> FlowFactory::CreateBootFlow() const { return std::make_shared<BootFlow>(services); }
std::shared_ptr<Flow> FlowFactory::CreateStoryFlow() const { return std::make_shared<StoryFlow>(services); }

Routine StartServices::ClearScreen() const {
    UIViewManager& views = UIViewManager::Instance();
    if (views.GetTopLayerView()) co_yield views.FadeCameraFrontFill(1);
    views.SetFrontFill(1);
    flowStack->TerminateAll();
    if (const auto owner = fullScreenManager->Top()) owner->ScreenLost();
    fullScreenManager->ForgetOwners();
    views.CloseAll();
}
