#pragma once

#include "map/SideMapButtons.h"
#include "ui/Instantiator.h"

// A button beside the map for players who get a gift each day.
class VipMapButton final : public SideMapButton {
public:
    static void Describe(Description<VipMapButton>& type);
    bool VisibilityChecker(const std::any& data) override;
    AreaSide Side() const override { return AreaSide::Right; }

protected:
    void UpdateOncePerSecond() override;

private:
    void ButtonClicked();

    Handle<UIInstantiator> button;
};
