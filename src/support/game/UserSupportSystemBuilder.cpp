#include <algorithm>
#include <set>

#include "boot/BuilderOf.h"
#include "platform/GameSessions.h"
#include "runtime/FiberCtrl.h"
#include "support/UserSupport.h"
#include "support/UserSupportSystemBuilder.h"
#include "support/core/MessageMetaData.h"
#include "support/core/Requests.h"
#include "support/core/SupportUser.h"
#include "support/game/BackupRestorer.h"
#include "support/game/ImageUploader.h"
#include "support/game/InventoryItemAttachmentClaimer.h"
#include "support/views/ViewControllers.h"

namespace UserSupport {

namespace {

// Shows gifts that the player couldn't have before, and then the letters that he hasn't read. He is told of each letter
// once a session. The backend may answer only after the session's first map has come.
class UserSupportNewMessagesPopup final : public IMapPopup,
                                          public std::enable_shared_from_this<UserSupportNewMessagesPopup> {
public:
    UserSupportNewMessagesPopup(std::shared_ptr<Gifts> gifts, std::shared_ptr<IUnreadMessages> unreadMessages,
                                std::shared_ptr<IUserSupportViewControllerFactory> controllers,
                                IGameSessionManager& sessions, IAccount& account)
        : gifts(std::move(gifts)), unreadMessages(std::move(unreadMessages)), controllers(std::move(controllers)) {
        newSession = sessions.newSessionStarted.Subscribe([this] { told.clear(); });
        userChanged = account.userChanged.Subscribe([this](const std::optional<CloudUser>&) { unseen.clear(); });
    }

    std::string_view Name() const override { return "UserSupportNewMessagesPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        std::ranges::copy(gifts->Give(), std::back_inserter(unseen));
        if (!unseen.empty()) flow.AddPopup(ShowGifts());
        if (HasNews()) flow.AddPopup(TellOfNews());
    }

private:
    bool HasNews() const {
        return std::ranges::any_of(unreadMessages->GetNewMessagesAvailableOnServer(),
                                   [this](const Message& message) { return !told.contains(message.id); });
    }
    Routine ShowGifts() {
        if (!unseen.empty()) co_yield Celebrate(ItemPackageExtensions::GetMergedItems(std::exchange(unseen, {})));
    }
    Routine TellOfNews() {
        if (!HasNews()) co_return;
        for (const Message& message : unreadMessages->GetNewMessagesAvailableOnServer()) told.insert(message.id);
        co_yield controllers->CreatePopupViewController()->Run();
    }

    std::set<std::string> told;
    std::vector<ItemAmount> unseen;  // gifts that he has already; other popups may leave no room for them at first
    Subscription newSession, userChanged;
    std::shared_ptr<Gifts> gifts;
    std::shared_ptr<IUnreadMessages> unreadMessages;
    std::shared_ptr<IUserSupportViewControllerFactory> controllers;
};

}  // namespace

}  // namespace UserSupport

UserSupportSystem UserSupportSystemBuilder::Build() {
    using namespace UserSupport;
    const auto& [factory, account, settings, synchronizer, inventory, progression, payingUser, player, push, popups,
                 urlCachers, analytics, lifeCycle, exit, sessions, deletion] = needed;
    const auto conversations = std::make_shared<Conversations>();
    const auto unreadMessages = std::make_shared<UnreadMessages>();
    const auto user = std::make_shared<User>(account);
    deletion->userDeleted.SubscribeForever([weak = std::weak_ptr(user)](const CloudUser& deleted) {
        if (const auto present = weak.lock()) present->Forget(deleted);
    });
    const auto gifts = std::make_shared<Gifts>(account, player, inventory, settings);
    gifts->RegisterClaimer(std::make_shared<InventoryItemAttachmentClaimer>(inventory));

    const auto requests = std::make_shared<ConversationRequests>(
        ConversationRequests::Services{
            .factory = factory,
            .conversations = conversations,
            .unreadMessages = unreadMessages,
            .user = user,
            .gifts = gifts,
            .payingUser = payingUser,
            .createMetaData =
                [account = account, settings = settings, progression = progression, payingUser = payingUser, gifts] {
                    return CreateMetaData(*account, *settings, *progression, *payingUser, gifts->IsHisGameHere());
                }},
        *account);
    synchronizer->RegisterCloudSynchronizable(std::make_shared<UserSupportSynchronizer>(requests));
    const auto notifications = std::make_shared<PushNotificationHandler>(push);
    notifications->NotificationReceived.SubscribeForever([requests] { FiberCtrl::Pool().Run(requests->CheckNews()); });

    const auto backups = std::make_shared<BackupRestorer>(BackupRestorer::Services{.settings = settings,
                                                                                   .inventory = inventory,
                                                                                   .progression = progression,
                                                                                   .requests = factory,
                                                                                   .analytics = analytics,
                                                                                   .exit = exit,
                                                                                   .gifts = gifts});
    lifeCycle->bootCompleted.SubscribeForever([weak = std::weak_ptr(backups)] {
        if (const auto present = weak.lock()) present->SubmitStatus();
    });

    // These pictures come from a player's letters, or show himself. So they are deleted when another player signs in.
    const auto pictures = urlCachers->Create("UserSupportUrlCaching", 64 << 20);
    account->userChanged.SubscribeForever([pictures](const std::optional<CloudUser>&) {
        for (const auto& picture : pictures->GetAllCached()) pictures->Delete(picture);
    });

    const auto services =
        std::make_shared<SupportServices>(SupportServices{.user = user,
                                                          .conversations = conversations,
                                                          .unreadMessages = unreadMessages,
                                                          .requests = requests,
                                                          .pushNotifications = notifications,
                                                          .backups = backups,
                                                          .imageUploader = std::make_shared<ImageUploader>(factory),
                                                          .pictures = pictures});
    const auto controllers = MakeViewControllerFactory(*services);
    popups->RegisterPopupObject(
        std::make_shared<UserSupportNewMessagesPopup>(gifts, unreadMessages, controllers, *sessions, *account));
    return {controllers, conversations, unreadMessages, user, gifts, services};
}
template BuilderInfo BuilderOf<UserSupportSystemBuilder>();
