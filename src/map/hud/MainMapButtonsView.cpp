#include "map/hud/MainMapButtonsView.h"

#include "map/hud/SettingsView.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"

void MainMapButtonsView::Describe(Description<MainMapButtonsView>& type) {
    type.Extends<UIView>()
        .Field("nextLevel", &MainMapButtonsView::nextLevel)
        .Message("ClickedPlay", &MainMapButtonsView::ClickedPlay)
        .Message("ClickedSettings", &MainMapButtonsView::ClickedSettings);
}

void MainMapButtonsView::ViewWillAppear() {
    ObtainOverlay<CurrencyOverlay>();
    if (auto* lives = ObtainOverlay<LivesOverlay>()) lives->ChangeLivesType(InventoryItem::Life);
}

void MainMapButtonsView::ViewDidDisappear() {
    ReleaseOverlay<CurrencyOverlay>();
    ReleaseOverlay<LivesOverlay>();
}

void MainMapButtonsView::ClickedSettings(UIEvent&) { UIViewManager::Instance().ShowView<SettingsView>(); }
