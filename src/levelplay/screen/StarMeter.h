#pragma once

#include <memory>
#include <vector>

#include "base/Curve.h"
#include "levelplay/session/LevelSession.h"
#include "runtime/Fiber.h"
#include "ui/UISprite.h"

// The bar that fills towards the three stars of a level. A star pops up when its points are reached, and stays.
class StarMeter : public Component {
public:
    static void Describe(Description<StarMeter>& type);
    void Initialize(LevelSession& session);

    Handle<UIElement> m_BarFill;  // grows from its left edge
    float m_BarFill1Star = 0.22f, m_BarFill2Stars = 0.59f, m_BarFill3Stars = 1;
    std::vector<Handle<UISprite>> m_StarSprites;
    Curve m_StarPopCurve;

protected:
    void Update() override;

private:
    float FillOf(int points, int& stars) const;
    void SetFill(float amount);

    LevelSession* session = nullptr;
    std::vector<std::unique_ptr<Fiber>> starPopFibers;
    int currentNumStars = 0;
    float shownFill = 0;
    Rect fullBar;
};
