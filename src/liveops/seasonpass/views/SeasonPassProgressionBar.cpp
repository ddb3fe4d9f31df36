#include "liveops/seasonpass/views/SeasonPassProgressionBar.h"

#include <algorithm>
#include <cmath>

#include "platform/L.h"
#include "runtime/FiberAnimation.h"

SeasonPassStageProgress SeasonPassStageProgress::Find(const SeasonPassMetadata& season, int points) {
    int before = 0;
    for (const auto& stage : season.Rewards) {
        if (stage.Points > points) return {points - before, stage.Points - before};
        before = stage.Points;
    }
    return {};
}

std::string SeasonPassStageProgress::Text() const {
    return needed > 0 ? fmt::format("{}/{}", points, needed) : L::Get("Completed");
}

void SeasonPassProgressionBar::Describe(Description<SeasonPassProgressionBar>& type) {
    type.Extends<Component>()
        .Field("progressBarText", &SeasonPassProgressionBar::progressBarText)
        .Field("progressBarFiller", &SeasonPassProgressionBar::progressBarFiller)
        .Field("coveredPart", &SeasonPassProgressionBar::coveredPart);
}

void SeasonPassProgressionBar::UpdateProgressBar(SeasonPassStageProgress progress) {
    if (std::exchange(shown, progress) == progress) return;
    const Handle<SeasonPassProgressionBar> self(this);
    const auto show = [self, progress](float time) {
        if (!self) return;
        const float part = std::min(time, 1.0f);
        self->progressBarFiller->SetFillAmount(
            std::lerp(self->coveredPart, 1 - self->coveredPart, progress.Part() * part));
        if (progress.needed == 0) return;
        const auto counted = static_cast<int>(static_cast<float>(progress.points) * part);
        self->progressBarText->SetText(SeasonPassStageProgress{counted, progress.needed}.Text());
    };
    progressBarText->SetText(progress.Text());
    show(0);
    progressionAnimation->Start(FiberAnimation::Animate(1, show));
}

void SeasonPassProgressionBar::Disabled() {
    progressionAnimation->Terminate();
    shown = {-1, -1};  // makes the bar fill again when it is shown next time
}
