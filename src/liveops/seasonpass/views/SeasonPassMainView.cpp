#include "liveops/seasonpass/views/SeasonPassMainView.h"

#include <algorithm>

#include "engine/assets/Resources.h"
#include "liveops/seasonpass/views/SeasonPassViews.h"
#include "platform/L.h"
#include "runtime/RunWhileAlive.h"

void SeasonPassMainView::Describe(Description<SeasonPassMainView>& type) {
    using View = SeasonPassMainView;
    type.Extends<UIView>()
        .Field("seasonNameText", &View::seasonNameText)
        .Field("timeLeft", &View::timeLeft)
        .Field("timer", &View::timer)
        .Field("track", &View::track)
        .Field("activateSeasonPassButton", &View::activateSeasonPassButton)
        .Field("activatedSeasonPassLabel", &View::activatedSeasonPassLabel)
        .Field("heroes", &View::heroes)
        .Field("spotlight", &View::spotlight)
        .Field("pass", &View::pass)
        .Field("points", &View::points)
        .Message("InfoClicked", &View::InfoClicked)
        .Message("BuyPassClicked", &View::BuyPassClicked)
        .Message("ProgressBarClicked", &View::ProgressBarClicked);
}

void SeasonPassMainView::Initialize(SeasonPassModel model, bool hasEffects, std::shared_ptr<ITooltipListener> tooltips,
                                    bool passIsNew) {
    isPassNew = passIsNew;
    const auto season = model.handler->GetFeatureInstanceMetaData();
    seasonNameText->SetText(L::Get(season->SeasonName));
    points->SetActive(season->HasPremiumRewards());  // without a pass there is nothing else to explain
    activatedSeasonPassLabel->SetActive(model.progression->HasPurchasedSeasonPass());
    RunWhileAlive(&Owner(), 1, [this, activation = model.activation, gameItems = model.gameItems] {
        activateSeasonPassButton->SetActive(gameItems->GetSeasonPass() != nullptr);  // until the season ends
        timeLeft->SetText(activation->TimeLeft(TimeFormatOptions::DetailedDaysFormatting));
        timer->SetActive(!timeLeft->Text().empty());
    });
    const bool hasSpotlight = spotlight->UpdateSpotlight(model);
    spotlight->Owner().SetActive(hasSpotlight);
    pass->Owner().SetActive(!hasSpotlight);
    if (!season->HasPremiumRewards()) pass->SetSpriteName("gift");
    track->Initialize(std::move(model), hasEffects, std::move(tooltips), isPassNew);
}

void SeasonPassMainView::ViewWillAppear() {
    FitHeroes();
    track->ScrollToStage();
}

void SeasonPassMainView::ViewDidAppear() {
    if (std::exchange(isPassNew, false)) unlocking->Start(track->AnimateGoldPassUnlock());
}

// Makes the captain smaller on low screens, where he has less room above the track.
void SeasonPassMainView::FitHeroes() {
    constexpr float height = 310, buttons = 50;  // that stand above him
    const float room = Element().Size().y / 2 - buttons - heroes->LocalPosition().y;
    heroes->SetLocalScale(std::clamp(room / height, 0.6f, 1.0f));
}

// ---- One showing

Routine SeasonPassViews::ShowMainView(IViewPresenter* views, EnumeratorResult<bool> didBuy) {
    const std::string season = model.activation->FeatureID();
    if (!model.activation->IsSeasonRunning()) co_return;
    const bool hasPass = model.progression->HasPurchasedSeasonPass();
    const Handle<SeasonPassMainView> view(
        &Resources::Clone("SeasonPass/SeasonPassMainView").Need<SeasonPassMainView>());
    view->Initialize(model, HasEffects(), services.tooltips, std::exchange(isPassNew, false) && hasPass);

    const auto above = std::make_shared<Fiber>();  // runs one dialog at a time
    const auto self = shared_from_this();
    const Subscription info = view->OnInfoClicked.Subscribe([=] { above->Start(self->ShowInfo()); });
    const Subscription points = view->OnProgressBarClicked.Subscribe([=] { above->Start(self->ShowPointsInfo()); });
    const Subscription buy = view->OnBuyPassClicked.Subscribe([=] { above->Start(self->ShowBuyPass(didBuy)); });
    (views ? *views : UIViewManager::Instance()).ShowViewInstance(*view);
    // When the pass was bought, this view closes. After the thanks a new one opens, which shows how the locks open.
    while (view && !view->IsClosing() && model.activation->FeatureID() == season &&
           model.progression->HasPurchasedSeasonPass() == hasPass)
        co_yield NextFrame{};
    if (view && !view->IsClosing()) view->Close(0);
}
