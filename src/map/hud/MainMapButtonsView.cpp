#include "map/hud/MainMapButtonsView.h"

#include "map/hud/SettingsView.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"

void MainMapButtonsView::Describe(Description<MainMapButtonsView>& type) {
    type.Extends<UIView>()
        .Field("nextLevel", &MainMapButtonsView::nextLevel)
        .Field("buttonsArea", &MainMapButtonsView::buttonsArea)
        .Message("ClickedPlay", &MainMapButtonsView::ClickedPlay)
        .Message("ClickedSettings", &MainMapButtonsView::ClickedSettings);
}

void MainMapButtonsView::ClickedSettings(UIEvent&) { UIViewManager::Instance().ShowView<SettingsView>(); }
