#include "ui/HeldInput.h"

#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "ui/UICamera.h"

namespace {

constexpr float haste = 4;
int holders = 0;
float quickScale = 0;  // the one that a tap has brought

Routine WaitForTap() {
    co_yield FiberHelper::Wait(0.3f);  // the second tap of a double click means something else
    while (holders > 0 && !Input::AnythingWentDown()) co_yield NextFrame{};
    if (holders == 0 || Time::Scale() == quickScale) co_return;
    Time::SetScale(quickScale = haste * Time::Scale());
}

}  // namespace

HeldInput::HeldInput() {
    UICamera::DisableInput();
    if (++holders == 1) FiberCtrl::Pool().Run(WaitForTap());
}

HeldInput::~HeldInput() {
    UICamera::EnableInput();
    if (--holders > 0) return;
    if (Time::Scale() == quickScale) Time::SetScale(quickScale / haste);  // unless a level has set its own meanwhile
    quickScale = 0;
}
