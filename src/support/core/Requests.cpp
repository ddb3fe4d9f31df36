#include "support/core/Requests.h"

#include <algorithm>

#include "runtime/FiberCtrl.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace UserSupport {

namespace {

bool Note(EnumeratorResult<RequestResult> result, const ICloudResponse& response) {
    if (!response.WasSuccessful() && result.value.wasSuccessful) {
        result.value.wasSuccessful = false;
        result.value.errorInfo = response.GetErrorInfo();
    }
    return response.WasSuccessful();
}

std::vector<Message> ToMessages(const std::vector<UserSupportMessageDTO>& records) {
    return {records.begin(), records.end()};
}

}  // namespace

// ---- What the screens ask for

Routine ConversationRequests::LoadMessages(EnumeratorResult<RequestResult> result) {
    result.value = {.wasSuccessful = true};
    co_yield Load(result);
    AddGifts(result);
}

Routine ConversationRequests::SubmitMessage(std::string text, std::vector<UserSupportFileAttachmentDTO> files,
                                            EnumeratorResult<RequestResult> result) {
    result.value = {.wasSuccessful = true};
    UserSupportMessageCreateDTO letter{
        .body = std::move(text), .fileAttachments = std::move(files), .meta = services.createMetaData()};
    if (letter.fileAttachments.empty()) letter.senderEmail = "";
    if (auto name = services.user->Name(); !name.empty()) letter.senderName = std::move(name);
    const bool isCounted = hasLetters;
    const auto before = CountLetters(letter);
    const auto request =
        services.factory->Make(CreateUserSupportConversationsSubmitRequest, {letter}, RequestPriority::Default);
    co_yield request->Execute();
    result.value.wasSubmitted = Note(result, request->GetResponse());
    co_yield Load(result);
    // If there is one more such letter than before, it has arrived and only the answer was lost.
    if (!result.value.wasSubmitted && isCounted && CountLetters(letter) > before)
        result.value.wasSubmitted = result.value.wasSuccessful = true;
    AddGifts(result);
}

// How many letters with the same content the player has sent.
std::ptrdiff_t ConversationRequests::CountLetters(const UserSupportMessageCreateDTO& like) const {
    const auto fileOf = [](const auto& letter) {
        return letter.fileAttachments.empty() ? std::string() : letter.fileAttachments.front().url;
    };
    return std::ranges::count_if(services.conversations->GetMessages(), [&](const Message& message) {
        return message.IsFromPlayer() && message.body == like.body && fileOf(message) == fileOf(like);
    });
}

Routine ConversationRequests::SetRead(EnumeratorResult<RequestResult> result) {
    result.value = {.wasSuccessful = true};
    const auto request = services.factory->Make(CreateUserSupportConversationsSetConversationsReadRequest,
                                                {.read = true}, RequestPriority::Default);
    co_yield request->Execute();
    Note(result, request->GetResponse());
    co_yield CheckUnread(result);
}

Routine ConversationRequests::BackupDismissed(Message message, EnumeratorResult<RequestResult> result) {
    result.value = {.wasSuccessful = true};
    const auto request = services.factory->Make(CreateUserSupportConversationsDismissBackupRequest, {message.id},
                                                RequestPriority::Default);
    co_yield request->Execute();
    Note(result, request->GetResponse());
    co_yield Load(result);
    AddGifts(result);
}

// ---- Gifts

// Claims the gifts letter by letter. So no gift is taken from a letter that this device hasn't seen, and whose state it
// couldn't look up later.
Routine ConversationRequests::Claim(std::vector<Message> messages, EnumeratorResult<RequestResult> result) {
    result.value = {.wasSuccessful = true};
    // The letters may be out of date, because the gifts may have been claimed meanwhile: on another device, or on this
    // one without an answer. If this device asked for them again and got no answer, it would take them for its own. So
    // the letters are loaded first.
    co_yield Load(result);
    if (!result.value.wasSuccessful) co_return;
    if (!services.gifts->IsHisGameHere()) {  // they wait in their letters, also for his other devices
        result.value.areSomeKept = !services.conversations->GetMessagesWithGifts().empty();
        co_return;
    }
    for (const Message& message : services.conversations->GetMessagesWithGifts())
        if (std::ranges::count(messages, message.id, &Message::id) > 0) co_yield ClaimMessage(message, result);
    co_yield Load(result);
    if (services.unreadMessages->GetNumberOfUnreadMessagesAvailableOnServer() > 0) co_yield CheckUnread(result);
    AddGifts(result);
    result.value.areSomeKept = services.gifts->AreSomeKept();
}

Routine ConversationRequests::ClaimMessage(Message message, EnumeratorResult<RequestResult> result) {
    const std::vector<Attachment> wanted = message.GetUnclaimedAttachments();
    co_yield OnExit{[self = shared_from_this()] { --self->claims; }};
    ++claims;
    if (!services.gifts->WriteDown(message.id, wanted)) {
        result.value.wasSuccessful = false;
        co_return;
    }
    UserSupportConversationsClaimAttachmentsParameters parameters{.messageId = message.id};
    for (const Attachment& attachment : wanted) parameters.attachmentNames.push_back(attachment.name);
    const auto request = services.factory->Make(CreateUserSupportConversationsClaimAttachmentsRequest, parameters,
                                                RequestPriority::Default);
    co_yield request->Execute();
    if (!Note(result, request->GetResponse())) co_return;
    services.gifts->TakeAnswer(message.id, request->GetResponse().GetResult().claimedAttachments);
    AddGifts(result);
}

void ConversationRequests::AddGifts(EnumeratorResult<RequestResult> result) {
    std::vector<ItemAmount>& gifts = result.value.gifts;
    for (const ItemAmount& gift : services.gifts->Give()) gifts.push_back(gift);
    gifts = ItemPackageExtensions::GetMergedItems(gifts);
}

// Claims the attachment that removes advertisements. Nobody waits for this. If the backend doesn't hear of it, the next
// load tries again.
Routine ConversationRequests::ClaimAdsOff(std::string messageId) {
    if (!services.gifts->IsHisGameHere()) co_return;
    services.payingUser->MarkAsPayingUser();
    VantrelPlayerPrefs::Save();  // the backend gives it away only once
    if (!VantrelPlayerPrefs::CanSave()) co_return;
    co_yield services.factory
        ->Make(CreateUserSupportConversationsClaimAttachmentsRequest, {std::move(messageId), {std::string(ADS_OFF)}},
               RequestPriority::Default)
        ->Execute();
}

// ---- What the backend has

Routine ConversationRequests::Load(EnumeratorResult<RequestResult> result) {
    const auto request =
        services.factory->Make(CreateUserSupportConversationsGetAllRequest, {}, RequestPriority::Default);
    const int asked = players;
    co_yield request->Execute();
    if (!Note(result, request->GetResponse()) || asked != players) co_return;
    std::vector<Message> messages = ToMessages(request->GetResponse().GetResult().messages);
    // While gifts are being claimed, this answer may be older than the claim, so it isn't used to look them up.
    if (claims == 0) services.gifts->LookUp(messages);
    for (const Message& message : messages)
        if (message.HasUnclaimedAdsOff()) FiberCtrl::Pool().Run(ClaimAdsOff(message.id), true);
    KeepSupported(messages);
    hasLetters = true;
    services.conversations->Set(std::move(messages));
}

Routine ConversationRequests::CheckUnread(EnumeratorResult<RequestResult> result) {
    const auto request =
        services.factory->Make(CreateUserSupportConversationCheckUnreadRequest, {}, RequestPriority::Default);
    const int asked = players;
    co_yield request->Execute();
    if (!Note(result, request->GetResponse()) || asked != players) co_return;
    std::vector<Message> messages = ToMessages(request->GetResponse().GetResult().messages);
    KeepSupported(messages);
    services.unreadMessages->SetNewMessagesAvailable(std::move(messages));
}

void ConversationRequests::KeepSupported(std::vector<Message>& messages) const {
    for (Message& message : messages)
        std::erase_if(message.attachments,
                      [this](const Attachment& attachment) { return !services.gifts->IsSupported(attachment); });
}

Routine ConversationRequests::CheckNews() {
    const EnumeratorResult<RequestResult> result;
    co_yield CheckUnread(result);
    if (services.gifts->WaitsForAnswer()) co_yield Load(result);
}

void ConversationRequests::Forget() {
    ++players;
    hasLetters = false;
    services.conversations->Set({});
    services.unreadMessages->SetNewMessagesAvailable({});
    FiberCtrl::Pool().Run(CheckNews());
}

// ---- From outside

PushNotificationHandler::PushNotificationHandler(std::shared_ptr<IPushNotification> givenPush)
    : push(std::move(givenPush)) {
    received = push->PushNotificationReceived.Subscribe([this](const PushNotificationData& data) {
        const JsonTable* const table = data.additionalData.AsTable();
        const std::string* const event = data.additionalData["event"].AsText();
        if (table && table->Contains("unreadMessages") && event && event->contains("newSupportMessage"))
            NotificationReceived.Raise();
    });
}

}  // namespace UserSupport
