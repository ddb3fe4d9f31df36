// A help desk without a backend, for tests and for previews of screens.
#pragma once

#include <utility>

#include "runtime/FiberHelper.h"
#include "support/views/ViewControllers.h"

namespace UserSupport {

class PretendHelpDesk final : public IUser,
                              public IConversations,
                              public IUnreadMessages,
                              public IConversationRequests,
                              public IPushNotificationHandler,
                              public IUserSupportBackups,
                              public IImageUploader,
                              public IUrlCacher {
public:
    // The player.
    std::string name = "Kim", storedMessage;
    bool prefersTranslation = true;

    // What the backend has, and what it does.
    std::vector<Message> letters, unread;
    bool isReachable = true;
    float delay = 0;                  // before each answer, in seconds
    std::vector<std::string> heard;   // the requests
    std::optional<Message> restored;  // the game that the player has chosen
    bool canRestore = true;
    std::filesystem::path picture;  // the file that all addresses lead to

    // What happens when gifts are claimed. AreTaken: another device was faster. AreKept: the player can't have them
    // yet.
    enum class Gifts { AreThere, AreTaken, AreKept } gifts = Gifts::AreThere;

    static SupportServices MakeServices(const std::shared_ptr<PretendHelpDesk>& desk) {
        return {desk, desk, desk, desk, desk, desk, desk, desk};
    }
    static Message FromStaff(std::string text) {
        return Message(UserSupportMessageDTO{.body = std::move(text), .sender = "support"});
    }
    void Answer(Message letter) {  // a letter that comes while the player looks
        letters.push_back(std::move(letter));
        NotificationReceived.Raise();
    }

    std::string Name() const override { return name; }
    void SetName(std::string given) override { name = std::move(given); }
    const std::string& StoredMessage() const override { return storedMessage; }
    void SetStoredMessage(std::string message) override { storedMessage = std::move(message); }
    void BeginSending(const std::string&) override {}
    void EndSending(const std::string& letter, bool hasArrived) override {
        if (hasArrived) return;
        returned = letter;
        lettersReturned.Raise();
    }
    std::string TakeBackLetters() override { return std::exchange(returned, {}); }
    bool PrefersTranslation() const override { return prefersTranslation; }
    void SetPrefersTranslation(bool prefers) override { prefersTranslation = prefers; }

    const std::vector<Message>& GetMessages() const override { return loaded; }
    std::vector<Message> GetMessagesWithGifts() const override {
        std::vector<Message> found;
        for (const Message& letter : loaded)
            if (!letter.GetUnclaimedAttachments().empty()) found.push_back(letter);
        return found;
    }
    std::optional<Message> GetPendingBackup() const override {
        for (auto letter = loaded.rbegin(); letter != loaded.rend(); ++letter)
            if (letter->HasPendingBackup()) return *letter;
        return {};
    }
    const std::vector<Message>& GetNewMessagesAvailableOnServer() const override { return unread; }

    Routine LoadMessages(EnumeratorResult<RequestResult> result) override { return Do("load", result); }
    Routine SetRead(EnumeratorResult<RequestResult> result) override {
        heard.emplace_back("read");
        co_yield FiberHelper::Wait(delay);
        result.value.wasSuccessful = isReachable;
        if (!isReachable) co_return;
        for (Message& letter : letters) letter.read = true;
        unread.clear();
    }
    Routine BackupDismissed(Message, EnumeratorResult<RequestResult> result) override { return Do("dismiss", result); }
    Routine SubmitMessage(std::string text, std::vector<UserSupportFileAttachmentDTO> files,
                          EnumeratorResult<RequestResult> result) override {
        co_yield FiberHelper::Wait(delay);
        result.value.wasSubmitted = isReachable;
        if (isReachable)
            letters.emplace_back(
                UserSupportMessageDTO{.body = text, .sender = "user", .fileAttachments = std::move(files)});
        co_yield Do("submit " + text, result);
    }
    Routine Claim(std::vector<Message> claimed, EnumeratorResult<RequestResult> result) override {
        result.value.areSomeKept = gifts == Gifts::AreKept;
        if (isReachable) {
            for (const Message& letter : gifts == Gifts::AreThere ? claimed : std::vector<Message>())
                for (const Attachment& gift : letter.GetUnclaimedAttachments())
                    result.value.gifts.push_back(ToItemAmount(gift));
            for (auto* const list : {&letters, &unread})
                for (Message& letter : *list)
                    for (Attachment& gift : letter.attachments) gift.claimed = true;
        }
        co_yield Do("claim", result);
    }

    BackupSummary GetCurrentUserSettingsDetails() const override { return {18, 1250}; }
    std::optional<BackupSummary> GetNewBackupSummary(const Message& letter) const override {
        return letter.backup->data.empty() ? std::nullopt : std::optional<BackupSummary>({42, 3480});
    }
    bool CanRestore() const override { return canRestore; }
    void ReportChoice(const Message&) override {}
    void Restore(const Message& letter) override { restored = letter; }

    Routine Upload(ChosenPicture, EnumeratorResult<UploadResult> result) override {
        co_yield FiberHelper::Wait(delay);
        result.value = isReachable ? UploadResult{.url = "https://example.com/picture.png"}
                                   : UploadResult{.error = "The storage is full."};
    }
    Routine Cache(std::string, EnumeratorResult<bool> isThere) override {
        co_yield FiberHelper::Wait(delay);
        isThere.value = !picture.empty();
    }
    bool IsCached(const std::string&) const override { return false; }
    std::filesystem::path GetCachePath(const std::string&) const override { return picture; }
    std::vector<std::filesystem::path> GetAllCached() const override { return {}; }
    void Delete(const std::filesystem::path&) override {}
    std::shared_ptr<Texture> LoadTextureFromCache(const std::string&) const override { return nullptr; }

private:
    Routine Do(std::string what, EnumeratorResult<RequestResult> result) {
        heard.push_back(std::move(what));
        co_yield FiberHelper::Wait(delay);
        result.value.wasSuccessful = isReachable;
        if (!isReachable) co_return;
        loaded = letters;
        Loaded.Raise();
    }

    std::vector<Message> loaded;
    std::string returned;
};

}  // namespace UserSupport
