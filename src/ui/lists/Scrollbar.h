#pragma once

#include "runtime/Fiber.h"
#include "ui/UIListPanels.h"

// What a finger holds to scroll a list by its bar.
class ScrollThumb final : public Component {
public:
    static void Describe(Description<ScrollThumb>& type);
    Event<> onBarPress, onBarRelease;

private:
    void OnPress() { onBarPress.Raise(); }
    void OnReleaseAtPos() { onBarRelease.Raise(); }
};

// Shows how far a list is scrolled, by a thumb that moves along the bar; and scrolls it when the thumb is dragged.
class Scrollbar final : public Component {
public:
    static void Describe(Description<Scrollbar>& type);
    bool IsThumbPressed() const { return !scrollFiber->IsTerminated(); }

    Handle<ScrollThumb> scrollThumb;
    Handle<UIListPanelBase> listPanel;
    // The range of scroll progress that the thumb shows: 0 is the end of the list, 1 its top.
    float minScrollbarProgress = 0, maxScrollbarProgress = 1;
    bool fitsContent = false;  // whether this range follows the length of the list

protected:
    void Started() override;
    void Disabled() override { scrollFiber->Terminate(); }
    void Update() override;

private:
    void FitContent();
    float ToBar(float progress) const;
    float FromBar(float place) const;
    void PlaceThumb(float y);
    Routine FollowThumb();

    std::shared_ptr<Fiber> scrollFiber = std::make_shared<Fiber>();
    Subscription pressed, released;
};
