#pragma once

#include <memory>

#include "inventory/BoosterMetaData.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/session/PlayerSkipConfig.h"
#include "runtime/Fiber.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"

class SoundDefinition;

// Makes all of them known by name.
void RegisterBoosterLogics();

// What a booster does in a level. Wherever it comes from (the bar, the view before the level, a bubble, a gift), and
// whoever has paid for it: a copy of its template appears over the level, nothing can be tapped, one thing changes, and
// the copy goes.
class BoosterLogic : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    // Both routines end when the booster has done its work. Without a screen they do nothing.
    static Routine ResolveBooster(InventoryItem booster, Handle<GameView> screen);
    static Routine ResolveBooster(const SceneObject* original, Handle<GameView> screen,
                                  std::function<void(BoosterLogic& copy)> prepare = {});

protected:
    virtual Routine Logic(std::shared_ptr<LevelSession> session) = 0;
    virtual void PlayActivateSound();
    void Destroyed() override { logicFiber->Terminate(); }

    // Gives the player time to see the booster, which a tap cuts short where the configuration allows it. Then the
    // effect comes.
    Routine Present(std::shared_ptr<LevelSession> session, bool PlayerSkipConfig::* maySkip, Callback effect);

    static constexpr float presentationTime = 1.5f;

private:
    Routine RunAndDestroy(std::shared_ptr<LevelSession> session);
    std::shared_ptr<Fiber> logicFiber = std::make_shared<Fiber>();
};

// Adds balls, also to a level that had run out of them.
class ExtraMovesLogic : public BoosterLogic {
public:
    static constexpr int NUMBER_OF_EXTRA_MOVES_ADDED = 10;
    static void Describe(auto& type) { type.template Extends<BoosterLogic>(); }

protected:
    Routine Logic(std::shared_ptr<LevelSession> session) override;
    virtual int Amount() const { return NUMBER_OF_EXTRA_MOVES_ADDED; }
};

// Adds as many balls as its template says, which shows the number.
class VariableExtraMovesLogic final : public ExtraMovesLogic {
public:
    static void Describe(auto& type) {
        type.template Extends<ExtraMovesLogic>()
            .Field("variableExtraMoves", &VariableExtraMovesLogic::variableExtraMoves)
            .Field("movesAmount", &VariableExtraMovesLogic::movesAmount);
    }

    void SetAmount(int balls) { variableExtraMoves = balls; }

protected:
    Routine Logic(std::shared_ptr<LevelSession> session) override;
    int Amount() const override { return variableExtraMoves; }

private:
    int variableExtraMoves = 1;
    Handle<UILabel> movesAmount;
};

class RainbowBoosterLogic final : public BoosterLogic {
public:
    static void Describe(auto& type) { type.template Extends<BoosterLogic>(); }

protected:
    Routine Logic(std::shared_ptr<LevelSession> session) override;
    void PlayActivateSound() override;
};

class ShieldBoosterLogic final : public BoosterLogic {
public:
    static void Describe(auto& type) { type.template Extends<BoosterLogic>(); }

protected:
    Routine Logic(std::shared_ptr<LevelSession> session) override;
    void PlayActivateSound() override;
};

class TripleQueueBoosterLogic final : public BoosterLogic {
public:
    static void Describe(auto& type) { type.template Extends<BoosterLogic>(); }

protected:
    Routine Logic(std::shared_ptr<LevelSession> session) override;
    void PlayActivateSound() override;
};

class SuperAimBoosterLogic final : public BoosterLogic {
public:
    static void Describe(auto& type) { type.template Extends<BoosterLogic>(); }

protected:
    Routine Logic(std::shared_ptr<LevelSession> session) override;
    void PlayActivateSound() override;
};

// Loads a ball with the powers of all four cats.
class FinalPowerBoosterLogic final : public BoosterLogic {
public:
    static void Describe(auto& type) { type.template Extends<BoosterLogic>(); }

protected:
    Routine Logic(std::shared_ptr<LevelSession> session) override;
    void PlayActivateSound() override;
};

// The picture of a booster that is being used: it shows what it is, and says what it does.
class BoosterMoment final : public Component {
public:
    static void Describe(Description<BoosterMoment>& type);

    const std::string& Item() const { return item; }
    void SetItem(std::string newItem);
    // These replace what the item says.
    std::string Picture() const { return {}; }
    void SetPicture(const std::string& sprite);
    std::string Title() const { return {}; }
    void SetTitle(const std::string& english);
    std::string Text() const { return {}; }
    void SetText(const std::string& english);

private:
    std::string item;
    Handle<UISprite> picture;
    Handle<UILabel> title, text;
};
