#include "map/gates/GateFlow.h"

#include "map/gates/GateViews.h"
#include "platform/L.h"
#include "ui/Dialogs.h"

Routine GateFlow::Run() {
    if (!gates->PlayerOnGate()) co_return;  // the gate was passed since the tap, by a second tap or on another device
    const int next = gates->GetCurrentGate().Index() + 1;
    co_yield UIViewManager::Instance().ShowView<GateRewardView>().WaitForClose();
    if (!gates->PlayerOnGate()) nextDotIndexToOpen = next;
}

// ---- Its levels

std::string GateLevelFlow::GetLevelDescriptionForEndUser() const { return L::Get("Gate Level"); }

Routine GateLevelFlow::Run() {
    if (!gates->PlayerOnGate()) co_return;
    const auto self = shared_from_this();
    co_yield ::OnExit{[this] { playFlow = nullptr; }};  // the level's flow holds this one, so let go of it
    playFlow = playFlowFactory->CreateCorePlayFlow(gates->CurrentGateLevel(), self);
    const Subscription won = playFlow->LevelWon.Subscribe([this](const std::shared_ptr<ILevelAttempt>&) { TakeKey(); });
    co_yield playFlow;
    if (hasKey && gates->PlayerOnGate()) co_yield SagaGateView::ShowWithReward();
}

void GateLevelFlow::TakeKey() {
    hasKey = true;
    gates->AddKey({});
    gates->ResetTimer();
}

Routine GateLevelFlow::ShowVictoryScreenAndChooseAction(std::shared_ptr<ILevelAttempt>,
                                                        EnumeratorResult<PostLevelPlayedAction>) {
    const bool isOpen = gates->CurrentGateComplete();
    co_yield DialogViewProvider()
        .ShowMessageBox(L::Get(isOpen ? "Gate Unlocked!" : "Victory"),
                        L::Get(isOpen ? "You have unlocked the gate!" : "You earned a gate key!"), L::Get("Continue"),
                        {})
        .WaitForClose();
    if (isOpen) co_yield SagaGateView::ShowWithReward();  // before the map comes, where the gate is open already
}
