#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "analytics/BasicEvent.h"
#include "boot/FlowStack.h"

// The part of the game that the player is in.
enum class MasterContext { Main, DailyQuest, Gate, Tournament, OneLifeChallenge, TreasureHunt };

// Where the player is, for the events that tell it: the part of the game, and the screens within it that want to be
// named.
class AnalyticsContext final : public IAnalyticsContextProvider {
public:
    void SetMasterContext(MasterContext context) { master = context; }
    MasterContext GetMasterContext() const { return master; }
    std::string CreateContextString() const override;
    // Sets it from now on whenever the player comes to another part. A level belongs to the part it was started from.
    void Follow(IFlowStack& flowStack);

    void AddSubContext(std::string name) { names.push_back(std::move(name)); }
    void RemoveSubContext(std::string_view name);    // the first of this name
    std::string GetSubContextStackAsString() const;  // "Pregame:Shop"

private:
    MasterContext master = MasterContext::Main;
    std::vector<std::string> names;
    Subscription flowChanged;
};

// The class names of the flows on the stack, the bottom first: "MainMapFlow/LevelFlow".
std::string MakeFlowStackAsPath(const IFlowStack& flowStack);
