#pragma once

#include <vector>

#include "accounts/AppRequests.h"
#include "inventory/InventoryItem.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"
#include "ui/UIView.h"

// A letter: who sent it, what it is about, and the button that answers it.
class InboxItem final : public Component {
public:
    static void Describe(Description<InboxItem>& type);

    Event<const AppRequest&> Selected;
    void Initialize(AppRequest shown);

private:
    void Clicked() { Selected.Raise(data); }

    Handle<UIInstantiator> portrait, button;
    Handle<UILabel> label1;
    Handle<UISprite> icon;
    AppRequest data;
};

// What friends have sent, and ask for. A gift stays in its letter until the player has a use for it.
class InboxView final : public UIView {
public:
    static void Describe(Description<InboxView>& type);

protected:
    void ViewWillAppear() override;
    void ViewWillDisappear() override { handleRequestFiber->Terminate(); }
    void Destroyed() override { handleRequestFiber->Terminate(); }
    void Update() override;

private:
    void ButtonFacebookLoginClicked();

    void EvaluateAndHandleRequests();
    void UpdateTable();
    Routine LogIn();
    Routine HandleRequest(AppRequest request);
    Routine TakeLife(AppRequest request, InventoryItem life);
    Routine TakeKey(AppRequest request);
    // Claims a gift from a letter. The player is told if he can't have it.
    Routine Claim(AppRequest gift, std::vector<ItemAmount> items, const char* icon, EnumeratorResult<bool> isHis);

    Handle<SceneObject> itemList;  // a block List
    Handle<SceneObject> elementTemplate, notConnectedPivot, noMessagesPivot, loadingSpinner;
    Handle<UILabel> noMessagesLabel;
    std::vector<Subscription> selections;
    Subscription updated;
    bool isClaiming = false;
    std::shared_ptr<Fiber> handleRequestFiber = std::make_shared<Fiber>();
};
