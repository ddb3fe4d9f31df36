// What the list of a conversation consists of. Each entry is as wide as the list, and as high as what it shows.
#pragma once

#include "support/Conversations.h"
#include "ui/UILabel.h"
#include "ui/UIQuads.h"
#include "ui/UISprite.h"

namespace UserSupport {

// A letter in its bubble, with its age, and a switch where there is a translation. The staff's stands at the left.
class MessageRenderer final : public Component {
public:
    static void Describe(Description<MessageRenderer>& type);

    void Render(const std::string& text, const std::string& age, float width);
    void ShowTranslationSwitch(bool isTranslated) { translationIsOn = isTranslated; }

    Event<bool> Toggled;  // whether the player wants the translation

private:
    void ToggleClicked() { Toggled.Raise(!*translationIsOn); }

    bool isPlayers = false;
    Handle<UIElement> paper, face, translation;  // a player's letter has no face, and no translation
    Handle<UILabel> text, date;
    std::optional<bool> translationIsOn;
};

// A picture that the player has sent or received.
class ImageMessageRenderer final : public Component {
public:
    static void Describe(Description<ImageMessageRenderer>& type);

    void Render(const std::string& age) { date->SetText(age); }
    void SetTexture(std::shared_ptr<Texture> picture);  // shows the picture; before that a wheel turns

    Event<> Selected;

private:
    void ImageClicked() { Selected.Raise(); }

    Handle<UISprite> frame;
    Handle<UITextureQuad> imageQuad;
    Handle<SceneObject> loadingIndicator;
    Handle<UILabel> date;
};

// Something that the staff has put into the letter: a present, a saved game, a document or a film.
class AttachmentCard final : public Component {
public:
    struct Look {
        std::string background, icon, title, explanation;
        std::string sign, signBackground;  // shows what a tap does, or what has become of the attachment
        std::string plate;                 // behind the icon; empty: none
        std::string picture;               // shown in place of the icon
    };
    static void Describe(Description<AttachmentCard>& type);

    void Render(const Look& look);

    Event<> Selected;

private:
    void Clicked() { Selected.Raise(); }

    Handle<UISprite> background, icon, plate, sign, signBackground;
    Handle<UIResourceQuad> picture;
    Handle<UILabel> title, explanation;
};

// "3 hours ago" in the player's language; empty when that is unknown, or too long ago to count.
std::string GetAge(const Message& message);

}  // namespace UserSupport
