#include "ui/HeldInput.h"

#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "ui/UICamera.h"

namespace {

int holders = 0;

Routine WaitForTap() {
    co_yield FiberHelper::Wait(0.3f);  // the second tap of a double click means something else
    while (holders > 0 && !Input::AnythingWentDown()) co_yield NextFrame{};
    if (holders > 0) Time::SetScale(4);
}

}  // namespace

HeldInput::HeldInput() {
    UICamera::DisableInput();
    if (++holders == 1) FiberCtrl::Pool().Run(WaitForTap());
}

HeldInput::~HeldInput() {
    UICamera::EnableInput();
    if (--holders == 0) Time::SetScale(1);
}
