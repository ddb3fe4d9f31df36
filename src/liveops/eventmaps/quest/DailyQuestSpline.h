#pragma once

#include "runtime/Spline2.h"
#include "ui/UISprite.h"

// The ribbon on which the days lie: its picture is repeated along a smooth way through all elements directly below it.
class DailyQuestSpline final : public UISprite {
public:
    static void Describe(Description<DailyQuestSpline>& type);

protected:
    void OnFill(MeshData& data) override;

private:
    vec2 shadowOffset{0};
    Color shadowColor = Color::clear;
};
