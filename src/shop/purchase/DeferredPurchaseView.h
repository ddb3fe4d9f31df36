#pragma once

#include "inventory/InventoryItem.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

namespace InAppPurchase {

// How the game shows what a purchase has brought. A component beside the view.
class IDeferredPurchaseViewExtension : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }
    virtual Routine AnimateRewards(std::vector<ItemAmount> rewards) = 0;
};

// Tells of a purchase that was settled while nobody waited for it.
class DeferredPurchaseView final : public ExtensibleView<IDeferredPurchaseViewExtension> {
public:
    static void Describe(auto& type) { type.template Extends<UIView>().Field("title", &DeferredPurchaseView::title); }

    void ShowView(const std::string& iapTitle) { title->SetText(iapTitle); }
    // Ends at once without an extension.
    Routine AnimateRewards(std::vector<ItemAmount> rewards) {
        if (auto* extension = Extension()) co_yield extension->AnimateRewards(std::move(rewards));
    }

private:
    Handle<UILabel> title;
};

}  // namespace InAppPurchase
