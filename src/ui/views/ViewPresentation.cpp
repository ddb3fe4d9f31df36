#include "ui/ViewPresentation.h"

#include "boot/BuilderOf.h"
#include "ui/ViewFrameworkForZarfUISystemBuilder.h"

namespace {

class ViewPresentation final : public IViewPresentation, public IViewLayerQuery, public IViewPresentationEvents {
public:
    explicit ViewPresentation(std::shared_ptr<UIViewManager> manager) : viewManager(std::move(manager)) {
        subscriptions[0] = viewManager->viewDidDisappear.Subscribe([this](UIView& view) { didHide.Raise(view); });
        subscriptions[1] = viewManager->viewWillAppear.Subscribe([this](UIView& view) {
            willShow.Raise(view);
            didShow.Raise(view);
        });
        subscriptions[2] = viewManager->viewWillDisappear.Subscribe([this](UIView& view) { willHide.Raise(view); });
    }

    void ShowView(UIView& view) override { viewManager->ShowViewInstance(view, {}); }
    void CloseAndDestroyView(UIView& view) override { view.Close(0); }
    Routine WaitForAnimatingViews() override { return WaitForAnimations(viewManager); }
    UIView* TopView() const override { return viewManager->GetTopLayerView(); }

    Event<UIView&>& ViewWillShow() override { return willShow; }
    Event<UIView&>& ViewDidShow() override { return didShow; }
    Event<UIView&>& ViewWillHide() override { return willHide; }
    Event<UIView&>& ViewDidHide() override { return didHide; }

private:
    static Routine WaitForAnimations(std::shared_ptr<UIViewManager> manager) {
        while (manager->AnyViewsAnimating()) co_yield NextFrame{};
    }

    std::shared_ptr<UIViewManager> viewManager;
    Event<UIView&> willShow, didShow, willHide, didHide;
    Subscription subscriptions[3];
};

}  // namespace

ViewFrameworkForZarfUISystem ViewFrameworkForZarfUISystemBuilder::Build() {
    const auto presentation = std::make_shared<ViewPresentation>(std::get<0>(needed));
    return {presentation, presentation, presentation};
}
template BuilderInfo BuilderOf<ViewFrameworkForZarfUISystemBuilder>();
