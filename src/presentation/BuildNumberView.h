#pragma once

#include "ui/UILabel.h"
#include "ui/UIView.h"

// Shows over everything which build this is, on a layer of its own beside the stack of views, until its object is
// destroyed.
class BuildNumberView final : public UIView {
public:
    static constexpr const char* PrefabPath = "Views/BuildNumberView";

    static void Describe(Description<BuildNumberView>& type);
    static BuildNumberView& Create();

protected:
    void Started() override;

private:
    static constexpr int layer = 63;  // no view of the stack comes so high
    Handle<UILabel> buildNumber;
};
