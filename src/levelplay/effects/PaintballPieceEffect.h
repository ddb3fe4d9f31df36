#pragma once

#include "levelplay/screen/LevelEffects.h"

// What a rainbow does to a bubble: a splash of paint covers it, stays a moment, and bursts. The bubble goes once it is
// covered.
class PaintballPieceEffect final : public SpriteBurst {
public:
    static void Describe(Description<PaintballPieceEffect>& type);

    bool IntroDone() const { return introComplete; }
    void Reset() { introComplete = false; }

    Handle<UISprite> splat;  // takes one of the colours
    Curve splatScale;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;
    void EffectEnded() override { introComplete = true; }

private:
    bool introComplete = false;
};
