#include "lobby/lives/LivesBar.h"

#include "inventory/InventoryManager.h"
#include "lobby/LivesViews.h"

void LivesBar::Describe(Description<LivesBar>& type) {
    type.Extends<Component>()
        .Field("lives", &LivesBar::lives)
        .Field("below", &LivesBar::below)
        .Message("ViewWillAppear", &LivesBar::ViewWillAppear)
        .Message("ViewGotFocus", &LivesBar::ViewGotFocus)
        .Message("ViewLostFocus", &LivesBar::ViewLostFocus)
        .Message("ViewDidDisappear", &LivesBar::ViewDidDisappear);
}

void LivesBar::ViewWillAppear() {
    overlay = Owner().Need<UIView>().ObtainOverlay<LivesOverlay>();
    if (!overlay) return;
    overlay->ChangeLivesType(lives);
    if (below) overlay->OffsetLivesButton(0, -below->Size().y);
}

// Moves the bar back to its usual place for the next screen.
void LivesBar::ViewDidDisappear() {
    if (overlay && below) overlay->OffsetLivesButton(0, below->Size().y);
    overlay = nullptr;
}

void LivesBar::ViewGotFocus() {
    if (!overlay) return;
    overlay->OnLifeButtonClicked = [kind = lives] {
        const bool isTournament = kind == InventoryItem::TournamentLife;
        if (InventoryManager::Instance().GetAmount(kind) > 0)
            UIViewManager::Instance().ShowView<GetMoreLivesView>(isTournament);
        else
            UIViewManager::Instance().ShowView<NoMoreLivesView>(isTournament);
    };
}

void LivesBar::ViewLostFocus() {
    if (overlay) overlay->OnLifeButtonClicked = {};
}
