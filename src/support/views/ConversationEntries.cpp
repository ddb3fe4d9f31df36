#include "support/views/ConversationEntries.h"

#include <algorithm>

#include "base/Text.h"
#include "platform/L.h"
#include "runtime/DateHelper.h"

namespace UserSupport {

namespace {

// The room for the face of the staff, and for a bubble's own tail.
constexpr float faceWidth = 72, tailWidth = 19, tailHeight = 22;
constexpr float farMargin = 56;  // the space on the other side, which shows who has written
constexpr float dateHeight = 30;

void Place(const Handle<UIElement>& element, Rect rect) {
    element->SetSizeAndDoLayout({rect.width, rect.height});
    element->SetLocalPosition(rect.Center());
}

}  // namespace

std::string GetAge(const Message& message) {
    const auto written = message.CreatedAt();
    if (!written) return {};
    const std::string age = DateHelper::GetPrettyDate(*written);
    const auto digits = std::min(age.find_first_not_of("0123456789"), age.size());
    if (digits == 0 || age.starts_with("1 ")) return L::Get(age);
    return Text::Fill(L::Get("{0}" + age.substr(digits)), {age.substr(0, digits)});
}

// ---- A letter

void MessageRenderer::Describe(Description<MessageRenderer>& type) {
    type.Extends<Component>()
        .Field("isPlayers", &MessageRenderer::isPlayers)
        .Field("paper", &MessageRenderer::paper)
        .Field("face", &MessageRenderer::face)
        .Field("translateButton", &MessageRenderer::translation)
        .Field("messageLabel", &MessageRenderer::text)
        .Field("dateLabel", &MessageRenderer::date)
        .Message("ToggleClicked", &MessageRenderer::ToggleClicked);
}

void MessageRenderer::Render(const std::string& written, const std::string& age, float width) {
    constexpr vec2 padding(22, 14);
    constexpr float fold = 10;  // the lower edge is thicker
    constexpr float switchHeight = 46;
    const bool hasSwitch = translation && translationIsOn;
    const float start = isPlayers ? farMargin : faceWidth, end = width - (isPlayers ? tailWidth : farMargin);

    // The bubble is as wide as its longest line, up to a limit at which lines wrap.
    const float widest = end - start - 2 * padding.x;
    const float needed = std::min(widest, text->MeasurePrint(written, text->mTextHeight).x + 2);
    text->SetSize({needed, text->mTextHeight});
    text->SetText(written);
    text->UpdateGeometry();
    const vec2 textSize = text->Size();
    const vec2 bubble(std::max(textSize.x, hasSwitch ? 176.0f : 30.0f) + 2 * padding.x,
                      textSize.y + 2 * padding.y + fold + (hasSwitch ? switchHeight : 0));

    const float dateSpace = age.empty() ? 0 : dateHeight, height = bubble.y + std::max(tailHeight, dateSpace);
    Owner().Need<UIElement>().SetSize({width, height});
    const float left = (isPlayers ? end - bubble.x : start) - width / 2, top = height / 2;
    Place(paper, {left - (isPlayers ? 0 : tailWidth), top - bubble.y - tailHeight, bubble.x + tailWidth + 2,
                  bubble.y + tailHeight});
    Place(text->Element(), {left + padding.x, top - padding.y - textSize.y, textSize.x, textSize.y});
    if (face) face->SetLocalPosition({faceWidth / 2 - 2 - width / 2, top - bubble.y + 12});
    if (translation) {
        translation->Owner().SetActive(hasSwitch);
        translation->Owner().Need<UISprite>().SetSpriteName(translationIsOn.value_or(false) ? "chip-on" : "chip-off");
        translation->Owner().GetInTree<UILabel>(true)->SetText(
            L::Get(translationIsOn.value_or(false) ? "Translated" : "Original"));
        translation->SetLocalPosition({left + padding.x + translation->Size().x / 2, top - bubble.y + fold + 28});
    }
    date->SetText(age);
    const float dateWidth = date->Size().x, side = 28;
    date->Element()->SetLocalPosition({isPlayers ? left + bubble.x - side - dateWidth / 2 : left + side + dateWidth / 2,
                                       top - bubble.y - dateHeight / 2 - 2});
}

// ---- A picture

void ImageMessageRenderer::Describe(Description<ImageMessageRenderer>& type) {
    type.Extends<Component>()
        .Field("frame", &ImageMessageRenderer::frame)
        .Field("imageQuad", &ImageMessageRenderer::imageQuad)
        .Field("loadingIndicator", &ImageMessageRenderer::loadingIndicator)
        .Field("dateLabel", &ImageMessageRenderer::date)
        .Message("ImageClicked", &ImageMessageRenderer::ImageClicked);
}

// The frame takes the proportions of the picture, and stays at its side of the list.
void ImageMessageRenderer::SetTexture(std::shared_ptr<Texture> picture) {
    constexpr float border = 9, fold = 5;
    const vec2 outer = frame->Size(), inner = outer - vec2(2 * border, 2 * border + fold);
    const vec2 size(picture->Width(), picture->Height());
    const vec2 fitted = glm::max(size * std::min(inner.x / size.x, inner.y / size.y), vec2(24));
    const float side = frame->Owner().LocalPosition().x < 0 ? -1 : 1;
    const vec2 center = frame->Element()->LocalPosition() +
                        (outer - fitted - vec2(2 * border, 2 * border + fold)) * vec2(side, 1) / 2.0f;
    frame->Element()->SetSizeAndDoLayout(fitted + vec2(2 * border, 2 * border + fold));
    frame->Element()->SetLocalPosition(center);
    imageQuad->SetTexture(std::move(picture));
    imageQuad->Owner().SetActive(true);
    loadingIndicator->SetActive(false);
}

// ---- A card

void AttachmentCard::Describe(Description<AttachmentCard>& type) {
    type.Extends<Component>()
        .Field("background", &AttachmentCard::background)
        .Field("icon", &AttachmentCard::icon)
        .Field("plate", &AttachmentCard::plate)
        .Field("picture", &AttachmentCard::picture)
        .Field("title", &AttachmentCard::title)
        .Field("explanation", &AttachmentCard::explanation)
        .Field("sign", &AttachmentCard::sign)
        .Field("signBackground", &AttachmentCard::signBackground)
        .Message("Clicked", &AttachmentCard::Clicked);
}

void AttachmentCard::Render(const Look& look) {
    background->SetSpriteName(look.background);
    icon->Owner().SetActive(look.picture.empty());
    if (look.picture.empty()) icon->SetSpriteName(look.icon);
    plate->Owner().SetActive(!look.plate.empty());
    if (!look.plate.empty()) {
        plate->SetSpriteName(look.plate);
        icon->SetSize(icon->Size() * 0.62f);
    }
    picture->Owner().SetActive(!look.picture.empty());
    if (!look.picture.empty()) picture->SetTextureResource(look.picture);
    title->SetText(look.title);
    explanation->SetText(look.explanation);
    signBackground->SetSpriteName(look.signBackground);
    sign->SetSpriteName(look.sign);
}

}  // namespace UserSupport
