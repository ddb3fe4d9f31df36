#pragma once

#include "map/SideMapButtons.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

struct UIEvent;

// Says how many puzzles there are: (their number).
class FindTheDifferenceDialog : public UIView {
public:
    static void Describe(Description<FindTheDifferenceDialog>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UIInstantiator> dialog;
    std::string description;
};

// Closes with 1 when the player wants to play.
class FindTheDifferenceStartView final : public FindTheDifferenceDialog {
public:
    static void Describe(Description<FindTheDifferenceStartView>& type);

private:
    void StartGame(UIEvent&) { Close(1); }
};
class FindTheDifferenceFailedView final : public FindTheDifferenceDialog {
public:
    static void Describe(auto& type) { type.template Extends<FindTheDifferenceDialog>(); }
};

// Beside the map, while there is something to find.
class FindTheDifferenceMapButton final : public SideMapButton {
public:
    static void Describe(Description<FindTheDifferenceMapButton>& type);
    bool VisibilityChecker(const std::any& data) override;
    AreaSide Side() const override { return AreaSide::Left; }
    vec2 Size() const override { return GetElementSize(Owner()); }

protected:
    void UpdateOncePerSecond() override;

private:
    void FindTheDifferenceButtonClicked(UIEvent&);
    Handle<UILabel> timerLabel;
};
