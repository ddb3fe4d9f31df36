#include "ui/UISetup.h"

#include "engine/assets/Resources.h"
#include "engine/scene/SceneObject.h"

void UISetup::Describe(Description<UISetup>& type) {
    type.Extends<Asset>()
        .Field("soundButtonConfirm", &UISetup::soundButtonConfirm)
        .Field("soundButtonNormal", &UISetup::soundButtonNormal)
        .Field("soundButtonDismiss", &UISetup::soundButtonDismiss)
        .Field("purchaseSuccessful", &UISetup::purchaseSuccessful)
        .Field("itemPutIntoInventory", &UISetup::itemPutIntoInventory)
        .Field("buttonWobblyScaleIn", &UISetup::buttonWobblyScaleIn)
        .Field("buttonWobblyPress", &UISetup::buttonWobblyPress)
        .Field("defaultRewardItem", &UISetup::defaultRewardItem)
        .Field("defaultRewardUnlimitedItem", &UISetup::defaultRewardUnlimitedItem);
}

UISetup& UISetup::Get() {
    if (const auto setup = Resources::Load<UISetup>("UI/Setup")) return *setup;  // the resource store keeps it
    static UISetup none;
    return none;
}
