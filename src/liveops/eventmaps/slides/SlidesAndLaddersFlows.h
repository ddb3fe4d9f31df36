#pragma once

#include "liveops/eventmaps/SlidesAndLadders.h"
#include "liveops/eventmaps/slides/SlidesAndLaddersViews.h"

class SlidesAndLaddersPlayFlow final : public EventPlayFlow {
public:
    SlidesAndLaddersPlayFlow(std::shared_ptr<SlidesAndLaddersHandler> event, const LevelProxy& level)
        : EventPlayFlow(level), event(std::move(event)) {}
    bool AllowRetries() const override { return false; }
    std::string GetLevelDescriptionForEndUser() const override;
    LevelMarks Marks() const override;

    std::optional<SlidesAndLaddersHandler::LevelResult> result;  // what the map has to show

private:
    void Started() override { event->LevelStarted(Level().Index()); }
    void Ended(Outcome outcome, const ILevelAttempt& attempt) override;

    std::shared_ptr<SlidesAndLaddersHandler> event;
};

// The map, which shows what the event has stored: spins, climbs and slides.
class SlidesAndLaddersMapFlow final : public EventMapFlow {
public:
    SlidesAndLaddersMapFlow(std::shared_ptr<SlidesAndLaddersHandler> event, std::shared_ptr<MapFacade> maps)
        : EventMapFlow(event->Map(), std::move(maps)), event(std::move(event)) {
        dotTapped =
            MapContent().DotClicked.Subscribe([this](MapDotBase& dot) { this->event->DotTapped(dot.LevelId()); });
    }
    int GetFarthestUnlockedDotIndex() const override { return event->Position(); }
    bool IsLevelDotPlayable(int dot) const override { return dot == event->Position(); }

private:
    bool IsRunning() const override { return event->IsRunning() && !event->IsFinished(); }
    std::string TimeLeftAsText() const override { return event->TimeLeftAsText(); }
    std::string ButtonsTemplate() const override { return "EventMaps/SlidesAndLaddersMapButtonView"; }
    std::shared_ptr<IFlow> CreatePlayFlow(int dot) override;
    Routine PlayOut(int) override;
    void ChestTapped() override;
    Routine AfterScreenAcquired() override;
    void AfterScreenLost() override;

    void WheelTapped();
    void LayWays();
    Routine Turn(SlidesAndLaddersHandler::Spin spin);
    Routine Show(SlidesAndLaddersHandler::Spin spin);
    Routine Show(SlidesAndLaddersHandler::LevelResult result);
    Routine ShowWalk(int from, int to);
    Routine ShowSlideReward(int from, ItemAmount reward);

    std::shared_ptr<SlidesAndLaddersHandler> event;
    std::shared_ptr<SlidesAndLaddersPlayFlow> playFlow;  // the last one, until its result was shown
    std::optional<SlidesAndLaddersHandler::Spin> spin;   // the same
    Handle<SlidesAndLaddersWheel> wheel;
    std::map<int, Handle<SlidesAndLaddersWay>> slides, ladders;  // by the dots where they begin
    Subscription wheelTapped, dotTapped;
};
