#include "ui/views/ViewOverlays.h"

#include <algorithm>

#include "ui/UIViewManager.h"

UIViewManager& ViewOverlays::Manager() const { return Owner().Need<UIViewManager>(); }

UIView* ViewOverlays::Obtain(const TypeInfo& type, UIView& user) {
    if (!Manager().GetViewLayerWithView(user)) return nullptr;
    UIView* view = Find(type);
    if (!view) {
        view = Manager().GetView(type, {});
        if (!view) return nullptr;
        view->Owner().SendToTree("ViewWillAppear");
        view->Owner().SendToTree("ViewDidAppear");
    }
    Overlay& overlay = overlays[&type];
    overlay.view = view;
    overlay.users.emplace_back(&user);
    Place(overlay);
    return view;
}

UIView* ViewOverlays::Find(const TypeInfo& type) const {
    const auto found = overlays.find(&type);
    return found == overlays.end() ? nullptr : found->second.view.Get();
}

// Puts the overlay on the layer of its newest user, and scales it so that it stays as large on the screen as on the
// layer of its oldest.
void ViewOverlays::Place(const Overlay& overlay) const {
    if (!overlay.view) return;
    UIView& newest = *overlay.users.back();
    UIViewLayer* layer = Manager().GetViewLayerWithView(newest);
    const UIViewLayer* oldest = Manager().GetViewLayerWithView(*overlay.users.front());
    if (!layer || !oldest) return;
    layer->PrepareOverlay(*overlay.view, newest);
    const float scale = layer->ViewCamera().orthographicSize / oldest->ViewCamera().orthographicSize;
    overlay.view->Owner().SetLocalScale({scale, scale, overlay.view->Owner().LocalScale().z});
    overlay.view->Element().SetSizeAndDoLayout(newest.Element().Size() / scale);
}

void ViewOverlays::Release(const TypeInfo& type, const UIView* user) {
    const auto found = overlays.find(&type);
    if (found == overlays.end()) return;
    auto& users = found->second.users;
    const auto leaving = user ? std::ranges::find(users, user, &Handle<UIView>::Get) : users.end() - 1;
    if (leaving != users.end()) users.erase(leaving);
    PlaceOrClose(type);
}

void ViewOverlays::PlaceOrClose(const TypeInfo& type) {
    const auto found = overlays.find(&type);
    if (found == overlays.end()) return;
    if (!found->second.users.empty()) return Place(found->second);

    const Handle<UIView> view = found->second.view;
    overlays.erase(found);
    if (!view) return;
    view->Owner().SendToTree("ViewWillDisappear");
    view->Owner().SendToTree("ViewDidDisappear");
    Manager().ReleaseView(*view);
}

void ViewOverlays::ReleaseAllOf(const UIView& user) {
    std::vector<const TypeInfo*> left;
    for (auto& [type, overlay] : overlays) {
        const auto isGone = [&](const Handle<UIView>& other) { return !other || other == &user; };
        if (std::erase_if(overlay.users, isGone) > 0) left.push_back(type);
    }
    for (const TypeInfo* type : left) PlaceOrClose(*type);
}

std::vector<Handle<SceneObject>> ViewOverlays::BroughtBy(const UIView& user) const {
    std::vector<Handle<SceneObject>> found;
    for (const auto& [type, overlay] : overlays) {
        if (overlay.view && overlay.users.front() == &user) found.emplace_back(&overlay.view->Owner());
    }
    return found;
}

void ViewOverlays::FitScreen() {
    for (const auto& [type, overlay] : overlays) {
        Place(overlay);
        if (overlay.view) overlay.view->Owner().Send("ScreenSizeChanged");
    }
}
