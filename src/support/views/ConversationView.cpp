#include "support/views/ConversationView.h"

#include <algorithm>
#include <tuple>

#include "base/Text.h"
#include "engine/app/Time.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "runtime/UrlHelper.h"
#include "support/game/Pictures.h"

namespace UserSupport {

void ConversationView::Describe(Description<ConversationView>& type) {
    type.Extends<UIView>()
        .Field("keyboardHandler", &ConversationView::keyboardHandler)
        .Field("paper", &ConversationView::paper)
        .Field("text", &ConversationView::text)
        .Field("placeholder", &ConversationView::placeholder)
        .Field("itemList", &ConversationView::itemList)
        .Field("messageRendererUser", &ConversationView::messageRendererUser)
        .Field("messageRendererSupport", &ConversationView::messageRendererSupport)
        .Field("messageRendererSentResponse", &ConversationView::messageRendererSentResponse)
        .Field("messageRendererImageUser", &ConversationView::messageRendererImageUser)
        .Field("messageRendererImageSupport", &ConversationView::messageRendererImageSupport)
        .Field("messageRendererCard", &ConversationView::messageRendererCard)
        .Field("imageSelectorButton", &ConversationView::imageSelectorButton)
        .Field("ornament", &ConversationView::ornament)
        .Field("loadingIndicator", &ConversationView::loadingIndicator);
    type.Message("OnReply", &ConversationView::OnReply)
        .Message("SendPressed", &ConversationView::SendPressed)
        .Message("SelectImage", &ConversationView::SelectImage);
}

void ConversationView::ViewLoad(const ViewParameters&) {
    user = NeedParameter<std::shared_ptr<IUser>>(0);
    pictures = NeedParameter<std::shared_ptr<IUrlCacher>>(1);
}

void ConversationView::ViewWillAppear() {
    for (auto* const told : {&keyboardHandler->input, &keyboardHandler->cancelled})
        subscriptions.push_back(told->Subscribe([this](const std::string& now) { TakeTyped(now); }));
    subscriptions.push_back(keyboardHandler->done.Subscribe([this](const std::string&) {
        typed.clear();
        keyboardHandler->Show({});  // opens the keyboard again, so that the player can go on writing
        Send();
    }));
    subscriptions.push_back(user->lettersReturned.Subscribe([this] {
        if (!IsClosing()) PutBackLetters();  // the next view finds them
    }));
    SetWrittenText(user->StoredMessage());
}

// ---- Writing

// Takes over what the keyboard reports. It reports its text again and again, even after it was closed. So only changes
// count, and text that was set here since then stays.
void ConversationView::TakeTyped(const std::string& now) {
    if (now == typed) return;
    typed = written = now;
    ShowWrittenText();
}

// Keys that were struck in this frame count, although the keyboard hasn't reported them yet.
const std::string& ConversationView::WrittenText() {
    TakeTyped(keyboardHandler->GetInput());
    return written;
}

void ConversationView::SetWrittenText(std::string now) {
    written = std::move(now);
    ShowWrittenText();
    if (IsWriting()) keyboardHandler->SetText(typed = written);
}

std::string ConversationView::PutBackLetters() {
    std::string letters = user->TakeBackLetters();
    // Who is about to write goes on behind them.
    if (!letters.empty()) SetWrittenText(WrittenText().empty() && !IsWriting() ? letters : letters + " " + written);
    return letters;
}

void ConversationView::Send() {
    const std::string letter(Text::Trim(WrittenText()));
    if (letter.empty()) return;
    written.clear();
    ShowWrittenText();
    SubmitMessage.Raise(letter);
}

// Shows the text that the player is writing, and stores it, so that it is there again next time if he doesn't send it.
void ConversationView::ShowWrittenText() {
    user->SetStoredMessage(written);
    constexpr float least = 76, most = 240, border = 40;
    placeholder->SetActive(written.empty());
    text->SetText(written);
    text->UpdateGeometry();
    const float height = written.empty() ? 0 : text->Size().y;
    paper->SetSizeAndDoLayout({paper->Size().x, std::clamp(height + border, least, most)});
    paper->SetLocalPosition({paper->LocalPosition().x, (paper->Size().y - least) / 2});
}

void ConversationView::Update() {
    if (std::exchange(isStale, false)) DrawMessages(false);
}

// ---- What goes on

void ConversationView::AllowPictures(bool isPossible) {
    canSendPictures = isPossible;
    ShowWhatGoesOn();
}

void ConversationView::ShowLoadingIndicator() {
    ++runningRequests;
    ShowWhatGoesOn();
}

void ConversationView::HideLoadingIndicator() {
    --runningRequests;
    ShowWhatGoesOn();
}

void ConversationView::ShowWhatGoesOn() {
    loadingIndicator->SetActive(runningRequests > 0);
    imageSelectorButton->SetActive(runningRequests == 0 && canSendPictures);
    ornament->SetActive(runningRequests == 0 && !canSendPictures);
}

// ---- The list

// Shows the letters. This is called whenever the backend was asked for something, and usually only the ages of the
// letters have changed.
void ConversationView::RenderMessages(const std::vector<Message>& shown) {
    constexpr float untilAgesChange = 60;
    const auto seen = [](const Message& letter) {
        return std::tie(letter.id, letter.createdAt, letter.sender, letter.body, letter.bodyTranslated,
                        letter.attachments, letter.fileAttachments, letter.backup);
    };
    const bool isEmpty = itemList->ScrollRoot().Children().empty(), isNew = shown.size() != messages.size() || isEmpty;
    const bool isSame = !isEmpty && std::ranges::equal(shown, messages, {}, seen, seen);
    messages = shown;
    if (!isSame || Time::Now() - timeDrawn > untilAgesChange) DrawMessages(isNew);
}

// Builds the list. What the player is reading stays in its place, unless there is something new.
void ConversationView::DrawMessages(bool isNew) {
    timeDrawn = Time::Now();
    const UIElement* const before = FindTopEntry();
    const auto topOf = [](const UIElement& entry) { return entry.GetRectInLocalPos().Top(); };
    const auto place = static_cast<std::size_t>(before ? before->Owner().ChildIndex() : 0);
    const float shift = before ? itemList->ActualScrollOffset().y + topOf(*before) : 0;

    entrySubscriptions.clear();
    itemList->BeginAdding();
    const std::string name = user->Name();
    SceneObject& greeting = SceneObject::Clone(*messageRendererSupport);
    greeting.Need<MessageRenderer>().Render(name.empty()
                                                ? L::Get("Ahoy!\nWhat can we do for you?")
                                                : Text::Fill(L::Get("Ahoy, {0}!\nWhat can we do for you?"), {name}),
                                            {}, itemList->Size().x);
    Add(greeting);
    for (const Message& message : messages) AddMessage(message);
    if (!messages.empty() && messages.back().sender != MessageSender::SUPPORT)
        Add(SceneObject::Clone(*messageRendererSentResponse));
    itemList->EndAdding();

    const auto& entries = itemList->ScrollRoot().Children();
    if (isNew || place >= entries.size())
        itemList->SetScroll(itemList->TotalContentSize());
    else
        itemList->SetScroll({0, shift - topOf(entries[place]->Need<UIElement>())});
}

UIElement* ConversationView::FindTopEntry() const {
    const float top = itemList->Size().y / 2 - itemList->ActualScrollOffset().y;
    for (const auto& entry : itemList->ScrollRoot().Children()) {
        auto& element = entry->Need<UIElement>();
        if (element.GetRectInLocalPos().y < top) return &element;
    }
    return nullptr;
}

void ConversationView::Add(SceneObject& entry) { itemList->AddToContent(entry.Need<UIElement>()); }

void ConversationView::AddMessage(const Message& message) {
    const bool isFromStaff = message.sender == MessageSender::SUPPORT;
    const std::vector<FileAttachment> files = message.GetFiles();
    const auto image = std::ranges::find_if(files, &FileAttachment::IsImage);
    if (message.IsFromPlayer() && image != files.end()) return AddPicture(files.front(), message);
    AddText(message);
    if (!isFromStaff) return;
    for (const FileAttachment& file : files) {
        if (file.IsImage()) AddPicture(file, message);
        if (file.IsFile()) AddFile(file);
    }
    if (!message.attachments.empty()) AddGifts(message);
    if (const auto backup = message.GetBackup()) AddBackup(*backup);
}

void ConversationView::AddText(const Message& message) {
    const bool isFromStaff = message.sender == MessageSender::SUPPORT;
    const bool isTranslated = isFromStaff && message.HasTranslatedMessageBody() && user->PrefersTranslation();
    const std::string_view words = Text::Trim(isTranslated ? message.bodyTranslated : message.body);
    if (words.empty() && !message.HasTranslatedMessageBody()) return;  // it only brings something
    SceneObject& entry = SceneObject::Clone(isFromStaff ? *messageRendererSupport : *messageRendererUser);
    auto& renderer = entry.Need<MessageRenderer>();
    if (isFromStaff && message.HasTranslatedMessageBody()) renderer.ShowTranslationSwitch(isTranslated);
    renderer.Render(std::string(words), GetAge(message), itemList->Size().x);
    entrySubscriptions.push_back(renderer.Toggled.Subscribe([this](bool isWanted) {
        user->SetPrefersTranslation(isWanted);
        isStale = true;  // rebuilt later, because this event comes from an entry that would be destroyed
    }));
    Add(entry);
}

void ConversationView::AddPicture(const FileAttachment& file, const Message& message) {
    SceneObject& entry =
        SceneObject::Clone(message.IsFromPlayer() ? *messageRendererImageUser : *messageRendererImageSupport);
    auto& renderer = entry.Need<ImageMessageRenderer>();
    renderer.Render(GetAge(message));
    entrySubscriptions.push_back(renderer.Selected.Subscribe([url = file.url] { URLHelper::OpenWebAddress(url); }));
    Add(entry);
    const auto known = shownPictures.find(file.url);
    if (known != shownPictures.end())
        renderer.SetTexture(known->second);
    else
        FiberCtrl::Pool().Run(LoadPicture(this, file.url, &renderer));
}

// Loads a picture into its entry. If it can't be loaded, the entry goes on waiting.
Routine ConversationView::LoadPicture(Handle<ConversationView> self, std::string url,
                                      Handle<ImageMessageRenderer> entry) {
    const auto cacher = self->pictures;
    const EnumeratorResult<bool> isThere;
    co_yield cacher->Cache(url, isThere);
    if (!isThere.value || !self || !entry) co_return;
    const EnumeratorResult<std::shared_ptr<Texture>> picture;
    co_yield ReadTexture(cacher->GetCachePath(url), picture);
    if (!picture.value) cacher->Delete(cacher->GetCachePath(url));  // to be downloaded anew
    if (!picture.value || !self || !entry) co_return;
    self->shownPictures[url] = picture.value;
    entry->SetTexture(picture.value);
}

void ConversationView::AddFile(const FileAttachment& file) {
    const bool isFilm = file.fileType.starts_with("video");
    AddCard({.background = "row",
             .title = file.fileName.empty() ? L::Get(isFilm ? "A film" : "A document") : file.fileName,
             .explanation = L::Get("Have a look"),
             .sign = "arrow-right",
             .signBackground = "round-blue",
             .picture = file.GetIconPath()},
            [url = file.url] { URLHelper::OpenWebAddress(url); });
}

void ConversationView::AddGifts(const Message& message) {
    if (message.GetUnclaimedAttachments().empty())
        AddCard({.background = "row-done",
                 .icon = "gift",
                 .title = L::Get("Your present"),
                 .explanation = L::Get("You have it already"),
                 .sign = "check",
                 .signBackground = "round-green"},
                {});
    else
        AddCard({.background = "row-ready",
                 .icon = "gift",
                 .title = L::Get("A present for you!"),
                 .explanation = L::Get("Open it"),
                 .sign = "arrow-right",
                 .signBackground = "round-green"},
                [this] { AttachmentClicked.Raise(); });
}

void ConversationView::AddBackup(const Backup& backup) {
    if (backup.IsPending())
        AddCard({.background = "row-ready",
                 .icon = "device",
                 .title = L::Get("Your saved game"),
                 .explanation = L::Get("Have a look at it"),
                 .sign = "arrow-right",
                 .signBackground = "round-green",
                 .plate = "square-yellow"},
                [this] { BackupClicked.Raise(); });
    else if (backup.state == Backup::APPLIED)
        AddCard({.background = "row-done",
                 .icon = "device",
                 .title = L::Get("Saved game"),
                 .explanation = L::Get("You're playing it now"),
                 .sign = "check",
                 .signBackground = "round-green",
                 .plate = "square-grey"},
                {});
    else if (backup.state == Backup::DISMISSED)
        AddCard({.background = "row",
                 .icon = "device",
                 .title = L::Get("Saved game"),
                 .explanation = L::Get("Not taken"),
                 .sign = "cross",
                 .signBackground = "round-grey",
                 .plate = "square-grey"},
                {});
}

void ConversationView::AddCard(const AttachmentCard::Look& look, std::function<void()> whenTapped) {
    SceneObject& entry = SceneObject::Clone(*messageRendererCard);
    auto& card = entry.Need<AttachmentCard>();
    card.Render(look);
    if (whenTapped) entrySubscriptions.push_back(card.Selected.Subscribe(std::move(whenTapped)));
    Add(entry);
}

}  // namespace UserSupport
