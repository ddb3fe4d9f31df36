#pragma once

#include "support/Conversations.h"
#include "ui/UILabel.h"

namespace UserSupport {

// How many letters of the help desk are unread, on what leads there. It is hidden without any.
class MessagesBadgeBehaviour final : public Component {
public:
    static void Describe(Description<MessagesBadgeBehaviour>& type);

protected:
    void Started() override;

private:
    void Display(std::size_t count);

    Handle<SceneObject> badge;
    Handle<UILabel> label;
    std::shared_ptr<IUnreadMessages> unreadMessages;
    std::shared_ptr<IConversations> conversations;
    Subscription newsAvailable, loaded;
};

}  // namespace UserSupport
