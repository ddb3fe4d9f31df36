#include "liveops/eventmaps/slides/SlidesAndLaddersFlows.h"

#include <cmath>

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "inventory/EventRewardView.h"
#include "inventory/ILivesManager.h"
#include "platform/L.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "ui/HeldInput.h"
#include "ui/UISetup.h"
#include "ui/UIViewManager.h"

// ---- A level

// The first dot is the start, and doesn't count as a level.
std::string SlidesAndLaddersPlayFlow::GetLevelDescriptionForEndUser() const {
    return Text::Fill(L::Get("Level {0}"), {std::to_string(Level().Index())});
}

LevelMarks SlidesAndLaddersPlayFlow::Marks() const {
    const int dot = Level().Index();
    return {event->HasChest(dot), event->IsSlide(dot), event->IsLadder(dot)};
}

void SlidesAndLaddersPlayFlow::Ended(Outcome outcome, const ILevelAttempt& attempt) {
    if (outcome == Outcome::Left)
        event->LevelLeft(Level().Index(), attempt.LevelSession()->SessionId());
    else
        result = event->LevelEnded(Level().Index(), outcome == Outcome::Won, attempt.LevelSession()->SessionId());
}

// ---- The map comes and goes

Routine SlidesAndLaddersMapFlow::AfterScreenAcquired() {
    co_yield EventMapFlow::AfterScreenAcquired();
    LayWays();
    wheel = buttons->Owner().GetInTree<SlidesAndLaddersWheel>(true);
    wheel->SetReady(event->CanSpinWheel() && !playFlow);  // after a level, its result is shown first
    wheelTapped = wheel->Clicked.Subscribe([this] { WheelTapped(); });
}

void SlidesAndLaddersMapFlow::AfterScreenLost() {
    wheelTapped = {};
    slides.clear();
    ladders.clear();
    EventMapFlow::AfterScreenLost();
}

void SlidesAndLaddersMapFlow::LayWays() {
    static constexpr const char* colours[]{"waterSlideYellow", "waterSlideRed", "waterSlidePurple"};
    const auto lay = [this](int dot, bool isWon, const char* name) -> Handle<SlidesAndLaddersWay> {
        const int reached = event->Destination(dot, isWon);
        if (reached == dot) return {};
        SceneObject& object = Resources::Clone(fmt::format("EventMaps/{}", name), MapContent().ContentRoot());
        auto& way = object.Need<SlidesAndLaddersWay>();
        if (!isWon) object.Need<UISprite>().SetSpriteName(colours[slides.size() % std::size(colours)]);
        way.Lay(vec2(MapContent().DotPosition(dot)), vec2(MapContent().DotPosition(reached)));
        object.SetLayerOfTree(MapContent().ContentRoot()->Layer());
        return &way;
    };
    for (int dot = 0; dot < event->DotCount(); ++dot) {
        if (event->IsSlide(dot)) slides[dot] = lay(dot, false, "WaterSlide");
        if (event->IsLadder(dot)) ladders[dot] = lay(dot, true, "RopeLadder");
    }
}

// ---- What the player does

void SlidesAndLaddersMapFlow::WheelTapped() {
    if (!IsMapIdle() || !event->CanSpinWheel()) return;
    spin = event->SpinWheel();
    RunPostPlayFlowSequence();
}

std::shared_ptr<IFlow> SlidesAndLaddersMapFlow::CreatePlayFlow(int dot) {
    if (!event->IsReadyToPlay(dot)) return nullptr;
    const auto database = LevelDatabaseCollection::Instance().GetLevelDatabase(event->Map());
    return playFlow = std::make_shared<SlidesAndLaddersPlayFlow>(event, database->GetLevel(dot));
}

// Shows what is in the chest.
void SlidesAndLaddersMapFlow::ChestTapped() { FiberCtrl::Pool().Run(event->ShowStartView(true, {})); }

// ---- What the map shows

Routine SlidesAndLaddersMapFlow::PlayOut(int) {
    const auto spun = std::exchange(spin, {});
    const auto played = std::exchange(playFlow, nullptr);
    auto result = played ? played->result : std::nullopt;
    if (!result) result = event->EndInterruptedLevel();
    if (spun) co_yield Show(*spun);
    if (result) co_yield Show(*result);
    co_yield AnimateProgress();  // shows steps that were made on another device
    if (event->HasPrize()) co_yield event->ClaimReward();
    if (!IsRunning()) {
        EndThisFlow();
        co_return;
    }
    if (wheel) wheel->SetReady(event->CanSpinWheel());
    const auto lives = ManagerRepository::Find<ILivesManager>();
    if (!spun || !event->IsReadyToPlay(event->Position()) || (lives && lives->IsOutOfLives())) co_return;
    const HeldInput held;
    co_yield FiberHelper::Wait(0.4f);  // he sees where he stands before the level opens
    StartFlowForDot(event->Position());
}

Routine SlidesAndLaddersMapFlow::Turn(SlidesAndLaddersHandler::Spin spin) {
    const HeldInput held;
    if (wheel) co_yield wheel->TurnTo(spin.face);
    if (wheel) wheel->SetReady(event->CanSpinWheel());
    if (!spin.slot.IsReward()) co_yield ShowWalk(spin.from, spin.to);
    MapContent().Refresh();
}

Routine SlidesAndLaddersMapFlow::Show(SlidesAndLaddersHandler::Spin spin) {
    co_yield Turn(spin);
    if (spin.slot.IsReward()) {
        const std::vector<ItemAmount> won{{spin.slot.item, 1}};
        co_yield UIViewManager::Instance().ShowView<SlidesAndLaddersWheelRewardView>(won).WaitForClose();
    }
    if (event->Lessons().HasShownAdditionalTutorial || (!event->IsSlide(spin.to) && !event->IsLadder(spin.to)))
        co_return;
    event->Lessons().HasShownAdditionalTutorial = true;
    co_yield UIViewManager::Instance().ShowView<SlidesAndLaddersInfoView>().WaitForClose();
}

Routine SlidesAndLaddersMapFlow::ShowWalk(int from, int to) {
    const Handle<MapAvatar> me = MapContent().Avatars().GetMeAvatar();
    if (!me || from == to) co_return;
    co_yield me->AnimateFrameAbove();
    const auto hop = [](Handle<MapAvatar> avatar, vec3 start, vec3 end) {
        return FiberAnimation::Animate(0.36f, Curve::Linear(0, 0, 1, 1), [=](float way) {
            if (!avatar) return;
            avatar->Owner().SetLocalPosition(FiberAnimation::LerpNoClamp(start, end, way) +
                                             vec3(0, 220 * way * (1 - way), 0));
            const float squash = 0.12f * std::cos(way * 6.2832f);
            avatar->Owner().SetLocalScale({1 + squash, 1 - squash, 1});
        });
    };
    for (int dot = from; dot < to; ++dot) co_yield MapContent().Avatars().MoveAvatar(me, dot, dot + 1, hop);
    if (!me) co_return;
    me->Owner().SetLocalScale(1);
    co_yield me->AnimateFrameBeside();
}

Routine SlidesAndLaddersMapFlow::Show(SlidesAndLaddersHandler::LevelResult result) {
    if (!result.chest.empty())
        co_yield UIViewManager::Instance().ShowView<EventRewardView>(result.chest).WaitForClose();
    if (result.reached == result.level) co_return;
    const HeldInput held;
    auto& ways = result.isWon ? ladders : slides;
    if (const auto way = ways.find(result.level); way != ways.end() && way->second) {
        co_yield FiberHelper::Wait(0.3f);
        const Handle<MapAvatar> me = MapContent().Avatars().GetMeAvatar();
        if (way->second) co_yield way->second->Carry(me);
        if (me) co_yield me->AnimateFrameBeside();
    }
    MapContent().Refresh();
    if (!result.slideReward.empty()) co_yield ShowSlideReward(result.reached, result.slideReward.front());
}

// Lets the item fly from the foot of the slide into the chest at the end, where it waits for the player.
Routine SlidesAndLaddersMapFlow::ShowSlideReward(int from, ItemAmount reward) {
    if (!MapContent().ContentRoot()) co_return;
    SceneObject& object = SceneObject::Clone(*UISetup::Get().defaultRewardItem, MapContent().ContentRoot());
    const Handle<SceneObject> item(&object);
    co_yield ::OnExit{[item] {
        if (item) item->Destroy();
    }};
    object.SetLayerOfTree(MapContent().ContentRoot()->Layer());
    object.Need<RewardItem>().Show(reward);
    const vec3 start = MapContent().DotPosition(from) + vec3(0, -16, -60),
               end = MapContent().DotPosition(event->DotCount() - 1) + vec3(0, 0, -60);
    object.SetLocalPosition(start);
    object.SetLocalScale(0);
    co_yield FiberAnimation::Animate(0.35f, Curve({{0, 0, 0, 4}, {0.7f, 1.15f, 0, 0}, {1, 1, 0, 0}}),
                                     [item](float size) {
                                         if (item) item->SetLocalScale(size * 0.75f);
                                     });
    co_yield FiberHelper::Wait(0.5f);
    const float side = start.x < end.x ? -90.0f : 90.0f;
    co_yield FiberAnimation::Animate(0.8f, Curve::EaseInOut(0, 0, 1, 1), [=](float way) {
        if (!item) return;
        item->SetLocalPosition(FiberAnimation::LerpNoClamp(start, end, way) + vec3(side * 4 * way * (1 - way), 0, 0));
        item->SetLocalScale(0.75f - 0.45f * way);
    });
    UISetup::Get().itemPutIntoInventory.Play();
}
