#pragma once

#include <string>
#include <vector>

#include "engine/scene/BoxCollider.h"
#include "ui/UISprite.h"

// One thing that differs. Its sprite lies over the picture, and a tap near enough finds it.
class FindTheDifferenceItem final : public Component {
public:
    static void Describe(Description<FindTheDifferenceItem>& type);

    vec2 Middle() const { return vec2(Owner().LocalPosition()) + middle; }  // in the picture
    float Radius() const { return radius; }
    bool HitTest(vec2 point) const { return glm::distance(point, Middle()) <= radius; }
    bool IsFound() const { return isFound; }
    void SetFound();
    void Hide() { Get<UISprite>()->SetAlpha(0); }

private:
    float radius = 0;
    vec2 middle{0};  // relative to the middle of the sprite
    bool isFound = false;
};

// The root of a puzzle's template: a picture, with the things that differ below it. It is shown twice, and the upper
// copy hides them.
class FindTheDifferencePuzzle final : public Component {
public:
    static void Describe(Description<FindTheDifferencePuzzle>& type);
    // The template of a puzzle, or null. The id comes from the backend and may be wrong.
    static const SceneObject* FindTemplate(const std::string& puzzleId);

    std::vector<FindTheDifferenceItem*> Items() const { return Owner().GetAllInTree<FindTheDifferenceItem>(); }
    void HideDifferences();
    void Press(vec2 point);  // in the picture

protected:
    void Update() override;

private:
    void OnPress(bool isPressed);

    float incorrectPenaltyTime = 0.4f, incorrectCrossTimer = 0;
    Handle<SceneObject> incorrectCross;
};
