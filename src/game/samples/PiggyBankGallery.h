#pragma once

#include "runtime/Fiber.h"
#include "ui/UIView.h"

class PiggyBankManager;
struct PiggyBankPersistableState;

// The screens of the piggy bank, in each of its states: `./play --show Gallery/PiggyBank`.
class PiggyBankGallery final : public UIView {
public:
    static void Describe(Description<PiggyBankGallery>& type);

protected:
    void ViewDidAppear() override;

private:
    void LockedClicked(UIEvent&) { ShowBank(35, 4); }
    void PaidClicked(UIEvent&) { ShowBank(85, 4); }
    void FreeClicked(UIEvent&) { ShowBank(120, 0); }
    void OfferClicked(UIEvent&);
    void TutorialClicked(UIEvent&);
    void ShowBank(int coins, int levelsToFreeOpening);
    std::shared_ptr<PiggyBankManager> MakeBank(int coins, int levelsToFreeOpening) const;

    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};
