// What the social network tells about the player who is signed in, his friends, and the requests between them.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "accounts/SocialNetwork.h"
#include "base/Event.h"
#include "runtime/Json.h"
#include "runtime/Routine.h"

struct FacebookUser {
    std::string Id, Name, FirstName, LastName, Username, Gender, Email;
    bool Installed = false;

    bool operator==(const FacebookUser& other) const { return Id == other.Id; }
    static void Describe(auto& type) {
        type.Json("id", &FacebookUser::Id)
            .Json("name", &FacebookUser::Name)
            .Json("first_name", &FacebookUser::FirstName);
        type.Json("last_name", &FacebookUser::LastName).Json("username", &FacebookUser::Username);
        type.Json("gender", &FacebookUser::Gender).Json("installed", &FacebookUser::Installed);
        type.Json("email", &FacebookUser::Email);
    }
};

// An answer without an error holds what was asked for.
struct SocialAnswer {
    std::string error;
    bool isCancelled = false;
    bool isMissing = false;  // the network has looked, and there is nothing (any more)
    bool DidCompleteWithoutError() const { return error.empty() && !isCancelled; }
    // Whether the network's own dialog has failed, without a connection for example. Its words aren't for players.
    bool HasDialogFailed() const { return error.contains("FacebookDialogException"); }
};
struct SocialProfileAnswer : SocialAnswer {
    std::optional<FacebookUser> user;
    std::optional<std::vector<FacebookUser>> friends;
    std::optional<std::vector<std::string>> permissions;  // those that were granted
};
struct UserIdAnswer : SocialAnswer {
    std::string id;
};
struct PortraitAnswer : SocialAnswer {
    std::string url;
    bool isSilhouette = false;  // the player hasn't chosen a picture
};
struct AppRequestsAnswer : SocialAnswer {
    Json requests;  // as the network tells them: {"data": [...]}
};
struct SendRequestAnswer : SocialAnswer {
    std::string id;
    std::vector<std::string> to;
};

class ISocialGraph {
public:
    virtual ~ISocialGraph() = default;

    virtual bool IsSessionValid() const = 0;

    virtual Routine GetAll(EnumeratorResult<SocialProfileAnswer> answer) = 0;  // the player himself, and the next two
    virtual Routine GetUserId(EnumeratorResult<UserIdAnswer> answer) = 0;
    virtual Routine GetFriends(EnumeratorResult<SocialProfileAnswer> answer) = 0;
    virtual Routine GetPermissions(EnumeratorResult<SocialProfileAnswer> answer) = 0;
    virtual Routine DeletePermissions(EnumeratorResult<SocialAnswer> answer) = 0;  // ends his sessions everywhere

    virtual Routine LoadPortraitData(std::string facebookId, EnumeratorResult<PortraitAnswer> answer) = 0;

    virtual Routine SendAppRequest(AppRequestPayload request, EnumeratorResult<SendRequestAnswer> answer) = 0;
    virtual Routine FetchAppRequests(EnumeratorResult<AppRequestsAnswer> answer) = 0;
    virtual Routine ConsumeAppRequest(std::string id, EnumeratorResult<SocialAnswer> answer) = 0;

    // Raised when an answer shows that the player's session has ended, or that he has taken a permission back.
    Event<> OnLogout, OnUpdateCachedPermissions;
};
