#pragma once

#include "inventory/BoostersForSaga.h"
#include "inventory/SagaRewardGrid.h"
#include "platform/MapPopupManager.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"

class IConfigurationManager;
class IInventoryManager;

// Presents each booster whose level the player has reached, once, and gives him the first of them.
class BoosterUnlockedPopup final : public IMapPopup, public std::enable_shared_from_this<BoosterUnlockedPopup> {
public:
    BoosterUnlockedPopup(std::shared_ptr<IBoostersForSaga> boosters,
                         std::shared_ptr<IConfigurationManager> configuration,
                         std::shared_ptr<IInventoryManager> inventory)
        : boosters(std::move(boosters)), configuration(std::move(configuration)), inventory(std::move(inventory)) {}

    std::string_view Name() const override { return "BoosterUnlockedPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override;

private:
    int AmountOf(InventoryItem booster) const;
    Routine ShowPopup(InventoryItem booster);

    std::shared_ptr<IBoostersForSaga> boosters;
    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<IInventoryManager> inventory;
};

// What the new booster looks like, and how many of it the player has got already. Closes with 0.
class BoosterUnlockedView final : public UIView {
public:
    struct BoosterUnlockedViewParameters {
        InventoryItem itemUnlocked;
        std::vector<ItemAmount> rewards;
        Callback Completed;  // when the rewards have landed, or the view was closed by something else
    };
    static void Describe(Description<BoosterUnlockedView>& type);

protected:
    void ViewLoad(const ViewParameters&) override;
    void ViewDidAppear() override { celebrationState->SetActive(true); }
    void ViewDidDisappear() override { Complete(); }
    void Destroyed() override { Complete(); }

private:
    void ContinueClicked();
    static Routine FlyRewards(Handle<SagaRewardGrid> grid, Callback completed);
    void Complete();

    Handle<SceneObject> celebrationState;
    Handle<UIInstantiator> rewardGrid;
    Handle<UILabel> title, description;
    Handle<UISprite> icon;
    BoosterUnlockedViewParameters parameters;
    bool continueIsClicked = false;
};
