#pragma once

#include <string>

#include "engine/scene/SceneObject.h"
#include "runtime/Fiber.h"
#include "ui/UILabel.h"

// What the captain says. The bubble is as large as its text needs, and its tail points down to him.
class TutorialSpeechBubble final : public Component {
public:
    static void Describe(Description<TutorialSpeechBubble>& type);

    // The text that the captain says. SetMessage writes a new one letter by letter, or hides the bubble if it is empty.
    const std::string& Message() const { return text; }
    void SetMessage(std::string newText);
    // A line below the text that says how to go on.
    void SetFooterVisible(bool isVisible);

    // Breaks the text into lines of about the same length, none longer than the width.
    void FitInto(float width);
    vec2 Size() const { return Owner().Need<UIElement>().Size(); }
    void PointTailAt(float x);  // in the world
    void SetTailVisible(bool isVisible) { tail->SetActive(isVisible); }
    void Nod();  // lets the bubble nod, to repeat what it says

protected:
    void Update() override { motion.Step(); }

private:
    std::string BreakLines(float width) const;

    Handle<UILabel> message, footer;
    Handle<SceneObject> tail;
    vec2 margin{30, 20};
    std::string text;
    Fiber motion{*this};
};
