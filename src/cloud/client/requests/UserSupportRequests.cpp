#include "cloud/client/RequestFactory.h"
#include "cloud/client/UserSupportRecords.h"

using enum AuthenticationMode;

RequestFor<NullResult> RequestFactory::CreateUserSupportConversationsApplyBackupRequest(
    UserSupportBackupParameters body, RequestPriority priority) const {
    return Make<NullResult>("/game/v1/user-support-conversations/apply-backup", Device, body, priority);
}

RequestFor<UserSupportConversationCheckUnreadResult> RequestFactory::CreateUserSupportConversationCheckUnreadRequest(
    NullParameters body, RequestPriority priority) const {
    return Make<UserSupportConversationCheckUnreadResult>("/game/v1/user-support-conversations/check-unread", Device,
                                                          body, priority);
}

RequestFor<UserSupportConversationsClaimAllAttachmentsResult>
RequestFactory::CreateUserSupportConversationsClaimAllAttachmentsRequest(NullParameters body,
                                                                         RequestPriority priority) const {
    return Make<UserSupportConversationsClaimAllAttachmentsResult>(
        "/game/v1/user-support-conversations/claim-all-attachments", Device, body, priority);
}

RequestFor<UserSupportConversationsClaimAttachmentsResult>
RequestFactory::CreateUserSupportConversationsClaimAttachmentsRequest(
    UserSupportConversationsClaimAttachmentsParameters body, RequestPriority priority) const {
    return Make<UserSupportConversationsClaimAttachmentsResult>("/game/v1/user-support-conversations/claim-attachments",
                                                                Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateUserSupportConversationsDismissBackupRequest(
    UserSupportBackupParameters body, RequestPriority priority) const {
    return Make<NullResult>("/game/v1/user-support-conversations/dismiss-backup", Device, body, priority);
}

RequestFor<UserSupportConversationsGeneratePartialUploadRequestResult>
RequestFactory::CreateUserSupportConversationsGeneratePartialUploadRequestRequest(NullParameters body,
                                                                                  RequestPriority priority) const {
    return Make<UserSupportConversationsGeneratePartialUploadRequestResult>(
        "/game/v1/user-support-conversations/generate-partial-upload-request", Device, body, priority);
}

RequestFor<UserSupportMessagesResult> RequestFactory::CreateUserSupportConversationsGetAllRequest(
    NullParameters body, RequestPriority priority) const {
    return Make<UserSupportMessagesResult>("/game/v1/user-support-conversations/get-all", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateUserSupportConversationsSetConversationsReadRequest(
    UserSupportConversationsSetConversationsReadParameters body, RequestPriority priority) const {
    return Make<NullResult>("/game/v1/user-support-conversations/set-conversation-read", Device, body, priority);
}

RequestFor<UserSupportConversationsSubmitResult> RequestFactory::CreateUserSupportConversationsSubmitRequest(
    UserSupportConversationsSubmitParameters body, RequestPriority priority) const {
    return Make<UserSupportConversationsSubmitResult>("/game/v1/user-support-conversations/submit", Device, body,
                                                      priority);
}
