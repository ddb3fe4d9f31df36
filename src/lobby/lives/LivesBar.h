#pragma once

#include "inventory/InventoryItem.h"
#include "inventory/LivesOverlay.h"

// Beside a view: the bar of lives belongs to it, and tells more when it is tapped.  <LivesBar below="@Top"/>
class LivesBar final : public Component {
public:
    static void Describe(Description<LivesBar>& type);

private:
    void ViewWillAppear();
    void ViewGotFocus();
    void ViewLostFocus();
    void ViewDidDisappear();

    InventoryItem lives = InventoryItem::Life;
    Handle<UIElement> below;  // it lies lower by the height of this bar
    Handle<LivesOverlay> overlay;
};
