// Components beside a widget that rework its mesh after each fill. A mere change of the widget's colour calls only
// those that give colours themselves.
#pragma once

#include "ui/UIWidget.h"

// A drop shadow, and an outline of eight copies, below the widget.
class UIShadowModifier final : public UIWidgetModifier {
public:
    static void Describe(Description<UIShadowModifier>& type);
    void Modify(MeshData& data) override;
    bool GivesColors() const override { return true; }

    vec2 shadow{6, 6};  // to the right and down
    float stroke = 6;
    Color strokeColor = Color::black, shadowColor{0, 0, 0, 0.5f};
};

// Cuts the widget off: what is left grows from the left and from the bottom.
class UIFillModifier final : public UIWidgetModifier {
public:
    static void Describe(Description<UIFillModifier>& type);
    void Modify(MeshData& data) override;

    float fillAmount = 1, fillAmountVertical = 1;
};

// Bends the widget upwards like a bridge.
class UICurveModifier final : public UIWidgetModifier {
public:
    static void Describe(Description<UICurveModifier>& type);
    void Modify(MeshData& data) override;

    float height = 0;
    float width = 0;  // of the bridge; 0: that of the widget
};

// Fades the widget out from the left.
class UIDissolveModifier final : public UIWidgetModifier {
public:
    static void Describe(Description<UIDissolveModifier>& type);
    void Modify(MeshData& data) override;
    bool GivesColors() const override { return true; }

    float progress = 0;
    float dissolveWidth = 0.1f;  // of the soft edge
};

// Narrows the widget downwards.
class UITaperModifier final : public UIWidgetModifier {
public:
    static void Describe(Description<UITaperModifier>& type);
    void Modify(MeshData& data) override;

    float height = 0;  // 1: to a point
};

// Two colours in place of the widget's own; they fade with it.
class UIGradient final : public UIWidgetModifier {
public:
    enum class GradientDirection : int { Vertical = 0, Horizontal = 1 };

    static void Describe(Description<UIGradient>& type);
    void Modify(MeshData& data) override;
    bool GivesColors() const override { return true; }

    Color color1 = Color::white, color2 = Color::white;  // above and below, or left and right
    GradientDirection direction = GradientDirection::Vertical;
};

// Stretches a part of the picture over the whole widget.
class UITextureCoordRectangle final : public UIWidgetModifier {
public:
    static void Describe(Description<UITextureCoordRectangle>& type);
    void Modify(MeshData& data) override;

    vec2 startCoord{0}, endCoord{1};  // as shares of the picture that was filled
};
