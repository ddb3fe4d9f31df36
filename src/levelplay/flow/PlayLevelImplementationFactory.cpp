#include "levelplay/flow/PlayLevelImplementationFactory.h"

#include "analytics/Analytics.h"
#include "levelplay/session/LevelEvents.h"

namespace {

class LevelSessionFactory final : public ILevelSessionFactory {
public:
    explicit LevelSessionFactory(LevelServices services) : services(std::move(services)) {}
    std::shared_ptr<LevelSession> CreateLevelSession(LevelProxy level) const override {
        if (services.deliverCloudData) services.deliverCloudData();
        return std::make_shared<LevelSession>(std::move(level), services);
    }

private:
    LevelServices services;
};

}  // namespace

PlayLevelImplementationFactory::PlayLevelImplementationFactory(
    const LevelServices& services, std::shared_ptr<IPlayLevelControllersFactory> controllers)
    : sessions(std::make_shared<LevelSessionFactory>(services)),
      controllers(std::move(controllers)),
      streakBonus(services.streakBonus) {
    if (!services.analytics) return;
    services.analytics->RegisterDecorator<BasicMissionEvent>([listener = aimingListener](BasicMissionEvent& event) {
        event.levelSecondsAimed = static_cast<int>(listener->GetTotalAimingTime());
    });
}

std::shared_ptr<IPlayLevelImplementation> PlayLevelImplementationFactory::CreatePlayLevelImplementor() {
    return std::make_shared<PlayLevelImplementation>(sessions, controllers, current, aimingListener, chosenBoosters,
                                                     streakBonus);
}
