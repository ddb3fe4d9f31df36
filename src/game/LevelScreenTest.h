#pragma once

#include "game/TestBoots.h"
#include "game/flows/PlayLevelsFlow.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/screen/GameView.h"
#include "ui/UIViewManager.h"

// A game that begins with some level, in which others may take part.
class LevelBoot final : public Boot {
public:
    using Boot::Boot;
    int level = 1;
    LevelSteps steps;

protected:
    LevelServices GetLevelServices() const override {
        LevelServices services = Boot::GetLevelServices();
        services.steps = steps;
        return services;
    }
    std::shared_ptr<IFlow> CreateFirstFlow() const override {
        return std::make_shared<PlayLevelsFlow>(GetMainLevelServices(), level);
    }
};

// The whole game, with a level on the screen.
class LevelScreen : public RestartedGame<LevelBoot> {
protected:
    void SetUp() override { Start(1); }
    void Start(int level, LevelSteps steps = {}) {
        MakeBoot();
        boot->level = level;
        boot->steps = std::move(steps);
        boot->Start();
        view = nullptr;
        for (int i = 0; i < 600 && !view; ++i) {
            application->Frame();
            view = UIViewManager::Instance().FindView<GameView>();
        }
        Play(3);  // a lesson begins once its goal was read
    }

    void Play(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 60); ++i) application->Frame();
    }
    GoalPiece* FindGoal() const {
        for (Piece* piece : view->Board().GetAllPiecesOnBoard()) {
            if (auto* goal = dynamic_cast<GoalPiece*>(piece)) return goal;
        }
        return nullptr;
    }
    void Restart() {
        view->Session().SetState(LevelSessionState::Abandoned);
        Play(1);
        view = UIViewManager::Instance().FindView<GameView>();
    }
    static int CountObjects(std::span<const std::shared_ptr<SceneObject>> objects) {
        int count = static_cast<int>(objects.size());
        for (const auto& object : objects) count += CountObjects(object->Children());
        return count;
    }
    std::string Pose() const { return view->cannonOperator->catSkeleton->Current()->animation.name; }

    GameView* view = nullptr;
};
