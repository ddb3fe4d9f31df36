#pragma once

#include <map>
#include <vector>

#include "ui/UIView.h"

class UIViewManager;

// Views that several others share, such as the coin bar. There is one instance of each kind as long as somebody uses
// it, on the layer of its newest user.
class ViewOverlays final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    // Null, and nothing has changed, for a user that isn't shown and for an unknown view.
    UIView* Obtain(const TypeInfo& type, UIView& user);
    void Release(const TypeInfo& type, const UIView* user);  // null: the newest
    void ReleaseAllOf(const UIView& user);
    UIView* Find(const TypeInfo& type) const;
    void FitScreen();

private:
    struct Overlay {
        Handle<UIView> view;
        std::vector<Handle<UIView>> users;  // the newest last
    };
    UIViewManager& Manager() const;
    void Place(const Overlay& overlay) const;
    void PlaceOrClose(const TypeInfo& type);  // the latter when nobody uses it any more

    std::map<const TypeInfo*, Overlay> overlays;
};
