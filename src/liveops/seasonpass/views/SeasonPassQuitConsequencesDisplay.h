#pragma once

#include "levelplay/flow/QuitConsequences.h"
#include "ui/UILabel.h"

// What a level gives now, and what the next attempt would give.
class SeasonPassQuitConsequencesDisplay final : public QuitConsequencesDisplay {
public:
    static void Describe(auto& type) {
        type.template Extends<QuitConsequencesDisplay>()
            .Field("fromAmountLabel", &SeasonPassQuitConsequencesDisplay::fromAmountLabel)
            .Field("toAmountLabel", &SeasonPassQuitConsequencesDisplay::toAmountLabel);
    }
    void Initialize(int from, int to) {
        fromAmountLabel->SetText(std::to_string(from));
        toAmountLabel->SetText(std::to_string(to));
    }

private:
    Handle<UILabel> fromAmountLabel, toAmountLabel;
};
