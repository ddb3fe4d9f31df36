#pragma once

#include "inventory/InventoryItem.h"
#include "inventory/LivesOverlay.h"

// Beside a view: shows the bar of lives with it, which tells more when it is tapped.  <LivesBar below="@Top"/>
class LivesBar final : public Component {
public:
    static void Describe(Description<LivesBar>& type);

private:
    void ViewWillAppear();
    void ViewGotFocus();
    void ViewLostFocus();
    void ViewDidDisappear();

    InventoryItem lives = InventoryItem::Life;
    Handle<UIElement> below;  // moves down by the height of the bar
    Handle<LivesOverlay> overlay;
};
