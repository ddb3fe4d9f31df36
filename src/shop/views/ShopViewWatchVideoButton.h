#pragma once

#include "base/Event.h"
#include "ui/UILabel.h"

// Offers coins for a video.
class ShopViewWatchVideoButton final : public Component {
public:
    enum class State : int { Ready = 0, Loading = 1 };

    static void Describe(Description<ShopViewWatchVideoButton>& type);

    bool IsDisabled() const { return isDisabled; }
    void SetDisabled(bool value);
    void SetState(State state);
    void SetReward(int coins);

    Event<> OnClick;

private:
    void Clicked() { OnClick.Raise(); }

    Handle<SceneObject> root, ready, loading;
    Handle<UILabel> reward;
    bool isDisabled = false;
};
