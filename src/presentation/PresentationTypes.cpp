#include "presentation/PresentationTypes.h"

#include "base/TypeRegistry.h"
#include "presentation/BuildNumberView.h"
#include "presentation/ButtonArea.h"
#include "presentation/CommonCurves.h"
#include "presentation/MultiTrack.h"
#include "presentation/ParticleEffects.h"
#include "presentation/SingingBand.h"
#include "presentation/SkeletalComponents.h"
#include "presentation/SmallAnimations.h"
#include "presentation/SoundDatabase.h"
#include "presentation/ViewTutorials.h"
#include "presentation/effects/NotesMesh.h"
#include "presentation/sound/AudioButton.h"
#include "presentation/tutorials/TutorialElements.h"
#include "ui/ClientCheats.h"
#include "ui/UiTypes.h"

void RegisterPresentationTypes() {
    RegisterUiTypes();
    TypeRegistry::Add(
        MakeTypeModule<SoundDatabase, SoundReference, SoundButton, MusicButton, MultiTrack, MultiTrackDatabase,
                       SkeletalColorizer, SkeletalColorPulsator, SkeletonColorer, SkeletalSetTime,                 //
                       SkeletonAnimationDelay, SkeletalEntrance, SkeletalTimelineAnimation, SkeletalPivotEnabler,  //
                       ParticleSystemSkeletonEventTrigger, ExposeSkeletonForInstantiator,                          //
                       ExposeSkeletalAnimationForInstantiator, ExposeSkeletalSkinForInstantiator,                  //
                       ParticleEffect, ParticleTrailEffect, EffectSpawner, NotesMesh, AnimatingNotesMesh,
                       NoteHitEffect,  //
                       CommonCurves, BounceAnimation, WaterBobbing, StepAsideWhileHeld, ScalePulsator,
                       ColorPulsator,  //
                       RotationAnimation, StepRotator, MovementAnimation, DizzyStars>("presentation"));
    TypeRegistry::Add(
        MakeTypeModule<ButtonAreaButton, ButtonAreaExternallyConfiguredPriority, ButtonArea, ButtonAreaAnimator>(
            "places for buttons"));
    TypeRegistry::Add(
        MakeTypeModule<TutorialDefinition, TutorialsDatabase, TutorialPersistableState, TutorialCompleteStepOnAnyPress,
                       TutorialCompleteStepOnElement, TutorialCompleteStepOnTimeout, TutorialElementHighlight,
                       TutorialElementFollower, TutorialElementLayerChanger, TutorialElementScroller,
                       TutorialElementKeywordReplacer, TutorialGuide, TutorialFinger, TutorialSpeechBubble>("tours"));
    TypeRegistry::Add(MakeTypeModule<SingerDatabase, SingingBand, SingingCharacter>("band"));
    TypeRegistry::Add(MakeTypeModule<ShowViewCheatButton, ShowIfCheatsEnabled, BuildNumberView>("for developers"));
}
