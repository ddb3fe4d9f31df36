#include "map/FlowFactory.h"

#include "map/start/BootFlow.h"

std::shared_ptr<Flow> FlowFactory::CreateBootFlow() const { return std::make_shared<BootFlow>(services); }

void StartServices::EndRunningFlows() const {
    flowStack->TerminateAll();
    if (const auto owner = fullScreenManager->Top()) owner->ScreenLost();
    fullScreenManager->ForgetOwners();
}
