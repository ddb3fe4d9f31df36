// Buttons for developers among those of the game: they open views that give and take things. Players have none of it.
#pragma once

#include "boot/LifecycleBroadcasting.h"
#include "ui/UIViewManager.h"

class ICheatsEnabled {
public:
    virtual ~ICheatsEnabled() = default;
    virtual bool AreCheatsEnabled() const = 0;
};
class CheatsEnabled final : public ICheatsEnabled {
public:
    bool AreCheatsEnabled() const override { return false; }
};

// Stands on a button, whose receiver is its `ButtonClicked`. Without a controller nothing happens.
class ShowViewCheatButton final : public LifecycleBroadcaster {
public:
    static void Describe(auto& type) {
        type.template Extends<LifecycleBroadcaster>()
            .Field("cheatView", &ShowViewCheatButton::cheatView)
            .Message("ButtonClicked", &ShowViewCheatButton::ButtonClicked);
    }

    Event<const UIView&> Clicked;
    Handle<SceneObject> cheatView;  // its template

private:
    void ButtonClicked() { Clicked.Raise(cheatView->Need<UIView>()); }
};

// Connects each of these buttons that appears from now on with its view.
class ShowViewCheatButtonController final : public ComponentLifecycleHandler<ShowViewCheatButton> {
public:
    explicit ShowViewCheatButtonController(std::shared_ptr<IViewPresenter> views)
        : ComponentLifecycleHandler(InitializationTiming::Created), views(std::move(views)) {}

protected:
    void InitializeComponent(ShowViewCheatButton& button) override {
        button.Clicked.SubscribeForever([views = views](const UIView& view) { views->ShowViewFromPrefab(view); });
    }

private:
    std::shared_ptr<IViewPresenter> views;
};

// For whatever is shown to developers alone.
class ShowIfCheatsEnabled final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

protected:
    void Created() override { Owner().SetActive(false); }
};
