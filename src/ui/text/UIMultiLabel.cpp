#include "ui/text/UIMultiLabel.h"

#include <algorithm>

#include "engine/scene/NeedsComponent.h"
#include "ui/UIViewManager.h"

void UIMultiLabel::Describe(Description<UIMultiLabel>& type) {
    type.Extends<Component>()
        .Field("text", &UIMultiLabel::text)
        .Field("textSize", &UIMultiLabel::textSize)
        .Field("pivot", &UIMultiLabel::pivot)
        .Field("defaultFont", &UIMultiLabel::defaultFont)
        .Field("tagStyles", &UIMultiLabel::tagStyles)
        .Field("doNotLocalize", &UIMultiLabel::doNotLocalize)
        .With(NeedsComponent{&TypeOf<UIElement>()});
}

void UIMultiLabel::Created() {
    if (!doNotLocalize) text = UIViewManager::Localize(text);
    sizeChanged = Get<UIElement>()->sizeHasChanged.Subscribe([this] { UpdateLabelPositions(); });
    UpdateLabels();
}

void UIMultiLabel::Enabled() {
    if (isWaiting) UpdateLabels();
}

void UIMultiLabel::SetText(std::string newText) {
    text = std::move(newText);
    UpdateLabels();
}

void UIMultiLabel::SetTextSize(float size) {
    textSize = size;
    UpdateLabels();
}

void UIMultiLabel::SetDefaultFont(std::shared_ptr<UIFont> font) {
    defaultFont = std::move(font);
    UpdateLabels();
}

void UIMultiLabel::SetPivot(UIPivot newPivot) {
    pivot = newPivot;
    UpdateLabelPositions();
}

void UIMultiLabel::SetTagStyles(std::vector<TagStyle> styles) {
    tagStyles = std::move(styles);
    UpdateLabels();
}

namespace {

// The length of "<word>" or "</word>" at the start of a text; 0 when there is none.
std::size_t TagLength(std::string_view text) {
    const std::size_t start = text.starts_with("</") ? 2 : 1, end = text.find('>');
    if (!text.starts_with('<') || end == std::string_view::npos || end == start) return 0;
    const auto isOfWord = [](unsigned char letter) { return std::isalnum(letter) || letter == '_' || letter >= 0x80; };
    return std::ranges::all_of(text.substr(start, end - start), isOfWord) ? end + 1 : 0;
}

}  // namespace

void UIMultiLabel::UpdateLabels() {
    isWaiting = !Owner().IsActive();
    if (isWaiting) return;
    for (const Line& line : lines) {
        for (const Part& part : line) {
            if (!part.label) continue;
            part.label->Owner().SetActive(false);
            part.label->Owner().Destroy();
        }
    }
    lines.assign(1, {});
    hasErrors = false;

    std::vector<std::string> open;
    std::string plain;
    const auto finishPart = [&] {
        if (!plain.empty()) lines.back().push_back(MakeLabel(std::exchange(plain, {}), open));
    };
    for (std::string_view rest = text; !rest.empty();) {
        const std::size_t tag = TagLength(rest);
        if (tag == 0 && rest[0] != '\n') {
            plain += rest[0];
            rest.remove_prefix(1);
            continue;
        }
        finishPart();
        if (tag == 0) {
            lines.emplace_back();
        } else if (rest[1] != '/') {
            open.emplace_back(rest.substr(1, tag - 2));
        } else {
            const auto closed = std::ranges::find(open.rbegin(), open.rend(), rest.substr(2, tag - 3));
            if (closed == open.rend())
                hasErrors = true;
            else
                open.erase(std::next(closed).base());
        }
        rest.remove_prefix(std::max<std::size_t>(tag, 1));
    }
    finishPart();
    hasErrors = hasErrors || !open.empty();
    UpdateLabelPositions();
}

UIMultiLabel::Part UIMultiLabel::MakeLabel(const std::string& partText, const std::vector<std::string>& tags) {
    SceneObject& object = SceneObject::Create(partText, &Owner());
    object.SetActive(false);
    object.SetLayer(Owner().Layer());
    object.Add<UIElement>();
    auto& label = object.Add<UILabel>();
    label.mDontLocalize = true;
    label.mTextHeight = textSize;
    label.SetPivot(UIPivot::BottomLeft);
    if (defaultFont) label.SetFont(defaultFont);
    label.SetText(partText);
    object.SetActive(true);
    for (const std::string& tag : tags) {  // the innermost tag wins
        const auto style = std::ranges::find(tagStyles, tag, &TagStyle::tag);
        if (style != tagStyles.end() && style->fontStyle) label.SetFontStyle(style->fontStyle);
    }
    // The printed size leaves out spaces at the end, but the next part has to stand behind them. So a full stop is
    // measured with the text.
    const vec2 withStop = label.MeasurePrint(partText + ".", textSize);
    return {&label, {withStop.x - label.MeasurePrint(".", textSize).x, withStop.y}};
}

void UIMultiLabel::UpdateLabelPositions() {
    struct Extent {
        float width = 0, height = 0;
    };
    std::vector<Extent> extents;
    vec2 all(0);
    for (const Line& line : lines) {
        Extent& extent = extents.emplace_back();
        for (const Part& part : line) extent = {extent.width + part.size.x, std::max(extent.height, part.size.y)};
        all = {std::max(all.x, extent.width), all.y + extent.height};
    }
    const vec2 area = Get<UIElement>()->Size();
    const float scale = std::min({1.0f, all.x > 0 ? area.x / all.x : 1, all.y > 0 ? area.y / all.y : 1});
    const float column = static_cast<float>(static_cast<int>(pivot) % 3) / 2,
                row = static_cast<float>(static_cast<int>(pivot) / 3) / 2;
    float y = area.y / 2 - (area.y - all.y * scale) * row;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        float x = -area.x / 2 + (area.x - extents[i].width * scale) * column;
        y -= extents[i].height * scale;
        for (const Part& part : lines[i]) {
            if (!part.label) continue;
            const vec2 size = part.size * scale;
            UIElement& element = *part.label->Element();
            element.SetSize(size);
            element.SetLocalPosition(vec2(x, y) + size / 2.0f);
            x += size.x;
        }
    }
}
