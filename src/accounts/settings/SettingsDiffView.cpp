#include "accounts/settings/SettingsDiffView.h"

#include "base/Text.h"
#include "platform/L.h"
#include "ui/Instantiator.h"

void SettingsCard::Describe(Description<SettingsCard>& type) {
    type.Extends<Component>()
        .Field("title", &SettingsCard::title)
        .Field("level", &SettingsCard::level)
        .Field("sign", &SettingsCard::sign)
        .Field("amounts", &SettingsCard::amounts)
        .Property("Title", &SettingsCard::SetTitle, &SettingsCard::Title)
        .Localizable()
        .Property("Sign", &SettingsCard::SetSign, &SettingsCard::Sign);
}

void SettingsCard::SetTitle(std::string text) {
    if (title) title->SetText(std::move(text));
}
void SettingsCard::SetSign(std::string name) {
    if (sign) sign->SetSpriteName(std::move(name));
}

void SettingsCard::Show(const SettingsState& state, const SettingsState& other) {
    level->SetText(Text::Fill(L::Get("Level {0}"), {L::FormatNumber(state.progress)}));
    for (std::size_t i = 0; i < amounts.size(); ++i) {
        amounts[i]->SetText(L::FormatNumber(state.amounts[i]));
        amounts[i]->SetAlpha(state.amounts[i] < other.amounts[i] ? 0.6f : 1);
    }
}

void UserSettingsProviderSettingsDiffView::Describe(Description<UserSettingsProviderSettingsDiffView>& type) {
    type.Extends<UIView>()
        .Field("local", &UserSettingsProviderSettingsDiffView::local)
        .Field("remote", &UserSettingsProviderSettingsDiffView::remote)
        .Message("KeepClicked", &UIView::CloseWith<keepDevice>)
        .Message("TakeClicked", &UIView::CloseWith<takeAccount>);
}

void UserSettingsProviderSettingsDiffView::ViewLoad(const ViewParameters&) {
    const auto stateOf = [&](std::size_t index) {
        const auto* state = Parameter<SettingsState>(index);
        return state ? *state : SettingsState();
    };
    local->GetInstance<SettingsCard>()->Show(stateOf(0), stateOf(1));
    remote->GetInstance<SettingsCard>()->Show(stateOf(1), stateOf(0));
}
