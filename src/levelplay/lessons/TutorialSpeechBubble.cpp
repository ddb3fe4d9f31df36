#include "levelplay/lessons/TutorialSpeechBubble.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Text.h"
#include "runtime/FiberAnimation.h"

void TutorialSpeechBubble::Describe(Description<TutorialSpeechBubble>& type) {
    type.Extends<Component>()
        .Field("message", &TutorialSpeechBubble::message)
        .Field("footer", &TutorialSpeechBubble::footer)
        .Field("tail", &TutorialSpeechBubble::tail)
        .Field("margin", &TutorialSpeechBubble::margin)
        .Property("Message", &TutorialSpeechBubble::SetMessage, &TutorialSpeechBubble::Message);
}

void TutorialSpeechBubble::SetMessage(std::string newText) {
    text = std::move(newText);
    Owner().SetActive(!text.empty());
    if (!message) return;
    message->SetText(text);
    message->SetTypingProgress(0);
}

void TutorialSpeechBubble::SetFooterVisible(bool isVisible) {
    if (footer) footer->Owner().SetActive(isVisible);
}

void TutorialSpeechBubble::FitInto(float width) {
    const float size = message->mTextHeight, room = width - 2 * margin.x;
    const float whole = message->MeasurePrint(text, size).x;
    const float lines = std::max(1.0f, std::ceil(whole / room));
    std::string broken, line;
    for (const std::string_view word : Text::Split(text, ' ')) {
        const std::string longer = line.empty() ? std::string(word) : line + " " + std::string(word);
        // A line may be a little longer than its share, so that no word is left over at the end.
        if (!line.empty() && message->MeasurePrint(longer, size).x > std::min(room, whole / lines * 1.15f)) {
            broken += line + "\n";
            line = word;
        } else {
            line = longer;
        }
    }
    broken += line;
    message->SetText(broken);
    vec2 printed = message->MeasurePrint(broken, size);
    message->Element()->SetSizeAndDoLayout(printed + vec2(4));
    const bool hasFooter = footer && footer->Owner().IsActiveSelf();
    const float below = hasFooter ? footer->mTextHeight + 2 : 0;
    printed.x = std::max(printed.x, hasFooter ? footer->MeasurePrint(footer->Text(), footer->mTextHeight).x : 0);
    printed.y += below;
    auto& element = Owner().Need<UIElement>();
    element.SetSizeAndDoLayout(printed + 2.0f * margin);
    message->Element()->SetLocalPosition({0, below / 2});
    if (hasFooter) footer->Element()->SetLocalPosition({0, -printed.y / 2 + below / 2 - 4});
    if (tail) tail->SetLocalPosition({tail->LocalPosition().x, -element.Size().y / 2, tail->LocalPosition().z});
}

void TutorialSpeechBubble::PointTailAt(float x) {
    if (!tail) return;
    const float side = Size().x / 2 - 44, way = x - Owner().Position().x;
    vec3 place = tail->LocalPosition();
    place.x = std::clamp(way, -side, side);
    tail->SetLocalPosition(place);
    tail->SetLocalScale({way < place.x ? -1 : 1, 1, 1});
}

void TutorialSpeechBubble::Nod() {
    motion.Start(FiberAnimation::Animate(0.4f, [this](float t) {
        Owner().SetLocalScale(1 + 0.07f * std::sin(std::numbers::pi_v<float> * 3 * t) * (1 - t));
    }));
}
