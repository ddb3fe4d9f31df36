/*
 * Fills a pretend help desk with sample letters and opens the real support views on it. Each click
 * first sets the letters in the shared desk and then opens a view through a fresh controller, so
 * the order matters. The helpers at the top make letters with dates relative to now, which keeps
 * their ages the same whenever the gallery is opened.
 */
#include "game/samples/HelpDeskGallery.h"

#include "engine/assets/Resources.h"

using namespace UserSupport;

namespace {

// Gives the moment that many hours ago as text; fractions work, so 0.2 is 720 seconds ago. The Z
// at the end states UTC, which is why the time must come from UtcNow.
std::string Ago(double hours) {
    return (DateTime::UtcNow() - TimeSpan::FromSeconds(hours * 3600)).Format("yyyy-MM-ddTHH:mm:ssZ");
}

Message Letter(const char* sender, double hours, std::string text) {
    return Message(UserSupportMessageDTO{.createdAt = Ago(hours), .body = std::move(text), .sender = sender});
}

// The letters run from the oldest to the newest, and each shows another case: plain, without text,
// translated, with presents, long, and with one very long word. The extras below are added by
// index, so a letter put in between shifts them.
std::vector<Message> LettersOfEveryKind() {
    std::vector<Message> letters{Letter("user", 50, "A wave took my umbrella!"),
                                 Letter("user", 49, ""),
                                 Letter("support", 26, "Oh je! Hier ist ein neuer, und eine Kleinigkeit dazu."),
                                 Letter("user", 25, "Thanks"),
                                 Letter("support", 3,
                                        "You said that you had come much further on your old phone. We looked in every "
                                        "drawer of the harbour office, and between two cans of sardines we found a "
                                        "game that may be yours. Please have a look at it!"),
                                 Letter("user", 0.2, "Donaudampfschifffahrtsgesellschaftskapitänskajütenschlüssel?")};
    // This letter has an empty body, so the picture is all there is to show.
    letters[1].fileAttachments = {{"https://example.com/1.png", "image/png", "1"}};
    letters[2].bodyTranslated = "Oh dear! Here is a new one, and a little extra.";
    // Items with different meanings of the amount: 250 coins and one shield, but 3600 for the
    // unlimited lives.
    letters[2].attachments = {{"Coin", 250, false}, {"BoosterShield", 1, false}, {"UnlimitedLives", 3600, false}};
    // A picture, a document and a video in one letter, the last without a name.
    letters[4].fileAttachments = {{"https://example.com/2.png", "image/png", "2"},
                                  {"https://example.com/3.pdf", "application/pdf", "How to find a saved game.pdf"},
                                  {"https://example.com/4.mp4", "video/mp4", ""}};
    letters[4].backup = UserSupportBackupDTO{"pending", "{}", "2026-06-14T10:00:00Z"};
    return letters;
}

}  // namespace

void HelpDeskGallery::Describe(Description<HelpDeskGallery>& type) {
    type.Extends<UIView>()
        .Message("ShowNone", &HelpDeskGallery::ShowNone)
        .Message("ShowFew", &HelpDeskGallery::ShowFew)
        .Message("ShowMany", &HelpDeskGallery::ShowMany)
        .Message("ShowNews", &HelpDeskGallery::ShowNews)
        .Message("CutOff", &HelpDeskGallery::CutOff);
}

void HelpDeskGallery::Started() {
    // The delay makes the desk answer late, so that waiting can be seen as well.
    desk->delay = 0.5f;
    // If the picture is not found, the path is left empty.
    desk->picture = Resources::FindFile("Puzzles/Harbour.png").value_or("");
}

void HelpDeskGallery::Open() {
    MakeViewControllerFactory(PretendHelpDesk::MakeServices(desk))->CreateConversationViewController()->ShowView();
}

void HelpDeskGallery::ShowNone() {
    desk->letters.clear();
    // The name is emptied too, so the conversation begins as for someone who has not written yet.
    // The other clicks do not set it again.
    desk->name.clear();
    Open();
}

void HelpDeskGallery::ShowFew() {
    // Assigned and not appended, so repeated taps do not pile up letters.
    desk->letters = LettersOfEveryKind();
    Open();
}

void HelpDeskGallery::ShowMany() {
    desk->letters.clear();
    for (int i = 0; i < 100; ++i)
        desk->letters.push_back(Letter(i % 2 ? "support" : "user", 100 - i, fmt::format("This is letter {}", i + 1)));
    Open();
}

void HelpDeskGallery::ShowNews() {
    desk->letters = LettersOfEveryKind();
    // One unread letter is new, the other is the long one with files and a backup, which is also
    // in the conversation. The letters must be set first, as index 4 is read from them.
    desk->unread = {Letter("support", 1, "You follow us! Take this parcel, it comes from all of our cats."),
                    desk->letters[4]};
    desk->unread[0].context = MessageContext::FACEBOOK;
    desk->unread[0].attachments = {{"Coin", 100, false}};
    // Opens the popup for news instead of the conversation that Open shows.
    MakeViewControllerFactory(PretendHelpDesk::MakeServices(desk))->CreatePopupViewController()->ShowView();
}
