#pragma once

#include "levelplay/flow/PlayLevelImplementation.h"

// Where the view before a level says which boosters were chosen in it.
class ISelectedPregameBoosterCallbackRegister {
public:
    virtual ~ISelectedPregameBoosterCallbackRegister() = default;
    virtual void RegisterSelectedPregameBoosterCallback(BoosterCallback callback) = 0;
};

class IPlayLevelImplementationFactory {
public:
    virtual ~IPlayLevelImplementationFactory() = default;
    virtual std::shared_ptr<IPlayLevelImplementation> CreatePlayLevelImplementor() = 0;
};

// Makes everything that levels are played with. One serves the whole game: so reports know the time that the player
// aimed, and others the session that is played.
class PlayLevelImplementationFactory final : public IPlayLevelImplementationFactory,
                                             public ISelectedPregameBoosterCallbackRegister {
public:
    PlayLevelImplementationFactory(const LevelServices& services,
                                   std::shared_ptr<IPlayLevelControllersFactory> controllers);

    std::shared_ptr<IPlayLevelImplementation> CreatePlayLevelImplementor() override;
    void RegisterSelectedPregameBoosterCallback(BoosterCallback callback) override {
        chosenBoosters = std::move(callback);
    }
    std::shared_ptr<ILevelSessionGetter> SessionGetter() const { return current; }

private:
    std::shared_ptr<ILevelSessionFactory> sessions;
    std::shared_ptr<IPlayLevelControllersFactory> controllers;
    std::shared_ptr<CurrentLevelSession> current = std::make_shared<CurrentLevelSession>();
    std::shared_ptr<CannonAimingListener> aimingListener = std::make_shared<CannonAimingListener>();
    BoosterCallback chosenBoosters;
    StreakCallback streakBonus;
};
