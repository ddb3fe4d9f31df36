#include "levelplay/flow/CannonAimingListener.h"

#include "engine/app/Time.h"

void CannonAimingListener::StartListening(GameCannon& cannon) {
    updateFiber->Terminate();
    aimingTime = 0;
    started = cannon.AimingStarted.Subscribe([this](GameCannon::AimingState&) { updateFiber->Start(CountTime()); });
    ended = cannon.AimingEnded.Subscribe([this](GameCannon::AimingState&) { updateFiber->Terminate(); });
}

Routine CannonAimingListener::CountTime() {
    while (true) {
        co_yield NextFrame{};
        aimingTime += Time::Delta();
    }
}
