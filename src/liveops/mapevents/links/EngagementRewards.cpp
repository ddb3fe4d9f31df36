#include "liveops/mapevents/EngagementRewards.h"

#include "base/Lists.h"
#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "boot/ManagerRepository.h"
#include "cloud/client/ContentRecords.h"
#include "inventory/EventRewardView.h"
#include "liveops/mapevents/EngagementRewardsSystemBuilder.h"
#include "liveops/mapevents/links/FacebookEngagementRewardsClaimView.h"
#include "platform/L.h"
#include "platform/MapPopup.h"
#include "runtime/FiberCtrl.h"
#include "ui/Dialogs.h"
#include "ui/RunBehind.h"

std::vector<ItemAmount> EngagementReward::Items() const {
    std::vector<ItemAmount> items;
    for (const GameItem& item : Rewards)
        if (item.Amount > 0) items.push_back({InventoryItem(item.ItemId), item.Amount});
    return items;
}

// ---- What waits

void EngagementRewards::Handle(const DeepLink& link) {
    // Anybody can write such links, and their names are stored, so both are limited.
    constexpr std::size_t most = 20, longest = 100;
    const std::string identifier = link.GetPath().empty() ? "" : link.GetPath().back();
    if (identifier.empty() || identifier.size() > longest) return;
    postponed.erase(identifier);  // the player opens the link again, so he wants the gift now
    if (Contains(GetRewardIdentifiers(), identifier) || identifiers->RewardIdentifiers.size() >= most) return;
    identifiers->RewardIdentifiers.push_back({identifier});
    identifiers.Save();
}

std::vector<std::string> EngagementRewards::GetRewardIdentifiers() {
    std::vector<std::string> found = claims.Open();
    for (const auto& waiting : identifiers->RewardIdentifiers)
        if (!Contains(found, waiting.RewardIdentifier)) found.push_back(waiting.RewardIdentifier);
    return found;
}

void EngagementRewards::Remove(const std::string& identifier) {
    std::erase_if(identifiers->RewardIdentifiers,
                  [&](const auto& waiting) { return waiting.RewardIdentifier == identifier; });
    identifiers.Save();
    claims.Forget(identifier);
}

std::string EngagementRewards::NextOffer() {
    for (const std::string& identifier : GetRewardIdentifiers()) {
        if (!postponed.contains(identifier)) return identifier;
    }
    return {};
}

// ---- Asking the backend

Routine EngagementRewards::GetReward(std::string identifier, EnumeratorResult<EngagementReward> result) {
    const auto request = requests->Make(CreateEngagementRewardGetRequest, {identifier}, RequestPriority::Interactive);
    co_yield request->Execute();
    const auto& response = request->GetResponse();
    EngagementReward reward;
    if (const auto& told = response.GetResult().reward; response.WasSuccessful() && told) {
        reward.Success = true;
        reward.IsClaimedHere =
            account->HasValidCloudDevice() && account->GetCloudDevice()->cloudId == told->claimedByDeviceId;
        reward.ClaimedAlready = !told->claimedByDeviceId.empty() && !reward.IsClaimedHere;
        reward.Network = told->network;
        for (const EngagementRewardPrizeDTO& prize : told->prizes)
            reward.Rewards.push_back({prize.name, prize.gameEnum, prize.amount});
    }
    if (reward.ClaimedAlready || response.GetReturnCode() == ReturnCode::NotFound) Remove(identifier);
    result.value = std::move(reward);
}

Routine EngagementRewards::ConsumeReward(std::string identifier, EngagementReward reward,
                                         EnumeratorResult<ClaimOutcome> outcome) {
    // The backend knows only the device. If it says that this device has taken the gift, but no open question of this
    // player is noted, another player here has taken it.
    if (reward.IsClaimedHere && !Contains(claims.Open(), identifier)) {
        outcome.value = ClaimOutcome::IsTaken;
        Remove(identifier);
        co_return;
    }
    co_yield claims.Claim(
        identifier,
        [=, self = shared_from_this()](EnumeratorResult<ClaimAnswer> answer) {
            return self->AskForReward(identifier, reward, answer);
        },
        outcome);
    if (outcome.value != ClaimOutcome::Open) Remove(identifier);
    if (outcome.value == ClaimOutcome::IsHis) claims.ForgetForAll(identifier);
}

Routine EngagementRewards::AskForReward(std::string identifier, EngagementReward reward,
                                        EnumeratorResult<ClaimAnswer> answer) {
    answer.value = {ClaimAnswer::GivenBefore, reward.Items(), "FacebookEngagementRewards"};
    if (reward.IsClaimedHere) co_return;
    const auto request = requests->Make(CreateEngagementRewardClaimRequest, {identifier}, RequestPriority::Interactive);
    co_yield request->Execute();
    const auto& response = request->GetResponse();
    if (!response.WasSuccessful()) {
        answer.value.kind = ClaimAnswer::OfFailure(response);
    } else if (response.GetResult().claimed) {
        answer.value.kind = ClaimAnswer::Given;
    } else {
        // If another device was quicker, the backend names it now. Otherwise the gift can still be had later.
        const EnumeratorResult<EngagementReward> now;
        co_yield GetReward(identifier, now);
        answer.value.kind = now.value.ClaimedAlready  ? ClaimAnswer::Nothing
                            : now.value.IsClaimedHere ? ClaimAnswer::Given  // which the answer has left out
                            : now.value.Success       ? ClaimAnswer::Refused
                                                      : ClaimAnswer::Lost;
    }
}

// ---- What the player sees

Routine EngagementRewards::Offer() {
    const std::string identifier = NextOffer();
    if (identifier.empty()) co_return;
    const auto view = UIViewManager::Instance().ShowView<FacebookEngagementRewardsClaimView>();
    co_yield view.WaitForClose();
    // Whatever happens now, the player is asked once. If something goes wrong, he is asked again after the next start.
    postponed.insert(identifier);
    if (view.ClosingNumber() == 1) co_yield Claim(identifier);
}

namespace {

Routine Tell(const std::string& title, const std::string& message) {
    return UIViewManager::Instance().ShowView<MessageBoxView>(title, message, L::Get("OK")).WaitForClose();
}

}  // namespace

Routine EngagementRewards::TryToClaim(std::string identifier, EnumeratorResult<EngagementReward> reward,
                                      EnumeratorResult<ClaimOutcome> outcome) {
    co_yield GetReward(identifier, reward);
    outcome.value = reward.value.ClaimedAlready ? ClaimOutcome::Nothing : ClaimOutcome::Open;
    if (reward.value.Success && !reward.value.ClaimedAlready) co_yield ConsumeReward(identifier, reward, outcome);
}

Routine EngagementRewards::Claim(std::string identifier) {
    const EnumeratorResult<EngagementReward> reward;
    const EnumeratorResult<ClaimOutcome> outcome;
    co_yield RunBehind(DialogViewProvider().ShowSpinnerView(L::Get("Claiming Reward")),
                       TryToClaim(identifier, reward, outcome));
    switch (outcome.value) {
        case ClaimOutcome::Open: {
            std::string message = L::Get("Something went wrong");
            if (Contains(GetRewardIdentifiers(), identifier))
                message += "\n\n" + L::Get("Your present comes again at the next start.");
            co_yield Tell(L::Get("Sorry"), message);
            break;
        }
        case ClaimOutcome::IsHis:
            if (const auto items = reward.value.Items(); !items.empty())
                co_yield EventRewardView::Show("Links/FacebookEngagementRewardsHandoverView", items).WaitForClose();
            break;
        default:
            if (claims.WasGiven(identifier))  // he has opened the link once more
                co_yield Tell(L::Get("Your present"), L::Get("You have it already"));
            else
                co_yield Tell(L::Get("Too late!"), L::Get("Somebody was faster: this present is gone."));
    }
}

// ---- For developers

namespace {

Routine PrintRewards(std::shared_ptr<EngagementRewards> rewards) {
    for (const std::string& identifier : rewards->GetRewardIdentifiers()) {
        Log::Info("Fetch reward for identifier: {}", identifier);
        const EnumeratorResult<EngagementReward> looked;
        co_yield rewards->GetReward(identifier, looked);
        if (!looked.value.Success) {
            Log::Info("Rewards could not be fetched this time.");
            continue;
        }
        Log::Info("Network={}", looked.value.Network);
        for (const GameItem& item : looked.value.Rewards)
            Log::Info("Reward gameItem=Type={}, Id={}, Amount={}", item.ItemType, item.ItemId, item.Amount);
    }
}

Routine ConsumeRewards(std::shared_ptr<EngagementRewards> rewards) {
    for (const std::string& identifier : rewards->GetRewardIdentifiers()) {
        Log::Info("Consume reward for identifier: {}", identifier);
        const EnumeratorResult<EngagementReward> looked;
        co_yield rewards->GetReward(identifier, looked);
        const EnumeratorResult<ClaimOutcome> outcome;
        if (looked.value.Success) co_yield rewards->ConsumeReward(identifier, looked.value, outcome);
        Log::Info("{}", outcome.value == ClaimOutcome::IsHis ? "Consume succeeded" : "Consume failed");
    }
}

}  // namespace

std::vector<ConsoleCommand> EngagementRewardsCommands() {
    const auto command = [](const char* name, const char* description,
                            Routine (*work)(std::shared_ptr<EngagementRewards>)) {
        return ConsoleCommand{"EngagementRewards", name, description, [work](std::span<const std::string>) {
                                  const auto rewards = ManagerRepository::Get<EngagementRewards>();
                                  if (rewards->GetRewardIdentifiers().empty())
                                      Log::Info("No rewards identifiers");
                                  else
                                      FiberCtrl::Pool().Run(work(rewards));
                              }};
    };
    return {command("GetRewards", "Logs all pending rewards.", &PrintRewards),
            command("ConsumeRewards", "Consume all pending rewards.", &ConsumeRewards),
            {"EngagementRewards", "PrintPendingRewardIdentifiers", "Logs all pending reward identifiers.",
             [](std::span<const std::string>) {
                 const auto waiting = ManagerRepository::Get<EngagementRewards>()->GetRewardIdentifiers();
                 if (waiting.empty()) Log::Info("No Reward Identifiers.");
                 for (const std::string& identifier : waiting) Log::Info("Reward Identifier={}", identifier);
             }}};
}

EngagementRewardsSystem EngagementRewardsSystemBuilder::Build() {
    const auto& [requests, account, inventory, player, links, popups] = needed;
    const auto rewards = std::make_shared<EngagementRewards>(requests, account, inventory, player);
    links->Add(rewards);
    popups->RegisterPopupObject(
        std::make_shared<MapPopup>("FacebookEngagementRewardsMapPopup", [rewards](int, MapPopupFlow& flow) {
            if (rewards->CanOffer()) flow.AddPopup(rewards->Offer());
        }));
    return {rewards};
}
template BuilderInfo BuilderOf<EngagementRewardsSystemBuilder>();
