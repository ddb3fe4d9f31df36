#pragma once

#include "runtime/Fiber.h"
#include "runtime/FiberHelper.h"
#include "ui/UIView.h"

// Thanks the player for a purchase, and closes by itself after a moment. If he closes it, it closes with 0.
class PurchaseAcknowledgementView final : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>().Message("Close", &UIView::CloseWith<0>); }

protected:
    void ViewDidAppear() override { fiber->Start(CloseSoon()); }
    void ViewWillDisappear() override { fiber->Terminate(); }

private:
    Routine CloseSoon() {
        co_yield FiberHelper::Wait(3);
        Close();
    }

    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};
