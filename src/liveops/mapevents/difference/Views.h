#pragma once

#include "inventory/SagaRewardGrid.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"

// Says how many puzzles there are, and what they bring: (FindTheDifferenceMetaData).
class FindTheDifferenceDialog : public UIView {
public:
    static void Describe(Description<FindTheDifferenceDialog>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UIInstantiator> dialog;
    Handle<SagaRewardGrid> prize;
    std::string description;
};

// Closes with 1 when the player wants to play.
class FindTheDifferenceStartView final : public FindTheDifferenceDialog {
public:
    static void Describe(Description<FindTheDifferenceStartView>& type);
};
class FindTheDifferenceFailedView final : public FindTheDifferenceDialog {
public:
    static void Describe(auto& type) { type.template Extends<FindTheDifferenceDialog>(); }
};
