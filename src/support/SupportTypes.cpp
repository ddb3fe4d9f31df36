#include "support/SupportTypes.h"

#include "base/TypeRegistry.h"
#include "support/views/ConversationView.h"
#include "support/views/MessagesBadgeBehaviour.h"
#include "support/views/SupportDialogs.h"

void RegisterSupportTypes() {
    using namespace UserSupport;
    TypeRegistry::Add(MakeTypeModule<ConversationView, MessageRenderer, ImageMessageRenderer, AttachmentCard, ClaimView,
                                     AvailableMessagesPopupView, ClaimEngagementRewardsView, UserSupportRewardView,
                                     UserInformationInputView, BackupDetailsRenderer, BackupDialogueView,
                                     ImageUploadPreviewView, MessagesBadgeBehaviour>("help desk"));
}
