#pragma once

#include "base/Text.h"
#include "platform/L.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

// Tells from which level on there is the endless challenge: (its human number). The game offers it only to players who
// have come so far.
class EndlessChallengeLockedView final : public UIView {
public:
    static void Describe(auto& type) {
        type.template Extends<UIView>().Field("description", &EndlessChallengeLockedView::description);
    }

protected:
    void ViewLoad(const ViewParameters&) override {
        if (const int* level = Parameter<int>(0))
            description->SetText(
                Text::Fill(L::Get("Endless Challenge is locked until level {0}."), {std::to_string(*level)}));
    }

private:
    Handle<UILabel> description;
};
