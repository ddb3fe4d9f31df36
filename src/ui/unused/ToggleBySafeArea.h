#pragma once

#include "engine/scene/SceneObject.h"

// Chooses between two forms of a part of a screen: one for windows that are covered at their edges, and one for others,
// as all windows here are.
class ToggleBySafeArea final : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>()
            .Field("hasSafeAreaPivot", &ToggleBySafeArea::hasSafeAreaPivot)
            .Field("noSafeAreaPivot", &ToggleBySafeArea::noSafeAreaPivot);
    }

protected:
    void Enabled() override {
        if (hasSafeAreaPivot) hasSafeAreaPivot->SetActive(false);
        if (noSafeAreaPivot) noSafeAreaPivot->SetActive(true);
    }

private:
    Handle<SceneObject> hasSafeAreaPivot, noSafeAreaPivot;
};
