// Small components that give widgets their look or their text from outside.
#pragma once

#include "ui/UILabel.h"
#include "ui/UIQuads.h"
#include "ui/UISprite.h"

// The first sprite here or below shows one picture while something is active, and another while it is not.
class SpriteStateHandler final : public Component {
public:
    static void Describe(Description<SpriteStateHandler>& type);
    void SetState(bool isActive);

    std::string activeState, inactiveState;  // names of sprites
    bool isInitiallyActive = false;

protected:
    void Created() override;

private:
    Handle<UISprite> sprite;
};

// Gives the label on the same object one look while something is active, and another while it is not.
class FontStyleStateHandler final : public Component {
public:
    static void Describe(Description<FontStyleStateHandler>& type);
    void SetState(bool isActive);

    std::shared_ptr<UIFontStyle> activeState, inactiveState;
    bool isInitiallyActive = false;

protected:
    void Created() override { SetState(isInitiallyActive); }
};

// Stands for a label that lies elsewhere in its template.
class LabelText final : public Component {
public:
    static void Describe(Description<LabelText>& type);
    std::string Text() const { return label ? label->Text() : std::string(); }
    void SetText(std::string text);

private:
    Handle<UILabel> label;
};

// Give a widget the tint that all screens share.
class UISpriteTinter final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

protected:
    void Enabled() override;
};

class UIResourceQuadTinter final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

protected:
    void Enabled() override;
};
