#include "levelplay/boosters/Freebies.h"

#include <algorithm>

#include "boot/GameEventManager.h"
#include "cloud/sync/GameStats.h"
#include "engine/assets/Resources.h"
#include "levelplay/boosters/CookieJar.h"
#include "levelplay/session/LevelConfig.h"
#include "levelplay/session/LevelVisuals.h"
#include "platform/L.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"
#include "ui/UICamera.h"

namespace {

const TypeInfo& LogicOf(const std::string& path) { return Resources::NeedTemplate(path).Need<BoosterLogic>().Type(); }

// No cat can be fed in a level that has none, and what lasts for the whole level is no gift for who has it.
bool IsUseful(const LevelVisuals::FreebieEntry& entry, LevelSession& session) {
    const TypeInfo& logic = LogicOf(entry.logicTemplate);
    if (logic.Is(TypeOf<SuperAimBoosterLogic>())) return !session.Cannon()->HasSuperAim;
    if (logic.Is(TypeOf<TripleQueueBoosterLogic>())) return !session.BallQueue().HasTripleQueue;
    if (!session.AdjustedEnabledPowerupColors().empty()) return true;
    return !logic.Is(TypeOf<FreebieFeedCatInstantlyLogic>()) && !logic.Is(TypeOf<CookieJarBoosterLogic>());
}

// Whether the player has brought along a booster with the same effect.
bool IsTakenAlong(const LevelVisuals::FreebieEntry& entry, const LevelSession& session) {
    std::vector<InventoryItem> boosters = session.StreakBoosters();
    for (const BoosterInfo& booster : session.PregameBoosters) boosters.emplace_back(booster.id);
    return std::ranges::any_of(boosters, [&](const InventoryItem& booster) {
        const auto metaData = BoosterMetaData::Of(booster);
        return metaData && LogicOf(entry.logicTemplate).Is(LogicOf(metaData->logicPrefab));
    });
}

}  // namespace

std::string FreebieLogic::Choose(LevelSession& session, int used) {
    const LevelVisuals& visuals = LevelVisuals::Instance();
    std::vector<LevelVisuals::FreebieEntry> entries = session.IsEndlessLevel() ? visuals.endlessChallengeFreebeeBoosters
                                                      : session.IsHard()       ? visuals.hardModeFreebeeBoosters
                                                                               : visuals.freebeeBoosters;
    const auto next = static_cast<std::size_t>(std::max(used, 0));
    if (LevelConfig<ExperienceConfig>(session.Services()).FixedFirstFreebies && next < entries.size() &&
        IsUseful(entries[next], session))
        return entries[next].logicTemplate;

    std::erase_if(entries, [&](const auto& entry) { return !IsUseful(entry, session); });
    Lottery<std::string> others, all;
    for (const auto& entry : entries) {
        all.Add(entry.chance, entry.logicTemplate);
        if (!IsTakenAlong(entry, session)) others.Add(entry.chance, entry.logicTemplate);
    }
    // The player has paid for the gift. If he has all of these already, he gets one of them a second time.
    return (others.Count() > 0 ? others : all).PickRandomItem();
}

Routine FreebieLogic::ResolveFreeGift(bool wasBought, Handle<GameView> screen,
                                      std::shared_ptr<IUserSettings> settings) {
    UICamera::DisableInput();
    co_yield OnExit{[] { UICamera::EnableInput(); }};
    const int used = std::max(settings->GetSettings<GameStatsState>().numFreebieUsed, 0);
    const std::string path = Choose(screen->Session(), used);
    if (path.empty()) co_return;
    if (const auto& events = screen->Session().Services().gameEvents)
        events->Emit(GameEventType::FreeBeeUsed, std::string(LogicOf(path).name), wasBought ? 0 : 1);
    co_yield BoosterLogic::ResolveBooster(Resources::LoadTemplate(path), screen);
    settings->GetSettings<GameStatsState>().numFreebieUsed = used + 1;
    settings->SaveLocalSettings();
}

Routine FreebieFeedCatInstantlyLogic::Logic(std::shared_ptr<LevelSession> session) {
    auto colors = session->AdjustedEnabledPowerupColors();
    if (colors.empty()) co_return;
    Shuffle(colors);
    title->SetText(L::Get(LevelVisuals::Instance().FreebieInstafeedText));
    if (colors.front() != MatchFlag::Purple) icon->SetSpriteName("Fill" + colors.front().Text());
    co_yield FiberHelper::Wait(2);
    if (auto* power = session->Powers()[colors.front()]) power->Activate();
}
