#include <gmock/gmock.h>

#include "base/Text.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/device/PictureChooser.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "inventory/InventoryManager.h"
#include "presentation/ViewsFixture.h"
#include "support/PretendHelpDesk.h"
#include "support/unused/AttachmentData.h"
#include "support/views/ConversationView.h"
#include "support/views/SupportDialogs.h"
#include "ui/Dialogs.h"
#include "ui/UIButton.h"

using namespace UserSupport;
using testing::ElementsAre;

namespace {

struct HelpDeskScreensTest : ViewsFixture {
    HelpDeskScreensTest() {
        setenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere", 1);  // no dialog opens on a real desktop
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        repository.Register<IInventoryManager>(std::make_shared<InventoryManager>(settings));
    }
    ~HelpDeskScreensTest() override { PictureChooser::SetPresenter({}); }

    ConversationView& Open() {
        factory->CreateConversationViewController()->ShowView();
        Frames(40);
        return *views.FindView<ConversationView>();
    }
    template <class T>
    bool IsShown() {
        return views.FindView<T>() != nullptr;
    }
    // Taps a button of the topmost view, found by its path.
    void Tap(const std::string& path) {
        SceneObject* found = views.GetTopLayerView()->Owner().Find(path);
        ASSERT_TRUE(found) << path;
        found->GetInTree<UIButton>()->FireEvent();
        Frames(40);
    }
    void Write(ConversationView& view, const std::string& text) {
        view.SetWrittenText(text);
        Tap("Writing/Send");
    }
    static Message WithGift(std::string name, std::string_view context = "") {
        Message letter = PretendHelpDesk::FromStaff("For you!");
        letter.id = name;
        letter.context = context;
        letter.attachments = {{std::move(name), 10, false}};
        return letter;
    }

    std::shared_ptr<UserSettingsManager> settings;
    ManagerRepository repository;
    std::shared_ptr<PretendHelpDesk> desk = std::make_shared<PretendHelpDesk>();
    std::shared_ptr<IUserSupportViewControllerFactory> factory =
        MakeViewControllerFactory(PretendHelpDesk::MakeServices(desk));
};

}  // namespace

TEST_F(HelpDeskScreensTest, LoseNoWordThatCouldNotBeSent) {
    ConversationView& view = Open();
    Write(view, "   ");
    EXPECT_THAT(desk->heard, ElementsAre("load", "read"));

    desk->isReachable = false;
    desk->delay = 1;
    const auto type = [&](std::string_view text) {
        Input::Type(text);
        Input::NextFrame();
        Frames(2);
    };
    view.SetWrittenText({});
    Tap("Writing/Paper");
    type("My umbrella");
    Input::Press(Key::Return);
    type("");
    type("is gon");  // while the letter is being sent
    Frames(80);
    EXPECT_TRUE(IsShown<MessageBoxView>());
    type("e");
    EXPECT_EQ(view.WrittenText(), "My umbrella is gone");
    Tap("Button0");
    EXPECT_EQ(views.GetTopLayerView(), &view) << "one complaint is enough";

    // The letter is kept for the next time, even if the view is closed before sending it has failed.
    Tap("Writing/Send");
    view.Close(0);
    Frames(120);
    desk->isReachable = true;
    desk->delay = 0;
    ConversationView& again = Open();
    EXPECT_EQ(again.WrittenText(), "My umbrella is gone");
    Tap("Writing/Send");
    EXPECT_EQ(desk->letters.back().body, "My umbrella is gone");
    EXPECT_EQ(desk->storedMessage, "");
}

TEST_F(HelpDeskScreensTest, TellOnceThatTheServerIsSilent) {
    desk->isReachable = false;
    desk->delay = 1;
    const ConversationView& view = Open();
    ASSERT_TRUE(IsShown<MessageBoxView>());
    Tap("Button0");
    Frames(80);
    EXPECT_EQ(views.GetTopLayerView(), &view);
}

// He strikes a key in each frame in which the letter may come back, also in a view that he has opened since.
TEST_F(HelpDeskScreensTest, LoseNoWordWhileThePlayerWritesTheNext) {
    const auto type = [&](const std::string& text) {
        for (const char letter : text) {
            Input::Type({&letter, 1});
            Input::NextFrame();
            Frames(1);
        }
    };
    {
        SCOPED_TRACE("the letter is back before he strikes the next key");
        ConversationView& view = Open();
        desk->isReachable = false;
        Tap("Writing/Paper");
        type("My umbrella");
        Input::Press(Key::Return);
        Input::NextFrame();
        Frames(60);
        type("is gone");
        EXPECT_EQ(view.WrittenText(), "My umbrella is gone");
        views.CloseAll();
        Frames(40);
    }
    const std::string next = "is " + std::string(200, 'a') + " gone";
    for (const bool isReopened : {false, true}) {
        desk->isReachable = true;
        desk->delay = 0;
        desk->storedMessage.clear();
        ConversationView* view = &Open();
        desk->isReachable = false;
        desk->delay = 3;
        Tap("Writing/Paper");
        type("My umbrella");
        Tap("Writing/Send");
        if (isReopened) {
            view->Close(0);
            Frames(10);
            view = &Open();
        }
        Tap("Writing/Paper");
        type(next);
        EXPECT_EQ(view->WrittenText(), "My umbrella " + next) << isReopened;
        EXPECT_EQ(desk->storedMessage, "My umbrella " + next) << isReopened;
        views.CloseAll();
        Frames(40);
    }
}

// It has arrived, though nobody heard of that, and came back with room for the next word.
TEST_F(HelpDeskScreensTest, SendNoLetterTwiceWhoseAnswerWasLost) {
    desk->letters = {Message(UserSupportMessageDTO{.body = "My umbrella", .sender = "user"})};
    desk->storedMessage = "My umbrella ";
    desk->delay = 3;
    ConversationView& view = Open();
    Tap("Writing/Paper");
    Input::Type("is gone");
    Input::NextFrame();
    Frames(200);
    EXPECT_EQ(view.WrittenText(), "is gone");
}

TEST_F(HelpDeskScreensTest, LetThePlayerMendWhatHeTouches) {
    ConversationView& view = Open();
    view.SetWrittenText("My umbrela is gone");
    const auto& label = view.Owner().Find("Writing/Paper/Window/Text")->Need<UILabel>();
    const auto step = [this] {
        Input::NextFrame();
        Frames(1);
    };
    const auto moveTo = [&](std::size_t letter) {
        const vec2 place = label.FindCaretPlaces(Text::ToCodePoints(label.Text()))[letter];
        const vec3 world = label.Owner().PointToWorld(vec3(place + vec2(-0.5f, 0.5f) * label.Size(), 0));
        Input::MovePointer(Camera::OfLayer(label.Owner().Layer())->WorldToScreen(world));
        step();
    };
    const auto drag = [&](std::size_t from, std::size_t to) {
        moveTo(from);
        Input::Press(0);
        step();
        moveTo(to);
        Input::Release(0);
        step();
    };
    const auto type = [&](std::string_view text) {
        Input::Type(text);
        step();
        return view.WrittenText();
    };
    drag(9, 9);
    EXPECT_EQ(type("l"), "My umbrella is gone");
    drag(3, 11);
    EXPECT_EQ(type("hat"), "My hat is gone");
    drag(12, 12);
    drag(12, 12);
    EXPECT_EQ(type("here"), "My hat is here") << "a double click selects a word";
}

TEST_F(HelpDeskScreensTest, AskWhoWritesAndKeepTheLetterWithoutAnAnswer) {
    desk->name.clear();
    ConversationView& view = Open();
    Write(view, "Hello");
    ASSERT_TRUE(IsShown<UserInformationInputView>());
    Tap("OK");  // rejected, because the name is empty
    ASSERT_TRUE(IsShown<UserInformationInputView>());
    views.GetTopLayerView()->Close(0);
    Frames(40);
    EXPECT_EQ(view.WrittenText(), "Hello");
    EXPECT_TRUE(desk->letters.empty());

    Tap("Writing/Send");
    views.GetTopLayerView()->Close(std::string("Kim"));
    Frames(40);
    EXPECT_EQ(desk->letters.back().body, "Hello");
}

TEST_F(HelpDeskScreensTest, OfferPresentsOnceAtATimeAndNotWhileThePlayerWrites) {
    ConversationView& view = Open();
    Tap("Writing/Paper");
    Input::Type("And my gla");
    Input::NextFrame();
    Frames(2);
    desk->Answer(WithGift("Coin"));
    desk->Answer(WithGift("BoosterShield"));
    Frames(40);
    EXPECT_EQ(views.GetTopLayerView(), &view);
    EXPECT_EQ(view.WrittenText(), "And my gla");
    view.HideKeyboard();
    Frames(40);
    ASSERT_TRUE(IsShown<ClaimView>());
    desk->NotificationReceived.Raise();
    Frames(40);
    views.GetTopLayerView()->Close(0);
    Frames(40);
    desk->NotificationReceived.Raise();
    Frames(40);
    EXPECT_EQ(views.GetTopLayerView(), &view) << "he knows";
    view.AttachmentClicked.Raise();
    Frames(40);
    Tap("Claim");
    ASSERT_TRUE(IsShown<UserSupportRewardView>());
    views.CloseAll({&view});
    Frames(40);
    EXPECT_FALSE(IsShown<ClaimView>());
    EXPECT_TRUE(desk->GetMessagesWithGifts().empty());
}

TEST_F(HelpDeskScreensTest, ShowNoEmptyBubbles) {
    desk->letters = {PretendHelpDesk::FromStaff(" \n"), WithGift("Coin"), PretendHelpDesk::FromStaff("Ahoy!\r\n")};
    desk->letters[0].bodyTranslated = " ";
    desk->letters[1].body.clear();
    const auto& entries = Open().Owner().GetInTree<UIVerticalListVariableHeightItems>(true)->ScrollRoot().Children();
    ASSERT_EQ(entries.size(), 3u) << "the greeting, the present, and what says something";
    EXPECT_TRUE(entries[1]->Get<AttachmentCard>());
    EXPECT_EQ(entries[2]->GetInTree<UILabel>()->Text(), "Ahoy!");
}

TEST_F(HelpDeskScreensTest, TellWhatHasBecomeOfAPresentThatIsNoneNow) {
    for (const auto& [gifts, text] :
         {std::pair(PretendHelpDesk::Gifts::AreKept, "It is yours! We keep it for you until you can use it."),
          {PretendHelpDesk::Gifts::AreTaken, "You have it already"}}) {
        desk->letters = {WithGift("season-pass-points")};
        desk->gifts = gifts;
        ConversationView& view = Open();
        ASSERT_TRUE(IsShown<ClaimView>());
        Tap("Claim");
        ASSERT_TRUE(IsShown<MessageBoxView>());
        EXPECT_EQ(views.GetTopLayerView()->Owner().Find("Message")->GetInTree<UILabel>()->Text(), text);
        Tap("Button0");
        view.Close(0);
        Frames(40);
    }
}

TEST_F(HelpDeskScreensTest, LoadALetterThatComesWhileOthersAreLoaded) {
    desk->delay = 0.2f;
    Open();
    desk->letters = {PretendHelpDesk::FromStaff("First")};
    Frames(60);
    desk->heard.clear();
    desk->Answer(PretendHelpDesk::FromStaff("Second"));
    Frames(15);  // both letters are loaded, and are just being marked as read
    desk->Answer(PretendHelpDesk::FromStaff("Third"));
    Frames(60);
    EXPECT_EQ(desk->GetMessages().size(), 3);
    EXPECT_THAT(desk->heard, ElementsAre("load", "read", "load", "read"));
}

TEST_F(HelpDeskScreensTest, KeepWhatIsBeingReadInPlaceUntilSomethingNewComes) {
    for (int i = 0; i < 30; ++i) {
        desk->letters.push_back(PretendHelpDesk::FromStaff("Text"));
        desk->letters.back().bodyTranslated = "A text that is so much longer that it needs three lines in the list";
    }
    ConversationView& view = Open();
    auto& list = *view.Owner().GetInTree<UIVerticalListVariableHeightItems>(true);
    const auto topOf = [&](std::size_t entry) {
        return list.ActualScrollOffset().y +
               list.ScrollRoot().Children()[entry]->Need<UIElement>().GetRectInLocalPos().Top();
    };
    const float end = list.ActualScrollOffset().y;
    list.SetScroll(list.ActualScrollOffset() + vec2(0, topOf(12) * -1 + list.Size().y / 2));
    const float place = topOf(12);
    list.ScrollRoot().Children()[12]->Need<MessageRenderer>().Toggled.Raise(false);
    Frames(2);
    EXPECT_FALSE(desk->prefersTranslation);
    EXPECT_NEAR(topOf(12), place, 1);
    desk->Answer(PretendHelpDesk::FromStaff("New"));
    Frames(10);
    EXPECT_NEAR(list.ActualScrollOffset().y, end, 1);
}

TEST_F(HelpDeskScreensTest, TellTheAgeOfLettersInThePlayersLanguage) {
    const auto speak = [](LanguageCode language) {
        const auto runtime = std::make_shared<LocalizationRuntime>(
            language, [](const std::string& file) { return Resources::LoadBytes("Localization/" + file); });
        runtime->LoadBestFittingTranslations();
        L::SetRuntime(runtime);
    };
    const auto ageAfter = [](double hours) {
        Message letter;
        letter.createdAt =
            (DateTime::UtcNow() - TimeSpan::FromSeconds(hours * 3600)).Format("yyyy-MM-dd'T'HH:mm:ss'Z'");
        return GetAge(letter);
    };
    speak(LanguageCode::DE);
    const std::pair<double, const char*> cases[]{{0, "gerade eben"},       {0.025, "vor 1 Minute"},
                                                 {0.51, "vor 30 Minuten"}, {1.5, "vor 1 Stunde"},
                                                 {3.5, "vor 3 Stunden"},   {36, "gestern"},
                                                 {60, "vor 2 Tagen"},      {180, "vor 1 Woche"},
                                                 {480, "vor 3 Wochen"},    {800, ""}};
    for (const auto& [hours, text] : cases) EXPECT_EQ(ageAfter(hours), text) << hours;
    speak(LanguageCode::EN);
    EXPECT_EQ(ageAfter(180), "1 week ago");
}

TEST_F(HelpDeskScreensTest, RestoreOnlyAGameThatIsWholeAndThatThePlayerHasSeen) {
    Message letter = PretendHelpDesk::FromStaff("Found it!");
    letter.backup = UserSupportBackupDTO{"pending", "", ""};
    desk->letters = {letter};
    ConversationView& view = Open();
    view.BackupClicked.Raise();
    Frames(40);
    ASSERT_TRUE(IsShown<MessageBoxView>());
    Tap("Button0");
    EXPECT_THAT(desk->heard, testing::Contains("dismiss"));

    desk->letters[0].backup->data = "{}";
    desk->NotificationReceived.Raise();
    Frames(10);
    view.BackupClicked.Raise();
    Frames(40);
    ASSERT_TRUE(IsShown<BackupDialogueView>());
    desk->canRestore = false;  // the disk has become full
    Tap("Take");
    Tap("Button0");
    EXPECT_FALSE(desk->restored);
    desk->canRestore = true;
    view.BackupClicked.Raise();
    Frames(40);
    Tap("Take");
    EXPECT_FALSE(desk->restored) << "not before the notice is confirmed";
    Tap("Button0");
    EXPECT_TRUE(desk->restored);
}

TEST_F(HelpDeskScreensTest, LetThePlayerTryAgainWhenHisPictureIsRefused) {
    ConversationView& view = Open();
    std::filesystem::path file = "docs/texts.md";
    PictureChooser::SetPresenter([&](const PictureChooser::Chosen& chosen) { chosen(file); });
    view.ImageSelectorClicked.Raise();
    Frames(40);
    auto* preview = views.FindView<ImageUploadPreviewView>();
    ASSERT_TRUE(preview);
    const auto await = [&](const char* button) {
        for (int i = 0; i < 3000 && !preview->Owner().Find(button)->IsActive(); ++i) Frames(1);
        Frames(40);
    };
    desk->name.clear();
    Tap("Choose");
    views.GetTopLayerView()->Close(std::string("Kim"));  // he is asked for his name, and then chooses
    await("Choose");
    ASSERT_TRUE(IsShown<MessageBoxView>()) << "it is none";
    Tap("Button0");
    const auto presenter = PictureChooser::SetPresenter({});
    Tap("Choose");
    ASSERT_TRUE(IsShown<MessageBoxView>()) << "nothing opens, and he doesn't hear why";
    Tap("Button0");
    PictureChooser::SetPresenter(presenter);
    file = "docs/level.png";
    Tap("Choose");
    await("Send");
    desk->isReachable = false;
    Tap("Send");
    ASSERT_TRUE(IsShown<MessageBoxView>());
    Tap("Button0");
    desk->isReachable = true;
    Tap("Send");
    EXPECT_EQ(views.GetTopLayerView(), &view);
    ASSERT_EQ(desk->letters.size(), 1u);
    EXPECT_TRUE(desk->letters[0].fileAttachments[0].fileName.starts_with("level-"));
}

TEST_F(HelpDeskScreensTest, AskNoNameOfWhoLeaves) {
    desk->name.clear();
    ConversationView& view = Open();
    view.ImageSelectorClicked.Raise();
    Frames(40);
    SceneObject& preview = views.GetTopLayerView()->Owner();
    views.GetTopLayerView()->Close(0);
    preview.Find("Choose")->GetInTree<UIButton>()->FireEvent();
    Frames(40);
    EXPECT_EQ(views.GetTopLayerView(), &view);
}

// The map goes on, whatever closes these views.
TEST_F(HelpDeskScreensTest, TellOnTheMapOfRewardsFirstAndOfNoneThatIsTaken) {
    const auto run = [this] {
        auto fiber = Fiber::Run(factory->CreatePopupViewController()->Run());
        Frames(40);
        return fiber;
    };
    EXPECT_TRUE(run()->IsTerminated());

    // The player declines.
    desk->unread = {WithGift("Coin", MessageContext::FACEBOOK)};
    auto popup = run();
    views.CloseAll();
    Frames(40);
    EXPECT_TRUE(popup->IsTerminated());
    EXPECT_FALSE(desk->unread.empty()) << "it has to be offered again";

    desk->unread.push_back(PretendHelpDesk::FromStaff("Ahoy!"));
    popup = run();
    ASSERT_TRUE(IsShown<ClaimEngagementRewardsView>());
    views.CloseAll();
    Frames(40);
    ASSERT_TRUE(IsShown<AvailableMessagesPopupView>());
    views.CloseAll();
    Frames(40);
    EXPECT_TRUE(popup->IsTerminated());

    desk->unread.pop_back();
    desk->unread[0].attachments[0].claimed = true;
    popup = run();
    EXPECT_TRUE(popup->IsTerminated());
    EXPECT_TRUE(desk->unread.empty()) << "it is marked as read";
}

TEST_F(HelpDeskScreensTest, CountUnreadLettersOnTheBadge) {
    repository.Register<IUnreadMessages>(desk);
    repository.Register<IConversations>(desk);
    SceneObject& badge = *Resources::Clone("Support/MessagesBadge").Find("Badge");
    const Message reward = WithGift("Coin", MessageContext::FACEBOOK);
    const struct {
        std::vector<Message> unread;
        const char* shown;
    } cases[] = {{{}, ""}, {{reward}, ""}, {{reward, reward, WithGift("Coin")}, "3"}, {{}, ""}};
    for (const auto& [unread, shown] : cases) {
        desk->unread = unread;
        desk->NewMessagesAvailable.Raise();
        Frames(1);
        EXPECT_EQ(badge.IsActive() ? badge.Find("Text")->Need<UILabel>().Text() : "", shown);
    }
}

TEST_F(HelpDeskScreensTest, TheSupportLearnsWhatItCanSend) {
    EXPECT_EQ(
        JsonSerializer::Encode(ListAttachments(*ManagerRepository::Get<IInventoryManager>()).at(2)),
        R"({"description":"","displayGroup":0,"gameEnum":"Coin","maxAmount":15000,"name":"Coins","type":"number"})");
}
