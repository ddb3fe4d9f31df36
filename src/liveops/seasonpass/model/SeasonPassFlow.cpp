#include "liveops/seasonpass/model/SeasonPassFlow.h"

Routine SeasonPassFlow::Run(IViewPresenter* views, EnumeratorResult<bool> didBuy) {
    model.gameItems->GiveWhatWasPaid();  // the track doesn't offer what has just been paid
    if (model.activation->SeasonPassRequiresClientUpdate()) {
        co_yield screens->ShowUpdateToPlay();
        co_return;
    }
    const std::string season = model.activation->FeatureID();
    const auto data = [&] {  // null if the season has ended while the player looked at the screen
        return model.activation->IsSeasonRunning() && model.activation->FeatureID() == season
                   ? model.handler->GetFeatureInstanceCustomData()
                   : nullptr;
    };
    if (data() && !data()->HasSeenIntroView) {
        co_yield screens->ShowIntro(views);
        if (!data()) co_return;
        data()->HasSeenIntroView = true;
        model.progression->Store();
    }
    co_yield screens->ShowMainView(views, didBuy);
    Shown.Raise();
    if (data() && !std::exchange(data()->MainViewShownForCurrentFeatureInstance, true)) model.progression->Store();
}
