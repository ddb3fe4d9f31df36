#pragma once

#include <memory>
#include <vector>

#include "base/Event.h"
#include "levelplay/board/Piece.h"
#include "ui/NestedEnabler.h"

class LevelSession;

enum class PowerColor : int { Yellow = 0, Red = 1, Blue = 2, Green = 3 };

// A set of powers that act together.
struct PowerCombination {
    int colors = 0;  // a bit for each PowerColor
    static const PowerCombination None, All;
    static PowerCombination Of(std::initializer_list<PowerColor> colors) {
        PowerCombination combination;
        for (const PowerColor color : colors) combination.EnableColor(color);
        return combination;
    }

    void EnableColor(PowerColor color) { colors |= 1 << static_cast<int>(color); }
    bool IsColorEnabled(PowerColor color) const { return colors & 1 << static_cast<int>(color); }
    bool operator==(const PowerCombination&) const = default;
};
inline constexpr PowerCombination PowerCombination::None{0};
inline constexpr PowerCombination PowerCombination::All{15};

// The cats of a level, one a colour. Each is charged by the bubbles of its colour that go; a full one can be let loose,
// and its power goes with the next shot. Several do so together.
class GamePowers {
public:
    static constexpr int DEFAULT_CHARGE = 20;

    class Power {
    public:
        Power(GamePowers& powers, int maxValue, MatchFlag color) : MaxValue(maxValue), Color(color), powers(powers) {}

        int Value() const { return value; }
        int MaxValue;
        float Progress() const { return static_cast<float>(value) / static_cast<float>(MaxValue); }
        bool IsCharged() const { return value >= MaxValue; }
        bool IsChargingEnabled() const { return powers.ChargingEnabled; }
        // `place` is where the piece was that charges the cat.
        void AddValue(int amount, MatchFlag color, vec3 place);
        void FillInstantly(MatchFlag color, vec3 place) { AddValue(MaxValue, color, place); }
        Event<MatchFlag, vec3> ValueChanged;

        void Activate();
        bool IsActivated = false;
        Event<> Activated;

        MatchFlag Color;

    private:
        GamePowers& powers;
        int value = 0;
    };

    void Initialize(const LevelSession& session);

    Power* operator[](MatchFlag color) const;  // null when the level has no such cat
    std::vector<Power*> AvailablePowers() const;
    std::vector<Power*> ActivatedPowers() const;
    bool AnyActive() const { return !ActivatedPowers().empty(); }
    bool IsColorActivated(MatchFlag color) const;

    void CollectPieceForCharging(const Piece& piece);
    void FillInstantly(const Piece& piece);

    // The power of the next shot.
    PieceId GetPowerPiece() const;
    PowerCombination CurrentCombination() const;
    bool UseThreewayShot() const;
    void SetOverrideCombination(PowerCombination combination) { overrideCombination = combination; }
    void ResetOverrideCombination() { overrideCombination = PowerCombination::None; }

    // Calls back all cats that were let loose. Their charges stay as they are.
    void Reset();

    NestedEnabler ChargingEnabled;  // whether the player may let them loose
    Event<Power&> PowerActivated;
    Event<> OnReset, OnAwardPointsForFull;
    void DoAwardFullBonusPoints() { OnAwardPointsForFull.Raise(); }

private:
    std::vector<std::unique_ptr<Power>> powers;
    PowerCombination overrideCombination;
};
