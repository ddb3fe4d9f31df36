#include "presentation/TutorialSpeechBubble.h"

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

// The narrowest form that needs no more lines than the widest.
std::string TutorialSpeechBubble::BreakLines(float width) const {
    const auto breakAt = [this](float limit) {
        std::vector<std::string> lines;
        for (const std::string_view word : Text::Split(text, ' ')) {
            const std::string longer = lines.empty() ? "" : lines.back() + " " + std::string(word);
            if (!lines.empty() && message->MeasurePrint(longer, message->mTextHeight).x <= limit)
                lines.back() = longer;
            else
                lines.emplace_back(word);
        }
        return lines;
    };
    auto best = breakAt(width);
    for (float narrower = width * 0.95f; narrower > width * 0.4f; narrower *= 0.95f) {
        const auto lines = breakAt(narrower);
        if (lines.size() > best.size()) break;
        best = lines;
    }
    return fmt::format("{}", fmt::join(best, "\n"));
}

void TutorialSpeechBubble::FitInto(float width) {
    const float size = message->mTextHeight;
    const std::string broken = BreakLines(width - 2 * margin.x);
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
