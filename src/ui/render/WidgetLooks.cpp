/*
 * Small components that pass a look on to a widget: one of two sprites or font styles, a text, or
 * the project's tint. Those that find no widget to work on do nothing.
 */
#include "ui/WidgetLooks.h"

#include "ui/UIProjectSettings.h"

void SpriteStateHandler::Describe(Description<SpriteStateHandler>& type) {
    type.Extends<Component>()
        .Field("activeState", &SpriteStateHandler::activeState)
        .Field("inactiveState", &SpriteStateHandler::inactiveState)
        .Field("isInitiallyActive", &SpriteStateHandler::isInitiallyActive);
}

void SpriteStateHandler::Created() {
    // Looked up once and kept for later calls; it must come before SetState, which has no effect
    // without a sprite.
    sprite = Owner().GetInTree<UISprite>(true);
    SetState(isInitiallyActive);
}

void SpriteStateHandler::SetState(bool isActive) {
    if (sprite) sprite->SetSpriteName(isActive ? activeState : inactiveState);
}

void FontStyleStateHandler::Describe(Description<FontStyleStateHandler>& type) {
    type.Extends<Component>()
        .Field("activeState", &FontStyleStateHandler::activeState)
        .Field("inactiveState", &FontStyleStateHandler::inactiveState)
        .Field("isInitiallyActive", &FontStyleStateHandler::isInitiallyActive);
}

void FontStyleStateHandler::SetState(bool isActive) {
    if (UILabel* label = Get<UILabel>()) label->SetFontStyle(isActive ? activeState : inactiveState);
}

void LabelText::Describe(Description<LabelText>& type) {
    type.Extends<Component>()
        .Field("label", &LabelText::label)
        .Property("Text", &LabelText::SetText, &LabelText::Text)
        .Localizable();
}

// Without a label the text is dropped, not kept for later.
void LabelText::SetText(std::string text) {
    if (label) label->SetText(std::move(text));
}

namespace {

// Runs at each enabling, so it replaces a colour set before, and a changed tint in the settings
// shows the next time the component is enabled.
void Tint(UIWidget* widget) {
    const auto settings = UIProjectSettings::Get();
    if (widget && settings) widget->SetColor(settings->tintColor);
}

}  // namespace

void UISpriteTinter::Enabled() { Tint(Get<UISprite>()); }
void UIResourceQuadTinter::Enabled() { Tint(Get<UIResourceQuad>()); }
