#pragma once

#include "liveops/seasonpass/SeasonPassData.h"
#include "runtime/Fiber.h"
#include "ui/UILabel.h"
#include "ui/UISpriteVariants.h"

// How far the player is on the way from one stage to the next.
struct SeasonPassStageProgress {
    int points = 0, needed = 0;  // points since the last stage; `needed` is 0 when all stages are reached

    static SeasonPassStageProgress Find(const SeasonPassMetadata& season, int points);
    std::string Text() const;  // "20/150"
    float Part() const { return needed > 0 ? static_cast<float>(points) / static_cast<float>(needed) : 1; }
    bool operator==(const SeasonPassStageProgress&) const = default;
};

// Shows the progress, and fills up to it when the bar appears.
class SeasonPassProgressionBar final : public Component {
public:
    static void Describe(Description<SeasonPassProgressionBar>& type);
    void UpdateProgressBar(SeasonPassStageProgress progress);

protected:
    void Disabled() override;

private:
    Handle<UILabel> progressBarText;
    Handle<UIFilledSprite> progressBarFiller;
    float coveredPart = 0;  // how much of the filler the badges of the two stages cover at each end
    SeasonPassStageProgress shown{-1, -1};
    std::shared_ptr<Fiber> progressionAnimation = std::make_shared<Fiber>();
};
