#include "map/GateManager.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "base/Errors.h"
#include "base/Lists.h"
#include "boot/BuilderOf.h"
#include "levelplay/session/LevelEvents.h"
#include "levels/LevelDatabase.h"
#include "map/GateSystemBuilder.h"

std::vector<ItemAmount> GateConfig::RewardsOf(int gateIndex) const {
    const std::size_t gate = static_cast<std::size_t>(std::max(gateIndex, 0)), first = GateRewards.size();
    if (gate < first) return GateRewards[gate].Rewards;
    if (first == 0 || RewardsCycle.empty()) return {{InventoryItem::Coin, 10}};
    return RewardsCycle[(gate - first) % RewardsCycle.size()].Rewards;
}

// Takes the state of the farther gate. At the same gate, the keys of both devices count, since they may come from
// different friends.
void GateManager::PersistableState::MergeFromOther(const PersistableState& newest, const PersistableState*) {
    if (newest.GateIdentifier > GateIdentifier) *this = newest;
    if (newest.GateIdentifier != GateIdentifier) return;
    const auto keysWon = [](const PersistableState& state) {
        return state.NumberOfKeys - static_cast<int>(state.FacebookIDs.size());
    };
    const int won = std::max(keysWon(*this), keysWon(newest));
    for (const std::string& giver : newest.FacebookIDs) {
        if (!Contains(FacebookIDs, giver)) FacebookIDs.push_back(giver);
    }
    NumberOfKeys = won + static_cast<int>(FacebookIDs.size());
    NextPlay = std::max(NextPlay, newest.NextPlay);
}

// ---- Which gate

LevelProxy GateManager::GetCurrentGate() const {
    const auto database = progression->GetDatabase();
    const int farthest = progression->GetFarthestUnlockedLevelIndex();
    if (!database || database->GetGateIndex(farthest) < 0) return LevelProxy::Invalid;
    const LevelProxy gate = database->GetLevel(farthest);
    return gate.IsCompleted() ? LevelProxy::Invalid : gate;  // a completed gate at the end of the map counts as passed
}

int GateManager::GetCurrentGateIndex() const {
    const LevelProxy gate = GetCurrentGate();
    return gate.IsValid() ? progression->GetDatabase()->GetGateIndex(gate.Index()) : -1;
}

LevelProxy GateManager::CurrentGateLevel() const {
    const LevelProxy gate = GetCurrentGate();
    if (!gate.IsValid()) Fail("Trying to get current gate level when player isn't on a gate.");
    return gate.CreateChildProxy(CurrentGateKeys());
}

// ---- Keys

bool GateManager::IsUserAlreadyAGateKeyGiver(const std::string& user) const {
    const PersistableState& state = State();
    return state.GateIdentifier == GetCurrentGateIndex() &&
           std::ranges::find(state.FacebookIDs, user) != state.FacebookIDs.end();
}

bool GateManager::AddKey(const std::string& fromUserId) {
    if (!PlayerOnGate()) return false;
    BeginNewGate();  // if progress came from another device, no level was won here that would have begun the gate
    if (!fromUserId.empty() && IsUserAlreadyAGateKeyGiver(fromUserId)) return false;
    PersistableState& state = State();
    ++state.NumberOfKeys;
    if (!fromUserId.empty()) state.FacebookIDs.push_back(fromUserId);
    HasPendingKey = true;
    if (CurrentGateComplete())
        PassGate();
    else
        KeyAdded.Raise(GetCurrentGate());
    settings->SaveLocalSettings();
    return true;
}

void GateManager::UnlockGate() {
    if (!PlayerOnGate()) return;
    BeginNewGate();
    State().NumberOfKeys = 3;
    PassGate();
}

void GateManager::PassGate() {
    const LevelProxy gate = GetCurrentGate();
    if (!gate.IsValid()) return;
    const int number = GetCurrentGateIndex();
    newRewards = ItemPackageExtensions::GetGifts(configuration->GetConfig<GateConfig>()->RewardsOf(number));
    const auto result = gate.GetLevelData(true);
    result->Points = 1337;
    result->Stars = 1;
    if (!inventory->AddPresent(fmt::format("gate/{}", number), newRewards, "gate")) newRewards.clear();
    progression->Save();
    GateUnlocked.Raise(gate);
}

void GateManager::ResetGateState() {
    State() = PersistableState();
    State().NextPlay = clock->UtcNow();
    settings->SaveLocalSettings();
}

void GateManager::UpdateGate() {
    if (PlayerOnGate()) {
        BeginNewGate();
        if (CurrentGateComplete()) PassGate();
    } else if (State().GateIdentifier >= 0) {
        ResetGateState();
    }
}

void GateManager::BeginNewGate() {
    const int gate = GetCurrentGateIndex();
    if (State().GateIdentifier == gate) return;
    ResetGateState();
    State().GateIdentifier = gate;
    settings->SaveLocalSettings();
    GateReached.Raise(GetCurrentGate());
}

// ---- The time between its levels

int GateManager::SecondsUntilNextPlay() const {
    std::optional<DateTime>& next = State().NextPlay;
    if (!next) return -1;
    if (PutRight(*next, EndOfWait())) settings->SaveLocalSettings();
    return static_cast<int>(std::max(std::nearbyint((*next - clock->UtcNow()).TotalSeconds()), -1e9));
}

std::string GateManager::GetFormattedTimeUntilNextPlay() const {
    const int seconds = std::max(0, SecondsUntilNextPlay());
    return fmt::format("{:02}:{:02}:{:02}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
}

void GateManager::ResetTimer() {
    State().NextPlay = EndOfWait();
    settings->SaveLocalSettings();
}

void GateManager::Developer_SetTimerNow() {
    State().NextPlay = clock->UtcNow();
    settings->SaveLocalSettings();
}

DateTime GateManager::EndOfWait() const {
    return clock->UtcNow() + TimeSpan::FromSeconds(configuration->GetConfig<GateConfig>()->QuestRegenerationTime);
}

GateSystem GateSystemBuilder::Build() {
    auto& [progression, configuration, settings, inventory, analytics, externalAnalytics] = needed;
    const auto gates = std::make_shared<GateManager>(progression, configuration, settings, inventory);
    progression->SetGateManager(gates);
    analytics->RegisterDecorator<BasicMissionEventBase>([manager = std::weak_ptr(gates)](BasicMissionEventBase& event) {
        const auto current = manager.lock();
        if (current) event.gateNumber = current->PlayerOnGate() ? current->CurrentGateKeys() + 1 : 0;
    });
    gates->GateUnlocked.SubscribeForever([progression, externalAnalytics](const LevelProxy& gate) {
        if (progression->GetDatabase()->GetGateIndex(gate.Index()) == 0) externalAnalytics->Track("gate_1_unlocked");
    });
    return {gates};
}
template BuilderInfo BuilderOf<GateSystemBuilder>();
