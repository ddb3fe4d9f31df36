#include "shop/views/ShopViewWatchVideoButton.h"

#include "base/Text.h"

void ShopViewWatchVideoButton::Describe(Description<ShopViewWatchVideoButton>& type) {
    type.Extends<Component>().Field("root", &ShopViewWatchVideoButton::root);
    type.Field("ready", &ShopViewWatchVideoButton::ready).Field("loading", &ShopViewWatchVideoButton::loading);
    type.Field("reward", &ShopViewWatchVideoButton::reward).Message("Clicked", &ShopViewWatchVideoButton::Clicked);
}

void ShopViewWatchVideoButton::SetDisabled(bool value) {
    isDisabled = value;
    root->SetActive(!isDisabled);
}

void ShopViewWatchVideoButton::SetState(State state) {
    ready->SetActive(state == State::Ready);
    loading->SetActive(state == State::Loading);
}

void ShopViewWatchVideoButton::SetReward(int coins) { reward->SetText(Text::Fill("+{0}", {std::to_string(coins)})); }
