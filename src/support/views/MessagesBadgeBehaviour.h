#pragma once

#include "support/Conversations.h"
#include "ui/UILabel.h"

namespace UserSupport {

// The number of unread letters, on the button to the help desk. Hidden when there are none.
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
