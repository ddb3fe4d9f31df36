#pragma once

#include "base/Curve.h"
#include "engine/assets/Asset.h"
#include "runtime/SoundDefinition.h"

class SceneObject;

// How the building blocks of the screens sound and move.
class UISetup : public Asset {
public:
    static void Describe(Description<UISetup>& type);

    // "UI/Setup"; one without sounds and curves when it is missing.
    static UISetup& Get();

    SoundDefinition soundButtonConfirm, soundButtonNormal, soundButtonDismiss;
    SoundDefinition purchaseSuccessful, itemPutIntoInventory;
    Curve buttonWobblyScaleIn, buttonWobblyPress;
    // Templates of an entry in a list of rewards, counted or unlimited for a while.
    Handle<SceneObject> defaultRewardItem, defaultRewardUnlimitedItem;
};
