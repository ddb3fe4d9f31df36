#include "ui/UiTypes.h"

#include "base/TypeRegistry.h"
#include "engine/EngineTypes.h"
#include "ui/AnimatedButton.h"
#include "ui/ColorQuad.h"
#include "ui/DeafAtFirst.h"
#include "ui/Dialogs.h"
#include "ui/Instantiator.h"
#include "ui/SafeArea.h"
#include "ui/TextInput.h"
#include "ui/UIButton.h"
#include "ui/UICamera.h"
#include "ui/UILabel.h"
#include "ui/UILayouts.h"
#include "ui/UIModifiers.h"
#include "ui/UIPickerPanel.h"
#include "ui/UIProgressBar.h"
#include "ui/UIProjectSettings.h"
#include "ui/UIQuads.h"
#include "ui/UISetup.h"
#include "ui/UISpriteVariants.h"
#include "ui/ViewAnimations.h"
#include "ui/ViewStackAnimation.h"
#include "ui/WidgetLooks.h"
#include "ui/ZSorter.h"
#include "ui/layout/UIFollowers.h"
#include "ui/lists/Scrollbar.h"
#include "ui/lists/UIVirtualListPanel.h"
#include "ui/text/UIMultiLabel.h"
#include "ui/unused/ToggleBySafeArea.h"

void RegisterUiTypes() {
    RegisterEngineTypes();
    TypeRegistry::Add(
        MakeTypeModule<UIProjectSettings, UISetup, UIAtlas, UIDynamicFont, UIBitmapFont, UIFontStyle,  //
                       UIView, UIElement, UISafeAreaElement, UIWindowElement, ToggleBySafeArea, UIFlowLayout,
                       UIAdvancedFlowLayout, UIGridLayout, UIVerticalLayout, UIAspectLayout, UIContentFitter,  //
                       UISprite, UIFilledSprite, UITaperedSprite, UITriangleSprite, UITiledSprite, UISpriteAnimation,
                       UILabel, UIMultiLabel,  //
                       UITextureQuad, UISlicedTextureQuad, UIResourceQuad, UIBytesQuad, UIRoundedRect,
                       ScrollingResourceQuad,  //
                       UIShadowModifier, UIFillModifier, UICurveModifier, UIDissolveModifier, UITaperModifier,
                       UIGradient, UITextureCoordRectangle,  //
                       SpriteStateHandler, FontStyleStateHandler, LabelText, UISpriteTinter,
                       UIResourceQuadTinter,                    //
                       ZSorter, ColorQuad, UICamera, UIButton,  //
                       ButtonWithTitle, ButtonToggle, ButtonWithIcon, ButtonWithBadge, ButtonWithSpinner,
                       AnimatedButton, DeafAtFirst, Instantiator, UIInstantiator, PartOfInstance, InstantiatorTraits,
                       EmbeddedPrefabs, DialogFrame, MessageBoxView, ProgressView,  //
                       ViewAnimatorCurves, ViewAnimatorSlideIn, ViewAnimatorToggleVisibility, ViewStackAnimationTrigger,
                       ViewStackDelayNextAnimateIn, ViewLayerSlideInAnimation, ViewLayerScaleAnimation>("ui"));
    TypeRegistry::Add(
        MakeTypeModule<UIScrollablePanel, UIListPanel, UIVerticalListVariableHeightItems, UIGridPanel, UIPickerPanel,
                       UIVirtualListPanel, Scrollbar, ScrollThumb, UIProgressBar, UISizeModifier,
                       UICameraWidgetFollower, UIElementTransformFollower, KeyboardHandler, TextCursor, InputField,
                       InputFieldsForm, InputValidator, InputDefaultOrEmptyValidator, InputEmailValidator,
                       InputSanitizer, InputEmojiSanitizer>("ui lists and texts"));
}
