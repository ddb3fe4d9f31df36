#include "levelplay/cannon/PowerTypes.h"

#include "base/TypeRegistry.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/cannon/PowerPieces.h"
#include "levelplay/effects/Butterflies.h"
#include "levelplay/effects/FinalPowerHitEffect.h"
#include "levelplay/effects/PowerEffects.h"
#include "levelplay/screen/powers/PowerArea.h"
#include "levelplay/screen/powers/PowerVisualSettings.h"

void RegisterPowerTypes() {
    RegisterPieces<FirePiece, PowerPieceVertical, PowerPieceHorizontal, PowerPieceTriple, ComboPowerPiece>(
        "power pieces");
    TypeRegistry::Add(MakeTypeModule<ComboPowerLook,  //
                                     ButterflyParticle, ButterflyParticlePool, ButterflyParticleSwarm,
                                     ButterflyPopEffect, LadyBirdVerticalEffect, WindUpMouseEffect, ShockWaveEffect,
                                     CatPowerReadyEffect, FinalPowerHitEffect,  //
                                     PowerArea, PowerSlot, PowerCat, PowerVisualSettings>("powers"));
}
