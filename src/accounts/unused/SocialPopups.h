// What would lead players to their friends when they come to the map. Nobody registers these popups.
#pragma once

#include "accounts/SendLivesAtStartManager.h"
#include "accounts/SocialAccount.h"
#include "cloud/sync/IAccount.h"
#include "levels/IMainProgression.h"
#include "platform/ConfigProvider.h"
#include "platform/MapPopupManager.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"

struct FacebookNotification {
    int LevelRequiredForPlayWithFriendsView = 0;  // an index; below 1 nobody is asked
    static void Describe(auto& type) {
        type.With(ConfigProvider{"FacebookNotification"})
            .Json("LevelRequiredForPlayWithFriendsView", &FacebookNotification::LevelRequiredForPlayWithFriendsView);
    }
};

// Asks the player to sign in to the social network.
class PlayWithFriendsView final : public UIView {
public:
    static void Describe(Description<PlayWithFriendsView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void ButtonFacebookLoginClicked();

    Handle<UIInstantiator> connectButton;
};

class PlayWithFriendsPopup final : public IMapPopup {
public:
    PlayWithFriendsPopup(std::shared_ptr<IAccount> account, std::shared_ptr<IMainProgression> progression,
                         std::shared_ptr<IConfigurationManager> configuration,
                         std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>())
        : account(std::move(account)),
          progression(std::move(progression)),
          configuration(std::move(configuration)),
          clock(std::move(clock)) {}

    std::string_view Name() const override { return "PlayWithFriendsManager"; }
    void TryShowPopup(int, MapPopupFlow& flow) override;

    // The same for the result of a level: the first time whatever the level, and then once a week.
    bool ShouldShowInResultView() const;
    Routine ShowInResultView();

private:
    int LevelRequired() const;
    bool ShouldShow() const;

    std::shared_ptr<IAccount> account;
    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<IVantrelDateTime> clock;
};

// Offers to send lives, when it is time for it again.
class SendLivesToFriendsPopup final : public IMapPopup {
public:
    SendLivesToFriendsPopup(std::shared_ptr<IFacebookCache> profile, std::shared_ptr<SendLivesAtStartManager> timer)
        : profile(std::move(profile)), timer(std::move(timer)) {}

    std::string_view Name() const override { return "SendLivesToFriendsManager"; }
    void TryShowPopup(int, MapPopupFlow& flow) override;

private:
    std::shared_ptr<IFacebookCache> profile;
    std::shared_ptr<SendLivesAtStartManager> timer;
};
