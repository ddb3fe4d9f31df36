// Events about the requests between friends.
#pragma once

#include "accounts/AppRequests.h"
#include "analytics/BasicEvent.h"

struct FacebookAppRequestsEventBase : BasicEvent {
    std::string facebookId, firstName, lastName;
    std::optional<std::string> facebookEmail, requestType;

    FacebookAppRequestsEventBase() = default;
    FacebookAppRequestsEventBase(const FacebookUser& player, std::string type)
        : facebookId(player.Id), firstName(player.FirstName), lastName(player.LastName), requestType(std::move(type)) {
        if (!player.Email.empty()) facebookEmail = player.Email;
    }
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>();
        type.Parameter("FacebookId", &FacebookAppRequestsEventBase::facebookId)
            .Parameter("FacebookEmail", &FacebookAppRequestsEventBase::facebookEmail)
            .Parameter("FirstName", &FacebookAppRequestsEventBase::firstName);
        type.Parameter("LastName", &FacebookAppRequestsEventBase::lastName)
            .Parameter("RequestType", &FacebookAppRequestsEventBase::requestType);
    }
};

struct FacebookAppRequestSentEvent final : FacebookAppRequestsEventBase {
    using FacebookAppRequestsEventBase::FacebookAppRequestsEventBase;
    std::string requestId;
    std::optional<int> requestCount;
    std::optional<std::string> recipientFacebookIds;

    static void Describe(auto& type) {
        type.template Extends<FacebookAppRequestsEventBase>().With(AnalyticsEvent{"facebookRequestSent"});
        type.Parameter("RequestId", &FacebookAppRequestSentEvent::requestId)
            .Parameter("RequestCount", &FacebookAppRequestSentEvent::requestCount)
            .Parameter("RecipientFacebookIds", &FacebookAppRequestSentEvent::recipientFacebookIds);
    }
};

struct FacebookAppRequestFailedEvent final : FacebookAppRequestsEventBase {
    using FacebookAppRequestsEventBase::FacebookAppRequestsEventBase;
    std::string error;

    static void Describe(auto& type) {
        type.template Extends<FacebookAppRequestsEventBase>().With(AnalyticsEvent{"facebookRequestFailed"});
        type.Parameter("Error", &FacebookAppRequestFailedEvent::error);
    }
};

struct FacebookAppRequestReceivedEvent final : FacebookAppRequestsEventBase {
    using FacebookAppRequestsEventBase::FacebookAppRequestsEventBase;
    std::string requestId;

    static void Describe(auto& type) {
        type.template Extends<FacebookAppRequestsEventBase>().With(AnalyticsEvent{"facebookRequestReceived"});
        type.Parameter("RequestId", &FacebookAppRequestReceivedEvent::requestId);
    }
};

struct FacebookAppRequestConsumedEvent final : FacebookAppRequestsEventBase {
    using FacebookAppRequestsEventBase::FacebookAppRequestsEventBase;
    std::string requestId;

    static void Describe(auto& type) {
        type.template Extends<FacebookAppRequestsEventBase>().With(AnalyticsEvent{"facebookRequestAccepted"});
        type.Parameter("RequestId", &FacebookAppRequestConsumedEvent::requestId);
    }
};
