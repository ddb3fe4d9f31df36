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

    // Returns null, and changes nothing, when the user isn't shown or the type of view is unknown.
    UIView* Obtain(const TypeInfo& type, UIView& user);
    void Release(const TypeInfo& type, const UIView* user);  // a null user stands for the newest one
    void ReleaseAllOf(const UIView& user);
    UIView* Find(const TypeInfo& type) const;
    void FitScreen();
    std::vector<Handle<SceneObject>> BroughtBy(const UIView& user) const;  // nobody below it has them

private:
    struct Overlay {
        Handle<UIView> view;
        std::vector<Handle<UIView>> users;  // the newest last
    };
    UIViewManager& Manager() const;
    void Place(const Overlay& overlay) const;
    void PlaceOrClose(const TypeInfo& type);  // closes it when no view uses it any more

    std::map<const TypeInfo*, Overlay> overlays;
};
