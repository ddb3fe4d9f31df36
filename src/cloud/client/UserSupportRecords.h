// The conversation between a player and the support.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cloud/client/Endpoint.h"
#include "runtime/JsonSerializer.h"

struct UserSupportAttachmentDTO {
    std::string name;
    int amount = 0;
    bool claimed = false;

    bool operator==(const UserSupportAttachmentDTO&) const = default;
    static void Describe(auto& type) {
        type.Json("name", &UserSupportAttachmentDTO::name)
            .Json("amount", &UserSupportAttachmentDTO::amount)
            .Json("claimed", &UserSupportAttachmentDTO::claimed);
    }
};

struct UserSupportFileAttachmentDTO {
    std::string url, fileType, fileName;

    bool operator==(const UserSupportFileAttachmentDTO&) const = default;
    static void Describe(auto& type) {
        type.Json("url", &UserSupportFileAttachmentDTO::url)
            .Json("fileType", &UserSupportFileAttachmentDTO::fileType)
            .Json("fileName", &UserSupportFileAttachmentDTO::fileName);
    }
};

// Older settings that the support offers: "pending" until the player has answered, then "applied" or "dismissed".
struct UserSupportBackupDTO {
    std::string state, data, lastModified;

    bool operator==(const UserSupportBackupDTO&) const = default;
    static void Describe(auto& type) {
        type.Json("state", &UserSupportBackupDTO::state)
            .Json("data", &UserSupportBackupDTO::data)
            .Json("lastModified", &UserSupportBackupDTO::lastModified);
    }
};

// `sender` is "user" for the player's own messages.
struct UserSupportMessageDTO {
    std::string id, createdAt, updatedAt, bodyTranslated, context;
    bool read = false;
    std::string body, sender, senderEmail, senderName, conversationId;
    std::vector<UserSupportAttachmentDTO> attachments;
    std::string device;
    std::vector<UserSupportFileAttachmentDTO> fileAttachments;
    std::optional<UserSupportBackupDTO> backup;

    static void Describe(auto& type) {
        type.Json("_id", &UserSupportMessageDTO::id)
            .Json("createdAt", &UserSupportMessageDTO::createdAt)
            .Json("updatedAt", &UserSupportMessageDTO::updatedAt);
        type.Json("bodyTranslated", &UserSupportMessageDTO::bodyTranslated)
            .Json("context", &UserSupportMessageDTO::context)
            .Json("read", &UserSupportMessageDTO::read);
        type.Json("body", &UserSupportMessageDTO::body)
            .Json("sender", &UserSupportMessageDTO::sender)
            .Json("senderEmail", &UserSupportMessageDTO::senderEmail);
        type.Json("senderName", &UserSupportMessageDTO::senderName)
            .Json("conversationId", &UserSupportMessageDTO::conversationId)
            .Json("attachments", &UserSupportMessageDTO::attachments);
        type.Json("device", &UserSupportMessageDTO::device)
            .Json("fileAttachments", &UserSupportMessageDTO::fileAttachments)
            .Json("backup", &UserSupportMessageDTO::backup);
    }
};

struct UserSupportMessagesResult {
    std::vector<UserSupportMessageDTO> messages;

    static void Describe(auto& type) { type.Json("messages", &UserSupportMessagesResult::messages); }
};

inline constexpr Endpoint<NullParameters, UserSupportMessagesResult> CreateUserSupportConversationsGetAllRequest{
    .path = "/game/v1/user-support-conversations/get-all", .subject = RequestSubject::Player};

struct UserSupportConversationCheckUnreadResult : UserSupportMessagesResult {
    int unread = 0;

    static void Describe(auto& type) {
        type.template Extends<UserSupportMessagesResult>().Json("unread",
                                                                &UserSupportConversationCheckUnreadResult::unread);
    }
};

inline constexpr Endpoint<NullParameters, UserSupportConversationCheckUnreadResult>
    CreateUserSupportConversationCheckUnreadRequest{.path = "/game/v1/user-support-conversations/check-unread",
                                                    .subject = RequestSubject::Player};

struct UserSupportConversationsSetConversationsReadParameters {
    bool read = false;

    static void Describe(auto& type) {
        type.Json("read", &UserSupportConversationsSetConversationsReadParameters::read);
    }
};

inline constexpr Endpoint<UserSupportConversationsSetConversationsReadParameters, NullResult>
    CreateUserSupportConversationsSetConversationsReadRequest{
        .path = "/game/v1/user-support-conversations/set-conversation-read", .subject = RequestSubject::Player};

struct UserSupportMessageCreateDTO {
    std::string body;
    std::optional<std::string> senderEmail, senderName, context;
    std::vector<UserSupportFileAttachmentDTO> fileAttachments;
    Json meta;

    static void Describe(auto& type) {
        type.Json("body", &UserSupportMessageCreateDTO::body)
            .Json("senderEmail", &UserSupportMessageCreateDTO::senderEmail)
            .Json("senderName", &UserSupportMessageCreateDTO::senderName);
        type.Json("context", &UserSupportMessageCreateDTO::context)
            .Json("fileAttachments", &UserSupportMessageCreateDTO::fileAttachments)
            .Json("meta", &UserSupportMessageCreateDTO::meta);
    }
};

struct UserSupportConversationsSubmitParameters {
    UserSupportMessageCreateDTO message;

    static void Describe(auto& type) { type.Json("message", &UserSupportConversationsSubmitParameters::message); }
};

struct UserSupportConversationsSubmitResult {
    std::string id, conversationId;

    static void Describe(auto& type) {
        type.Json("_id", &UserSupportConversationsSubmitResult::id)
            .Json("conversationId", &UserSupportConversationsSubmitResult::conversationId);
    }
};

inline constexpr Endpoint<UserSupportConversationsSubmitParameters, UserSupportConversationsSubmitResult>
    CreateUserSupportConversationsSubmitRequest{.path = "/game/v1/user-support-conversations/submit",
                                                .subject = RequestSubject::Player};

struct UserSupportConversationsClaimAttachmentsParameters {
    std::string messageId;
    std::vector<std::string> attachmentNames;

    static void Describe(auto& type) {
        type.Json("messageId", &UserSupportConversationsClaimAttachmentsParameters::messageId)
            .Json("attachmentNames", &UserSupportConversationsClaimAttachmentsParameters::attachmentNames);
    }
};

struct UserSupportConversationsClaimAttachmentsResult {
    std::vector<UserSupportAttachmentDTO> claimedAttachments;

    static void Describe(auto& type) {
        type.Json("claimedAttachments", &UserSupportConversationsClaimAttachmentsResult::claimedAttachments);
    }
};

inline constexpr Endpoint<UserSupportConversationsClaimAttachmentsParameters,
                          UserSupportConversationsClaimAttachmentsResult>
    CreateUserSupportConversationsClaimAttachmentsRequest{"/game/v1/user-support-conversations/claim-attachments"};

struct UserSupportBackupParameters {
    std::string messageId;

    static void Describe(auto& type) { type.Json("messageId", &UserSupportBackupParameters::messageId); }
};

inline constexpr Endpoint<UserSupportBackupParameters, NullResult> CreateUserSupportConversationsApplyBackupRequest{
    "/game/v1/user-support-conversations/apply-backup"};
inline constexpr Endpoint<UserSupportBackupParameters, NullResult> CreateUserSupportConversationsDismissBackupRequest{
    .path = "/game/v1/user-support-conversations/dismiss-backup", .subject = RequestSubject::Player};

// The fields of the form with which an image is uploaded.
struct PartialRequestDTO {
    std::string awsAccessKeyId, policy, signature, acl, cacheControl, key;

    static void Describe(auto& type) {
        type.Json("AWSAccessKeyId", &PartialRequestDTO::awsAccessKeyId)
            .Json("policy", &PartialRequestDTO::policy)
            .Json("signature", &PartialRequestDTO::signature);
        type.Json("acl", &PartialRequestDTO::acl)
            .Json("Cache-Control", &PartialRequestDTO::cacheControl)
            .Json("key", &PartialRequestDTO::key);
    }
};

struct ImageUploadParameters {
    std::optional<PartialRequestDTO> partialRequest;
    std::string postUrl;

    static void Describe(auto& type) {
        type.Json("partialRequest", &ImageUploadParameters::partialRequest)
            .Json("postUrl", &ImageUploadParameters::postUrl);
    }
};

struct UserSupportConversationsGeneratePartialUploadRequestResult {
    std::optional<ImageUploadParameters> result;

    static void Describe(auto& type) {
        type.Json("result", &UserSupportConversationsGeneratePartialUploadRequestResult::result);
    }
};

inline constexpr Endpoint<NullParameters, UserSupportConversationsGeneratePartialUploadRequestResult>
    CreateUserSupportConversationsGeneratePartialUploadRequestRequest{
        .path = "/game/v1/user-support-conversations/generate-partial-upload-request",
        .subject = RequestSubject::Player};
