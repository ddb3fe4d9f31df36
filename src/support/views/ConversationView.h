#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "content/UrlCaching.h"
#include "support/SupportUser.h"
#include "support/views/ConversationEntries.h"
#include "ui/TextInput.h"
#include "ui/UIListPanels.h"
#include "ui/UIView.h"

namespace UserSupport {

// The conversation, and below it the line in which the player writes. Shown with the user (IUser) and a cache for the
// pictures (IUrlCacher).
class ConversationView final : public UIView {
public:
    static void Describe(Description<ConversationView>& type);

    Event<const std::string&> SubmitMessage;
    Event<> AttachmentClicked, ImageSelectorClicked, BackupClicked;

    void RenderMessages(const std::vector<Message>& shown);
    void AllowPictures(bool isPossible);
    void ShowLoadingIndicator();  // call this as often as HideLoadingIndicator
    void HideLoadingIndicator();

    const std::string& WrittenText();
    void SetWrittenText(std::string text);
    // Puts letters that haven't arrived back in front of what the player has written since, and returns them.
    std::string PutBackLetters();
    bool IsWriting() const { return keyboardHandler->IsOpen(); }
    void HideKeyboard() { keyboardHandler->Hide(); }

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillAppear() override;
    void ScreenSizeChanged() override { isStale = true; }
    void Update() override;

private:
    void OnReply() { keyboardHandler->Show(WrittenText()); }
    void SendPressed() { Send(); }
    void SelectImage() { ImageSelectorClicked.Raise(); }
    void Send();
    void ShowWrittenText();
    void ShowWhatGoesOn();
    void TakeTyped(const std::string& text);

    void DrawMessages(bool isNew);
    void AddMessage(const Message& message);
    void AddText(const Message& message);
    void AddPicture(const FileAttachment& file, const Message& message);
    void AddFile(const FileAttachment& file);
    void AddGifts(const Message& message);
    void AddBackup(const Backup& backup);
    void AddCard(const AttachmentCard::Look& look, std::function<void()> whenTapped);
    void Add(SceneObject& entry);
    static Routine LoadPicture(Handle<ConversationView> self, std::string url, Handle<ImageMessageRenderer> entry);
    UIElement* FindTopEntry() const;

    std::shared_ptr<IUser> user;
    std::shared_ptr<IUrlCacher> pictures;
    std::map<std::string, std::shared_ptr<Texture>> shownPictures;  // by their addresses
    std::vector<Message> messages;
    bool isStale = false;  // the list has to be made anew
    double timeDrawn = 0;

    Handle<KeyboardHandler> keyboardHandler;
    std::string written, typed;  // `typed` is the text that the keyboard has reported last
    Handle<UIElement> paper;     // grows upwards with the text on it
    Handle<UILabel> text;
    Handle<SceneObject> placeholder;

    Handle<UIVerticalListVariableHeightItems> itemList;
    Handle<SceneObject> messageRendererUser, messageRendererSupport, messageRendererSentResponse,
        messageRendererImageUser, messageRendererImageSupport, messageRendererCard;
    Handle<SceneObject> imageSelectorButton, ornament, loadingIndicator;  // one of them is shown
    bool canSendPictures = false;
    int runningRequests = 0;
    std::vector<Subscription> subscriptions, entrySubscriptions;
};

}  // namespace UserSupport
