#pragma once

#include "liveops/offers/HotStreakManager.h"
#include "ui/UIView.h"

// A streak without a game around it.
struct PretendHotStreak final : IHotStreak {
    HotStreakStanding standing;

    bool IsHotStreakActive() const override { return true; }
    int SecondsLeft() const override { return 93600; }
    int Progress() const override { return standing.wins; }
    int MaxWins() const override { return standing.MaxWins(); }
    std::vector<ItemAmount> CurrentTierBonus() const override { return standing.CurrentTierBonus(); }
};

// Wins and loses levels, and shows what comes of it: `./play --show Gallery/HotStreak`.
class HotStreakGallery final : public UIView {
public:
    static void Describe(Description<HotStreakGallery>& type);

private:
    void Win();
    void Lose();
};

// Finds fortune cookies, and goes to the machine that takes them: `./play --show Gallery/BonusDrop`.
class BonusDropGallery final : public UIView {
public:
    static void Describe(Description<BonusDropGallery>& type);

private:
    void Find();
    void ShowMachine();
};

// Buys thirty days of presents, and lets them pass: `./play --show Gallery/Vip`.
class VipGallery final : public UIView {
public:
    static void Describe(Description<VipGallery>& type);

private:
    void ShowProgram();
    void PassDay();
    void ShowUnlocked();
    void ShowLocked();
};
