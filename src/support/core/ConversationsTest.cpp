#include <gmock/gmock.h>

#include "cloud/sync/PretendAccount.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "support/core/Requests.h"
#include "support/core/SupportUser.h"

using namespace UserSupport;

TEST(Message, OfThePlayersOwnCountsAsRead) {
    EXPECT_TRUE(Message({.read = false, .sender = "user"}).IsRead());
    EXPECT_FALSE(Message({.read = false, .sender = "support"}).IsRead());
}

TEST(FileAttachment, IsKnownByItsType) {
    EXPECT_TRUE((FileAttachment{{.fileType = "image/jpg"}}.IsImage()));
    EXPECT_TRUE((FileAttachment{{.fileType = "video/mp4"}}.IsFile()));
    const FileAttachment unknown{{.fileType = "IMAGE/PNG"}};
    EXPECT_FALSE(unknown.IsImage() || unknown.IsFile());
}

// The day is that of the player's time zone.
TEST(Backup, TellsItsDay) {
    L::SetRuntime(std::make_shared<LocalizationRuntime>());
    setenv("TZ", "Europe/Berlin", 1);
    tzset();
    EXPECT_EQ((Backup{{.lastModified = "2026-03-05T23:30:00Z"}}.GetPrettyFormattedDate()), "Friday, 06 March 2026");
    EXPECT_EQ((Backup{{.lastModified = "yesterday"}}.GetPrettyFormattedDate()), "");
}

TEST(PushNotificationHandler, KnowsTheMessagesThatTellOfALetter) {
    const auto push = std::make_shared<NoPushNotification>();
    PushNotificationHandler handler(push);
    int letters = 0;
    const Subscription heard = handler.NotificationReceived.Subscribe([&] { ++letters; });
    for (const auto& [data, isLetter] : {std::pair(R"({"event": "newSupportMessage", "unreadMessages": 2})", true),
                                         {R"({"event": "a newSupportMessage!", "unreadMessages": "2"})", true},
                                         {R"({"event": "newSupportMessage"})", false},
                                         {R"({"event": "NewSupportMessage", "unreadMessages": 2})", false},
                                         {R"({"event": 7, "unreadMessages": 2})", false},
                                         {"null", false}}) {
        letters = 0;
        push->PushNotificationReceived.Raise({.additionalData = Json::Parse(data)});
        EXPECT_EQ(letters, isLetter ? 1 : 0) << data;
    }
}

TEST(User, ShowsAShortNameAndKeepsTheWholeOne) {
    const auto account = std::make_shared<PretendAccount>();
    account->user.reset();
    User user(account);
    std::string name;
    for (int i = 0; i < 60; ++i) name += "ö";
    user.SetName(name);
    EXPECT_EQ(user.Name(), name.substr(0, 100));
    EXPECT_EQ(User(account).Name(), user.Name());
    EXPECT_TRUE(user.PrefersTranslation());
    account->user = CloudUser{.displayName = name};
    EXPECT_EQ(user.Name(), name);
}

TEST(User, GetsLettersBackInTheirOrder) {
    const auto account = std::make_shared<PretendAccount>();
    account->user = CloudUser{.externalId = "kim"};
    User user(account);
    int returned = 0;
    const Subscription told = user.lettersReturned.Subscribe([&] { ++returned; });
    for (const char* const letter : {"My umbrella", "and my hat", "are gone"}) user.BeginSending(letter);
    user.EndSending("My umbrella", false);
    EXPECT_EQ(user.TakeBackLetters(), "") << "the next one may follow it";
    user.EndSending("are gone", false);
    user.EndSending("and my hat", true);
    EXPECT_EQ(returned, 1);
    EXPECT_EQ(user.TakeBackLetters(), "My umbrella are gone");
    EXPECT_EQ(user.TakeBackLetters(), "");

    user.BeginSending("For your eyes only");
    EXPECT_EQ(User(account).TakeBackLetters(), "For your eyes only") << "the game was killed";
    account->user->externalId = "leo";
    user.EndSending("For your eyes only", false);
    EXPECT_EQ(user.TakeBackLetters(), "");
}
