// What live events ask of the game around them, so that they needn't know its rooms. Each answer comes from its owner
// at the moment of the question.
#pragma once

#include <memory>

#include "base/Errors.h"
#include "base/Event.h"
#include "levels/LevelProxy.h"
#include "ui/Dialogs.h"

class PuzzleGame {
public:
    class IPlayerState {
    public:
        virtual ~IPlayerState() = default;
        virtual int FarthestUnlockedLevelIndex() const = 0;
        virtual int FarthestUnlockedLevelHumanNumber() const = 0;
        virtual int FarthestCompletedLevelHumanNumber() const = 0;
        virtual bool IsPayingUser() const = 0;
        virtual bool IsVIP() const = 0;
        virtual int Lives() const = 0;
    };
    struct LevelFlows {
        Event<const LevelProxy&> LevelUnlocked;  // a main level was won for the first time
    };
    class IUserSettings {
    public:
        virtual ~IUserSettings() = default;
        virtual void SaveLocalAndSyncCloud() = 0;
        virtual void SaveLocal() = 0;
    };
    struct SyncPointEvents {
        Event<> OnApplicationWillEnterForeground, OnFadedToBlack;
    };

    class IPuzzleGame {
    public:
        virtual ~IPuzzleGame() = default;
        virtual const IPlayerState& PlayerState() const = 0;
        virtual IDialogViewProvider& DialogViews() = 0;
        virtual IUserSettings& UserSettings() = 0;
        LevelFlows levelFlow;
        SyncPointEvents syncPoints;
    };

    // Sets the running game. Null takes it away, after which all questions throw.
    static void Initialize(std::shared_ptr<IPuzzleGame> game) { implementor = std::move(game); }

    static const IPlayerState& PlayerState() { return Implementor().PlayerState(); }
    static IDialogViewProvider& DialogViews() { return Implementor().DialogViews(); }
    static LevelFlows& LevelFlow() { return Implementor().levelFlow; }
    static IUserSettings& UserSettings() { return Implementor().UserSettings(); }
    static SyncPointEvents& SyncPoints() { return Implementor().syncPoints; }

private:
    static IPuzzleGame& Implementor() {
        if (!implementor) Fail("no game runs that could be asked");
        return *implementor;
    }
    inline static std::shared_ptr<IPuzzleGame> implementor;
};
