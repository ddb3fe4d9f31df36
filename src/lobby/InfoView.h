// A few pages that explain something, one after the other. A feature derives its own view from this one, and brings the
// pages in its template: `./play --show Gallery/Info` has an example.
#pragma once

#include <vector>

#include "base/Curve.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "runtime/Fiber.h"
#include "ui/UIView.h"
#include "ui/UIWidget.h"

// What lies on a page comes in piece by piece, each time the page is opened.
class InfoViewPage final : public Component {
public:
    struct Element {
        static void Describe(Description<Element>& type);
        Handle<UIWidget> widget;
        float time = 0;              // seconds after the page's delay
        Handle<SceneObject> goesTo;  // where it moves meanwhile; may be missing
        vec3 place{0};               // where it began
    };
    static void Describe(Description<InfoViewPage>& type);

    Routine StartAnimation();

protected:
    void Started() override;
    void Destroyed() override { fiber->Terminate(); }

private:
    Routine Show(Element element);

    std::vector<Element> elementsToShow;
    Handle<SkeletalAnimation> skeletonAnimation;  // its speed sets the pace; may be missing
    Curve elementsAppearAlphaCurve, elementsAppearScaleCurve, elementsAppearMoveCurve;
    float elementsTimingsMultiplier = 1, elementAnimationDuration = 0.3f, animationDelay = 0.5f;
    bool fadeScale = true, fadeAlpha = true;
    bool animateOnStart = false;  // for a page that is shown without an InfoView
    bool isInitialized = false;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

class InfoView : public UIView {
public:
    static void Describe(Description<InfoView>& type);

protected:
    void Started() override { ShowPage(0); }
    void ViewWillDisappear() override { fiber->Terminate(); }
    void Destroyed() override { fiber->Terminate(); }

private:
    void NextButtonClicked() { ShowPage(currentPageIndex + 1); }
    void PreviousButtonClicked() { ShowPage(currentPageIndex - 1); }
    void ShowPage(int index);  // nothing beyond the ends

    std::vector<Handle<InfoViewPage>> pages;
    Handle<SceneObject> previousPageButton, nextPageButton;  // may be missing
    int currentPageIndex = 0;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};
