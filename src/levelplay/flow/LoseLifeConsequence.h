#pragma once

#include "inventory/InventoryItem.h"
#include "levelplay/flow/PlayLevelImplementation.h"
#include "levelplay/flow/QuitConsequences.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"

class IInventoryManager;
class ILivesManager;
class InventoryItemMetaData;

class LoseLifeConsequenceDisplay final : public QuitConsequencesDisplay {
public:
    static void Describe(Description<LoseLifeConsequenceDisplay>& type);
    Routine Show() override;
    void Initialize(int livesBefore, int livesAfter, const InventoryItemMetaData* heart);

private:
    std::vector<Handle<UISprite>> heartIcons;
    Handle<UILabel> livesBeforeLabel, livesAfterLabel;
};

// Tells that leaving costs a life. The life itself is taken by the flow of the level.
class LoseLifeConsequencePlugin final : public IQuitConsequencesPlugin {
public:
    LoseLifeConsequencePlugin(std::shared_ptr<ILivesManager> lives, std::shared_ptr<IInventoryManager> inventory,
                              const std::shared_ptr<ILevelSessionGetter>& level)
        : lives(std::move(lives)), inventory(std::move(inventory)), level(level) {}

    bool WillShowConsequence() const override;
    QuitConsequencesDisplay& CreateConsequencesDisplay() override;

private:
    std::shared_ptr<LevelSession> Session() const;
    InventoryItem Life() const;

    std::shared_ptr<ILivesManager> lives;
    std::shared_ptr<IInventoryManager> inventory;
    std::weak_ptr<ILevelSessionGetter> level;  // a level holds what shows this
};
