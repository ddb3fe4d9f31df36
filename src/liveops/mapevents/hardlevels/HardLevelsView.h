#pragma once

#include "ui/Instantiator.h"
#include "ui/UIView.h"

// News of hard levels: (id of the stretch). Its dialog counts down while that runs.
class HardLevelsView final : public UIView {
public:
    static void Describe(Description<HardLevelsView>& type);

protected:
    void Update() override;

private:
    Handle<UIInstantiator> dialog;
    bool hasTimer = false;
};
