// What the template of a step is made of. Its root says with one component when the step is done; the others show what
// it is about. They find their object by its path below the step's view: "Safe/Frame/Title". Modules can add parts of
// their own, or values that are known only at run time: an extension is a component on the same object.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "presentation/TutorialFinger.h"
#include "presentation/TutorialSpeechBubble.h"
#include "runtime/Routine.h"
#include "ui/Instantiator.h"
#include "ui/MaskOverlay.h"
#include "ui/UIButton.h"
#include "ui/UIView.h"

// Where a step is shown: over its view, in the light that is left.
struct TutorialStage {
    Handle<UIView> stepView, overlay;  // the content lies in the second one
    std::shared_ptr<MaskOverlay> darkness;

    SceneObject* Find(const std::string& elementPath) const;  // null for an empty path
    bool IsCovered() const;                                   // whether a dialog has opened above the step
    // Waits for a press anywhere and takes it, so that it doesn't reach a button. A dialog above the step can be used
    // meanwhile.
    static Routine WaitForAnyInput(TutorialStage stage);
};

// ---- What components of a step may be

class ITutorialCompleteStep {
public:
    virtual ~ITutorialCompleteStep() = default;
    virtual Routine WaitForCompleteStepCondition(TutorialStage stage) = 0;
};
class ITutorialSetupElement {
public:
    virtual ~ITutorialSetupElement() = default;
    virtual void SetupElement(const TutorialStage& stage) = 0;
};
class ITutorialTeardownElement {
public:
    virtual ~ITutorialTeardownElement() = default;
    virtual void Teardown() = 0;
};
// A component of this kind is filled by the provider with its name before the step is set up.
class ITutorialDataProviderElement {
public:
    virtual ~ITutorialDataProviderElement() = default;
    virtual std::string GetID() const = 0;
};

// ---- When a step is done

class TutorialCompleteStepOnAnyPress final : public Component, public ITutorialCompleteStep {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }
    Routine WaitForCompleteStepCondition(TutorialStage stage) override {
        return TutorialStage::WaitForAnyInput(std::move(stage));
    }
};

// The step is done when a certain button of the view is clicked, which then does its usual work. All other buttons are
// off. If there is no such button, or it has been destroyed, any press will do.
class TutorialCompleteStepOnElement final : public Component,
                                            public ITutorialCompleteStep,
                                            public ITutorialSetupElement,
                                            public ITutorialTeardownElement {
public:
    static void Describe(Description<TutorialCompleteStepOnElement>& type);
    void SetupElement(const TutorialStage& stage) override;
    Routine WaitForCompleteStepCondition(TutorialStage stage) override;
    void Teardown() override { clicks.clear(); }

private:
    bool CanBeClicked() const;

    std::string triggerStepCompleteViewElementPath;
    std::vector<Handle<UIButton>> uiButtons;
    std::vector<Subscription> clicks;
    bool buttonClicked = false;
};

class TutorialCompleteStepOnTimeout final : public Component, public ITutorialCompleteStep {
public:
    class IExtension {
    public:
        virtual ~IExtension() = default;
        virtual float GetWaitTime() const = 0;
    };
    static void Describe(Description<TutorialCompleteStepOnTimeout>& type);
    Routine WaitForCompleteStepCondition(TutorialStage stage) override;

private:
    float waitTime = 3;
};

// ---- What a step shows

enum class HighlightShape : int { Square = 0, Oval = 1 };

// A hole in the dark, over an element of the view, and as large. Without one it lies where its own element does.
class TutorialElementHighlight final : public Component, public ITutorialSetupElement {
public:
    static void Describe(Description<TutorialElementHighlight>& type);
    void SetupElement(const TutorialStage& stage) override;
    Rect Hole() const;  // in the world

protected:
    void LateUpdate() override;

private:
    void Place();

    std::string elementPathToHighlight;
    HighlightShape highlightShape = HighlightShape::Square;
    bool freezePosition = false;  // stays where the element was
    vec2 padding{0};              // on each side
    Handle<UIElement> foundElementToHighlight;
    MaskOverlay::Cutout cutout;
    Rect shown;
};

// Goes where an object of the view goes.
class TutorialElementFollower final : public Component, public ITutorialSetupElement {
public:
    static void Describe(Description<TutorialElementFollower>& type);
    void SetupElement(const TutorialStage& stage) override;

protected:
    void LateUpdate() override;

private:
    std::string followTutorialViewElementPath;
    Handle<SceneObject> transformToFollow;
};

// Lifts an object of the view, with everything below it, above the dark. It is put back when the step ends.
class TutorialElementLayerChanger final : public Component,
                                          public ITutorialSetupElement,
                                          public ITutorialTeardownElement {
public:
    static void Describe(Description<TutorialElementLayerChanger>& type);
    void SetupElement(const TutorialStage& stage) override;
    void Teardown() override;

protected:
    void Disabled() override { Teardown(); }

private:
    std::string elementPathToChangeLayer;
    Handle<SceneObject> foundElementToChangeLayer;
    int originalLayer = 0;
};

struct TutorialScrollData {
    int indexToScroll = 0;
    float scrollDuration = 0.5f, delayAfterScroll = 0;
    Curve animationCurve;
    static void Describe(Description<TutorialScrollData>& type);
};

// Shows the player parts of a list. The end of the step doesn't stop it.
class TutorialElementScroller final : public Component, public ITutorialSetupElement {
public:
    class IExtension : public ITutorialDataProviderElement {
    public:
        virtual std::vector<TutorialScrollData> GetScrollDefinition() const = 0;
    };
    static void Describe(Description<TutorialElementScroller>& type);
    void SetupElement(const TutorialStage& stage) override;

private:
    float delayBeforeStart = 0;
    std::vector<TutorialScrollData> scrollDefinitions;
    std::string scrollTutorialViewElementPath;
};

// Replaces keywords such as "{lives}" in a label by values. In the captain's words, the keywords of all extensions in
// the step are replaced.
class TutorialElementKeywordReplacer final : public Component, public ITutorialSetupElement {
public:
    class IExtension : public ITutorialDataProviderElement {
    public:
        virtual std::map<std::string, std::string> GetKeywordReplacements() const = 0;
        std::string Fill(std::string text) const;
    };
    static void Describe(Description<TutorialElementKeywordReplacer>& type);
    void SetupElement(const TutorialStage& stage) override;

private:
    Handle<UILabel> label;
};

// The captain on his cloud, who says a sentence where he hides nothing of what the step's holes show, and a paw that
// points at the first of them.
class TutorialGuide final : public UIViewAnimator, public ITutorialSetupElement {
public:
    static void Describe(Description<TutorialGuide>& type);
    void SetupElement(const TutorialStage& stage) override;
    Routine AnimateIn() override;
    Routine AnimateOut() override;

protected:
    void LateUpdate() override;

private:
    void Arrange();
    std::vector<Rect> Holes() const;

    std::string message;
    bool pointsAtHole = true, tellsToTap = false;
    Handle<UIElement> group, room;  // the captain with his bubble, and where they may be
    Handle<UIInstantiator> bubble;
    Handle<SceneObject> captain;
    Handle<TutorialFinger> finger;
    TutorialStage stage;
    std::vector<Rect> arrangedFor;
};
