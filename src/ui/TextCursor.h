#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "engine/input/ScreenKeyboard.h"
#include "ui/UILabel.h"

// Shows where the keyboard writes into the label above this object, and what is selected there; the pointer changes
// both. A text that is larger than the ClipArea around it moves, so that the caret stays in sight.
class TextCursor final : public UIWidget {
public:
    static void Describe(auto& type) { type.template Extends<UIWidget>(); }

    void Follow(std::shared_ptr<ScreenKeyboard> writing);
    bool IsFollowing(const std::shared_ptr<ScreenKeyboard>& writing) const { return keyboard == writing; }
    std::shared_ptr<Material> GetMaterial(std::size_t index = 0) override;

protected:
    void LateUpdate() override;
    void OnFill(MeshData& data) override;

private:
    UILabel& Label() const { return Owner().Parent()->Need<UILabel>(); }
    void FollowPointer();
    void KeepInSight();

    std::shared_ptr<ScreenKeyboard> keyboard;        // null while nobody writes here
    std::vector<vec2> places;                        // see UIFont::FindCaretPlaces
    std::pair<std::size_t, std::size_t> lastChange;  // the caret and the length of the text
    float timeStill = 0;
    vec2 scroll{0};  // how much of the text lies to the left of its window, and above it

    bool isSelecting = false;  // the pointer is held
    double timePressed = -1;
    vec2 placePressed{0};
};
