#pragma once

#include "levelplay/screen/GlassPiggy.h"
#include "levelplay/session/LevelServices.h"
#include "runtime/Fiber.h"

// The piggy bank jumps onto the screen, and gets its coins. Until then its object isn't there,
// and its pictures, which are large, aren't loaded for those who have none.
class PiggyBankCollector final : public Component {
public:
    static void Describe(Description<PiggyBankCollector>& type);

    void Activate(const LevelServices& services);  // nothing while the player has no bank

protected:
    void Created() override;
    void Update() override { fiber.Step(); }

private:
    Routine JumpIn();

    Handle<GlassPiggy> piggy;
    std::string piggyTemplate = "PiggyBank/SmallPiggy";
    std::string animationName = "PiggieBankJumpIn";
    bool leaves = false;  // whether it goes again when it has its coins
    Fiber fiber{*this};
};
