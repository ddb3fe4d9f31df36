#include "lobby/lives/LivesBar.h"

#include "inventory/InventoryManager.h"
#include "lobby/lives/LivesViews.h"

void LivesBar::Describe(Description<LivesBar>& type) {
    type.Extends<Component>()
        .Message("ViewWillAppear", &LivesBar::ViewWillAppear)
        .Message("ViewGotFocus", &LivesBar::ViewGotFocus)
        .Message("ViewLostFocus", &LivesBar::ViewLostFocus);
}

void LivesBar::ViewWillAppear() {
    overlay = Owner().Need<UIView>().ObtainOverlay<LivesOverlay>();
    if (overlay) overlay->ChangeLivesType(InventoryItem::Life);
}

void LivesBar::ViewGotFocus() {
    if (!overlay) return;
    overlay->OnLifeButtonClicked = [] {
        if (InventoryManager::Instance().Lives() > 0)
            UIViewManager::Instance().ShowView<GetMoreLivesView>();
        else
            UIViewManager::Instance().ShowView<NoMoreLivesView>();
    };
}

void LivesBar::ViewLostFocus() {
    if (overlay) overlay->OnLifeButtonClicked = {};
}
