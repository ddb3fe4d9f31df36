// The screens of the piggy bank. Their controllers show them, and listen to their buttons.
#pragma once

#include <memory>
#include <vector>

#include "inventory/InventoryItem.h"
#include "levelplay/screen/GlassPiggy.h"
#include "liveops/offers/PiggyBankManager.h"
#include "ui/AnimatedButton.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UIProgressBar.h"
#include "ui/UIView.h"

// What is in it, when it opens, and the way to open it.
class PiggyBankView final : public UIView {
public:
    static void Describe(Description<PiggyBankView>& type);

    Event<> OpenButtonClicked, TutorialButtonClicked;

    void Initialize(std::shared_ptr<PiggyBankManager> bank);
    PiggyBankManager::PiggyBankState ShownState() const { return shownState; }  // what its buttons promise
    void PurchaseCancelled() { EnableOpenButton(true); }
    // Lets the coins fly from the bank into the bar of coins, and closes the view. The player has them already.
    Routine AnimateEmptying(int coins);

private:
    void ShowState(PiggyBankManager::PiggyBankState state);
    void ShowContent(float coins);
    void SetOpenLabel(const std::string& text);
    void EnableOpenButton(bool isEnabled);
    void OpenClicked();
    void TutorialClicked() { TutorialButtonClicked.Raise(); }

    Handle<UIInstantiator> openButton, openButtonDisabled;  // the second is shown while the store is asked
    Handle<SceneObject> openButtonNotAvailable, closeButton, tutorialButton, capacityIncreaseBadge;
    Handle<UILabel> amountLabel, capacityIncreaseLabel, nextFreeOpenLabel, priceToOpenLabel;
    Handle<UIProgressBar> progressBar;
    Handle<GlassPiggy> piggy;
    std::shared_ptr<PiggyBankManager> manager;
    PiggyBankManager::PiggyBankState shownState = PiggyBankManager::PiggyBankState::Inactive;
};

// After a free opening: a larger one, and boosters with it.
class PiggyBankOfferView final : public UIView {
public:
    static void Describe(Description<PiggyBankOfferView>& type);

    Event<> BuyOfferClicked;

    void Initialize(const PiggyBankManager& manager);
    void PurchaseCancelled() { EnableBuyButton(true); }
    Routine AnimateItemsToInventory(std::vector<ItemAmount> items);  // lets the items fly, and closes the view

private:
    void EnableBuyButton(bool isEnabled);
    void BuyClicked();

    Handle<UIInstantiator> buyButton, buyButtonDisabled;
    Handle<UILabel> capacityIncreaseLabel, descriptionLabel;
    Handle<SceneObject> rewardLayoutPivot;
    Handle<GlassPiggy> piggy;
};

// How it works.
class PiggyBankTutorialView final : public UIView {
public:
    static void Describe(Description<PiggyBankTutorialView>& type);

    void Initialize(const PiggyBankManager& manager);

private:
    Handle<UILabel> howItWorksDescription, unlockNowDescription, nextFreeOpenLabel;
    Handle<GlassPiggy> piggy;
};
