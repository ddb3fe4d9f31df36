#pragma once

#include <string>
#include <vector>

#include "ui/UILabel.h"

// A text whose parts look different: "You lose <red>one life</red>." Each part becomes a label of its own; they stand
// in lines side by side, and shrink together where they would not fit.
class UIMultiLabel : public Component {
public:
    struct TagStyle {
        static void Describe(auto& type) { type.Field("tag", &TagStyle::tag).Field("fontStyle", &TagStyle::fontStyle); }
        std::string tag;
        std::shared_ptr<UIFontStyle> fontStyle;
    };

    static void Describe(Description<UIMultiLabel>& type);

    const std::string& Text() const { return text; }
    void SetText(std::string text);
    void SetTextSize(float size);
    void SetDefaultFont(std::shared_ptr<UIFont> font);
    void SetPivot(UIPivot pivot);
    void SetTagStyles(std::vector<TagStyle> styles);
    // True when the text closes a tag that wasn't open, or leaves one open. The text is shown all the same.
    bool DoesTextHaveErrors() const { return hasErrors; }

protected:
    void Created() override;
    void Enabled() override;

private:
    struct Part {
        Handle<UILabel> label;
        vec2 size{0};  // of the text, where there is room enough for it
    };
    using Line = std::vector<Part>;

    void UpdateLabels();
    Part MakeLabel(const std::string& text, const std::vector<std::string>& tags);
    void UpdateLabelPositions();

    std::string text;
    float textSize = 20;
    UIPivot pivot = UIPivot::Center;
    std::shared_ptr<UIFont> defaultFont;
    std::vector<TagStyle> tagStyles;
    bool doNotLocalize = false;

    std::vector<Line> lines;
    bool hasErrors = false;
    bool isWaiting = false;  // the object is off, and its labels are outdated until it is switched on
    Subscription sizeChanged;
};
