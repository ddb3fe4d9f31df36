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
    void LockedClicked() { ShowBank(35, 4); }
    void PaidClicked() { ShowBank(285, 4); }
    void FreeClicked() { ShowBank(120, 0); }
    void OfferClicked();
    void TutorialClicked();
    void ShowBank(int coins, int levelsToFreeOpening);
    std::shared_ptr<PiggyBankManager> MakeBank(int coins, int levelsToFreeOpening) const;

    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};
