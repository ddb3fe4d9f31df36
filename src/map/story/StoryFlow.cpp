#include "map/story/StoryFlow.h"

#include "analytics/ProgressionEvents.h"
#include "boot/ManagerRepository.h"
#include "map/hud/MainMapButtonsView.h"
#include "map/story/StoryIntroView.h"
#include "map/story/StoryOutroView.h"

namespace {

constexpr int pointsForSkipping = 9999;

// Starts the story from the map. The story ends everything on the flow stack, so it runs on the queue of flows instead.
struct StoryFromMapFlow final : IFlow {
    Routine Run() override {
        Flow::Enqueue(ManagerRepository::Get<IFlowFactory>()->CreateStoryFlow());
        return {};
    }
};

}  // namespace

std::shared_ptr<IFlow> StoryFlowProvider::CreateStoryFlow() { return std::make_shared<StoryFromMapFlow>(); }

Routine StoryFlow::Logic() {
    UIViewManager& views = UIViewManager::Instance();
    co_yield services.ClearScreen();
    const auto session = std::make_shared<LevelSession>(StoryLevel(), services.levels);
    const Subscription won = session->StateChanged.Subscribe([this](LevelSession& played) {
        if (played.SessionState() != LevelSessionState::ReadyForAftermath) return;
        const int number = StoryLevel().HumanNumber();
        if (services.progression->GetFarthestCompletedLevelHumanNumber() < number)
            ManagerRepository::Get<IClientProgressionEventsLogger>()->LogLevelCompleted(number);
        SaveResult(played.Points());
    });
    const auto intro = views.ShowView<StoryIntroView>(session);
    co_yield intro.WaitForClose();
    if (!StoryLevel().IsCompleted()) SaveResult(pointsForSkipping);

    const auto map = services.mainMapFlowFactory->CreateMainMapFlow();
    services.flowStack->Push(map);
    while (!views.FindView<MainMapButtonsView>()) co_yield NextFrame{};
    views.StartFadeUp();
    if (intro.ClosingNumber() == StoryIntroView::Told)
        co_yield views.ShowView<StoryOutroView>(std::weak_ptr(map)).WaitForClose();
}

void StoryFlow::SaveResult(int points) const {
    services.progression->SaveLevelAccomplishments(StoryLevel(), points);
    services.progression->Save();
}
