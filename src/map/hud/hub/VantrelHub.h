// The maker's other games: a button beside the map shows their icons, and grows into a view of all of them.
#pragma once

#include "ads/CrossPromotion.h"
#include "base/Curve.h"
#include "ui/UILabel.h"
#include "ui/UIQuads.h"
#include "ui/UIView.h"

// The button that shows the other games. If their icons arrive after the map, it appears with the next map.
class VantrelHubMapButton final : public Component {
public:
    static void Describe(Description<VantrelHubMapButton>& type);

protected:
    void Created() override;

private:
    void ButtonClicked();

    Handle<UIElement> icons;
};

class VantrelHubGameButton final : public Component {
public:
    static void Describe(Description<VantrelHubGameButton>& type);
    void Show(std::shared_ptr<IHubGame> shown);

private:
    void ClickButton();

    Handle<UITextureQuad> icon;
    Handle<UILabel> titleLabel;
    std::shared_ptr<IHubGame> game;
};

// Shows the maker's other games: (the games, the element that the view grows out of and shrinks back into).
class VantrelHubView final : public UIView {
public:
    static void Describe(Description<VantrelHubView>& type);

    void CloseAtOnce();
    Routine AnimateIn() override { return Grow(0, 1); }
    Routine AnimateOut() override { return isClosingAtOnce ? Routine() : Grow(1, 0); }

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Routine Grow(float from, float to);

    Handle<UIElement> frame, cards;
    Curve animationCurve;
    bool isClosingAtOnce = false;
};
